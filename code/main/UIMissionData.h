#pragma once

#include "code/data/MissionFile.h"

// What the menus know of a mission without loading it whole.
struct UIMissionData {
    BFString mFileName;                         // "m01.mis"; the key
    BFString mName, mMapName, mLocation, mDate; // in the player's language
    MultiPlayerMissionType mMultiPlayerType = kUnknownMissionType;
    SinglePlayerMissionType mSinglePlayerType = SinglePlayerMissionType::Unknown;
    std::int32_t mCampaignMission = 0; // its number there
    bool mIsInCampaign = false;        // of the missions for several players
    bool mIsTraining = false;
    std::array<CorvaleTeamSlot, 4> mSquad;
};
