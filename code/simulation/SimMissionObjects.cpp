#include "code/simulation/SimMissionObjects.h"

#include "code/data/SetupObjectLists.h"
#include "code/data/WorldEntries.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

constexpr std::uint16_t kCameraClass = 88, kCaptureClass = 89;

std::uint16_t GetClass(std::int32_t kind)
{
    return kind == SimManipulatableObject::kCamera     ? kCameraClass
           : kind == SimManipulatableObject::kCaptured ? kCaptureClass
                                                       : SimManipulatableObject::kClassID;
}

} // namespace

void SimMissionObjects::CreateMissionObjects(const SetupObjectLists& lists)
{
    constexpr float kShortestDelay = 0.1f;
    std::uint32_t index = 0;
    for (const SetupFileMissionObjectEntry& entry : lists.Objects<SetupFileMissionObjectEntry>()) {
        const std::uint32_t place = index++;
        const std::uint16_t classID = GetClass(entry.mType);
        if (!BFClassUtils::Get()->HasCreator(classID)) {
            continue;
        }
        BFVector3 target = entry.mPos; // of what belongs to it
        for (const SetupFileMissionObjectEntry& other : lists.Objects<SetupFileMissionObjectEntry>()) {
            if (entry.mAssociatedObject != -1 && other.mVeskId == entry.mAssociatedObject) {
                target = other.mPos;
            }
        }
        const float delay = BFRandom::GetShared().GetFloatInRange(
            kShortestDelay, std::max(entry.mExplosionDelay, kShortestDelay));
        const BFRef<BFGameMessage> setup = BFGameMessage::Create(
            kMsgMissionObjectSetup, entry.mName, entry.mType, entry.mModelFile, entry.mPos, entry.mFacing,
            float(entry.mManipulationTime), place, delay, target);
        SendMessageToTeamMask1(kPlayersTeam, kMsgCreateGameObject, classID,
                               BFGameObjectMgr::Instance()->AllocateObjectIndex(), std::int8_t(0),
                               BFGameObject::kNoSlot, setup);
    }
}
