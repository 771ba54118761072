/*
 * Holds the children of a scene node and carries drawing, picking, bounds and settings down the
 * tree. A child normally points back to its group as parent, but a shared child has no single
 * parent and takes its place from whichever group is using it. ComputeWorld must have run before
 * bounds, culling and picking give current results. Drawing changes renderer and camera state on
 * the way down and puts it back on the way up, so siblings do not affect one another.
 */
#include "common/code/scene/nodes/BFGroupNode.h"

#include "common/code/core/BFIntersect.h"
#include "common/code/scene/nodes/BFRayPick.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

#include <array>

namespace {

void Add(BFBox& box, const BFBox& other)
{
    if (other.min.x <= other.max.x) { // an inverted box is empty
        box.AddPoint(other.min);
        box.AddPoint(other.max);
    }
}

// Attached nodes have the same parent as the node that they belong to.
void SetParentOfAll(BFXformObject& node, BFGroupNode* parent)
{
    node.SetParent(parent);
    const BFGroupNode* group = node.AsGroup();
    // Follows the chain of attached nodes to its end. A node that is not a group has no chain.
    for (BFGroupNode* next = group ? group->GetAttachedNode() : nullptr; next;
         next = next->GetAttachedNode()) {
        next->SetParent(parent);
    }
}

} // namespace

// Without recurse, child groups are left out entirely, so the call stops at the direct children
// that are not groups. With it, a child group's own override continues downwards.
template <class Call> void BFGroupNode::PassDown(bool recurse, Call call)
{
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (recurse || !child->IsGroup()) {
            call(*child);
        }
    }
}

BFGroupNode::~BFGroupNode()
{
    // Children may outlive the group through other references, so their parent pointers are
    // cleared here. The attached node's link back is cleared below for the same reason.
    ReleaseAllChildren();
    if (mAttachedNode) {
        mAttachedNode->mAttachedTo = nullptr;
    }
}

void BFGroupNode::AddChild(const BFRef<BFXformObject>& node)
{
    // A null node or one that is already a child is ignored, so a child is never listed twice.
    if (!node || std::ranges::find(mChildren, node) != mChildren.end()) {
        return;
    }
    mChildren.push_back(node);
    if (!node->IsShared()) {
        SetParentOfAll(*node, this);
    }
}

BFRef<BFXformObject> BFGroupNode::RemoveChild(const BFXformObject& node)
{
    const auto child = std::ranges::find(mChildren, &node, &BFRef<BFXformObject>::Get);
    // If the node is not found, the index equals the size, and RemoveChildAt answers that with an
    // empty reference.
    return RemoveChildAt(std::size_t(child - mChildren.begin()));
}

void BFGroupNode::ReplaceChild(const BFXformObject& node, const BFRef<BFXformObject>& other)
{
    const auto child = std::ranges::find(mChildren, &node, &BFRef<BFXformObject>::Get);
    if (child != mChildren.end()) {
        // The new node takes the same position, which keeps the drawing order, and `old` holds the
        // previous one until its parent is cleared. The new node must not be null.
        const BFRef<BFXformObject> old = std::exchange(*child, other);
        old->SetParent(nullptr);
        other->SetParent(this);
    }
}

BFRef<BFXformObject> BFGroupNode::RemoveChildAt(std::size_t index)
{
    if (index >= mChildren.size()) {
        return {};
    }
    // Taken out before the erase, so the caller receives the reference that the list held.
    BFRef<BFXformObject> node = std::move(mChildren[index]);
    mChildren.erase(mChildren.begin() + std::ptrdiff_t(index));
    // A child that has since been added to another group has that group as its parent and must
    // keep it.
    if (node->GetParent() == this) {
        SetParentOfAll(*node, nullptr);
    }
    return node;
}

void BFGroupNode::ReleaseAllChildren()
{
    // Removing from the end means that no remaining child has to move.
    while (!mChildren.empty()) {
        RemoveChildAt(mChildren.size() - 1);
    }
}

std::vector<BFRef<BFXformObject>> BFGroupNode::DetachAllChildren()
{
    std::vector<BFRef<BFXformObject>> children = mChildren;
    ReleaseAllChildren();
    return children;
}

