/*
 * Walks a group's tree to find, collect or change the nodes below it. VisitModels, VisitBranches
 * and FindGroup hold the shared traversals, to which other methods pass a visitor or test; a few
 * methods loop over mChildren themselves. Children are taken in their stored order. Attached nodes
 * are entered by VisitBranches, and by VisitModels and CollectGroups if attached is set. Plain
 * pointers in the results hold no reference, so the tree or the caller must keep those nodes
 * alive.
 */
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/particles/BFParticleEmitter.h"

namespace {

BFString Lower(std::string_view text)
{
    BFString lower(text);
    lower.MakeLower();
    return lower;
}

} // namespace

// Stops and returns true as soon as the visitor returns true.
template <class Visitor> bool BFGroupNode::VisitModels(bool recurse, Visitor visitor, bool attached)
{
    // The visitor is passed on by value, so it must capture its result by reference, as in
    // FindFirstModel. It must not add or remove children, since that would invalidate this loop
    // over mChildren.
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFModelNode* model = child->AsModel()) {
            // A shared model can belong to several groups, so it is told through which one it was
            // reached before the visitor sees it.
            if (model->IsShared()) {
                model->PlaceShared(*this);
            }
            if (visitor(*model)) {
                return true;
            }
        } else if (BFGroupNode* group = recurse ? child->AsGroup() : nullptr) {
            if (group->VisitModels(true, visitor, attached)) {
                return true;
            }
        }
    }
    // The attached node comes after the children, even if recurse is false, and passing true
    // follows a chain of attached nodes to its end.
    return attached && mAttachedNode && mAttachedNode->VisitModels(recurse, visitor, true);
}

// Visits the direct child groups and the attached node.
template <class Visitor> void BFGroupNode::VisitBranches(Visitor visitor)
{
    // Goes down just one level: callers handle their own models with VisitModels(false) and then
    // call themselves on each branch. With VisitModels(true) instead, a model two groups below the
    // start would be handled three times.
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFGroupNode* group = child->AsGroup()) {
            visitor(*group);
        }
    }
    if (mAttachedNode) {
        visitor(*mAttachedNode);
    }
}

// Returns the first group, at any depth, that passes the test.
template <class Test> BFGroupNode* BFGroupNode::FindGroup(Test test)
{
    // A group is tested before the groups inside it, and its whole subtree before its next
    // sibling. Neither this group nor an attached node is tested.
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFGroupNode* group = child->AsGroup()) {
            if (test(*group)) {
                return group;
            }
            if (BFGroupNode* found = group->FindGroup(test)) {
                return found;
            }
        }
    }
    return nullptr;
}

BFGroupNode* BFGroupNode::FindGroupByPrefix(std::string_view text)
{
    const BFString prefix = Lower(text);
    // The substr call stops at the end of a shorter name, which then simply fails to match. An
    // empty text matches the first group found.
    return FindGroup(
        [&](const BFGroupNode& group) { return Lower(group.mName.View().substr(0, text.size())) == prefix; });
}

BFGroupNode* BFGroupNode::FindGroupContaining(std::string_view text)
{
    return FindGroup([=](const BFGroupNode& group) { return group.mName.Contains(text); });
}

BFModelNode* BFGroupNode::FindModelByPrefix(std::string_view text)
{
    BFModelNode* found = nullptr;
    VisitModels(true, [&](BFModelNode& model) {
        found = model.GetName().View().starts_with(text) ? &model : nullptr;
        return found != nullptr;
    });
    return found;
}

BFModelNode* BFGroupNode::FindFirstModel(bool recurse)
{
    BFModelNode* found = nullptr;
    VisitModels(recurse, [&](BFModelNode& model) {
        found = &model;
        return true;
    });
    return found;
}

BFParticleEmitter* BFGroupNode::FindFirstEmitter(bool recurse)
{
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (child->GetNodeType() == kParticleEmitter) {
            return static_cast<BFParticleEmitter*>(child.Get());
        }
        BFGroupNode* group = recurse ? child->AsGroup() : nullptr;
        if (BFParticleEmitter* found = group ? group->FindFirstEmitter(true) : nullptr) {
            return found;
        }
    }
    return nullptr;
}

