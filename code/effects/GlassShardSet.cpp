#include "code/effects/GlassShardSet.h"

#include "code/effects/RoomLights.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/sound/GameSounds.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFMath.h"
#include "common/code/core/BFRandom.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kRestTime = 15, kFadeTime = 1; // seconds
constexpr std::int32_t kSmallBreak = 0x520007, kMiddleBreak = 0x520009, kLargeBreak = 0x52000E,
                       kBounce = 0x520017; // sounds

BFVector3 GetRandomAxis(BFRandom& random)
{
    const BFVector3 axis = {random.GetFloatInRange(-1, 1), random.GetFloatInRange(-1, 1),
                            random.GetFloatInRange(-1, 1)};
    return axis.IsZero() ? BFVector3{1, 0, 0} : axis.GetNormalized();
}

// Deflects a direction at random, but never backwards.
BFVector3 Scatter(const BFVector3& way, BFRandom& random)
{
    constexpr float kWidest = 8; // greatest ratio of sideways to forward motion
    const float aside = random.GetFloatInRange(0, kWidest);
    const auto [sin, cos] = SinCos(random.GetFloatInRange(0, 2 * kBFPi));
    return BFQuaternion()
        .SetFromTwoVectors({0, 0, 1}, way.GetNormalized())
        .Rotate(BFVector3{aside * cos, aside * sin, 1}.GetNormalized());
}

template <class T> void WriteAll(std::ostream& out, const std::vector<T>& items)
{
    WriteBytes(out, std::uint32_t(items.size()));
    for (const T& item : items) {
        WriteBytes(out, item);
    }
}

template <class T> void ReadAll(std::istream& in, std::vector<T>& items)
{
    items.resize(ReadCount(in, sizeof(T)));
    ReadItems(in, std::span(items));
}

BFVector3 Lift(const BFVector2& point)
{
    return {point.x, point.y, 0};
}

} // namespace

GlassShardSet::GlassShardSet(const Pane& pane, const Hit& hit, int detail) : mPane(pane)
{
    constexpr std::array kSizes = {1.25f, 1.0f, 0.75f}; // indexed by particle detail
    constexpr float kLargerByBlast = 0.5f;              // larger and thus fewer shards, as all fly at once
    FindPlane();
    std::vector<BFVector2> outline;
    std::ranges::transform(pane.outline, std::back_inserter(outline), [this](const BFVector3& corner) {
        return ToPlane(mPane.place.TransformPoint(corner));
    });
    BFRandom& random = BFRandom::GetShared();
    const float size = kSizes[std::size_t(std::clamp(detail, 0, 2))] + (hit.isBlast ? kLargerByBlast : 0);
    mPattern = GlassPattern(outline, ToPlane(hit.point), size, random);
    if (detail == 0) {
        mPattern.splinters.clear();
    }
    for (const GlassPattern::Shard& piece : mPattern.shards) {
        Shard& shard = mShards.emplace_back();
        shard.position = mOrigin + mToWorld.Rotate(Lift(piece.GetCentre()));
        shard.orientation = mToWorld;
        shard.axis = GetRandomAxis(random);
        shard.spin = random.GetFloatInRange(kBFPi, 1.5f * kBFPi);
    }
    mStanding = mShards.size();
    MeasurePane();
    mLight = mPane.room ? RoomLights::GetEffectLight(*mPane.room, mOrigin) : BFColor();
    BuildMesh();
}

void GlassShardSet::FindPlane()
{
    const auto corner = [this](std::size_t i) { return mPane.place.TransformPoint(mPane.outline[i]); };
    const BFVector3 side = (corner(1) - corner(0)).GetNormalized();
    const BFVector3 normal = (corner(2) - corner(0)).Cross(side).GetNormalized();
    mToWorld = BFQuaternion::FromMatrix({side, normal.Cross(side), normal});
    mOrigin = corner(0);
}

BFVector2 GlassShardSet::ToPlane(const BFVector3& world) const
{
    const BFVector3 local = mToWorld.Conjugate().Rotate(world - mOrigin);
    return {local.x, local.y};
}