BFGroupNode* BFGroupNode::SetAttachedNode(const BFRef<BFGroupNode>& node)
{
    if (mAttachedNode) {
        // The old link is cleared before the new one is set. In the other order, attaching the
        // same node again would leave it without its link back.
        mAttachedNode->mAttachedTo = nullptr;
    }
    mAttachedNode = node;
    if (node) {
        node->mAttachedTo = this;
    }
    return node.Get();
}

void BFGroupNode::Draw(BFCamera& camera, int category)
{
    if (IsHidden()) {
        return;
    }
    BFRenderer& renderer = *BFRenderer::Get();
    const bool alternateVision = renderer.GetAlternateVision();
    const float fade = renderer.GetDrawFade();
    if (mGroupFlags & kNormalVision) {
        renderer.SetAlternateVision(false);
    }
    // Opacities multiply down the tree: a group at 0.5 inside another at 0.5 draws its children at
    // 0.25. The saved value is put back afterwards for the siblings.
    renderer.SetDrawFade(fade * mOpacity);
    DrawVisible(camera, category);
    renderer.SetDrawFade(fade);
    renderer.SetAlternateVision(alternateVision);
}

bool BFGroupNode::DrawVisible(BFCamera& camera, int category)
{
    BFCamera::PlaneMask planes = 0;
    const bool isVisible =
        !camera.mCulling || !IsCulled() || !camera.CullSphereMasked(GetWorldSphere(), planes);
    if (isVisible) {
        // The group's lights apply only while its children are drawn, so each push needs the pop
        // below.
        PushLights(camera);
        for (const BFRef<BFXformObject>& child : mChildren) {
            DrawChild(*child, camera, category);
        }
        PopLights(camera);
    }
    camera.RestorePlanes(planes);
    return isVisible;
}

void BFGroupNode::DrawChild(BFXformObject& child, BFCamera& camera, int category)
{
    if (child.IsShared()) {
        // Another group may have placed the shared child elsewhere since, so it is placed again
        // right before each use.
        child.PlaceShared(*this);
    }
    child.Draw(camera, category);
}

// Returns whether the children should be searched. That is false for a hidden group, for a miss,
// and when the hit on the bounds already ends the search.
bool BFGroupNode::PickBounds(const BFRay& ray, BFRayPick& pick)
{
    if (IsHidden() || !RayHitsBounds(ray)) {
        return false;
    }
    if (pick.trianglesOnly) {
        return true;
    }
    pick.AddHit({.node = this, .serial = GetSerial()});
    return !pick.boundsEndSearch;
}

bool BFGroupNode::IntersectRay(const BFRay& ray, BFRayPick& pick)
{
    if (PickBounds(ray, pick)) {
        for (const BFRef<BFXformObject>& child : mChildren) {
            if (pick.IsDone()) {
                break;
            }
            if (child->IsShared()) {
                child->PlaceShared(*this);
            }
            child->IntersectRay(ray, pick);
        }
    }
    return pick.IsDone();
}

void BFGroupNode::ResetTransform()
{
    for (const BFRef<BFXformObject>& child : mChildren) {
        child->ResetTransform();
    }
    BFXformObject::ResetTransform();
}

void BFGroupNode::ComputeWorld()
{
    // The group comes first, because the children's world transforms build on it.
    ComputeWorldTransform();
    for (const BFRef<BFXformObject>& child : mChildren) {
        child->ComputeWorld();
    }
}

void BFGroupNode::ComputeWorldBounds()
{
    bool isFirst = true;
    // An empty group gets a sphere of radius 0 at its own position.
    BFSphere sphere = {GetWorld().position, 0};
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (child->IsLight()) {
            continue;
        }
        // The world sphere of a shared child depends on the group that placed it last, so its
        // local sphere is transformed by this group instead.
        const BFSphere next =
            child->IsShared() ? GetWorld().TransformSphere(child->GetLocalSphere()) : child->GetWorldSphere();
        // The first child replaces the starting point instead of merging with it. For a group at x
        // = 0 with one child at x = 10 and radius 1, merging would give a center of 5.5 and a
        // radius of 5.5.
        sphere = isFirst ? next : BFSphere::Merge(sphere, next);
        isFirst = false;
    }
    SetWorldSphere(sphere);
}

