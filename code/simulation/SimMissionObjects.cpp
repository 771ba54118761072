#include "code/simulation/SimMissionObjects.h"

#include "code/data/SetupObjectLists.h"
#include "code/data/WorldEntries.h"
#include "code/simulation/objects/SimAdvertisement.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

std::uint16_t GetClass(std::int32_t kind)
{
    return kind == SimManipulatableObject::kCamera     ? SimSecurityCamera::kClassID
           : kind == SimManipulatableObject::kCaptured ? SimCTFObject::kClassID
                                                       : SimManipulatableObject::kClassID;
}

void Create(std::uint16_t classID, const BFRef<BFGameMessage>& setup)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgCreateGameObject, classID,
                           BFGameObjectMgr::Instance()->AllocateObjectIndex(), std::int8_t(0),
                           BFGameObject::kNoSlot, setup);
}

BFQuaternion Normalize(BFQuaternion turn) // files store only two digits
{
    turn.Normalize();
    return turn;
}

} // namespace

void SimMissionObjects::CreateMissionObjects(const SetupObjectLists& lists)
{
    constexpr float kShortestDelay = 0.1f;
    std::uint32_t index = 0;
    for (const SetupFileMissionObjectEntry& entry : lists.Objects<SetupFileMissionObjectEntry>()) {
        const std::uint32_t place = index++;
        BFVector3 target = entry.mPos; // position of the associated object
        for (const SetupFileMissionObjectEntry& other : lists.Objects<SetupFileMissionObjectEntry>()) {
            if (entry.mAssociatedObject != -1 && other.mVeskId == entry.mAssociatedObject) {
                target = other.mPos;
            }
        }
        const float delay = BFRandom::GetShared().GetFloatInRange(
            kShortestDelay, std::max(entry.mExplosionDelay, kShortestDelay));
        const BFRef<BFGameMessage> setup = BFGameMessage::Create(
            kMsgMissionObjectSetup, entry.mName, entry.mType, entry.mModelFile, entry.mPos,
            Normalize(entry.mFacing), float(entry.mManipulationTime), place, delay, target);
        Create(GetClass(entry.mType), setup);
    }
}

void SimMissionObjects::CreateAdvertisements(const SetupObjectLists& lists)
{
    for (const SetupFileAdvertisementEntry& entry : lists.Objects<SetupFileAdvertisementEntry>()) {
        Create(SimAdvertisement::kClassID,
               BFGameMessage::Create(kMsgMissionObjectSetup, entry.mName, entry.mModelFile, entry.mPos,
                                     Normalize(entry.mFacing), entry.mInventoryElement, entry.mTexture));
    }
}

void SimMissionObjects::SendMissionEffectNames(const SetupObjectLists& lists)
{
    std::vector<BFString> names;
    for (const SetupFileEffectEntry& entry : lists.Objects<SetupFileEffectEntry>()) {
        names.push_back(entry.mType.View().substr(0, entry.mType.View().find(',')));
    }
    if (!names.empty()) {
        const BFRef<BFGameMessage> message =
            BFGameMessage::Create(kMsgPrepareEffects, std::uint32_t(names.size()));
        for (const BFString& name : names) {
            message->Add(name);
        }
        SendMessageToTeamMask1(kPlayersTeam, *message);
    }
}

bool SimMissionObjects::StartEffect(const SetupFileEffectEntry& entry)
{
    constexpr std::string_view kShake = "camerashake"; // not an effect: its name holds the parameters
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomByName(entry.mRoom);
    if (!room) {
        BFErrorRecord("OzeSimulationMgr::ActivateMissionSpecificEffects", 2602)
            << "Room '" << entry.mRoom << "' not found for effect " << entry.mType << '\n';
        return false;
    }
    const bool isShake = EqualsAnyCase(entry.mName.View().substr(0, kShake.size()), kShake);
    const BFVector3 direction = {std::cos(entry.mFacing), std::sin(entry.mFacing), 0};
    SendMessageToTeamMask1(kPlayersTeam, kMsgSpawnNamedEffect, isShake ? entry.mName : entry.mType,
                           entry.mPos, direction, room->GetID());
    return true;
}

void SimMissionObjects::ActivateMissionSpecificEffects(const SetupObjectLists& lists)
{
    for (const SetupFileEffectEntry& entry : lists.Objects<SetupFileEffectEntry>()) {
        if (entry.mStartup && !StartEffect(entry)) {
            break;
        }
    }
    BFMemoryLog::Write("OzeSimulationMgr::ActivateMissionSpecificEffects",
                       "OzeSimulationMgr::ActivateMissionSpecificEffects() - Initial effects activated");
}
