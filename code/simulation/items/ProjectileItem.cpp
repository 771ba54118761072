#include "code/simulation/items/ProjectileItem.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float kShortHold = 0.25f; // seconds

} // namespace

void ProjectileItem::SetData(const BFRef<BFDataFile>& file)
{
    if (file && file->GetClassID() == ProjectileFile::kClassID) {
        Item::SetData(file);
        Reset();
        mModel = LoadModel(GetProjectile().mModelFile);
    }
}

float ProjectileItem::GetThrowStrength() const
{
    using C = OzeGameConstants;
    constexpr float kLongHold = 1;
    if (mHoldTime < kShortHold) {
        return C::kShortThrowSpeed;
    }
    const float part = std::min((mHoldTime - kShortHold) / (kLongHold - kShortHold), 1.0f);
    return C::kMinThrowSpeed + part * (C::kMaxThrowSpeed - C::kMinThrowSpeed);
}

void ProjectileItem::StartUse(SimHuman& human)
{
    Item::StartUse(human);
    mHoldTime = 0;
    human.mHands.mThrow = HumanHands::kNoThrow;
}

void ProjectileItem::ContinueUse(SimHuman& human)
{
    mHoldTime += BFClockMgr::Get()->GetFrameTime();
    if (!mShowsWay && mHoldTime > kShortHold && human.IsLocalPlayerControlled()) {
        mShowsWay = true;
        OzeSimulationMgr::Get()->SetFocusObject(human);
    }
}

void ProjectileItem::StopUse(SimHuman& human)
{
    constexpr std::size_t kShortestWay = 3; // in points; shorter means blocked
    const bool isBlocked = mShowsWay && OzeSimulationMgr::Get()->GetThrowArc(human).size() < kShortestWay;
    AbortUse(human);
    if (isBlocked) {
        human.SendThrow(HumanHands::kNoThrow, {}, {}); // otherwise other machines would show the arm swing
    } else {
        human.mHands.mThrow = mHoldTime < kShortHold ? HumanHands::kShortThrow : HumanHands::kStrongThrow;
    }
}

void ProjectileItem::AbortUse(SimHuman& human)
{
    Item::AbortUse(human);
    if (std::exchange(mShowsWay, false)) {
        OzeSimulationMgr::Get()->ClearFocusObject(human);
    }
}

void ProjectileItem::Throw(SimHuman& human, const BFVector3& start, const BFVector3& direction)
{
    if (mUses <= 0 || !OzeSimulationMgr::HasLineOfSight(human, start)) {
        PostToLocalSlot(kMsgUseItem, human.GetObjectID(), false);
        return;
    }
    if (human.IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestLaunch, human.GetObjectID(),
                               human.mInventory.mItemSlot, start, direction, GetThrowStrength());
        if (!IsAuthority(kPlayersTeam)) { // the authority sends everyone the new count
            --mUses;
        }
    }
}

void ProjectileItem::ReadBin(std::istream& in)
{
    Item::ReadBin(in);
    ReadBytes(in, mUses);
}

void ProjectileItem::WriteBin(std::ostream& out) const
{
    Item::WriteBin(out);
    WriteBytes(out, mUses);
}
