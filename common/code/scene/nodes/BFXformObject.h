#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/scene/nodes/BFSceneNode.h"
#include "common/code/scene/nodes/BFTransform.h"

class AnimationController;
class BFXformObject;

// Follows a node, and must let go of it when the node is destroyed.
class BFAccumulatedObject {
public:
    virtual ~BFAccumulatedObject() = default;
    virtual void DetachFromNode(BFXformObject& node) = 0; // calls RemoveAccumulatedObject
};

// A node with a place in the world. A change of the local transform takes effect with the next
// UpdateTransform.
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
    // One model drawn in several places: it has no parent, and stands where the group stands that visits it.
    bool IsShared() const { return mTransformFlags & kShared; }
    void SetShared(bool on);
    void PlaceShared(const BFXformObject& group);

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    void UpdateTransform() override; // this node and all below

    virtual BFBox GetLocalBox(); // inside out when there is nothing in it
    virtual void ResetTransform();
    virtual void ComputeWorld() { ComputeWorldTransform(); } // of the node and all below
    virtual void ComputeWorldTransform();
    void PropagateBounds(); // the bounds have changed: all groups above follow

    virtual BFRef<BFXformObject> CloneForTree() { return {}; } // null: copies of trees leave this kind out
    virtual void WriteKind(std::ostream&) {} // what BFNodeKind's function reads before the record

    // Groups pass these down the tree; animated nodes act.
    virtual AnimationController* GetAnimationController() { return nullptr; }
    virtual void SetAnimSetting1(int) {}                // 0: stands still
    virtual void SetAnimSetting2(int, bool) {}          // where the animation's time starts
    virtual void SetAnimSetting3(int, bool) {}          // starts again with the next update
    virtual void SetAnimSetting4(std::uint8_t, bool) {} // paused
    virtual void ResetAnimSetting(bool) {}              // back to the start
    virtual bool GetAnimSetting1() const { return false; }
    virtual void SampleAnimation(float&, float&, bool) {} // raises both: how fast it moves and turns
    virtual bool HasSkinnedModel(bool) { return false; }  // one that changes its shape
    virtual void SetSkinnedModelPair(float, float) {}     // how much it does, and how fast

    void AddAccumulatedObject(BFAccumulatedObject& object) { mAccumulated.push_back(&object); }
    void RemoveAccumulatedObject(BFAccumulatedObject& object) { std::erase(mAccumulated, &object); }

protected:
    explicit BFXformObject(BFNodeType type) : BFSceneNode(type) {}

    void CopyTransform(const BFXformObject& source); // keeps parent, material and serial
    void ComputeWorldBounds() override { SetWorldSphere(mWorld.TransformSphere(GetLocalSphere())); }
    void SetWorldRotation(const BFMatrix3& rotation); // until the next ComputeWorldTransform
    void SetWorldMatrix(const BFMatrix& matrix) { mWorldMatrix = matrix; }
    // Else they follow the world matrix, which may have been set by hand.
    bool HasPlainBounds() const { return mTransformFlags & kPlainBounds; }

private:
    static constexpr std::uint32_t kPlainBounds = 0x10000, kShared = 0x20000, kChanged = 0x40000;

    std::uint32_t mTransformFlags = 0x5FFFF; // the lower half has no meaning, but files hold it
    BFXformObject* mParent = nullptr;
    BFTransform mLocal, mWorld;
    BFMatrix mWorldMatrix;
    std::vector<BFAccumulatedObject*> mAccumulated;
};
