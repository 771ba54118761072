#pragma once

#include "common/code/core/BFString.h"
#include "common/code/scene/nodes/BFXformObject.h"

struct BFColor;
class BFParticleEmitter;
struct BFHelperPoint;

// A node with children, which are moved, drawn, culled and released with it.
class BFGroupNode : public BFXformObject {
public:
    BFGroupNode() : BFGroupNode(kGroupNode) {}
    ~BFGroupNode() override;
    BFGroupNode* AsGroup() override { return this; }
    // Copies the whole tree, except lights, ray bundles and other classes that aren't stored in files.
    BFRef<BFGroupNode> Clone();

    const BFString& GetName() const { return mName; }
    void SetName(const BFString& name) { mName = name; }
    const BFString& GetPropertyText() const { return mPropertyText; }
    void SetOpacity(float opacity) { mOpacity = opacity; } // affects everything below
    void SetNormalVision(bool on)                          // keeps its colours in the monochrome view
    {
        mGroupFlags = on ? mGroupFlags | kNormalVision : mGroupFlags & ~kNormalVision;
    }

    const std::vector<BFRef<BFXformObject>>& GetChildren() const { return mChildren; }
    void AddChild(const BFRef<BFXformObject>& node);             // ignores duplicates
    BFRef<BFXformObject> RemoveChild(const BFXformObject& node); // null if it isn't a child
    BFRef<BFXformObject> RemoveChildAt(std::size_t index);
    void ReplaceChild(const BFXformObject& node, const BFRef<BFXformObject>& other); // keeps the index
    void ReleaseFirstChild() { RemoveChildAt(0); } // deletes it unless it is held elsewhere
    void ReleaseAllChildren();
    std::vector<BFRef<BFXformObject>> DetachAllChildren();

    // The node that replaces this one when the object is damaged. It is neither a child nor drawn, and may
    // have an attached node of its own.
    BFGroupNode* GetAttachedNode() const { return mAttachedNode.Get(); }
    BFGroupNode* SetAttachedNode(const BFRef<BFGroupNode>& node); // returns the attached node

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    virtual bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version);
    virtual void OnModelLoaded() {} // called after the loader has added a model as a child

    void Draw(BFCamera& camera, int category) override;
    bool IntersectRay(const BFRay& ray, BFRayPick& pick) override;

    void SetVersion(std::int32_t version) override;
    std::uint32_t SetSortedDraw(bool on, bool propagate) override;
    std::uint32_t SetBatchedDraw(bool on, bool propagate) override;
    std::uint32_t SetDrawGroup(std::uint32_t group, bool propagate) override;
    void RefreshMaterial() override;
    void ResetTransform() override;
    void ComputeWorld() override;
    BFBox GetChildrenBoundingBox(bool inParentFrame, bool includeGroups);

    // Searches are depth-first and return null if nothing is found.
    BFGroupNode* FindGroupByPrefix(std::string_view text); // ignores case
    BFGroupNode* FindGroupContaining(std::string_view text);
    BFModelNode* FindModelByPrefix(std::string_view text);
    BFModelNode* FindFirstModel(bool recurse);
    BFParticleEmitter* FindFirstEmitter(bool recurse);
    BFRef<BFModelNode> DetachFirstModel(bool recurse);
    BFSceneNode* FindBySerial(std::uint16_t serial); // a group or a part of a model
    bool ContainsSerial(std::uint16_t serial) { return FindBySerial(serial); }
    void CollectGroups(std::vector<BFGroupNode*>& groups, bool attached); // starts with this group
    void CollectChildGroups(std::vector<BFGroupNode*>& groups) const;     // direct children only
    void CollectGroupsNamed(std::string_view name, std::vector<BFGroupNode*>& groups, bool recurse);
    void CollectModels(std::vector<BFModelNode*>& models, bool recurse, bool attached);
    BFHelperPoint* FindHelperPoint(std::string_view name, bool recurse); // ignores case
    void CollectHelperPoints(std::string_view prefix, std::vector<BFHelperPoint*>& points, bool recurse);
    void CollectAllHelperPoints(std::vector<BFHelperPoint*>& points, bool recurse)
    {
        CollectHelperPoints({}, points, recurse);
    }
    bool GetHelperPointPosition(std::string_view name, BFVector3& position);
    bool GetHelperPointTransform(std::string_view name, BFVector3& position, BFQuaternion& orientation);

    // These affect all models below.
    virtual void SetModelColour(const BFColor& colour);
    virtual void NormaliseModelColours();
    virtual void MarkModelBuffersDirty();
    void SetModelsPartFlag25(bool on);
    void SetModelsDrawClass(std::uint32_t drawClass);
    bool HasDrawClassThree();                     // checks all models and their parts
    void ApplyVisibilityMode(std::uint32_t mode); // shows the nodes for this light state of the room

    void SetAnimSetting1(int value) override;
    void SetAnimSetting2(int value, bool recurse) override;
    void SetAnimSetting3(int value, bool recurse) override;
    void SetAnimSetting4(std::uint8_t value, bool recurse) override;
    void ResetAnimSetting(bool recurse) override;
    void SampleAnimation(float& moving, float& turning, bool recurse) override;
    virtual void ClearAnimationData(); // removes all animations below
    bool HasSkinnedModel(bool recurse) override;
    void SetSkinnedModelPair(float weight, float speed) override;

protected:
    explicit BFGroupNode(BFNodeType type) : BFXformObject(type) {}

    virtual BFRef<BFGroupNode> Copy(); // creates the same class, calls CopyGroup and copies its own fields
    void CopyGroup(const BFGroupNode& source);
    BFRef<BFXformObject> CloneForTree() override { return Copy(); }

    bool DrawVisible(BFCamera& camera, int category); // returns true if the node is visible
    void DrawChild(BFXformObject& child, BFCamera& camera, int category);
    bool PickBounds(const BFRay& ray, BFRayPick& pick); // returns true if the children must be tested, too
    void ComputeWorldBounds() override;                 // encloses the children; ignores lights

private:
    static constexpr std::uint32_t kModeShift = 3; // one bit per light state in which the node is shown
    static constexpr std::uint32_t kModeMask = 0xF, kEveryMode = 3;
    static constexpr std::uint32_t kNormalVision = 0x80;

    template <class Call> void PassDown(bool recurse, Call call);
    template <class Visitor> bool VisitModels(bool recurse, Visitor visitor, bool attached = false);
    template <class Visitor> void VisitBranches(Visitor visitor);
    template <class Test> BFGroupNode* FindGroup(Test test);

    std::vector<BFRef<BFXformObject>> mChildren;
    BFString mName, mPropertyText;
    BFRef<BFGroupNode> mAttachedNode;
    BFGroupNode* mAttachedTo = nullptr;
    std::uint32_t mGroupFlags = 29;
    float mOpacity = 1;
};

inline BFRef<BFGroupNode> CreateSceneNode() // an empty group, for trees that aren't loaded from a file
{
    return BFRef<BFGroupNode>::Take(new BFGroupNode);
}
