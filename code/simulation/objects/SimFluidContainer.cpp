#include "code/simulation/objects/SimFluidContainer.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/objects/ModelProperties.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::array<std::string_view, FluidPool::kFluidCount> kFluids = {"", "soda", "water", "wine"};

float GetVolume(const BFBox& box)
{
    const BFVector3 size = box.max - box.min;
    return size.x * size.y * size.z;
}

} // namespace

bool SimFluidContainer::InitializeModels()
{
    if (!SimDynamic::InitializeModels()) {
        return false;
    }
    const auto word = ModelProperties(*mStates[0].mNode).Find("fluidtype=").value_or("");
    const auto fluid = std::ranges::find(kFluids, word);
    mFluid = fluid == kFluids.end() ? FluidPool::kOil : FluidPool::Fluid(fluid - kFluids.begin());
    Fill();
    return true;
}

void SimFluidContainer::Fill()
{
    for (const Leak& leak : mLeaks) {
        OzeEffectsMgr::Get()->GetEffects().StopOn(*leak.stream);
    }
    mLeaks.clear();
    mVolume = GetVolume(mStates[0].mBox);
    mLevel = GetPosition().z + mStates[0].mBox.max.z;
}

void SimFluidContainer::Reset()
{
    SimDynamic::Reset();
    Fill();
}

float SimFluidContainer::ApplyPenetration(int power, std::uint32_t material, float remaining) const
{
    constexpr std::uint32_t kThinWood = 31;
    return material == kThinWood ? 0 : SimDynamic::ApplyPenetration(power, material, remaining);
}

void SimFluidContainer::AddLeak(const BFVector3& point, const BFVector3& normal)
{
    if (mLeaks.size() >= kMostLeaks) {
        return;
    }
    const Leak& leak = mLeaks.emplace_back(point, normal, CreateSceneNode());
    leak.stream->SetPosition(point);
    leak.stream->SetOrientation(BFQuaternion().SetFromTwoVectors({1, 0, 0}, normal));
    leak.stream->UpdateTransform();
    if (GetRoom()) {
        FluidEffects::StartStream(*leak.stream, mFluid, *GetRoom()->mRoom);
    }
}

// Follows the stream, which falls in an arc and runs down walls. It feeds a puddle on the ground, but not on
// objects.
void SimFluidContainer::Pour(const Leak& leak, float speed, float volume) const
{
    constexpr std::uint32_t kFluidRay = 0xEFC2;
    constexpr float kStep = 0.1f, kLongest = 1.5f; // seconds
    constexpr float kLeastFlat = 0.7f, kOffWall = 0.1f;
    FluidEffects::SetStreamSpeed(*leak.stream, speed);
    BFVector3 point = leak.point, velocity = speed * leak.normal;
    BFRayCastResult hit;
    for (float time = 0; time < kLongest && GetRoom(); time += kStep) {
        const BFVector3 way = kStep * velocity;
        if (!way.IsZero() &&
            BFSimScene::Get()->CastRay({point, way.GetNormalized()}, hit, way.Length(), this, kFluidRay)) {
            if (!hit.mHasSurface) {
                return;
            }
            if (hit.mNormal.z >= kLeastFlat) {
                OzeEffectsMgr::Get()->FeedPuddle(GetObjectID(), mFluid, *GetRoom()->mRoom, volume, hit.mPoint,
                                                 hit.mNormal);
                return;
            }
            point = hit.mPoint + kOffWall * hit.mNormal;
            velocity = {};
            continue;
        }
        point += way;
        velocity.z += kStep * OzeGameConstants::kGravity;
    }
}

void SimFluidContainer::AddLeakBelowLevel(const BFVector3& point, const BFVector3& normal)
{
    if (point.z < mLevel) {
        AddLeak(point, normal);
    }
}

void SimFluidContainer::OnDamage(const DamageInfo& damage)
{
    const bool isWhole = !HasFlag(kDestroyed);
    SimDynamic::OnDamage(damage);
    if (!isWhole || damage.mKind & kFatalDamage) {
        return;
    }
    if (damage.mKind & kBulletDamage) {
        PierceByBullet(damage);
    } else if (damage.mKind & kBlastDamage) {
        PierceByBlast(damage.mOrigin);
    }
}

