#include "code/simulation/objects/SimTarget.h"

#include "code/script/OzeScriptMgr.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameMessage.h"

namespace {

constexpr std::array<std::uint16_t, 1> kHeard = {kMsgRaiseTarget};

} // namespace

void SimTarget::Reset()
{
    SimDynamic::Reset();
    mIsRaised = false;
}

void SimTarget::ApplyDestroyCategory()
{
    mHitPoints = 1;
    mCategory = kIndestructible;
}

void SimTarget::TakeBullet(DamageInfo& damage, const Firearm&, float)
{
    damage.mKind |= damage.mAmount > 0 ? kFatalDamage : 0; // the target falls, but does not break
}

void SimTarget::Move(bool up)
{
    SetBackwards(!up);
    SetAnimating(true);
    mIsRaised = up;
}

void SimTarget::OnDamage(const DamageInfo& damage)
{
    if (damage.mKind & kFatalDamage && mIsRaised) {
        Move(false);
        StartEffects();
        if (OzeScriptMgr* const script = OzeScriptMgr::Get()) {
            script->TriggerMapObjectDestroyed(GetObjectID());
        }
    }
    if (damage.mKind & kBulletDamage && (damage.mPart & 0xFF) < GetState().mBodies.size()) {
        SpawnImpactEffects(damage);
    }
}

void SimTarget::RegisterMessageHandlers()
{
    SimDynamic::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimTarget::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    SimDynamic::UnregisterMessageHandlers();
}

void SimTarget::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() != kMsgRaiseTarget) {
        SimDynamic::HandleMessage(message);
    } else if (!mIsRaised) {
        Move(true);
    }
}

void SimTarget::ReadBin(std::istream& in)
{
    SimDynamic::ReadBin(in);
    mIsRaised = ReadBytes<std::uint8_t>(in);
}

void SimTarget::WriteBin(std::ostream& out) const
{
    SimDynamic::WriteBin(out);
    WriteBytes(out, std::uint8_t(mIsRaised));
}