// Prefers a direct child at each level, unlike FindFirstModel. If the children are a group holding
// model A and then model B, DetachFirstModel(true) takes B while FindFirstModel(true) returns A.
BFRef<BFModelNode> BFGroupNode::DetachFirstModel(bool recurse)
{
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFModelNode* model = child->AsModel()) {
            // This reference keeps the model alive once RemoveChild has dropped the tree's. The
            // removal changes mChildren, so the loop must be left right after it.
            const BFRef<BFModelNode> detached = model;
            RemoveChild(*model);
            return detached;
        }
    }
    for (const BFRef<BFXformObject>& child : mChildren) {
        BFGroupNode* group = recurse ? child->AsGroup() : nullptr;
        if (BFRef<BFModelNode> detached = group ? group->DetachFirstModel(true) : BFRef<BFModelNode>()) {
            return detached;
        }
    }
    return {};
}

// Tries this group, then the groups below, then the parts of the models. A model's own serial is
// not compared, nor that of other children such as emitters.
BFSceneNode* BFGroupNode::FindBySerial(std::uint16_t serial)
{
    if (GetSerial() == serial) {
        return this;
    }
    BFSceneNode* found = FindGroup([=](const BFGroupNode& group) { return group.GetSerial() == serial; });
    if (!found) {
        VisitModels(true, [&](BFModelNode& model) {
            for (std::uint32_t i = 0; !found && i < model.GetSubMeshCount(); ++i) {
                BFSceneNode* part = model.GetSubMesh(i);
                found = part->GetSerial() == serial ? part : nullptr;
            }
            return found != nullptr;
        });
    }
    return found;
}

// Appends to the vector without clearing it, as the other Collect methods do. Each group precedes
// its descendants, and its attached tree follows its children.
void BFGroupNode::CollectGroups(std::vector<BFGroupNode*>& groups, bool attached)
{
    groups.push_back(this);
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFGroupNode* group = child->AsGroup()) {
            group->CollectGroups(groups, attached);
        }
    }
    if (attached && mAttachedNode) {
        mAttachedNode->CollectGroups(groups, true);
    }
}

void BFGroupNode::CollectChildGroups(std::vector<BFGroupNode*>& groups) const
{
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFGroupNode* group = child->AsGroup()) {
            groups.push_back(group);
        }
    }
}

void BFGroupNode::CollectGroupsNamed(std::string_view name, std::vector<BFGroupNode*>& groups, bool recurse)
{
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFGroupNode* group = child->AsGroup()) {
            if (group->mName == name) {
                groups.push_back(group);
            }
            if (recurse) {
                group->CollectGroupsNamed(name, groups, true);
            }
        }
    }
}

void BFGroupNode::CollectModels(std::vector<BFModelNode*>& models, bool recurse, bool attached)
{
    // Returning false keeps the walk going to the end. A shared model is listed once for each
    // group through which it is reached.
    const auto collect = [&](BFModelNode& model) {
        models.push_back(&model);
        return false;
    };
    VisitModels(recurse, collect, attached);
}

BFHelperPoint* BFGroupNode::FindHelperPoint(std::string_view name, bool recurse)
{
    BFHelperPoint* found = nullptr;
    const BFString lower = Lower(name);
    VisitModels(recurse, [&](BFModelNode& model) {
        auto& points = model.GetHelperPoints();
        const auto point =
            std::ranges::find(points, lower, [](const BFHelperPoint& p) { return Lower(p.name); });
        found = point == points.end() ? nullptr : &*point;
        return found != nullptr;
    });
    return found;
}