// Fill() closes the leaks: nothing pours out of a destroyed container.
void SimFluidContainer::OnTouched(const DamageInfo& damage)
{
    Fill();
    SimDynamic::OnTouched(damage);
}

void SimFluidContainer::PierceByBullet(const DamageInfo& damage)
{
    constexpr float kBehind = 20, kBack = 30;
    BFVector3 point = damage.mPoint, normal = damage.mNormal;
    PartToWorld(damage.mPart, point, normal);
    AddLeakBelowLevel(point, normal);
    BFRayCastResult exit;
    if (damage.mKind & kPassedThroughDamage &&
        RayCastOwnBodies({point + kBehind * damage.mDirection, -damage.mDirection}, exit, kBack, 0)) {
        AddLeakBelowLevel(exit.mPoint, exit.mNormal);
    }
}

void SimFluidContainer::PierceByBlast(const BFVector3& centre)
{
    constexpr int kSplinters = 4;
    const BFVector3 way = GetBoundsCentre() - centre, size = mBox.max - mBox.min;
    const auto [right, up] = BasisFromVector(way.GetNormalized());
    BFRandom& random = BFRandom::GetShared();
    for (int i = 0; i < kSplinters; ++i) {
        const float radius =
            std::min({size.x, size.y, size.z}) / 2 * (1 - random.GetFloat() * random.GetFloat());
        const float angle = 2 * kBFPi * random.GetFloat();
        const BFVector3 aside = radius * (std::cos(angle) * right + std::sin(angle) * up);
        BFRayCastResult hit;
        if (RayCastOwnBodies({centre, (way + aside).GetNormalized()}, hit, way.Length(), 0)) {
            DamageInfo hole = {.mPoint = hit.mPoint, .mNormal = hit.mNormal, .mPart = hit.mPart};
            WorldToPart(hit.mPart, hole.mPoint, hole.mNormal);
            SpawnImpactEffects(hole);
            AddLeakBelowLevel(hit.mPoint, hit.mNormal);
        }
    }
}

void SimFluidContainer::Update()
{
    constexpr float kTwiceGravity = 19.6f, kHole = 0.020106193f; // area of a hole
    SimDynamic::Update();
    if (HasFlag(kOutOfWorld) || mLeaks.empty()) {
        return;
    }
    std::erase_if(mLeaks, [&](const Leak& leak) {
        const bool isDry = mVolume <= 0 || leak.point.z >= mLevel;
        if (isDry) {
            OzeEffectsMgr::Get()->GetEffects().StopOn(*leak.stream);
        }
        return isDry;
    });
    for (const Leak& leak : mLeaks) {
        const float speed = std::sqrt((mLevel - leak.point.z) * kTwiceGravity);
        const float volume = speed * kHole * BFClockMgr::Get()->GetFrameTime();
        mVolume -= volume;
        Pour(leak, speed, volume);
    }
    mVolume = std::max(mVolume, 0.0f);
    const float height = mBox.max.z - mBox.min.z;
    mLevel = GetPosition().z + mBox.min.z + mVolume / std::max(GetVolume(mBox), kBFTolerance) * height;
}

void SimFluidContainer::WriteBin(std::ostream& out) const
{
    SimDynamic::WriteBin(out);
    WriteBytes(out, mVolume);
    WriteBytes(out, mLevel);
    WriteBytes(out, std::uint32_t(mLeaks.size()));
    for (const Leak& leak : mLeaks) {
        WriteBytes(out, leak.point);
        WriteBytes(out, leak.normal);
    }
}

void SimFluidContainer::ReadBin(std::istream& in)
{
    SimDynamic::ReadBin(in);
    if (!in) {
        return;
    }
    Fill();
    ReadFinite(in, mVolume);
    ReadFinite(in, mLevel);
    for (std::uint32_t left = ReadCount(in, 2 * sizeof(BFVector3)); left > 0; --left) {
        const auto point = ReadFinite<BFVector3>(in);
        AddLeak(point, ReadFinite<BFVector3>(in));
    }
}
