#include "common/code/scene/geometry/BFVertexMorphModel.h"

#include <istream>
#include <ostream>

namespace {

const BFModelKind kKind(BFModelNode::kMorphing, []() -> BFRef<BFModelNode> {
    return BFRef<BFVertexMorphModel>::Take(new BFVertexMorphModel);
});

std::vector<MorphDelta> gDeltas; // reused by all models to avoid allocations

} // namespace

BFRef<BFGeometryNode> BFVertexMorphModel::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFVertexMorphModel>::Take(new BFVertexMorphModel);
    copy->CopyPolygonalModel(*this, shareMask);
    static_cast<AnimationController&>(*copy) = *this;
    copy->mBuffer = mBuffer;
    copy->mMotion = mMotion;
    copy->mWeight = mWeight;
    copy->mSpeed = mSpeed;
    return copy;
}

bool BFVertexMorphModel::FinishMorphSetup(BFMorphBuffer buffer)
{
    SetSubMeshFlag24(true);
    RefreshNoHook();
    if (!buffer.FillBasePositions(GetPositions())) {
        return false;
    }
    mBuffer = std::make_shared<BFMorphBuffer>(std::move(buffer));
    return true;
}

void BFVertexMorphModel::SetMorphMotion(std::shared_ptr<const MorphMotion> motion)
{
    mMotion = std::move(motion);
    if (mMotion && mMotion->hasRange) {
        const auto [first, last] = mMotion->ComputeTimeRange();
        SetRange(first, last);
    }
}

void BFVertexMorphModel::Update(float time)
{
    if (!mMotion || !mBuffer || mBuffer->GetVertexCount() == 0) {
        return;
    }
    Anchor(time);
    const float local = time * mTiming.speed * mSpeed + mTiming.offset;
    gDeltas.assign(mBuffer->GetVertexCount(), {});
    for (const MorphCurve& curve : mMotion->curves) {
        if (curve.mTargetIndex < mBuffer->GetTargets().size()) {
            curve.Apply(WrapTime(local, curve.mLoop, mTiming.start, mTiming.end),
                        mBuffer->GetTargets()[curve.mTargetIndex], gDeltas, mWeight);
        }
    }
    mBuffer->MoveVertices(gDeltas, GetPositions());
    GetVertexPool()->revision.MarkChanged();
}

bool BFVertexMorphModel::ReadBinary(std::istream& in)
{
    if (!BFPolygonalModel::ReadBinary(in)) {
        return false;
    }
    AnimationController::ReadBin(in);
    return bool(in);
}

bool BFVertexMorphModel::WriteBinary(std::ostream& out)
{
    if (!BFPolygonalModel::WriteBinary(out)) {
        return false;
    }
    AnimationController::WriteBin(out);
    return bool(out);
}
