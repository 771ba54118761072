#include "code/effects/GroundEffects.h"

#include "code/data/MissionFile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFEnvironmentFile.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/map/BFLight.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/nodes/BFXformObject.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

namespace {

constexpr std::uint32_t kWhite = 0xFFFFFFFF;

BFRef<BFSurface> GetTexture(const char* file)
{
    return BFRenderer::Get()->GetSurfaceManager().GetTexture(file, BFPerformanceType::Effect);
}

float GetShadowShade() // brightness of shadowed ground, as set for the mission
{
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    return mission.IsLoaded() ? OzeDataMgr::Get()->GetEnvironmentFile(mission.mEnvironment).mShadowShade
                              : BFEnvironmentFile().mShadowShade;
}

} // namespace

void GroundEffects::AddBlobShadow(const BFVector3& ground, const BFVector3& normal,
                                  const BFVector3& firstFoot, const BFVector3& secondFoot, float strength)
{
    mShadows.push_back({ground, normal, {firstFoot - ground, secondFoot - ground}, strength});
}

void GroundEffects::SetUpShadows()
{
    if (BFRenderer::Get() && !ServesOnly()) {
        mBlobPicture = GetTexture("simpleshadow_01.bfb");
        mBeamPicture = GetTexture("laser_beam.bfb");
        mThingShadows = std::make_unique<ProjectedShadowManager>(GetShadowShade());
        FitRealShadows();
    }
}

void GroundEffects::FitRealShadows()
{
    constexpr int kSomeReal = 2, kFineReal = 4; // levels of detail
    constexpr std::uint32_t kMapSize = 512;
    const int detail = BFGameStateMgr::Get()->GetOptions()->mVideo.mCharacterShadowDetail;
    const std::uint32_t size = detail < kSomeReal ? 0 : detail < kFineReal ? kMapSize : 2 * kMapSize;
    if (std::exchange(mShadowMapSize, size) != size) {
        mRealShadows = size > 0 ? std::make_unique<BFShadowMapManager>(size) : nullptr;
    }
}

void GroundEffects::UpdateShadows(const BFCamera& camera)
{
    if (!mThingShadows) {
        return;
    }
    FitRealShadows(); // the options may have changed
    if (!BFGameStateMgr::Get()->GetOptions()->mVideo.mDynamicObjectShadowDetail) {
        return;
    }
    std::vector<std::pair<float, Actor*>> things; // nearest first, as there may be too many
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        if (!object.mActor || !object.mActor->IsVisibleThisFrame() || dynamic_cast<SimHuman*>(&object)) {
            return;
        }
        const float distance = BFVector3::Distance(object.GetPosition(), camera.mEye);
        if (distance <= OzeGameConstants::kShadowRange) {
            things.emplace_back(distance, object.mActor);
        }
    });
    std::ranges::sort(things);
    for (const auto& [distance, thing] : things) {
        mThingShadows->Request(*thing);
    }
    mThingShadows->Update(BFClockMgr::Get()->GetTime());
    camera.Apply();
}

void GroundEffects::DrawGroundShadows(const BFCamera& camera)
{
    constexpr int kShadows = 4;
    const BFRenderer& renderer = *BFRenderer::Get();
    if (!renderer.GetBaseMatrix() || renderer.IsReflected(kShadows)) {
        DrawBlobShadows();
        if (mThingShadows) {
            mThingShadows->RenderProjectedShadows();
        }
        if (mRealShadows && !renderer.GetBaseMatrix()) {
            mRealShadows->RenderShadows(camera);
        }
    }
}

void GroundEffects::EndGroundView()
{
    mShadows.clear();
    if (mThingShadows) {
        mThingShadows->EndFrame();
    }
    if (mRealShadows) {
        mRealShadows->ClearCasters();
    }
}

void GroundEffects::DrawBlobShadows()
{
    constexpr float kHalfWidth = 0.2f, kOverhang = 0.1f, kAboveGround = 0.02f;
    if (mShadows.empty() || !mBlobPicture) {
        return;
    }
    for (const Shadow& shadow : mShadows) {
        const BFQuaternion slope = BFQuaternion().SetFromTwoVectors(OzeGameConstants::kUp, shadow.normal);
        const std::uint32_t colour = BFColor{1, 1, 1, shadow.strength}.ToARGB();
        const auto place = [&](const BFVector2& flat, float u, float v) {
            const BFVector3 point = slope.Rotate({flat.x, flat.y, kAboveGround});
            return BFDynamicVertex{shadow.ground + point, colour, u, v};
        };
        for (const BFVector3& foot : shadow.feet) {
            const BFVector2 end = {foot.x, foot.y};
            const float length = std::hypot(end.x, end.y);
            const BFVector2 way = length > 0 ? end * (1 / length) : BFVector2{1, 0};
            const BFVector2 side = {-way.y * kHalfWidth, way.x * kHalfWidth}, more = way * kOverhang;
            const BFVector2 start = {-more.x, -more.y}, tip = end + more;
            mTriangles.AddQuad({place(tip + side, 1, 1), place(tip - side, 1, 0), place(start - side, 0, 0),
                                place(start + side, 0, 1)});
        }
    }
    mTriangles.Draw(*mBlobPicture, WorldTriangles::kMixes);
}

