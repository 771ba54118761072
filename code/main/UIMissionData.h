#pragma once

#include "code/data/MissionFile.h"

// What the menus know of a mission without loading it whole.
struct UIMissionData {
    BFString mFileName; // "m01.mis"; the key
    BFString mName, mMapName, mLocation, mDate;
    std::int32_t mNameId = -1, mMapNameId = -1, mLocationId = -1, mDateId = -1; // -1: the text itself
    MultiPlayerMissionType mMultiPlayerType = MultiPlayerMissionType::Unknown;
    SinglePlayerMissionType mSinglePlayerType = SinglePlayerMissionType::Unknown;
    std::int32_t mCampaignMission = 0; // its number there
    bool mIsInCampaign = false;        // of the missions for several players
    bool mIsTraining = false;
    std::array<CorvaleTeamSlot, 4> mSquad;
};
