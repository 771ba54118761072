#pragma once

#include "common/code/scene/geometry/BFDeviceData.h"
#include "common/code/scene/geometry/BFGeometryChannel.h"
#include "common/code/scene/nodes/BFTransform.h"

#include <span>

// A piece of geometry with one material: the vertices and faces of one part of a geometry node, which it is
// drawn with.
class BFGeometry : public BFSceneNode {
public:
    enum Kind : std::uint32_t { // files hold these numbers
        kParticles = 3,
        kTriangles,
        kTriParticles,
        kQuads, // each from two opposite corners
        kQuadStrips,
        kStrips,
        kSkinned
    };
    static constexpr std::uint32_t kMostTextureSets = 15, kMostVertices = 0xFFFF;

    BFGeometry* AsGeometry() override { return this; }
    Kind GetKind() const { return mKind; }
    BFGeometryNode* GetOwner() const { return mOwner; }
    void SetOwner(BFGeometryNode* owner) { mOwner = owner; }
    void CreateDeviceData(); // asks the renderer, if there is one
    // A copy of the same kind. It shares the channels whose types the mask has bits for.
    virtual BFRef<BFGeometry> Copy(std::uint32_t shareMask) const = 0;

    bool mIsDynamic = false;     // its data change often
    bool mIsLitByLights = false; // by those around it, not by its colours
    bool mHasOwnIndices = false; // in a buffer of its own

    // The data. Whoever changes them marks the channel, so that the renderer takes them over.
    // Empty when there is no such channel.
    template <BFChannelType type> std::span<BFChannelElement<type>> Get() const
    {
        auto* channel = static_cast<BFDataChannel<type>*>(FindChannel(type));
        return channel ? std::span(channel->mItems) : std::span<BFChannelElement<type>>();
    }
    bool HasChannel(BFChannelType type) const { return FindChannel(type); }
    bool AddChannel(BFChannelType type); // false when there is one, or no such type
    void RemoveChannel(BFChannelType type);
    void MarkChanged(BFChannelType type);
    std::uint32_t GetRevision(BFChannelType type) const; // 0 when there is no such channel

    std::uint32_t GetVertexCount() const { return mVertexCount; }
    // New vertices are zero. False, and nothing changes, beyond the limits above; the same for texture sets.
    virtual bool SetVertexCount(std::uint32_t count);
    void SetFaceCount(std::uint32_t count);
    std::uint32_t GetFaceCount() const { return std::uint32_t(Get<kFaces>().size()); }
    void SetStripCount(std::uint32_t count) { ResizeChannel(kStripLengths, count); }
    void SetStripIndexCount(std::uint32_t count) { ResizeChannel(kStripIndices, count); }
    std::uint32_t GetTextureSetCount() const { return std::uint32_t(Get<kTextureSets>().size()); }
    bool SetTextureSetCount(std::uint32_t count);
    void SetVertexUV(std::uint32_t vertex, const BFVector2& uv, std::uint32_t set = 0); // if there is one
    void SetTriangle(std::uint32_t face, const BFIndexedFace& vertices);
    void SetColor(const BFColor& colour); // of all vertices
    void SetAlpha(float alpha);
    // Numbers from files may point anywhere. True when all of them name something that exists; whoever fills
    // the data from outside asks before the geometry is used.
    virtual bool HasSoundIndices() const;
    virtual void CollectPositions(std::vector<BFVector3>& positions) const; // adds them

    virtual void ComputeLocalSphere();
    virtual void IntersectRayLocal(const BFRay& ray, BFRayPick& pick, const BFTransform& world) = 0;
    bool RayHitsBounds(const BFRay& ray) override { return RayHitsSphere(ray, GetLocalSphere()); }

    void RefreshNoHook() override { RefreshMaterial(); }
    void RefreshMaterial() override;
    void UpdateVertexColours() override; // packs the colours; under a darkmap all are white
    void OnOwnerMoved() { MarkWorldSphereStale(); }
    virtual void UpdateAttachedEffects() {} // before it is drawn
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
    std::vector<std::shared_ptr<BFGeometryChannel>> mChannels; // in the order of files
    std::unique_ptr<BFDeviceData> mOwnDeviceData;
};
