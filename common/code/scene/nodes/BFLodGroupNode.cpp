/*
 * Draws one child of a group, chosen by how large the group's bounding sphere appears in the view.
 * The level ranges are read and written after the group's own data, and the index of a range is
 * also the index of the child it selects. Picking ignores the ranges and tests the first child.
 */
#include "common/code/scene/nodes/BFLodGroupNode.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/nodes/BFNodeKind.h"
#include "common/code/scene/nodes/BFRayPick.h"
#include "common/code/scene/view/BFCamera.h"

namespace {

const BFNodeKind kKind(kLodGroupNode, BFNodeKind::MakeNew<BFLodGroupNode>);

} // namespace

bool BFLodGroupNode::ReadLevels(std::istream& in) // all minimums, then all maximums
{
    mLevels.resize(ReadCount(in, sizeof(Level)));
    for (Level& level : mLevels) {
        ReadBytes(in, level.min);
    }
    for (Level& level : mLevels) {
        ReadBytes(in, level.max);
    }
    return bool(in);
}

bool BFLodGroupNode::ReadBinary(std::istream& in)
{
    // The levels follow the group's data, so they can be read only once that has succeeded.
    return BFGroupNode::ReadBinary(in) && ReadLevels(in);
}

bool BFLodGroupNode::WriteBinary(std::ostream& out)
{
    if (!BFGroupNode::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, std::uint32_t(mLevels.size()));
    // Must match ReadLevels: two levels are stored as min, min, max, max.
    for (const Level& level : mLevels) {
        WriteBytes(out, level.min);
    }
    for (const Level& level : mLevels) {
        WriteBytes(out, level.max);
    }
    return bool(out);
}

bool BFLodGroupNode::LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version)
{
    return BFGroupNode::LoadPOB(in, fileVersion, version) && ReadLevels(in);
}

BFRef<BFGroupNode> BFLodGroupNode::Copy()
{
    auto copy = BFRef<BFLodGroupNode>::Take(new BFLodGroupNode);
    copy->CopyGroup(*this);
    copy->mLevels = mLevels;
    return copy;
}

std::size_t BFLodGroupNode::ChooseLevel(const BFCamera& camera)
{
    const BFView& view = camera.GetView();
    const float distance = BFVector3::Distance(GetWorld().position, camera.GetSceneEye());
    // Grows with distance: a radius of 5 at a distance of 100 is 0.05, which in a view 0.5 wide is
    // a tenth, giving 0.9. Close up the value can be negative.
    const float size = 1 - GetWorldSphere().radius / distance / (view.right - view.left);
    for (std::size_t i = mLevels.size(); i-- > 0;) { // where levels overlap, the last one counts
        // The minimum is inclusive and the maximum exclusive, so adjoining ranges never both
        // match.
        if (mLevels[i].min <= size && size < mLevels[i].max) {
            return i;
        }
    }
    // Sizes outside all ranges, and groups without levels, use the first child.
    return 0;
}

void BFLodGroupNode::Draw(BFCamera& camera, int category)
{
    if (IsHidden()) {
        return;
    }
    const std::size_t level = ChooseLevel(camera);
    BFCamera::PlaneMask planes = 0;
    // There can be more levels than children; a level without a child draws nothing.
    if (!camera.CullSphereMasked(GetWorldSphere(), planes) && level < GetChildren().size()) {
        DrawChild(*GetChildren()[level], camera, category);
    }
    // Needed after culling too, so that the next node is tested against the same planes as this
    // one.
    camera.RestorePlanes(planes);
}

bool BFLodGroupNode::IntersectRay(const BFRay& ray, BFRayPick& pick)
{
    if (PickBounds(ray, pick) && !GetChildren().empty()) {
        BFXformObject& finest = *GetChildren().front();
        // A shared child has to be placed under this group before its geometry is tested.
        if (finest.IsShared()) {
            finest.PlaceShared(*this);
        }
        finest.IntersectRay(ray, pick);
    }
    return pick.IsDone();
}
