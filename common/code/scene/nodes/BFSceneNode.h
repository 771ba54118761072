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

// A light that affects the node which lists it. Option 1 makes it a secondary light.
struct BFPassEntry {
    BFLightNode* light;
    std::uint32_t option;

    friend bool operator==(const BFPassEntry&, const BFPassEntry&) = default;
};

// Base class of all nodes: flags that control drawing, a material, bounds and the renderer's data.
class BFSceneNode : public BFSceneObject {
public:
    BFSceneNode() : BFSceneNode(kSceneNode) {}
    ~BFSceneNode() override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    // These return the flag bits that changed. `propagate` applies them to everything below the node, too.
    virtual std::uint32_t SetSortedDraw(bool on, bool propagate);  // drawn later, from back to front
    virtual std::uint32_t SetBatchedDraw(bool on, bool propagate); // drawn together by material
    virtual std::uint32_t SetDrawGroup(std::uint32_t group, bool propagate); // 0 to 15
    std::uint32_t ClearSortedDraw(bool propagate) { return SetSortedDraw(false, propagate); }
    std::uint32_t SetNoProjection(bool on) { return ChangeFlags(kNoProjection, on ? kNoProjection : 0); }
    void SetCulled(bool on) { ChangeFlags(kCulled, on ? kCulled : 0); } // tested against the frustum
    void SetHidden(bool on) { ChangeFlags(kHidden, on ? kHidden : 0); }
    void SetQueuePriority(std::uint32_t priority) // 0 to 15, the highest is drawn first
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

    // The category is a BFDrawCategory; the memory of the drawn nodes is counted for each.
    virtual void Draw(BFCamera& camera, int category);
    virtual void DrawImmediate(BFCamera& camera, int category);
    virtual void Refresh(int argument); // call after any change
    virtual void RefreshNoHook();
    virtual void OnRefresh(int) {}
    virtual void UpdateTransform() {}
    virtual void RefreshMaterial() {} // call after a change of the material
    virtual void UpdateVertexColours() {}
    virtual bool IntersectRay(const BFRay& ray, BFRayPick& pick); // true ends the search
    virtual bool RayHitsBounds(const BFRay& ray) { return RayHitsSphere(ray, GetWorldSphere()); }

    // Casts to a class of nodes; null for all others.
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
    void RemovePassEntry(const BFLightNode& light); // only the first one
    void PushLights(BFCamera& camera) const;        // adds the node's lights to those of what is drawn next
    void PopLights(BFCamera& camera) const;

    const BFSphere& GetWorldSphere() // recomputed on demand after a change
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
    void SetStatistics(std::uint32_t bytes) { mStatistics = bytes; } // memory use, counted when first drawn

protected:
    explicit BFSceneNode(BFNodeType type);
    BFSceneNode(const BFSceneNode& other); // copies of private materials are shared

    void CopyNode(const BFSceneNode& source); // flags and bounds
    void CountStatistics(int category);
    virtual void ComputeWorldBounds() {} // sets the world sphere
    void MarkWorldSphereStale() { mWorldSphereStale = true; }
    static bool RayHitsSphere(const BFRay& ray, const BFSphere& sphere);

private:
    friend BFDeviceData; // sets mDeviceData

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
    BFDeviceData* mDeviceData = nullptr; // owned by BFGeometry
    int mCategory = kNotCounted;
    std::uint32_t mStatistics = 0;

    static constexpr int kNotCounted = 4;
};