BFBox BFGroupNode::GetChildrenBoundingBox(bool inParentFrame, bool includeGroups)
{
    BFBox box = GetLocalBox();
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (child->IsModel() || child->GetNodeType() == kParticleEmitter) {
            if (child->IsShared()) {
                child->PlaceShared(*this);
            }
            Add(box, child->GetLocalBox());
        } else if (BFGroupNode* group = child->AsGroup()) {
            if (includeGroups) {
                Add(box, group->GetChildrenBoundingBox(true, true));
            }
        } else {
            // Other kinds of children have no box here and add only the group's origin.
            box.AddPoint({});
        }
    }
    // Nothing has been added, so the inverted box becomes an empty one at the origin before its
    // size is used below.
    if (box.min.x > box.max.x) {
        box = {};
    }
    if (inParentFrame) {
        const BFTransform& local = GetLocal();
        const BFVector3 half = (box.max - box.min) / 2;
        const BFVector3 center = local.TransformPoint(box.GetCenter());
        BFVector3 reach;
        // Each half side is rotated, and the absolute parts are summed to get an upright box
        // around the turned one. With half sides (2, 1, 0), a quarter turn about z and scale 1,
        // the axes are (0, 2, 0) and (-1, 0, 0), so the reach is (1, 2, 0).
        for (const BFVector3& axis :
             {local.rotation.r0 * half.x, local.rotation.r1 * half.y, local.rotation.r2 * half.z}) {
            reach += local.scale * BFVector3{std::abs(axis.x), std::abs(axis.y), std::abs(axis.z)};
        }
        box.Set(center - reach, center + reach);
    }
    return box;
}

void BFGroupNode::SetVersion(std::int32_t version)
{
    BFXformObject::SetVersion(version);
    PassDown(true, [=](BFXformObject& child) { child.SetVersion(version); });
}

std::uint32_t BFGroupNode::SetSortedDraw(bool on, bool propagate)
{
    if (propagate) {
        // The children receive true as well, so nested groups pass the setting on to their own
        // children.
        PassDown(true, [=](BFXformObject& child) { child.SetSortedDraw(on, true); });
    }
    return BFXformObject::SetSortedDraw(on, propagate);
}

std::uint32_t BFGroupNode::SetBatchedDraw(bool on, bool propagate)
{
    if (propagate) {
        PassDown(true, [=](BFXformObject& child) { child.SetBatchedDraw(on, true); });
    }
    return BFXformObject::SetBatchedDraw(on, propagate);
}

std::uint32_t BFGroupNode::SetDrawGroup(std::uint32_t group, bool propagate)
{
    if (propagate) {
        PassDown(true, [=](BFXformObject& child) { child.SetDrawGroup(group, true); });
    }
    return BFXformObject::SetDrawGroup(group, propagate);
}

void BFGroupNode::RefreshMaterial()
{
    PassDown(true, [](BFXformObject& child) { child.RefreshMaterial(); });
}

void BFGroupNode::SetAnimSetting1(int value)
{
    PassDown(true, [=](BFXformObject& child) { child.SetAnimSetting1(value); });
}

void BFGroupNode::SetAnimSetting2(int value, bool recurse)
{
    PassDown(recurse, [=](BFXformObject& child) { child.SetAnimSetting2(value, recurse); });
}

void BFGroupNode::SetAnimSetting3(int value, bool recurse)
{
    PassDown(recurse, [=](BFXformObject& child) { child.SetAnimSetting3(value, recurse); });
}

void BFGroupNode::SetAnimSetting4(std::uint8_t value, bool recurse)
{
    PassDown(recurse, [=](BFXformObject& child) { child.SetAnimSetting4(value, recurse); });
}

void BFGroupNode::ResetAnimSetting(bool recurse)
{
    PassDown(recurse, [=](BFXformObject& child) { child.ResetAnimSetting(recurse); });
}

void BFGroupNode::SampleAnimation(float& moving, float& turning, bool recurse)
{
    // Both values are captured by reference, so all children work on the caller's variables.
    PassDown(recurse, [&](BFXformObject& child) { child.SampleAnimation(moving, turning, recurse); });
}

void BFGroupNode::SetSkinnedModelPair(float weight, float speed)
{
    PassDown(true, [=](BFXformObject& child) { child.SetSkinnedModelPair(weight, speed); });
}
