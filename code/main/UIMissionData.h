#pragma once

#include "code/data/MissionFile.h"

// The details of a mission that menus show without loading all of it.
struct UIMissionData {
    BFString mFileName;                         // "m01.mis"; the key
    BFString mName, mMapName, mLocation, mDate; // in the player's language
    MultiPlayerMissionType mMultiPlayerType = kUnknownMissionType;
    SinglePlayerMissionType mSinglePlayerType = SinglePlayerMissionType::Unknown;
    std::int32_t mCampaignMission = 0; // its number in the campaign
    bool mIsInCampaign = false;        // only set for multiplayer missions
    bool mIsTraining = false;
    std::array<CorvaleTeamSlot, 4> mSquad;
};
