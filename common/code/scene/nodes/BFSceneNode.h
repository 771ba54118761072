#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFSphere.h"
#include "common/code/scene/nodes/BFSceneObject.h"

#include <vector>

class BFCamera;
class BFDeviceData;
class BFGeometry;
class BFGeometryNode;
class BFGroupNode;
class BFLightNode;
class BFModelNode;
class BFPCPrimitive;
struct BFRay;
struct BFRayPick;

// A light that shines only on the nodes that list it. Option 1 makes it a secondary light.
struct BFPassEntry {
    BFLightNode* light;
    std::uint32_t option;

    friend bool operator==(const BFPassEntry&, const BFPassEntry&) = default;
};

// What nodes of every kind share: flags that steer drawing, a material, bounds and the renderer's own data.
class BFSceneNode : public BFSceneObject {
public:
    BFSceneNode() : BFSceneNode(kSceneNode) {}
    ~BFSceneNode() override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    // Each answers the flag bits that changed. Passed on, they reach everything below the node.
    virtual std::uint32_t SetSortedDraw(bool on, bool propagate);  // drawn later, from back to front
    virtual std::uint32_t SetBatchedDraw(bool on, bool propagate); // drawn with others of its material
    virtual std::uint32_t SetDrawGroup(std::uint32_t group, bool propagate); // 0 to 15
    std::uint32_t ClearSortedDraw(bool propagate) { return SetSortedDraw(false, propagate); }
    std::uint32_t SetNoProjection(bool on) { return ChangeFlags(kNoProjection, on ? kNoProjection : 0); }
    void SetCulled(bool on) { ChangeFlags(kCulled, on ? kCulled : 0); } // tested against the camera
    void SetHidden(bool on) { ChangeFlags(kHidden, on ? kHidden : 0); }
    void SetQueuePriority(std::uint32_t priority) // 0 to 4, the highest is drawn first
    {
        ChangeFlags(kPriorityMask, priority << kPriorityShift);
    }
    bool IsSortedDraw() const { return mFlags & kSortedDraw; }
    bool IsBatchedDraw() const { return mFlags & kBatchedDraw; }
    bool IsNoProjection() const { return mFlags & kNoProjection; }
    bool IsCulled() const { return mFlags & kCulled; }
    bool IsHidden() const { return mFlags & kHidden; }
    std::uint32_t GetDrawGroup() const { return (mFlags & kDrawGroupMask) >> kDrawGroupShift; }
    std::uint32_t GetQueuePriority() const { return (mFlags & kPriorityMask) >> kPriorityShift; }

    // The category (0 level, 1 characters, 2 effects, 3 interface) counts the memory of what is drawn.
    virtual void Draw(BFCamera& camera, int category);
    virtual void DrawImmediate(BFCamera& camera, int category);
    virtual void Refresh(int argument); // after a change of any kind
    virtual void RefreshNoHook();
    virtual void OnRefresh(int) {}
    virtual void UpdateTransform() {}
    virtual void RefreshMaterial() {} // the material has changed
    virtual void UpdateVertexColours() {}
    virtual bool IntersectRay(const BFRay& ray, BFRayPick& pick); // true ends the search
    virtual bool RayHitsBounds(const BFRay& ray) { return RayHitsSphere(ray, GetWorldSphere()); }

    // What kind of node this is; null for all others.
    virtual BFModelNode* AsModel() { return nullptr; }
    virtual BFGeometryNode* AsGeometryNode() { return nullptr; }
    virtual BFGeometry* AsGeometry() { return nullptr; }
    virtual BFGroupNode* AsGroup() { return nullptr; }
    virtual BFLightNode* AsLight() { return nullptr; }
    bool IsModel() { return AsModel(); }
    bool IsGeometryNode() { return AsGeometryNode(); }
    bool IsGeometry() { return AsGeometry(); }
    bool IsGroup() { return AsGroup(); }
    bool IsLight() { return AsLight(); }

    BFPCPrimitive* GetMaterial() const { return mMaterial.Get(); }
    void SetMaterial(BFPCPrimitive* material);

    const std::vector<BFPassEntry>& GetPassEntries() const { return mPassEntries; }
    void AddPassEntry(BFLightNode& light, std::uint32_t option) { mPassEntries.push_back({&light, option}); }
    void RemovePassEntry(const BFLightNode& light); // the first one

    const BFSphere& GetWorldSphere() // computed when first asked for after a change
    {
        if (mWorldSphereStale) {
            mWorldSphereStale = false;
            ComputeWorldBounds();
        }
        return mWorldSphere;
    }
    const BFSphere& GetLocalSphere() const { return mLocalSphere; }
    void SetLocalSphere(const BFSphere& sphere) { mLocalSphere = sphere; }
    void SetWorldSphere(const BFSphere& sphere)
    {
        mWorldSphere = sphere;
        mWorldSphereStale = false;
    }

    BFDeviceData* GetDeviceData() const { return mDeviceData; }
    void SetStatistics(std::uint32_t bytes) { mStatistics = bytes; } // counted once, when first drawn

protected:
    explicit BFSceneNode(BFNodeType type);
    BFSceneNode(const BFSceneNode& other); // the copy of a private material is a shared one

    void CopyNode(const BFSceneNode& source); // flags and bounds
    void CountStatistics(int category);
    virtual void ComputeWorldBounds() {} // sets the world sphere
    void MarkWorldSphereStale() { mWorldSphereStale = true; }
    static bool RayHitsSphere(const BFRay& ray, const BFSphere& sphere);

private:
    friend BFDeviceData; // signs on and off

    static constexpr std::uint32_t kSortedDraw = 1, kBatchedDraw = 2, kNoProjection = 4, kCulled = 8,
                                   kHidden = 0x10;
    static constexpr std::uint32_t kDrawGroupShift = 7, kDrawGroupMask = 0xF << kDrawGroupShift;
    static constexpr std::uint32_t kPriorityShift = 11, kPriorityMask = 0xF << kPriorityShift;

    std::uint32_t ChangeFlags(std::uint32_t mask, std::uint32_t bits)
    {
        const std::uint32_t changed = (mFlags ^ bits) & mask;
        mFlags ^= changed;
        return changed;
    }

    std::uint32_t mFlags = kCulled;
    bool mWorldSphereStale = false;
    BFSphere mWorldSphere, mLocalSphere;
    std::vector<BFPassEntry> mPassEntries;
    BFRef<BFPCPrimitive> mMaterial;
    BFDeviceData* mDeviceData = nullptr; // belongs to the geometry node that holds us
    int mCategory = kNotCounted;
    std::uint32_t mStatistics = 0;

    static constexpr int kNotCounted = 4;
};
