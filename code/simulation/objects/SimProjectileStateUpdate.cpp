#include "code/simulation/objects/SimProjectileStateUpdate.h"

#include "code/simulation/objects/SimProjectileState.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFMessageIds.h"

std::uint16_t SimProjectileStateUpdate::GetMessageID() const
{
    return kMsgProjectileStateUpdate;
}

bool SimProjectileStateUpdate::Capture(const BFObjectState& state)
{
    const auto* const projectile = dynamic_cast<const SimProjectileState*>(&state);
    if (!projectile) {
        return false;
    }
    SetObjectID(state.GetObjectID());
    mStateTime = mEventTime = BFClockMgr::Get()->GetTime();
    mPosition = projectile->mPosition;
    mVelocity = projectile->mVelocity;
    mRoom = std::uint8_t(projectile->mRoom);
    return true;
}

void SimProjectileStateUpdate::ApplyTo(BFObjectState& state) const
{
    if (auto* const projectile = dynamic_cast<SimProjectileState*>(&state)) {
        projectile->mPosition = mPosition;
        projectile->mVelocity = mVelocity;
        projectile->mRoom = mRoom;
    }
}

void SimProjectileStateUpdate::ApplyAsMessages() const
{
    BFErrorRecord("SimProjectileStateUpdate::ApplyAsMessages", 132) << "called, should never be called\n";
}

void SimProjectileStateUpdate::ReadBin(std::istream& in)
{
    BFObjectStateUpdate::ReadBin(in);
    mPosition = ReadPackedVector(in);
    mVelocity = ReadPackedVector(in);
    ReadBytes(in, mRoom);
}

void SimProjectileStateUpdate::WriteBin(std::ostream& out) const
{
    BFObjectStateUpdate::WriteBin(out);
    WritePackedVector(out, mPosition);
    WritePackedVector(out, mVelocity);
    WriteBytes(out, mRoom);
}