// Case matters here, unlike in FindHelperPoint. An empty prefix fits every name, which
// CollectAllHelperPoints uses.
void BFGroupNode::CollectHelperPoints(std::string_view prefix, std::vector<BFHelperPoint*>& points,
                                      bool recurse)
{
    VisitModels(recurse, [&](BFModelNode& model) {
        for (BFHelperPoint& point : model.GetHelperPoints()) {
            if (point.name.View().starts_with(prefix)) {
                points.push_back(&point);
            }
        }
        return false;
    });
}

bool BFGroupNode::GetHelperPointPosition(std::string_view name, BFVector3& position)
{
    BFQuaternion orientation;
    return GetHelperPointTransform(name, position, orientation);
}

// Gives the values as stored in the point, without applying the transforms of the model or its
// groups. If there is no such point, both outputs keep their values.
bool BFGroupNode::GetHelperPointTransform(std::string_view name, BFVector3& position,
                                          BFQuaternion& orientation)
{
    const BFHelperPoint* point = FindHelperPoint(name, true);
    if (point) {
        position = point->position;
        orientation = point->orientation;
    }
    return point;
}

bool BFGroupNode::HasSkinnedModel(bool recurse)
{
    return std::ranges::any_of(mChildren, [=](const BFRef<BFXformObject>& child) {
        return (recurse || !child->IsGroup()) && child->HasSkinnedModel(recurse);
    });
}

// The next three call each group's own override, because some groups keep their models' colours.
void BFGroupNode::SetModelColour(const BFColor& colour)
{
    VisitModels(false, [&](BFModelNode& model) {
        model.ApplyColour(colour, false);
        return false;
    });
    VisitBranches([&](BFGroupNode& group) { group.SetModelColour(colour); });
}

void BFGroupNode::NormaliseModelColours()
{
    VisitModels(false, [](BFModelNode& model) {
        model.NormalizeColours();
        return false;
    });
    VisitBranches([](BFGroupNode& group) { group.NormaliseModelColours(); });
}

void BFGroupNode::MarkModelBuffersDirty()
{
    VisitModels(false, [](BFModelNode& model) {
        model.MarkColoursChanged();
        return false;
    });
    VisitBranches([](BFGroupNode& group) { group.MarkModelBuffersDirty(); });
}

void BFGroupNode::SetModelsPartFlag25(bool on)
{
    VisitModels(true, [=](BFModelNode& model) {
        model.SetSubMeshFlag25(on);
        return false;
    });
}

void BFGroupNode::SetModelsDrawClass(std::uint32_t drawClass)
{
    VisitModels(true, [=](BFModelNode& model) {
        model.SetDrawGroup(drawClass, true);
        return false;
    });
}

bool BFGroupNode::HasDrawClassThree()
{
    return VisitModels(true, [](BFModelNode& model) {
        bool has = model.GetDrawGroup() == BFModelNode::kPlainDrawGroup;
        for (std::uint32_t i = 0; i < model.GetSubMeshCount(); ++i) {
            has |= model.GetSubMesh(i)->GetDrawGroup() == BFModelNode::kPlainDrawGroup;
        }
        return has;
    });
}

void BFGroupNode::ClearAnimationData()
{
    // Skips the attached node, because ANMLoader couldn't restore its animation.
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (BFGroupNode* group = child->AsGroup()) {
            group->ClearAnimationData();
        }
    }
}

void BFGroupNode::ApplyVisibilityMode(std::uint32_t mode)
{
    // The initial flags 29 give 29 >> 3 = 3, which is kEveryMode. With bit 3 cleared, 21 >> 3 = 2,
    // so mode 0 hides the group and mode 1 shows it. A group shown in every mode is left alone,
    // which keeps a hidden state set elsewhere.
    const std::uint32_t modes = mGroupFlags >> kModeShift & kModeMask;
    if (modes != kEveryMode) {
        SetHidden(!(modes >> mode & 1));
    }
    VisitModels(false, [=](BFModelNode& model) {
        model.UseVariants(mode != 0);
        return false;
    });
    VisitBranches([=](BFGroupNode& group) { group.ApplyVisibilityMode(mode); });
}
