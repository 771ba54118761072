// Saves and loads objects.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/objects/SimDynamic.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <array>

void SimDynamic::WriteBin(std::ostream& out) const
{
    if (mIsOfMap) {
        WriteBytes(out, mFlags);
    } else {
        OzeSimController::WriteBin(out);
    }
    WriteBytes(out, mPropFlags);
    WriteBytes(out, mHitPoints);
    WriteBytes(out, mShapeWeight);
    WriteBytes(out, mShapeSpeed);
    WriteBytes(out, std::uint16_t(mState));
    WriteBytes(out, std::array{mAnimationStart, mAnimationStart, 0.0f, 0.0f}); // only the first one is read
    mAnimation.WriteBin(out);
    OzeDisplayMgr::SaveNodeStates(out, *mNode);
    WriteBytes(out, GetRoomID());
}

void SimDynamic::ReadBin(std::istream& in)
{
    if (!mNode) { // every valid object has its model by now
        in.setstate(std::ios::failbit);
        return;
    }
    if (mIsOfMap) {
        ReadBytes(in, mFlags);
    } else {
        OzeSimController::ReadBin(in);
    }
    ReadBytes(in, mPropFlags);
    ReadBytes(in, mHitPoints);
    ReadFinite(in, mShapeWeight);
    ReadFinite(in, mShapeSpeed);
    const std::size_t state = ReadBytes<std::uint16_t>(in);
    if (state < mStates.size()) {
        ShowState(state);
    }
    mNode->SetHidden(HasFlag(kDestroyed) && !HasFlag(kPlaysDestruction));

    const auto start = ReadFinite<float>(in);
    ReadBytes<std::array<float, 3>>(in);
    BFString animation;
    animation.ReadBin(in);
    if (!animation.IsEmpty()) {
        const std::uint32_t flags = mPropFlags;
        PlayAnimation(animation);
        mPropFlags = flags;
    }
    mAnimationStart = start;
    OzeDisplayMgr::LoadNodeStates(in, *mNode);
    mNode->UpdateTransform();
    SetRoom(BFSimScene::Get()->GetRoom(ReadBytes<std::uint16_t>(in)));
    if (GetRoom() && !IsGone()) {
        ActivateStateBodies();
    } else {
        RemoveStateBodies();
    }
    MarkMoved();
    SyncBodiesToNodes();
    if (!HasFlag(kActivates)) {
        StartEffects();
    }
    if (OzeSimulationMgr* const simulation = OzeSimulationMgr::Get(); simulation && mIsOfMap) {
        HasFlag(kOutOfWorld) || !GetRoom() ? void(simulation->UnlinkSimObject(*this))
                                           : simulation->LinkForUpdate(*this);
    }
}
