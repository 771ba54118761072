#include "common/code/animation/MotionManager.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"

#include <algorithm>

MotionManager::MotionManager(std::size_t layerCount, float scale, std::size_t rowCount)
    : mScale(scale), mRows(rowCount), mLayers(layerCount)
{
    for (std::size_t i = 0; i < layerCount && rowCount > 1; ++i) {
        mLayers[i].mRow = int(i); // one row per layer
    }
}

const Motion* MotionManager::GetMotion(std::uint16_t id, std::size_t row) const
{
    const MotionTable* const motions = mRows[row].motions;
    if (motions && id < motions->size() && (*motions)[id]) {
        return (*motions)[id].get();
    }
    if (id != 0 && std::ranges::find(mMissing, id) == mMissing.end()) {
        mMissing.push_back(id);
        BFErrorRecord("MotionManager::GetMotion", 491) << "could not find motion " << id << " .\n";
    }
    return nullptr;
}

float MotionManager::GetMotionLastFrame(std::uint16_t id, std::size_t row) const
{
    const Motion* const motion = GetMotion(id, row);
    return motion ? motion->GetLastFrame() : 0;
}

BFVector3 MotionManager::GetMotionBaseTranslation(std::uint16_t id, std::size_t row) const
{
    const Motion* const motion = GetMotion(id, row);
    return motion ? mScale * motion->GetBaseTranslation() : BFVector3();
}

BFVector3 MotionManager::GetMotionAverageVelocity(std::uint16_t id, std::size_t row) const
{
    const auto* const motion = dynamic_cast<const DisplacementMotion*>(GetMotion(id, row));
    return motion ? mTimeScale * motion->GetAverageVelocity(mScale) : BFVector3();
}

MotionState* MotionManager::PlayMotion(std::uint16_t id, MotionBlendRequest request)
{
    MotionLayer& layer = mLayers[request.layer];
    const Row& row = mRows[std::size_t(layer.mRow)];
    const Motion* const motion = GetMotion(id, std::size_t(layer.mRow));
    if (!motion || !row.skeleton || motion->GetChannelCount() < row.skeleton->GetBones().size()) {
        return nullptr;
    }
    request.axisOverride /= mScale;
    const int place = layer.FindMotion(id);
    if (place >= 0) {
        MotionState& state = layer.GetState(place);
        if (!state.Has(state.kFinished) && state.Has(state.kLoops) == request.loops &&
            state.Has(state.kForward) == request.isForward) {
            return &state; // already plays as requested
        }
    }
    if (place >= 0 && (request.updatesInPlace || (request.isImmediate && request.loops))) {
        layer.PlayFromCurrent(std::size_t(place), request);
    } else if (layer.Play(*motion, request)) {
        CollectActiveLayers();
    }
    const int now = layer.FindMotion(id);
    return now >= 0 ? &layer.GetState(now) : nullptr;
}

MotionState* MotionManager::GetPlayingState(std::size_t layer, std::uint16_t id)
{
    const int place = mLayers[layer].FindMotion(id);
    MotionState* const state = place >= 0 ? &mLayers[layer].GetState(place) : nullptr;
    return state && !state->Has(MotionState::kFinished) ? state : nullptr;
}

void MotionManager::HoldMotion(std::size_t layer, std::uint16_t id)
{
    if (MotionState* const state = GetPlayingState(layer, id)) {
        state->stopFrame = state->frame;
        state->Set(state->kStops, false);
        state->Set(state->kHeld);
    }
}

void MotionManager::RetargetStop(std::size_t layer, std::uint16_t id, bool isForward, float stopFrame,
                                 bool stops)
{
    if (const int place = mLayers[layer].FindMotion(id); place >= 0) {
        mLayers[layer].RetargetStop(std::size_t(place), isForward, stopFrame, stops);
    }
}

void MotionManager::StopMotion(std::size_t layer, std::uint16_t id, bool fades, bool isImmediate)
{
    const int place = mLayers[layer].FindMotion(id);
    if (place >= 0 && mLayers[layer].StopMotion(std::size_t(place), fades, isImmediate)) {
        CollectActiveLayers();
    }
}