float GroundEffects::AddShadowCaster(Actor& actor, BFRoom& room, float sunlight, bool shadesItself)
{
    if (!mRealShadows) {
        return 0;
    }
    const BFVector3 middle = actor.GetBoundingSphere().center;
    struct Lamp {
        BFLightNode* light;
        float brightness, strength;
    };
    std::array<Lamp, 3> lamps{}; // brightest first
    for (const BFLight* const light : room.GetLights()) {
        const bool isSun = light->mKind == BFLight::kSun || light->mKind == BFLight::kDirectional;
        const float strength = isSun ? sunlight : 1;
        if (!light->mNode || !light->mNode->mEnabled || light->mKind == BFLight::kAmbient ||
            !light->mFlags[BFLight::kLightsMoving]) {
            continue;
        }
        const BFColor colour = light->mNode->LightPoint(middle).colour;
        Lamp lamp = {light->mNode.Get(), strength * (colour.red + colour.green + colour.blue), strength};
        for (Lamp& other : lamps) {
            if (lamp.brightness > other.brightness) {
                std::swap(lamp, other);
            }
        }
    }
    const auto& [first, second, third] = lamps;
    if (!first.light) {
        return 0;
    }
    // The brightest light casts the shadow. If the second is nearly as bright, it takes over gradually, as
    // its shadow falls elsewhere. Each shadow costs as much as the first, so there are never more than two.
    constexpr float kClose = 0.85f;
    const float least = std::max(kClose * first.brightness, third.brightness);
    const float lead = first.brightness - least, rest = std::max(second.brightness - least, 0.0f);
    const float share = rest > 0 ? rest / (lead + rest) : 0;
    const float strength = (1 - share) * first.strength, secondStrength = share * second.strength;
    mRealShadows->AddCaster({&actor, first.light, &room, shadesItself, strength});
    if (secondStrength > 0) {
        mRealShadows->AddCaster({&actor, second.light, &room, shadesItself, secondStrength});
    }
    return strength + secondStrength;
}

LaserBeam* GroundEffects::AddLaserBeam(BFXformObject& owner)
{
    return mBeams.emplace_back(std::make_unique<LaserBeam>(LaserBeam{.owner = &owner})).get();
}

void GroundEffects::AddLaserContactHalo(const LaserBeam& beam)
{
    constexpr float kOffWall = 0.03f; // otherwise the wall would hide it
    LightHaloEffect* const dot = OzeEffectsMgr::Get()->AddHalo(
        "LaserBeamContact", {{beam.length - kOffWall, 0, 0}, {}, beam.owner.Get()});
    if (dot) {
        dot->SetFlag(BaseEffect::kNormalVision, true);
    }
}

void GroundEffects::RemoveLaserBeam(const LaserBeam* beam)
{
    const auto found = std::ranges::find(mBeams, beam, &std::unique_ptr<LaserBeam>::get);
    if (found != mBeams.end()) {
        OzeEffectsMgr::Get()->GetEffects().StopOn(*beam->owner);
        mBeams.erase(found);
    }
}

void GroundEffects::DrawLaserBeams(const BFCamera& camera)
{
    constexpr float kHalfWidth = 0.05f;
    bool isAnySeen = false;
    for (const std::unique_ptr<LaserBeam>& beam : mBeams) {
        if (beam->length <= 0) {
            continue;
        }
        const BFTransform& place = beam->owner->GetWorld();
        const BFVector3 along = place.TransformVector({1, 0, 0}).GetNormalized();
        const BFVector3 toEye = camera.mEye - place.position;
        BFVector3 facing = toEye - toEye.Dot(along) * along;
        if (facing.IsZero()) {
            facing = along.Cross({0, 0, 1});
        }
        const BFVector3 side = kHalfWidth * facing.GetNormalized().Cross(along);
        const BFVector3 end = place.position + beam->length * along;
        mTriangles.AddQuad({BFDynamicVertex{place.position - side, kWhite, 0, 0},
                            {end - side, kWhite, beam->length, 0},
                            {end + side, kWhite, beam->length, 1},
                            {place.position + side, kWhite, 0, 1}});
        isAnySeen = true;
    }
    if (isAnySeen && mBeamPicture) { // beams keep their colour even through vision devices
        BFRenderer& renderer = *BFRenderer::Get();
        const bool vision = renderer.GetAlternateVision();
        renderer.SetAlternateVision(false);
        mTriangles.Draw(*mBeamPicture, WorldTriangles::kAdds);
        renderer.SetAlternateVision(vision);
    }
}

void GroundEffects::ClearGround()
{
    mShadows.clear();
    mBeams.clear();
    mThingShadows.reset();
    mRealShadows.reset();
    mShadowMapSize = 0;
    mBlobPicture = mBeamPicture = {};
}
