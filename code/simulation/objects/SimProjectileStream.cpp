// The state of a projectile for other machines and saved games.
#include "code/main/OzeDataMgr.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/objects/SimProjectileStateUpdate.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

bool Differ(const BFVector3& a, const BFVector3& b, float least)
{
    const BFVector3 way = a - b;
    return std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) >= least;
}

} // namespace

bool SimProjectile::HasStateChanges() const
{
    constexpr float kInterval = 0.2f;
    return !HasFlag(kOutOfWorld) && IsAuthority(kPlayersTeam) &&
           BFClockMgr::Get()->GetTime() - mLastStateTime >= kInterval;
}

BFRef<BFObjectStateUpdate> SimProjectile::MakeStateUpdate()
{
    mLastStateTime = BFClockMgr::Get()->GetTime();
    return GetSyncRecord();
}

void SimProjectile::ApplyUpdate(const BFGameMessage& message)
{
    constexpr float kSpeedStep = 0.01f, kStep = 0.3f; // smaller differences are ignored
    BFRef<SimProjectileStateUpdate> update;
    if (!message.Get(1, update) || HasFlag(kOutOfWorld) || !mBody ||
        update->GetStateTime() <= mLastStateTime) {
        return;
    }
    mLastState = mState;
    update->ApplyTo(mState);
    mLastStateTime = update->GetStateTime();
    BFSimRoom* const room = mState.mRoom == mLastState.mRoom
                                ? nullptr
                                : BFSimScene::Get()->GetRoomByID(std::uint16_t(mState.mRoom));
    if (room) {
        SetRoom(room);
    }
    if (!mBody->GetWorld()) {
        return;
    }
    if (Differ(mState.mVelocity, mLastState.mVelocity, kSpeedStep)) {
        mBody->SetLinearVelocity(mState.mVelocity);
    }
    if (Differ(mState.mPosition, mLastState.mPosition, kStep)) {
        mBody->SetTransform({mState.mPosition, mOrientation});
        PlaceNode(mState.mPosition, mOrientation);
    }
}

void SimProjectile::RestoreBody()
{
    if (!mFile || !mNode || mBody) {
        return;
    }
    CreateBody();
    mBody->SetTransform({mState.mPosition, mOrientation});
    mBody->SetLinearVelocity(mState.mVelocity);
    if (GetRoom() && !mIsSpent) {
        AddToPhysics();
        if (!mHasDetonated) {
            StartTrail();
        }
    }
}

void SimProjectile::WriteBin(std::ostream& out) const
{
    constexpr BFVector3 kUnused = {1, 0, 0};
    OzeSimController::WriteBin(out);
    mState.WriteBin(out);
    (mFile ? mFile->GetKey() : BFString()).WriteBin(out);
    WriteBytes(out, mLaunch.mTime);
    WriteBytes(out, mThrower);
    WriteBytes(out, kUnused);
    WriteBytes(out, GetRoomID());
    WriteBytes(out, mLaunch.mPosition);
    WriteBytes(out, mLaunch.mVelocity);
    WriteBytes(out, mLaunch.mOrientation);
    WriteBytes(out, std::uint8_t(mHasDetonated));
    WriteBytes(out, mOrientation);
}

void SimProjectile::ReadBin(std::istream& in)
{
    OzeSimController::ReadBin(in);
    mState.ReadBin(in);
    BFString file;
    file.ReadBin(in);
    ReadFinite(in, mLaunch.mTime);
    ReadBytes(in, mThrower);
    ReadBytes<BFVector3>(in); // unused
    const auto room = ReadBytes<std::uint16_t>(in);
    ReadFinite(in, mLaunch.mPosition);
    ReadFinite(in, mLaunch.mVelocity);
    ReadFinite(in, mLaunch.mOrientation);
    mHasDetonated = ReadBytes<std::uint8_t>(in);
    ReadFinite(in, mOrientation);
    mLastState = mState;
    mLastStateTime = mLaunch.mTime;
    mFile = OzeDataMgr::Get()->FindDataFile<ProjectileFile>(file);
    if (!mFile || (!mNode && !InitModels(BFSimScene::Get()->GetRoomByID(room)))) {
        SetFlag(kOutOfWorld, true);
        mFile = {};
        return;
    }
    PlaceNode(mState.mPosition, mOrientation);
    if (mHasDetonated && !HasFlag(kOutOfWorld) && GetClass() != ProjectileClass::Virus) {
        StartLingeringSound();
    }
}