void GlassShardSet::MeasurePane()
{
    for (const GlassPattern::Shard& piece : mPattern.shards) {
        mArea += piece.GetArea();
        for (const BFVector2& corner : piece.corners) {
            mExtent.AddPoint(Lift(corner));
        }
    }
}

void GlassShardSet::BuildMesh()
{
    const std::size_t quads = mPattern.shards.size() + mPattern.splinters.size();
    mModel = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
    const auto part = BFRef<BFPolygonalGeometry>::Take(new BFPolygonalGeometry(
        std::uint32_t(4 * quads), std::uint32_t(2 * quads), BFModelGeometry::kNoFacePlanes));
    part->SetTextureSetCount(1);
    part->mIsDynamic = true;
    mModel->SetVertexPoolSize(std::uint32_t(4 * quads));
    mModel->AddSubMesh(part);
    for (std::uint32_t i = 0; i < quads; ++i) {
        const auto v = std::uint16_t(4 * i);
        part->SetTriangle(2 * i, {v, std::uint16_t(v + 1), std::uint16_t(v + 2)});
        part->SetTriangle(2 * i + 1, {v, std::uint16_t(v + 2), std::uint16_t(v + 3)});
        constexpr std::array<BFVector2, 4> kWholePicture = {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
        for (std::uint32_t corner = 0; corner < 4; ++corner) {
            part->Get<kPoolIndices>()[v + corner] = std::uint16_t(v + corner);
            part->SetVertexUV(v + corner, kWholePicture[corner]);
        }
    }
    part->SetMaterial(EffectFrames("pc_shatteredglass.bfb", EffectFrames::kInSpace).GetAt(0));
    mModel->SetSortedDraw(true, true);
    mModel->UpdateTransform();
    ShowSplinters();
    UpdateMesh();
}

void GlassShardSet::ShowSplinters()
{
    std::size_t vertex = 4 * mShards.size();
    for (const GlassPattern::Splinter& splinter : mPattern.splinters) {
        for (const BFVector2& corner : splinter.corners) {
            mModel->GetPositions()[vertex++] = mOrigin + mToWorld.Rotate(Lift(corner));
        }
    }
}

void GlassShardSet::AddHole(const Hit& hit)
{
    constexpr float kBulletHole = 0.12f, kSame = 0.08f;
    const BFVector2 centre = ToPlane(hit.point);
    const auto isNear = [&centre](const BFVector2& point, float distance) {
        const BFVector2 way = point - centre;
        return way.x * way.x + way.y * way.y < distance;
    };
    if (!HasStandingShards() ||
        std::ranges::any_of(mCracks, [&](const Crack& crack) { return isNear(crack.centre, kSame); })) {
        return;
    }
    mCracks.push_back({centre});
    const float radius = hit.radius > 0 ? hit.radius : kBulletHole;
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        if (isNear(mPattern.shards[i].GetCentre(), radius * radius)) {
            Break(i, BFRandom::GetShared().GetFloatInRange(2, 4) * hit.direction);
        }
    }
    DropHangingShards();
    PlayBreakSound();
}

void GlassShardSet::PlayBreakSound() const
{
    const float size = std::sqrt(mArea);
    PlaySoundAt(size < 1 ? kSmallBreak : size < 2 ? kMiddleBreak : kLargeBreak, mOrigin);
}

void GlassShardSet::BlowOut(const BFVector3& from, float force)
{
    constexpr float kSpeed = 0.05f;
    if (force > 0 && HasStandingShards()) {
        PlayBreakSound();
    }
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        const BFVector3 away = (mShards[i].position - from).GetNormalized();
        const float part = BFRandom::GetShared().GetFloatInRange(0.25f, 1);
        Break(i, force > 0 ? force * part * kSpeed * away : BFVector3{0, 0, -1});
    }
}

