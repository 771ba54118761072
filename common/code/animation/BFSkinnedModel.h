#pragma once

#include "common/code/animation/AttachmentPoint.h"
#include "common/code/animation/FixedPoint.h"
#include "common/code/animation/MorphTarget.h"
#include "common/code/animation/Skeleton.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"

// Binds the vertices of a model to bones. Copies of the model may share it.
struct BFSkin {
    using Position = FixedVector; // in the bind pose
    struct Bones {
        std::uint8_t count = 0; // 0 to 3
        std::array<std::uint8_t, 3> bones{};
    };

    bool ReadBin(std::istream& in, std::uint32_t version); // takes the model file's version
    void Scale(float scale);

    std::vector<Position> positions;
    std::vector<Bones> bones; // bones and weights have one entry per position
    std::vector<BFVector3> weights;
};

// A model whose vertices follow the bones of a skeleton, such as a person.
class BFSkinnedModel : public BFPolygonalModel {
public:
    using AttachmentPoints = std::vector<AttachmentPoint>;

    Code GetCode() const override { return kSkinned; }
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFSkinnedModel> CloneSkinned(); // shares as much data as possible
    BFRef<BFGeometry> NewGeometry() const override;
    bool HasSkinnedModel(bool) override { return true; }
    void Draw(BFCamera& camera, int category) override;

    bool ReadBinary(std::istream& in) override; // including the name
    bool WriteBinary(std::ostream& out) override;

    const BFSkin& GetSkin() const { return *mSkin; }
    void SetSkin(BFSkin skin); // also moves all vertices to the bind pose
    // Copies start without a skeleton. False if the model refers to bones that the skeleton lacks.
    bool SetSkeleton(std::shared_ptr<SkeletonInstance> skeleton);
    SkeletonInstance* GetSkeleton() const { return mSkeleton.get(); }
    const std::shared_ptr<SkeletonInstance>& ShareSkeleton() const { return mSkeleton; }
    void SetBounds(const BFSphere& bounds); // the skeleton's bounds in its current pose

    // Shapes that a face can take on. The morph is their current sum: an offset for each position of the
    // skin, or empty if no shape is active.
    using MorphTargets = std::vector<MorphTarget>;
    bool HasMorphTargets() const { return !mMorphTargets->empty(); }
    const MorphTargets& GetMorphTargets() const { return *mMorphTargets; }
    int FindMorphTarget(std::string_view name) const; // -1: none
    void SetMorphTargets(MorphTargets targets);
    const std::vector<MorphDelta>& GetMorph() const { return mMorph; }
    std::uint32_t GetMorphRevision() const { return mMorphRevision; }
    void SetMorph(std::vector<MorphDelta> deltas);

    const AttachmentPoints& GetAttachmentPoints() const { return *mAttachmentPoints; }
    void SetAttachmentPoints(AttachmentPoints points);

private:
    std::shared_ptr<const BFSkin> mSkin = std::make_shared<BFSkin>();
    std::shared_ptr<const AttachmentPoints> mAttachmentPoints = std::make_shared<AttachmentPoints>();
    std::shared_ptr<const MorphTargets> mMorphTargets = std::make_shared<MorphTargets>();
    std::vector<MorphDelta> mMorph;
    std::uint32_t mMorphRevision = 0;
    std::shared_ptr<SkeletonInstance> mSkeleton;
};
