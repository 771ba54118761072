#include "code/simulation/objects/SimGlass.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimRoom.h"

#include <algorithm>
#include <charconv>

SimGlass::SimGlass()
{
    mCategories = kLetsLooksThrough;
    mMaterial = kSafetyGlass;
}

bool SimGlass::InitializeModels()
{
    const bool isReady = SimDynamic::InitializeModels();
    if (isReady) {
        ParseGlassData();
    }
    return isReady;
}

SimDynamic::Category SimGlass::GetUsualCategory() const
{
    return mMaterial == kBulletproofGlass ? kIndestructible : kLight;
}

// The text contains a count and as many numbers, separated by commas.
void SimGlass::ParseGlassData()
{
    std::string_view text = ModelProperties(*mStates[0].mNode).Find("glassdata=").value_or("");
    std::vector<std::int16_t> numbers;
    while (!text.empty()) {
        const std::string_view word = text.substr(0, text.find(','));
        std::from_chars(word.data(), word.data() + word.size(), numbers.emplace_back());
        text.remove_prefix(std::min(word.size() + 1, text.size()));
    }
    mGlassData.clear();
    if (!numbers.empty() && numbers[0] >= 0 && std::size_t(numbers[0]) < numbers.size()) {
        mGlassData.assign(numbers.begin() + 1, numbers.begin() + 1 + numbers[0]);
    }
}

bool SimGlass::YieldsAt(float speed) const
{
    constexpr float kLeastSpeed = 10;
    return speed >= kLeastSpeed && (HasFlag(kDestroyed) || (mCategory != kIndestructible && mHitPoints <= 1));
}

float SimGlass::ApplyPenetration(int power, std::uint32_t material, float remaining) const
{
    return HasFlag(kDestroyed) ? remaining : SimDynamic::ApplyPenetration(power, material, remaining);
}

void SimGlass::OnDamage(const DamageInfo& damage)
{
    if (!HasFlag(kDestroyed)) {
        SimDynamic::OnDamage(damage);
    } else if (mIsShattering) {
        OzeEffectsMgr::Get()->HitGlass(GetObjectID(), GetBreak(damage));
        LeaveIfGone(); // at once: the pane must not shield people from the blast that blew it out
    }
}

GlassEffects::Break SimGlass::GetBreak(const DamageInfo& damage) const
{
    constexpr float kBulletHole = 0.1f, kHole = 0.2f;
    const bool isBlast = damage.mKind & kBlastDamage;
    return {isBlast ? damage.mOrigin : GetPointInWorld(damage), damage.mDirection,
            isBlast ? damage.mForce : 0, damage.mKind & kBulletDamage ? kBulletHole : kHole};
}

void SimGlass::OnTouched(const DamageInfo& damage)
{
    constexpr float kFallTime = 1.5f; // seconds until the shards have fallen and let sounds through
    if (HasFlag(kDestroyed)) {
        return;
    }
    SetFlag(kDestroyed, true);
    SetFlag(kChanged, true);
    SoundPropagationManager::RecordOpenings(mOpenings, kFallTime);
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    effects.RemoveNodeDecals(*mNode->AsGroup());
    if (GetRoom()) {
        effects.ShatterGlass(GetObjectID(), *mNode->AsGroup(), mGlassData, GetRoom()->mRoom,
                             GetBreak(damage));
    }
    mNode->SetHidden(true);
    LeaveIfGone();
}

void SimGlass::LeaveIfGone()
{
    constexpr float kPush = 1;
    mIsShattering = OzeEffectsMgr::Get()->IsGlassStanding(GetObjectID());
    if (mIsShattering) {
        return;
    }
    RemoveStateBodies();
    PostRemoval();
    if (IsAuthority(kPlayersTeam)) { // clears other machines' shards: they differ, and can't be hit any more
        ApplyDamage({.mOrigin = GetPosition(), .mForce = kPush, .mKind = kBlastDamage});
    }
}

void SimGlass::Reset()
{
    SimDynamic::Reset();
    mIsShattering = false;
}

void SimGlass::UpdatePortals()
{
    SoundPropagationManager::RecordOpenings(mOpenings);
}

void SimGlass::Update()
{
    if (mIsShattering) {
        LeaveIfGone();
    }
    SimDynamic::Update();
}

void SimGlass::ReadBin(std::istream& in)
{
    SimDynamic::ReadBin(in);
    mIsShattering = ReadBytes<std::uint8_t>(in);
    if (mIsShattering) { // shards left in the frame can be hit
        ActivateStateBodies();
    }
    UpdatePortals();
}

void SimGlass::WriteBin(std::ostream& out) const
{
    SimDynamic::WriteBin(out);
    WriteBytes(out, mIsShattering);
}
