// The list of missions for the menus, the map rotation and the server list.
#include "code/main/OzeDataMgr.h"

#include "code/data/CampaignFile.h"
#include "code/main/UIMissionData.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

namespace {

// Returns the text in the player's language, or else the mission's own text.
BFString GetText(std::int32_t id, const BFString& text)
{
    BFStrMgr* const texts = BFStrMgr::Get();
    return texts && id != -1 && texts->HasString(std::uint32_t(id)) ? texts->GetString(std::uint32_t(id))
                                                                    : text;
}

UIMissionData MakeUIMission(const BFString& path, const MissionFile& mission)
{
    UIMissionData data;
    data.mFileName = path.GetFileName();
    data.mName = GetText(mission.mNameId, mission.mName);
    data.mMapName = GetText(mission.mMapNameId, mission.mMapName);
    data.mLocation = GetText(mission.mLocationId, mission.mLocation);
    data.mDate = GetText(mission.mDateId, mission.mDate);
    data.mMultiPlayerType = mission.mMultiPlayerMissionType;
    data.mSinglePlayerType = mission.mSinglePlayerMissionType;
    data.mIsTraining = mission.mTrainingMode;
    data.mSquad = mission.mCorvaleTeam;
    return data;
}

} // namespace

bool OzeDataMgr::LoadUIMissionData()
{
    mUIMissions.clear();
    BFFINDFILE files =
        BFFileSystem::Get().CreateFileList(".mis", BFGameStateMgr::Get()->GetPaths()->mMissionFolder);
    while (files.HasNext()) {
        const BFString& path = files.Next();
        MissionFile mission;
        if (!mission.LoadLobby(path)) {
            BFErrorRecord("OzeDataMgr::LoadUIMissionData")
                << "Could not load mission lobby file " << path << '\n';
            continue; // the others can still be played
        }
        UIMissionData& data = mUIMissions.emplace_back(MakeUIMission(path, mission));
        const auto entry = std::ranges::find(mCampaign->mCampaign, data.mFileName, &CampaignMission::GetFile);
        if (data.mMultiPlayerType == kCoOpMission && entry != mCampaign->mCampaign.end()) {
            data.mCampaignMission = entry->mMissionNumber;
            data.mIsInCampaign = true;
        }
    }
    return true;
}

const UIMissionData* OzeDataMgr::GetUIMissionData(std::size_t index) const
{
    return index < mUIMissions.size() ? &mUIMissions[index] : nullptr;
}

const UIMissionData* OzeDataMgr::FindUIMissionData(const BFString& fileName) const
{
    const auto mission = std::ranges::find(mUIMissions, fileName, &UIMissionData::mFileName);
    return mission == mUIMissions.end() ? nullptr : &*mission;
}

BFString OzeDataMgr::NextTerroristHuntMission(const BFString& current) const
{
    const CampaignFile::Missions& hunts =
        current.EndsWith("_th_nor.mis") ? mCampaign->mTerroristHuntNormal : mCampaign->mTerroristHuntReversed;
    const auto mission = std::ranges::find(hunts, current, &CampaignMission::GetFile);
    if (mission == hunts.end()) {
        return current;
    }
    const auto next = std::ranges::find(hunts, mission->mMissionNumber % CampaignFile::kLastMission + 1,
                                        &CampaignMission::mMissionNumber);
    return next == hunts.end() ? current : next->GetFile();
}

void OzeDataMgr::GetMissionsForGameType(std::int32_t gameType, std::vector<const UIMissionData*>& missions,
                                        bool normalHunts)
{
    if (gameType != kCoOpMission && gameType != kTerroristHunt) {
        for (const UIMissionData& mission : mUIMissions) {
            if (mission.mMultiPlayerType == gameType && !mission.mIsTraining) {
                missions.push_back(&mission);
            }
        }
        return;
    }
    const CampaignFile::Missions& entries = gameType == kCoOpMission ? mCampaign->mCampaign
                                            : normalHunts            ? mCampaign->mTerroristHuntNormal
                                                                     : mCampaign->mTerroristHuntReversed;
    for (const CampaignMission& entry : entries) {
        const auto mission = std::ranges::find(mUIMissions, entry.GetFile(), &UIMissionData::mFileName);
        if (mission != mUIMissions.end()) {
            mission->mCampaignMission = entry.mMissionNumber;
            mission->mIsInCampaign = true;
            missions.push_back(&*mission);
        }
    }
}