void GlassShardSet::Break(std::size_t index, const BFVector3& velocity)
{
    constexpr float kFirstTest = 0.15f; // random, to spread the tests over several frames
    Shard& shard = mShards[index];
    if (shard.phase != Phase::Stands) {
        return;
    }
    shard.phase = Phase::Flies;
    shard.velocity = velocity;
    shard.lastChecked = shard.position;
    shard.time = kFirstTest + BFRandom::GetShared().GetFloatInRange(0, kFirstTest);
    if (--mStanding == 0) {
        mAge = 0; // mAge now measures how long the shards lie on the ground
    }
}

// Only shards that are connected to the frame, directly or through others, stay.
void GlassShardSet::DropHangingShards()
{
    std::vector<bool> isHeld(mShards.size());
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        isHeld[i] = mPattern.shards[i].isAnchored && mShards[i].phase == Phase::Stands;
    }
    const auto passOn = [&](const std::array<int, 2>& joint) {
        const auto a = std::size_t(joint[0]), b = std::size_t(joint[1]);
        const bool passes =
            isHeld[a] != isHeld[b] && mShards[a].phase == Phase::Stands && mShards[b].phase == Phase::Stands;
        if (passes) {
            isHeld[a] = isHeld[b] = true;
        }
        return passes;
    };
    while (std::ranges::count_if(mPattern.joints, passOn) > 0) {
    }
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        if (!isHeld[i]) {
            Break(i, {0, 0, -1});
        }
    }
}

// Whether cracks have reached most cells of a grid over the pane.
bool GlassShardSet::IsCrackedAllOver() const
{
    constexpr float kField = 0.35f, kMostCracked = 0.6f;
    const BFVector3 size = mExtent.max - mExtent.min;
    const int columns = std::max(1, int(std::lround(size.x / kField)));
    const int rows = std::max(1, int(std::lround(size.y / kField)));
    int cracked = 0;
    for (int i = 0; i < columns * rows; ++i) {
        const float x = mExtent.min.x + (float(i % columns) + 0.5f) * kField;
        const float y = mExtent.min.y + (float(i / columns) + 0.5f) * kField;
        cracked += std::ranges::any_of(mCracks, [x, y](const Crack& crack) {
            const float way = std::max(std::abs(crack.centre.x - x), std::abs(crack.centre.y - y));
            return way < crack.radius + kField / 2;
        });
    }
    return float(cracked) >= kMostCracked * float(columns * rows);
}

void GlassShardSet::SpreadCracks(float seconds)
{
    constexpr float kFirstTime = 0.2f, kSlowing = 4.5f;
    if (mAge < kFirstTime || mCracks.empty() || !HasStandingShards()) {
        return;
    }
    const std::size_t before = mStanding;
    for (Crack& crack : mCracks) {
        crack.radius += seconds * crack.speed; // first, so that cracks end equally far at any frame rate
        crack.speed -= std::min(seconds * kSlowing, 1.0f) * crack.speed;
        for (std::size_t i = 0; i < mShards.size(); ++i) {
            const BFVector2 way = mPattern.shards[i].GetCentre() - crack.centre;
            if (std::hypot(way.x, way.y) < crack.radius) {
                Break(i, {0, 0, -1});
            }
        }
    }
    if (IsCrackedAllOver()) {
        BlowOut({}, 0);
    } else if (mStanding != before) {
        DropHangingShards();
    }
}

void GlassShardSet::Bounce(Shard& shard, const BFVector3& point, const BFVector3& normal)
{
    constexpr float kAbove = 0.01f, kFloor = 0.775f, kSlow = 0.95f;
    constexpr int kHeard = 8; // one bounce in this many makes a sound
    shard.position = point + kAbove * normal;
    if (++mBounces % kHeard == 0) {
        PlaySoundAt(kBounce, point);
    }
    const float speed = shard.velocity.Length() * (normal.z >= kFloor ? 0.55f : 0.85f);
    const BFVector3 away = shard.velocity - 2 * shard.velocity.Dot(normal) * normal;
    shard.velocity = speed * Scatter(away, BFRandom::GetShared());
    shard.axis = -shard.axis;
    shard.spin /= 2;
    if (speed <= kSlow) {
        shard.phase = Phase::Lies;
        shard.time = kRestTime;
        shard.angle = 0;
        shard.orientation.SetFromTwoVectors({0, 0, 1}, normal);
    }
}

