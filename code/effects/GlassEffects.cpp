#include "code/effects/GlassEffects.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/scene/nodes/BFGroupNode.h"

namespace {

// The two upper bits of each number select the corner of a triangle, the others the triangle.
std::vector<BFVector3> GetOutline(const BFPolygonalModelBase& model, std::span<const std::int16_t> corners)
{
    std::vector<BFVector3> outline;
    const BFPolygonalGeometry& part = model.GetPart(0);
    for (const std::int16_t corner : corners) {
        const std::uint32_t face = std::uint16_t(corner) & 0x3FFF, which = std::uint16_t(corner) >> 14;
        if (face >= part.GetFaceCount() || which > 2) {
            return {};
        }
        outline.push_back(part.GetPosition(part.Get<kFaces>()[face][which]));
    }
    return outline.size() < 3 ? std::vector<BFVector3>() : outline;
}

// The rectangle halfway between the two largest sides of a box.
std::vector<BFVector3> GetMiddle(const BFBox& box)
{
    const BFVector3 size = box.max - box.min, middle = 0.5f * (box.min + box.max);
    const BFVector3 x = {size.x / 2, 0, 0}, y = {0, size.y / 2, 0}, z = {0, 0, size.z / 2};
    const bool isThinX = size.x <= size.y && size.x <= size.z, isThinY = !isThinX && size.y <= size.z;
    const BFVector3 across = isThinX ? y : x, up = isThinX || isThinY ? z : y;
    return {middle - across - up, middle + across - up, middle + across + up, middle - across + up};
}

} // namespace

GlassShardSet* GlassEffects::Find(std::int32_t key) const
{
    const auto found =
        std::ranges::find_if(mPanes, [key](const auto& pane) { return pane->GetKey() == key; });
    return found == mPanes.end() ? nullptr : found->get();
}

void GlassEffects::ShatterGlass(std::int32_t key, BFGroupNode& pane, std::span<const std::int16_t> outline,
                                BFRoom* room, const Break& hit)
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    auto* const model = dynamic_cast<BFPolygonalModelBase*>(pane.FindFirstModel(true));
    if (!model) {
        return;
    }
    GlassShardSet::Pane broken = {key, model->GetWorld(), GetOutline(*model, outline), room};
    if (broken.outline.empty()) {
        broken.outline = GetMiddle(model->GetLocalBox());
    }
    const GlassShardSet::Hit first = {hit.point, hit.direction, hit.radius, hit.force > 0};
    mPanes.push_back(
        std::make_unique<GlassShardSet>(broken, first, state.GetOptions()->mVideo.mParticleDetail));
    HitGlass(key, hit);
}

bool GlassEffects::IsGlassStanding(std::int32_t key) const
{
    const GlassShardSet* const pane = Find(key);
    return pane && pane->HasStandingShards();
}

void GlassEffects::HitGlass(std::int32_t key, const Break& hit)
{
    if (GlassShardSet* const pane = Find(key); pane && hit.force > 0) {
        pane->BlowOut(hit.point, hit.force);
    } else if (pane) {
        pane->AddHole({hit.point, hit.direction, hit.radius});
    }
}

void GlassEffects::UpdateGlass(float seconds)
{
    std::erase_if(mPanes, [](const auto& pane) { return pane->IsGone() && !pane->KeepSplinters(); });
    for (const std::unique_ptr<GlassShardSet>& pane : mPanes) {
        pane->Update(seconds);
    }
}

void GlassEffects::DrawGlass(BFCamera& camera)
{
    for (const std::unique_ptr<GlassShardSet>& pane : mPanes) {
        pane->Draw(camera);
    }
}

void GlassEffects::WriteGlass(std::ostream& out) const
{
    WriteBytes(out, std::uint32_t(mPanes.size()));
    for (const std::unique_ptr<GlassShardSet>& pane : mPanes) {
        pane->WriteBin(out);
    }
}

void GlassEffects::ReadGlass(std::istream& in)
{
    constexpr std::uint32_t kSmallest = 60; // the shortest possible record
    mPanes.clear();
    for (std::uint32_t count = ReadCount(in, kSmallest); count > 0; --count) {
        auto pane = std::make_unique<GlassShardSet>();
        if (!pane->ReadBin(in)) {
            in.setstate(std::ios::failbit);
            return;
        }
        mPanes.push_back(std::move(pane));
    }
}
