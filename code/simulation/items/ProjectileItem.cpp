#include "code/simulation/items/ProjectileItem.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

void ProjectileItem::SetData(const BFRef<BFDataFile>& file)
{
    if (file && file->GetClassID() == ProjectileFile::kClassID) {
        Item::SetData(file);
        Reset();
        LoadModel(GetProjectile().mModelFile);
    }
}

float ProjectileItem::GetThrowStrength() const
{
    using C = OzeGameConstants;
    constexpr float kShortHold = 0.25f, kLongHold = 1;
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
}

void ProjectileItem::ContinueUse(SimHuman&)
{
    mHoldTime += BFClockMgr::Get()->GetFrameTime();
}

void ProjectileItem::Throw(SimHuman& human, const BFVector3& start, const BFVector3& direction)
{
    if (mUses <= 0) {
        PostToLocalSlot(kMsgUseItem, human.GetObjectID(), false);
        return;
    }
    if (human.IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestLaunch, human.GetObjectID(),
                               human.mState.mControls.mItem, start, direction, GetThrowStrength());
    }
    if (!IsAuthority(kPlayersTeam)) { // which counts when it launches
        --mUses;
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
