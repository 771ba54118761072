#pragma once

#include "common/code/core/BFString.h"
#include "common/code/scene/nodes/BFXformObject.h"

struct BFColor;
class BFParticleEmitter;
struct BFHelperPoint;

// A node that holds others: they move with it, are drawn and culled with it, and go with it.
class BFGroupNode : public BFXformObject {
public:
    BFGroupNode() : BFGroupNode(kGroupNode) {}
    ~BFGroupNode() override;
    BFGroupNode* AsGroup() override { return this; }
    // A copy of the whole tree, without lights, ray bundles and other kinds that files do not hold either.
    BFRef<BFGroupNode> Clone();

    const BFString& GetName() const { return mName; }
    void SetName(const BFString& name) { mName = name; }
    const BFString& GetPropertyText() const { return mPropertyText; }
    void SetOpacity(float opacity) { mOpacity = opacity; } // of all that is drawn below
    void SetNormalVision(bool on)                          // drawn as if no vision device were on
    {
        mGroupFlags = on ? mGroupFlags | kNormalVision : mGroupFlags & ~kNormalVision;
    }

    const std::vector<BFRef<BFXformObject>>& GetChildren() const { return mChildren; }
    void AddChild(const BFRef<BFXformObject>& node);             // once
    BFRef<BFXformObject> RemoveChild(const BFXformObject& node); // null when it is no child
    BFRef<BFXformObject> RemoveChildAt(std::size_t index);
    void ReplaceChild(const BFXformObject& node, const BFRef<BFXformObject>& other); // in the same place
    void ReleaseFirstChild() { RemoveChildAt(0); } // each goes when nobody else holds it
    void ReleaseAllChildren();
    std::vector<BFRef<BFXformObject>> DetachAllChildren();

    // A further node that belongs to this one but is neither its child nor drawn: what a thing becomes when
    // it is damaged. That one may have another, and so on.
    BFGroupNode* GetAttachedNode() const { return mAttachedNode.Get(); }
    BFGroupNode* SetAttachedNode(const BFRef<BFGroupNode>& node); // answers the node

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    virtual bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version);
    virtual void OnModelLoaded() {} // its loader has added one as a child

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

    // Searches go depth first and answer null when there is none.
    BFGroupNode* FindGroupByPrefix(std::string_view text); // in any letter case
    BFGroupNode* FindGroupContaining(std::string_view text);
    BFModelNode* FindModelByPrefix(std::string_view text);
    BFModelNode* FindFirstModel(bool recurse);
    BFParticleEmitter* FindFirstEmitter(bool recurse);
    BFRef<BFModelNode> DetachFirstModel(bool recurse);
    BFSceneNode* FindBySerial(std::uint16_t serial); // a group or a part of a model
    bool ContainsSerial(std::uint16_t serial) { return FindBySerial(serial); }
    void CollectGroups(std::vector<BFGroupNode*>& groups, bool attached); // this one first
    void CollectChildGroups(std::vector<BFGroupNode*>& groups) const;     // no deeper
    void CollectGroupsNamed(std::string_view name, std::vector<BFGroupNode*>& groups, bool recurse);
    void CollectModels(std::vector<BFModelNode*>& models, bool recurse, bool attached);
    BFHelperPoint* FindHelperPoint(std::string_view name, bool recurse); // in any letter case
    void CollectHelperPoints(std::string_view prefix, std::vector<BFHelperPoint*>& points, bool recurse);
    void CollectAllHelperPoints(std::vector<BFHelperPoint*>& points, bool recurse)
    {
        CollectHelperPoints({}, points, recurse);
    }
    bool GetHelperPointPosition(std::string_view name, BFVector3& position);
    bool GetHelperPointTransform(std::string_view name, BFVector3& position, BFQuaternion& orientation);

    // For all models below.
    virtual void SetModelColour(const BFColor& colour);
    virtual void NormaliseModelColours();
    virtual void MarkModelBuffersDirty();
    void SetModelsPartFlag25(bool on);
    void SetModelsDrawClass(std::uint32_t drawClass);
    bool HasDrawClassThree();                     // any of them, or of their parts
    void ApplyVisibilityMode(std::uint32_t mode); // shows what belongs to this light state of a room

    void SetAnimSetting1(int value) override;
    void SetAnimSetting2(int value, bool recurse) override;
    void SetAnimSetting3(int value, bool recurse) override;
    void SetAnimSetting4(std::uint8_t value, bool recurse) override;
    void ResetAnimSetting(bool recurse) override;
    void SampleAnimation(float& moving, float& turning, bool recurse) override;
    virtual void ClearAnimationData(); // nothing below moves any more
    bool HasSkinnedModel(bool recurse) override;
    void SetSkinnedModelPair(float weight, float speed) override;

protected:
    explicit BFGroupNode(BFNodeType type) : BFXformObject(type) {}

    virtual BFRef<BFGroupNode> Copy(); // a new node of the kind that has called CopyGroup, and the kind's own
    void CopyGroup(const BFGroupNode& source);
    BFRef<BFXformObject> CloneForTree() override { return Copy(); }

    bool DrawVisible(BFCamera& camera, int category); // true when the camera sees the children
    void DrawChild(BFXformObject& child, BFCamera& camera, int category);
    bool PickBounds(const BFRay& ray, BFRayPick& pick); // true when the children are asked too
    void ComputeWorldBounds() override;                 // round the children; lights have no size

private:
    static constexpr std::uint32_t kModeShift = 3; // a bit for each light state that the node belongs to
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

inline BFRef<BFGroupNode> CreateSceneNode() // an empty one, for trees that are no file's
{
    return BFRef<BFGroupNode>::Take(new BFGroupNode);
}
