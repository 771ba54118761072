#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/scene/nodes/BFSceneNode.h"
#include "common/code/scene/nodes/BFTransform.h"

class AnimationController;
class BFXformObject;

// Refers to a node and must release it when the node is destroyed.
class BFAccumulatedObject {
public:
    virtual ~BFAccumulatedObject() = default;
    virtual void DetachFromNode(BFXformObject& node) = 0; // calls RemoveAccumulatedObject
};

// A node with a transform. Changes of the local transform take effect at the next UpdateTransform.
class BFXformObject : public BFSceneNode {
public:
    BFXformObject() : BFXformObject(kSceneNode) {}
    BFXformObject(const BFXformObject&) = delete; // see CloneForTree
    ~BFXformObject() override;

    const BFTransform& GetLocal() const { return mLocal; }
    const BFTransform& GetWorld() const { return mWorld; }
    const BFMatrix& GetWorldMatrix() const { return mWorldMatrix; }
    BFQuaternion GetOrientation() const { return BFQuaternion::FromMatrix(mLocal.rotation); }
    void SetLocal(const BFTransform& local);
    void SetPosition(const BFVector3& position);
    void SetOrientation(const BFQuaternion& orientation);
    void SetScale(float scale);
    bool IsTransformChanged() const { return mTransformFlags & kChanged; }

    BFXformObject* GetParent() const { return mParent; }
    void SetParent(BFXformObject* parent) { mParent = parent; } // the group that holds the node, or null
    // A shared node is drawn by several groups. It has no parent; each group places it before visiting it.
    bool IsShared() const { return mTransformFlags & kShared; }
    void SetShared(bool on);
    void PlaceShared(const BFXformObject& group);

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    void UpdateTransform() override; // groups also update all nodes below

    virtual BFBox GetLocalBox(); // inverted if empty
    virtual void ResetTransform();
    virtual void ComputeWorld() { ComputeWorldTransform(); } // groups also update all nodes below
    virtual void ComputeWorldTransform();
    void PropagateBounds(); // call after a change of the bounds; updates all groups above

    virtual BFRef<BFXformObject> CloneForTree() { return {}; } // null: omitted in copies of trees
    virtual void WriteKind(std::ostream&) {} // data for BFNodeKind's function, before the record

    // Animation settings, which groups pass on to their children.
    virtual AnimationController* GetAnimationController() { return nullptr; }
    virtual void SetAnimSetting1(int) {}                // 0: not animated
    virtual void SetAnimSetting2(int, bool) {}          // start time of the animation
    virtual void SetAnimSetting3(int, bool) {}          // restarts at the next update
    virtual void SetAnimSetting4(std::uint8_t, bool) {} // paused
    virtual void ResetAnimSetting(bool) {}              // back to the start
    virtual bool GetAnimSetting1() const { return false; }
    virtual void SampleAnimation(float&, float&, bool) {} // raises both to at least the current speeds
    virtual bool HasSkinnedModel(bool) { return false; }  // whether a model can change its shape
    virtual void SetSkinnedModelPair(float, float) {}     // weight and speed of the shape change

    void AddAccumulatedObject(BFAccumulatedObject& object) { mAccumulated.push_back(&object); }
    void RemoveAccumulatedObject(BFAccumulatedObject& object) { std::erase(mAccumulated, &object); }

protected:
    explicit BFXformObject(BFNodeType type) : BFSceneNode(type) {}

    void CopyTransform(const BFXformObject& source); // keeps parent, material and serial
    void ComputeWorldBounds() override { SetWorldSphere(mWorld.TransformSphere(GetLocalSphere())); }
    void SetWorldRotation(const BFMatrix3& rotation); // lasts until the next ComputeWorldTransform
    void SetWorldMatrix(const BFMatrix& matrix) { mWorldMatrix = matrix; }
    // If false, the bounds follow the world matrix, which may have been set directly.
    bool HasPlainBounds() const { return mTransformFlags & kPlainBounds; }

private:
    static constexpr std::uint32_t kPlainBounds = 0x10000, kShared = 0x20000, kChanged = 0x40000;

    std::uint32_t mTransformFlags = 0x5FFFF; // the lower half is unused, but stored in files
    BFXformObject* mParent = nullptr;
    BFTransform mLocal, mWorld;
    BFMatrix mWorldMatrix;
    std::vector<BFAccumulatedObject*> mAccumulated;
};
