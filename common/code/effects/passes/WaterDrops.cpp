#include "common/code/effects/passes/WaterDrops.h"

#include "common/code/core/BFMath.h"
#include "common/code/core/BFRandom.h"
#include "common/code/effects/passes/LensMesh.h"
#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

#include <algorithm>
#include <cmath>

namespace {

using Desc = LensMesh::Desc;

constexpr std::uint32_t kMostDrops = 48;
constexpr std::size_t kSpots = 58;
constexpr float kLargest = 0.065625f;

struct Shape {
    int chance;   // in percent
    float radius; // kept free around the drop
};
constexpr Shape kShapes[] = {{12, 0.1015625f}, {11, 0.0859375f}, {10, 0.109375f},
                             {13, 0.15625f},   {14, 0.15625f},   {16, 0.15625f},
                             {10, 0.09375f},   {8, 0.078125f},   {6, 0.078125f}};

std::uint8_t ChooseShape()
{
    int number = BFRandom::GetShared().GetIntInRange(1, 100);
    for (std::uint8_t i = 0; i < std::size(kShapes); ++i) {
        number -= kShapes[i].chance;
        if (number < 1) {
            return i;
        }
    }
    return 0;
}

std::array<float, 4> GetBend(const BFCamera& camera) // distortion matrix for the picture behind a drop
{
    constexpr float kScale = 0.125f;
    return {kScale, 0, 0, kScale / camera.mAspect};
}

BFRef<BFPCPrimitive> MakeMaterial(const PostProcessManager& passes)
{
    constexpr int kWaterDrops = 8;
    Desc desc = LensMesh::GetDesc();
    desc.mSpecialKind = kWaterDrops;
    desc.SetPrimaryTexture(LensMesh::GetTexture("waterdrops.bfb"), 1, Desc::kClamp, Desc::kLinear);
    desc.SetAuxTexture(0, passes.GetBlurA(), 1, 1);
    desc.SetDistortionTexture(LensMesh::GetTexture("waterdrops_dm.bfb"), Desc::kClamp, Desc::kLinear, nullptr,
                              0, 1);
    return BFRenderer::Get()->FindOrCreateMaterial(desc);
}

} // namespace

WaterDrops::WaterDrops(const PostProcessManager& passes)
    : mSprites(SpriteMesh::kFlat, kMostDrops), mMaterial(MakeMaterial(passes))
{
    constexpr std::uint8_t kShapesPerRow = 3;
    mSprites.SetMaterial(mMaterial.Get());
    mSprites.SetFrames(kShapesPerRow);
}

// A scope does not magnify drops, as they are on the lens itself.
BFCamera WaterDrops::GetLens(const BFCamera& camera)
{
    BFCamera lens = camera;
    lens.mFieldOfView = OzeGameConstants::kFieldOfView;
    lens.mSortedDraw = lens.mCulling = false;
    lens.UpdateMatrices();
    return lens;
}

void WaterDrops::BuildLayout(const BFCamera& camera)
{
    constexpr int kMostTries = 10;
    BFRandom& random = BFRandom::GetShared();
    const BFView view = GetLens(camera).GetView();
    while (mLayout.size() < kSpots) {
        Spot spot = {{}, ChooseShape()};
        const auto isFree = [&spot](const Spot& other) {
            return std::hypot(spot.place.x - other.place.x, spot.place.y - other.place.y) >=
                   kShapes[spot.shape].radius + kShapes[other.shape].radius;
        };
        for (int i = 0; i < kMostTries; ++i) { // if all fail, the spot may overlap others
            spot.place = {random.GetFloatInRange(view.left, view.right),
                          random.GetFloatInRange(view.bottom, view.top)};
            if (std::ranges::all_of(mLayout, isFree)) {
                break;
            }
        }
        mLayout.push_back(spot);
    }
}

void WaterDrops::Emit(const BFCamera& camera, const BFVector3& direction, float rate, float seconds)
{
    constexpr float kWidest = 1.7453293f; // between the view and the direction of the water's source
    const float cosine = std::clamp(-camera.GetView().forward.Dot(direction), -1.0f, 1.0f);
    const float angle = std::acos(cosine);
    if (angle > kWidest) {
        return;
    }
    const float head = 1 - angle / kWidest; // 1: straight into the lens
    mWaitedTime += seconds;
    const auto count = std::min(std::size_t(std::lround(mWaitedTime * rate * (0.3f + 0.7f * head))),
                                kMostDrops - mDrops.size());
    if (count == 0) {
        return;
    }
    mWaitedTime = 0;
    if (mLayout.empty()) {
        BuildLayout(camera);
    }
    BFRandom& random = BFRandom::GetShared();
    const auto chooseTurn = [&] {
        const float turn = ((1 - head) * 0.02617994f + 0.06544985f) * random.GetFloatInRange(0.9f, 1);
        return random.GetBool() ? -turn : turn;
    };
    for (std::size_t i = 0; i < count; ++i) {
        const Spot& spot = mLayout[mNextSpot];
        mNextSpot = (mNextSpot + 1) % mLayout.size();
        mDrops.push_back({.place = spot.place,
                          .shape = spot.shape,
                          .size = random.GetFloatInRange(0.5f, 1) * kLargest,
                          .angle = chooseTurn(),
                          .spin = chooseTurn(),
                          .slide = (1 - head) * 0.015625f * random.GetFloatInRange(0.9f, 1),
                          .slideStart = (1 - head) * 0.5f,
                          .phase = random.GetFloatInRange(0, 100)});
    }
}

void WaterDrops::Update(float seconds)
{
    constexpr float kLifetime = 3;
    for (Drop& drop : mDrops) {
        drop.age += seconds;
        if (drop.age >= drop.slideStart) {
            drop.spin -= drop.spin * seconds * 0.05f;
            drop.angle += drop.spin * seconds;
            drop.slide -= drop.slide * seconds * 0.1f;
            drop.place.y -= seconds * drop.slide;
            drop.place.x += seconds * drop.slide * 0.1f * std::sin((drop.age + drop.phase) * 2);
        }
    }
    std::erase_if(mDrops, [](const Drop& drop) { return drop.age > kLifetime; });
}

void WaterDrops::Draw(const BFCamera& camera, PostProcessManager& passes)
{
    constexpr float kBlur = 0.32f, kFades = 1.5f; // kFades: seconds before fading starts, and its duration
    if (mDrops.empty()) {
        return;
    }
    passes.BlurScreen(kBlur);
    mMaterial->SetBumpMatrix(GetBend(camera));
    BFCamera lens = GetLens(camera);
    const BFView& view = lens.GetView();
    const BFVector3 right = view.forward.Cross(view.up).GetNormalized(), up = right.Cross(view.forward);
    for (std::uint32_t i = 0; i < mDrops.size(); ++i) {
        const Drop& drop = mDrops[i];
        const BFVector3 place = view.eye + view.forward + drop.place.x * right + drop.place.y * up;
        const float opacity = std::clamp(2 - drop.age / kFades, 0.0f, 1.0f);
        mSprites.SetSprite(i, place, drop.size, {1, 1, 1, opacity}, drop.angle);
        mSprites.SetFrame(i, drop.shape);
    }
    mSprites.SetCount(std::uint32_t(mDrops.size()));
    lens.Apply();
    mSprites.Draw(lens);
    camera.Apply();
}