void GlassShardSet::Fly(std::size_t index, float seconds)
{
    constexpr float kDrag = 1.1f, kTestPeriod = 0.15f;
    Shard& shard = mShards[index];
    shard.velocity += seconds * OzeGameConstants::kGravity * OzeGameConstants::kUp;
    shard.velocity -= std::min(seconds * kDrag, 1.0f) * shard.velocity;
    shard.position += seconds * shard.velocity;
    shard.angle = std::fmod(shard.angle + seconds * shard.spin, 2 * kBFPi);
    shard.time -= seconds;
    if (shard.time > 0) {
        return;
    }
    shard.time = kTestPeriod;
    BFRayCastResult hit;
    const BFVector3 way = shard.position - shard.lastChecked;
    const BFSimEntity* const pane = OzeSimulationMgr::Get()->GetSimObjectFromID(mPane.key);
    if (!way.IsZero() && BFSimScene::Get()->CastRay({shard.lastChecked, way.GetNormalized()}, hit,
                                                    way.Length(), pane, kPastPeopleRay)) {
        Bounce(shard, hit.mPoint, hit.mNormal);
    }
    shard.lastChecked = shard.position;
}

// A pane may be part of a door: the shards still standing in it move along.
void GlassShardSet::FollowPane()
{
    const OzeSimController* const pane = OzeSimulationMgr::Get()->GetSimObjectFromID(mPane.key);
    if (!pane || !pane->mNode) {
        return;
    }
    const BFTransform place = pane->mNode->GetWorld(), last = mPanePlace.value_or(place);
    mPanePlace = place;
    if (place.position == last.position && place.rotation.r0 == last.rotation.r0 &&
        place.rotation.r1 == last.rotation.r1) {
        return;
    }
    mOrigin = place.TransformPoint(last.ToLocalPoint(mOrigin));
    mToWorld = BFQuaternion::FromMatrix(place.rotation) *
               BFQuaternion::FromMatrix(last.rotation).Conjugate() * mToWorld;
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        if (mShards[i].phase == Phase::Stands) {
            mShards[i].position = mOrigin + mToWorld.Rotate(Lift(mPattern.shards[i].GetCentre()));
            mShards[i].orientation = mToWorld;
        }
    }
    ShowSplinters();
    UpdateMesh();
}

void GlassShardSet::Update(float seconds)
{
    constexpr float kLongestFall = 30;
    mAge += seconds;
    FollowPane();
    SpreadCracks(seconds);
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        Shard& shard = mShards[i];
        if (shard.phase == Phase::Flies) {
            Fly(i, seconds);
            if (shard.position.z < mOrigin.z - kLongestFall) { // fallen out of the world
                shard.phase = Phase::Gone;
                shard.alpha = 0;
            }
        } else if (shard.phase == Phase::Lies) {
            shard.time -= seconds;
            shard.alpha = std::clamp(1 + shard.time / kFadeTime, 0.0f, 1.0f);
            shard.phase = shard.alpha > 0 ? Phase::Lies : Phase::Gone;
        }
    }
}

bool GlassShardSet::IsGone() const
{
    constexpr float kLongest = 30;
    return (!HasStandingShards() && mAge >= kLongest) ||
           std::ranges::all_of(mShards, [](const Shard& shard) { return shard.phase == Phase::Gone; });
}

bool GlassShardSet::KeepSplinters()
{
    const auto isBroken = [](const BFSimEntity* thing) {
        return static_cast<const OzeSimController*>(thing)->IsDead();
    };
    const OzeSimController* const pane = OzeSimulationMgr::Get()->GetSimObjectFromID(mPane.key);
    const bool hasFrame = pane && std::ranges::none_of(pane->GetParents(), isBroken);
    if (!hasFrame || !isBroken(pane) || mPattern.splinters.empty()) {
        return false;
    }
    if (mShards.size() > 1) { // one faded shard replaces them all, which saves time and memory
        mShards = {{.alpha = 0, .phase = Phase::Gone}};
        mPattern.shards.resize(1);
        mPattern.joints.clear();
        mCracks.clear();
        for (GlassPattern::Splinter& splinter : mPattern.splinters) {
            splinter.shard = 0;
        }
        BuildMesh();
    }
    return true;
}

