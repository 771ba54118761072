#include "common/code/scene/nodes/BFOrientedGroupNode.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/nodes/BFNodeKind.h"
#include "common/code/scene/view/BFCamera.h"

namespace {

const BFNodeKind kKind(kOrientedGroupNode, BFNodeKind::MakeNew<BFOrientedGroupNode>);

} // namespace

bool BFOrientedGroupNode::ReadBinary(std::istream& in)
{
    if (!BFGroupNode::ReadBinary(in)) {
        return false;
    }
    mMode = Mode(ReadBytes<std::uint32_t>(in));
    return bool(in);
}

bool BFOrientedGroupNode::WriteBinary(std::ostream& out)
{
    if (!BFGroupNode::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, std::uint32_t(mMode));
    return bool(out);
}

bool BFOrientedGroupNode::LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version)
{
    if (!BFGroupNode::LoadPOB(in, fileVersion, version)) {
        return false;
    }
    mMode = Mode(ReadBytes<std::uint32_t>(in));
    return bool(in);
}

BFRef<BFGroupNode> BFOrientedGroupNode::Copy()
{
    auto copy = BFRef<BFOrientedGroupNode>::Take(new BFOrientedGroupNode);
    copy->CopyGroup(*this);
    copy->mMode = mMode;
    copy->mBase = mBase;
    return copy;
}

void BFOrientedGroupNode::ComputeWorldTransform()
{
    BFGroupNode::ComputeWorldTransform();
    mBase = GetWorld();
}

void BFOrientedGroupNode::Draw(BFCamera& camera, int category)
{
    if (IsHidden()) {
        return;
    }
    SetWorldRotation(GetTurn(camera) * mBase.rotation);
    for (const BFRef<BFXformObject>& child : GetChildren()) {
        if (!child->IsShared()) {
            child->ComputeWorld();
        }
        DrawChild(*child, camera, category);
    }
}

// Returns the rotated axes in the node's space. Billboards face along x, with kFollowsCamera along z.
BFMatrix3 BFOrientedGroupNode::GetTurn(const BFCamera& camera) const
{
    switch (mMode) {
    case kFacesEye:
    case kStaysUpright: {
        const BFVector3 toEye = mBase.ToLocalPoint(camera.GetSceneEye());
        const BFVector3 level = BFVector3{toEye.x, toEye.y, 0}.GetNormalized();
        if (level.IsZero()) {
            return {}; // directly above or below: no direction to turn to
        }
        const BFMatrix3 turn = {level, {-level.y, level.x, 0}, {0, 0, 1}};
        if (mMode == kStaysUpright) {
            return turn;
        }
        const BFVector3 x = toEye.GetNormalized();
        return {x, turn.r1, x.Cross(turn.r1)};
    }
    case kFollowsCamera: {
        const BFView view = camera.GetSceneView();
        const BFVector3 forward = mBase.ToLocalVector(view.forward), up = mBase.ToLocalVector(view.up);
        return {up.Cross(forward), up, forward};
    }
    }
    return {};
}