void MotionManager::StopAllMotions()
{
    for (MotionLayer& layer : mLayers) {
        layer.ReleaseAll();
    }
    for (const Row& row : mRows) {
        for (BoneTreeNode& bone : row.skeleton ? row.skeleton->GetBones() : std::span<BoneTreeNode>()) {
            bone.local.rotation = bone.bind.rotation;
        }
    }
    CollectActiveLayers();
}

void MotionManager::LinkLayers(std::size_t first, std::size_t second)
{
    mLayers[first].mNext = &mLayers[second];
    mLayers[second].mPrevious = &mLayers[first];
}

void MotionManager::Update(float seconds, bool movesRoot, MotionEventContext* owner)
{
    if (seconds <= 0) {
        return;
    }
    bool changesClaims = false;
    for (MotionLayer& layer : mLayers) {
        changesClaims |= layer.Update(seconds * mTimeScale, owner);
    }
    if (changesClaims) {
        CollectActiveLayers();
    }
    ComputeBoneWeights();
    ComputeRootVelocity(movesRoot);
}

void MotionManager::CollectActiveLayers()
{
    mActiveLayers.clear();
    std::ranges::fill(mClaimed, std::uint8_t(false));
    for (auto layer = mLayers.rbegin(); layer != mLayers.rend(); ++layer) {
        if (layer->UpdateBoneFades(mClaimed)) {
            mActiveLayers.push_back(&*layer);
            layer->ClaimBones(mClaimed);
        }
    }
}

void MotionManager::ComputeBoneWeights()
{
    std::ranges::fill(mSums, MotionLayer::Sums());
    for (MotionLayer* const layer : mActiveLayers) {
        layer->SeedChannelWeights();
    }
    for (MotionLayer* const layer : mActiveLayers) {
        layer->Accumulate(mSums);
    }
    for (MotionLayer::Sums& sum : mSums) {
        if (!IsNearlyZero(sum.bias) && !IsNearlyZero(sum.inverse)) {
            sum.inverse = 1 / sum.inverse;
            sum.normaliser = 1 / (sum.inverse * sum.normaliser + sum.bias);
        }
    }
}

void MotionManager::ComputeRootVelocity(bool movesRoot)
{
    mRootVelocity = {};
    bool isFirst = true;
    for (const MotionLayer* const layer : mActiveLayers) {
        BFVector3 velocity;
        if (layer->GetRootVelocity(velocity, movesRoot, mScale)) {
            mRootVelocity =
                isFirst ? velocity
                        : MotionLayer::BlendRootVelocity(mRootVelocity, velocity, layer->GetRootShare(mSums));
            isFirst = false;
        }
    }
    mRootVelocity *= mTimeScale;
}

void MotionManager::EvaluatePose()
{
    for (const Row& row : mRows) {
        for (BoneTreeNode& bone : row.skeleton ? row.skeleton->GetBones() : std::span<BoneTreeNode>()) {
            bone.isPosePending = true;
        }
    }
    for (MotionLayer::Sums& sum : mSums) {
        sum.written = 0;
    }
    for (MotionLayer* const layer : mActiveLayers) {
        layer->EvaluatePose(mScale, mSums);
    }
}

void MotionManager::ApplyBoneOverrides()
{
    for (const Row& row : mRows) {
        if (row.skeleton) {
            row.skeleton->TurnBones(
                std::span(mTurns).subspan(row.firstBone, row.skeleton->GetBones().size()));
        }
    }
    std::ranges::fill(mTurns, std::nullopt);
}

void MotionManager::WriteState(std::ostream& out, std::span<const std::uint8_t> skipped) const
{
    WriteBytes(out, std::uint16_t(mLayers.size()));
    for (std::size_t i = 0; i < mLayers.size(); ++i) {
        const bool isKept = std::ranges::find(skipped, i) == skipped.end();
        WriteBytes(out, isKept);
        if (isKept) {
            mLayers[i].WriteState(out);
        }
    }
}

void MotionManager::ReadState(std::istream& in)
{
    ReadBytes<std::uint16_t>(in); // the layer count, which is fixed
    for (MotionLayer& layer : mLayers) {
        if (ReadBytes<bool>(in)) {
            layer.ReadState(in, [&](std::uint16_t id) { return GetMotion(id, std::size_t(layer.mRow)); });
        }
    }
    CollectActiveLayers();
    ComputeBoneWeights();
    ComputeRootVelocity(false);
}
