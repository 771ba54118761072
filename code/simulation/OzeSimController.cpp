#include "code/simulation/OzeSimController.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFObjectStateUpdate.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/simcore/BFSimScene.h"

#include <array>

namespace {

constexpr std::array<std::uint16_t, 2> kHeard = {kMsgEnterWorld, kMsgLeaveWorld};
constexpr float kFloorRaise = 0.3f; // objects may be slightly below their floor

} // namespace

void OzeSimController::Reset()
{
    mFlags &= kOutOfWorld | kFromPool;
    mFlags |= kNoticeable | kDamageable;
}

void OzeSimController::EnterWorld()
{
    if (HasFlag(kOutOfWorld)) {
        const BFSimScene* const scene = BFSimScene::Get();
        SetRoom(scene ? scene->FindRoomBelow(GetPosition(), true, kFloorRaise) : nullptr);
        SetFlag(kOutOfWorld, false);
    }
    if (OzeSimulationMgr* const simulation = OzeSimulationMgr::Get()) {
        simulation->LinkForUpdate(*this);
    }
}

void OzeSimController::LeaveWorld()
{
    SetRoom(nullptr);
    SetFlag(kOutOfWorld, true);
    if (OzeSimulationMgr* const simulation = OzeSimulationMgr::Get()) {
        simulation->UnlinkSimObject(*this);
    }
}

void OzeSimController::SetCinematicScripted(bool on)
{
    SetFlag(kScripted, on);
}

void OzeSimController::CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const
{
    if (auto* const node = dynamic_cast<BFGroupNode*>(mNode.Get())) {
        nodes.push_back(node);
    }
}

void OzeSimController::SetModelNodePosition(const BFVector3& point)
{
    if (mNode) {
        mNode->SetPosition(point);
        mNode->UpdateTransform();
        InvalidateTransform();
    }
}

BFVector3 OzeSimController::GetRandomPointInBounds() const
{
    BFRandom& random = BFRandom::GetShared();
    BFVector3 point;
    point.z = random.GetFloatInRange(mBox.min.z, mBox.max.z);
    point.y = random.GetFloatInRange(mBox.min.y, mBox.max.y);
    point.x = random.GetFloatInRange(mBox.min.x, mBox.max.x);
    return GetPosition() + GetOrientation().Rotate(point);
}

void OzeSimController::ListenTo(std::span<const std::uint16_t> ids)
{
    for (const std::uint16_t id : ids) {
        // BFMemberCallback needs an object and a method of the same class.
        BFGameObjectMgr::Instance()->RegisterMessageHandler(
            id, GetObjectID(),
            BFMemberCallback(static_cast<BFGameObject*>(this), &BFGameObject::HandleMessage));
    }
}

void OzeSimController::StopListeningTo(std::span<const std::uint16_t> ids)
{
    for (const std::uint16_t id : ids) {
        BFGameObjectMgr::Instance()->ReleaseHandlerChain(id, GetObjectID());
    }
}

void OzeSimController::RegisterMessageHandlers()
{
    ListenTo(kHeard);
}

void OzeSimController::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
}

void OzeSimController::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() == kMsgEnterWorld) {
        EnterWorld();
    } else if (message.GetID() == kMsgLeaveWorld) {
        LeaveWorld();
    }
}

BFRef<BFObjectStateUpdate> OzeSimController::GetSyncRecord()
{
    return HasFlag(kOutOfWorld) ? BFRef<BFObjectStateUpdate>() : BFGameObject::GetSyncRecord();
}

void OzeSimController::ReadBin(std::istream& in)
{
    BFGameObject::ReadBin(in);
    ReadBytes(in, mFlags);
    mName.ReadBin(in);
    ReadBytes(in, mTeam);
    ReadBytes(in, mPoolID);
}

void OzeSimController::WriteBin(std::ostream& out) const
{
    BFGameObject::WriteBin(out);
    WriteBytes(out, mFlags);
    mName.WriteBin(out);
    WriteBytes(out, mTeam);
    WriteBytes(out, mPoolID);
}
