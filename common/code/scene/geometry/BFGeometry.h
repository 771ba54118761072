#pragma once

#include "common/code/scene/geometry/BFDeviceData.h"
#include "common/code/scene/geometry/BFGeometryChannel.h"
#include "common/code/scene/nodes/BFTransform.h"

#include <span>

// A part of a geometry node: vertices and faces with one material.
class BFGeometry : public BFSceneNode {
public:
    enum Kind : std::uint32_t { // values used in files
        kParticles = 3,
        kTriangles,
        kTriParticles,
        kQuads, // each stored as two opposite corners
        kQuadStrips,
        kStrips,
        kSkinned
    };
    static constexpr std::uint32_t kMostTextureSets = 15, kMostVertices = 0xFFFF;

    BFGeometry* AsGeometry() override { return this; }
    Kind GetKind() const { return mKind; }
    BFGeometryNode* GetOwner() const { return mOwner; }
    void SetOwner(BFGeometryNode* owner) { mOwner = owner; }
    void CreateDeviceData(); // does nothing without a renderer
    // Returns a copy of the same kind. It shares the channels whose bits are set in the mask.
    virtual BFRef<BFGeometry> Copy(std::uint32_t shareMask) const = 0;

    bool mIsDynamic = false;     // its data change often
    bool mIsLitByLights = false; // lit at runtime, not by baked colours
    bool mHasOwnIndices = false; // indices in a separate buffer

    // Returns the data of a channel; empty if there is none. Call MarkChanged after changing them, so that
    // the renderer updates its buffers.
    template <BFChannelType type> std::span<BFChannelElement<type>> Get() const
    {
        auto* channel = static_cast<BFDataChannel<type>*>(FindChannel(type));
        return channel ? std::span(channel->mItems) : std::span<BFChannelElement<type>>();
    }
    bool HasChannel(BFChannelType type) const { return FindChannel(type); }
    bool AddChannel(BFChannelType type); // false if it exists or the type is unknown
    void RemoveChannel(BFChannelType type);
    void MarkChanged(BFChannelType type);
    std::uint32_t GetRevision(BFChannelType type) const; // 0 if there is no such channel

    std::uint32_t GetVertexCount() const { return mVertexCount; }
    // New vertices are zero. Like SetTextureSetCount, returns false and changes nothing above its limit.
    virtual bool SetVertexCount(std::uint32_t count);
    void SetFaceCount(std::uint32_t count);
    std::uint32_t GetFaceCount() const { return std::uint32_t(Get<kFaces>().size()); }
    void SetStripCount(std::uint32_t count) { ResizeChannel(kStripLengths, count); }
    void SetStripIndexCount(std::uint32_t count) { ResizeChannel(kStripIndices, count); }
    std::uint32_t GetTextureSetCount() const { return std::uint32_t(Get<kTextureSets>().size()); }
    bool SetTextureSetCount(std::uint32_t count);
    void SetVertexUV(std::uint32_t vertex, const BFVector2& uv, std::uint32_t set = 0); // if the set exists
    void SetTriangle(std::uint32_t face, const BFIndexedFace& vertices);
    void SetColor(const BFColor& colour); // applies to all vertices
    void SetAlpha(float alpha);
    // Returns true if all indices are in range. Check this before using geometry from files.
    virtual bool HasSoundIndices() const;
    virtual void CollectPositions(std::vector<BFVector3>& positions) const; // appends them

    virtual void ComputeLocalSphere();
    virtual void IntersectRayLocal(const BFRay& ray, BFRayPick& pick, const BFTransform& world) = 0;
    bool RayHitsBounds(const BFRay& ray) override { return RayHitsSphere(ray, GetLocalSphere()); }

    void RefreshNoHook() override { RefreshMaterial(); }
    void RefreshMaterial() override;
    void UpdateVertexColours() override; // packs the colours; all white with a light map
    void OnOwnerMoved() { MarkWorldSphereStale(); }
    virtual void UpdateAttachedEffects() {} // called before drawing
    virtual bool IsUnlit() const { return false; }

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

protected:
    explicit BFGeometry(Kind kind, BFNodeType type = kSceneNode) : BFSceneNode(type), mKind(kind) {}
    BFGeometry(const BFGeometry& source, std::uint32_t shareMask);

    void ResizeChannel(BFChannelType type, std::size_t count);
    void ComputeWorldBounds() override;

private:
    BFGeometryChannel* FindChannel(BFChannelType type) const;
    std::uint32_t GetCountWord() const;

    Kind mKind;
    std::uint32_t mVertexCount = 0;
    BFGeometryNode* mOwner = nullptr;
    std::vector<std::shared_ptr<BFGeometryChannel>> mChannels; // in file order
    std::unique_ptr<BFDeviceData> mOwnDeviceData;
};