void GlassShardSet::ShowShard(std::size_t index)
{
    const Shard& shard = mShards[index];
    const GlassPattern::Shard& piece = mPattern.shards[index];
    const BFQuaternion turn = shard.orientation * BFQuaternion().SetFromAxisAngle(shard.axis, shard.angle);
    const BFVector2 centre = piece.GetCentre();
    const std::uint32_t colour = BFColor{mLight.red, mLight.green, mLight.blue, shard.alpha}.ToARGB();
    for (std::size_t corner = 0; corner < 4; ++corner) {
        const std::size_t vertex = 4 * index + corner;
        mModel->GetPositions()[vertex] = shard.position + turn.Rotate(Lift(piece.corners[corner] - centre));
        mModel->GetPart(0).Get<kPackedColours>()[vertex] = colour;
    }
}

void GlassShardSet::UpdateMesh()
{
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        ShowShard(i);
    }
    const std::span<std::uint32_t> colours = mModel->GetPart(0).Get<kPackedColours>();
    for (std::size_t i = 0; i < mPattern.splinters.size(); ++i) {
        const bool isSeen = mShards[std::size_t(mPattern.splinters[i].shard)].phase != Phase::Stands;
        std::fill_n(&colours[4 * (mShards.size() + i)], 4, isSeen ? mLight.ToARGB() : 0);
    }
    mModel->GetVertexPool()->revision.MarkChanged();
    mModel->GetPart(0).MarkChanged(kPackedColours);
    mModel->ComputeLocalSphere();
    mModel->UpdateTransform();
}

void GlassShardSet::Draw(BFCamera& camera)
{
    constexpr float kFrame = 0.3f; // distance from a corner of the pane to the opening that it fills
    if (!mPane.room || mPane.room->IsVisibleThisFrame({mOrigin, kFrame})) {
        if (!IsGone()) { // splinters alone never change
            UpdateMesh();
        }
        mModel->Draw(camera, kEffectCategory);
    }
}

void GlassShardSet::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mPane.key);
    WriteBytes(out, mPane.room ? std::int32_t(mPane.room->GetIndex()) : -1);
    WriteBytes(out, mToWorld);
    WriteBytes(out, mOrigin);
    WriteBytes(out, mAge);
    WriteAll(out, mPattern.shards);
    WriteAll(out, mPattern.joints);
    WriteAll(out, mPattern.splinters);
    WriteAll(out, mShards);
    WriteAll(out, mCracks);
}

bool GlassShardSet::ReadBin(std::istream& in)
{
    ReadBytes(in, mPane.key);
    const auto room = ReadBytes<std::uint32_t>(in);
    ReadBytes(in, mToWorld);
    ReadBytes(in, mOrigin);
    ReadBytes(in, mAge);
    ReadAll(in, mPattern.shards);
    ReadAll(in, mPattern.joints);
    ReadAll(in, mPattern.splinters);
    ReadAll(in, mShards);
    ReadAll(in, mCracks);
    const auto isShard = [this](int index) { return 0 <= index && std::size_t(index) < mShards.size(); };
    if (!in || mShards.size() != mPattern.shards.size() ||
        !std::ranges::all_of(mPattern.joints,
                             [&](const auto& j) { return isShard(j[0]) && isShard(j[1]); }) ||
        !std::ranges::all_of(mPattern.splinters, isShard, &GlassPattern::Splinter::shard)) {
        return false;
    }
    const BFMapScene& scene = *BFMapScene::Get();
    mPane.room = room < scene.GetRooms().size() ? scene.GetRooms()[room].get() : nullptr;
    mLight = mPane.room ? RoomLights::GetEffectLight(*mPane.room, mOrigin) : BFColor();
    for (std::size_t i = 0; i < mShards.size(); ++i) {
        mStanding += mShards[i].phase == Phase::Stands;
    }
    MeasurePane();
    BuildMesh();
    return true;
}
