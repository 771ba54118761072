#include "common/code/effects/BFShadowMapManager.h"

#include "common/code/core/BFConsole.h"
#include "common/code/core/BFMath.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCShadow.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <cmath>

namespace {

enum Mode { kIntoMap, kReceive = 2 }; // values of BFPCPrimitive::Effect::mode

float gLightScale = 0.8f; // share of the light that a shadow removes
bool gShowsMap = false;
const BFConsoleVariable kVariables[] = {{"shadowMapLightScale", &gLightScale, "float"},
                                        {"showShadowMap", &gShowsMap, "bool"}};

// The map's rim stays empty: a shadow that touched it would darken everything beyond.
constexpr float kBorder = 1;

BFMatrix GetTextureBias(float size) // converts the light's clip space to texture coordinates
{
    const float half = 0.5f - kBorder / size, middle = 0.5f + 0.5f / size;
    return {{half, 0, 0, 0}, {0, -half, 0, 0}, {0, 0, 1, 0}, {middle, middle, 0, 1}};
}

} // namespace

BFShadowMapManager::BFShadowMapManager(std::uint32_t size) : mView(*BFDirect3DRenderer::Get())
{
    constexpr int kShadowPass = 5;
    BFSurfaceManager& surfaces = BFRenderer::Get()->GetSurfaceManager();
    const auto makeTarget = [&](gfx::Format format) {
        return surfaces.GetRenderTarget(size, size, false, false, BFPerformanceType::Effect, format);
    };
    mColours = makeTarget(gfx::Format::R5G6B5);
    mDepths = makeTarget(gfx::Format::D24S8);
    BFPCMaterialDescEx desc;
    desc.mSpecialKind = kShadowPass;
    desc.SetState(BFPCMaterialDesc::kPrivate, true);
    mMaterial = BFRenderer::Get()->FindOrCreateMaterial(desc);
    mLightCamera.mAspect = 1;
    mLightCamera.mCulling = false;
    mView.Initialize();
}

BFShadowMapManager::~BFShadowMapManager() = default;

void BFShadowMapManager::SetupLightCamera(const ShadowCaster& caster)
{
    const BFSphere bounds = caster.actor->GetBoundingSphere();
    const float radius = bounds.radius;
    BFVector3 forward = caster.light->GetDirection(), eye;
    constexpr float kSteepest = 0.99f;
    mLightCamera.mAspect = 1;
    if (caster.light->mKind == BFLightNode::kDirectional) {
        constexpr float kFar = 100, kLowSun = -0.57357645f;
        constexpr float kLength = 3, kLowLength = 7, kSteepness = 1.7434467f; // shadow length, in radii
        const bool isLow = kLowSun < forward.z && forward.z <= 0;
        const float length = kLength + (isLow ? kLowLength * (1 + kSteepness * forward.z) : 0);
        eye = bounds.center - kFar * forward;
        mLightCamera.mNear = kFar - radius;
        mLightCamera.mFar = kFar + radius;
        mLightCamera.mFieldOfView = 2 * std::atan(radius / kFar);
        mRange = length * radius + mLightCamera.mFar;
    } else {
        constexpr float kNearest = 1.1547005f, kLeastNear = 0.1f; // kNearest is in radii
        eye = caster.light->GetWorld().position;
        const BFVector3 way = bounds.center - eye;
        float distance = way.Dot(forward);
        if (caster.light->mKind == BFLightNode::kSpot && caster.light->mIsSquare) {
            mLightCamera.mFieldOfView = 2 * std::atan(caster.light->mWidth / 2);
            mLightCamera.mAspect = caster.light->mWidth / caster.light->mHeight;
        } else if (caster.light->mKind == BFLightNode::kSpot) { // the map covers the whole cone
            mLightCamera.mFieldOfView = caster.light->mConeAngle * kBFPi / 180;
        } else {
            distance = std::max(way.Length(), kNearest * radius);
            forward = way.GetNormalized();
            eye = bounds.center - distance * forward;
            mLightCamera.mFieldOfView = 2 * std::atan(radius / distance);
        }
        mLightCamera.mNear = std::max(distance - radius, kLeastNear);
        mLightCamera.mFar = std::min(distance + 2 * radius, caster.light->mRange);
        mRange = caster.light->mRange;
    }
    const BFVector3 up = caster.light->mIsSquare           ? caster.light->GetWorld().rotation.r2
                         : std::abs(forward.z) < kSteepest ? BFVector3{0, 0, 1}
                                                           : BFVector3{0, 1, 0};
    const auto size = float(mColours->GetWidth());
    mLightCamera.SetLookAt(eye, eye + forward, up);
    mLightCamera.mViewport = {kBorder, size - kBorder, kBorder, size - kBorder};
    mLightCamera.UpdateMatrices();
}

void BFShadowMapManager::DrawMap(const ShadowCaster& caster)
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    renderer.PrepareTexture(mDepths.Get(), true);
    renderer.SetShadowTargets(*mColours, mDepths->GetTexture());
    renderer.Clear(gfx::ClearTarget | gfx::ClearDepth, 0);
    mMaterial->mEffect.mode = kIntoMap;
    mLightCamera.Apply();
    caster.actor->Draw(mLightCamera);
}

// Whether the shadow may reach the bounds. It widens behind the caster, like the light's view.
bool BFShadowMapManager::IsReached(const BFSphere& bounds) const
{
    const BFVector3 way = bounds.center - mLightCamera.mEye;
    const float along = way.Dot(mLightCamera.GetView().forward);
    const float aside = (way - along * mLightCamera.GetView().forward).Length();
    return along > mLightCamera.mNear - bounds.radius && along < mRange + bounds.radius &&
           aside < along * std::max(mLightCamera.GetView().right, mLightCamera.GetView().top) + bounds.radius;
}

// The caster's room, and the first neighbour that the shadow reaches.
std::vector<BFRoom*> BFShadowMapManager::FindReceivers(const ShadowCaster& caster) const
{
    std::vector<BFRoom*> rooms;
    if (caster.receiver->IsVisibleThisFrame()) {
        rooms.push_back(caster.receiver);
    }
    for (const BFPortal* const portal : caster.receiver->GetPortals()) {
        BFRoom* const next = portal->OtherRoom(caster.receiver);
        if (next && next != caster.receiver && portal->mIsOpen && next->IsVisibleThisFrame() &&
            IsReached(portal->GetBoundingSphere())) {
            rooms.push_back(next);
            break;
        }
    }
    return rooms;
}

void BFShadowMapManager::DrawReceivers(const ShadowCaster& caster, const std::vector<BFRoom*>& rooms,
                                       const BFCamera& camera)
{
    BFCamera view = camera;
    view.mSortedDraw = view.mBatching = false; // draws immediately
    view.Apply();
    mMaterial->mEffect.mode = kReceive;
    for (BFRoom* const room : rooms) {
        if (room->GetModel()) {
            room->GetModel()->Draw(view, kLevelCategory);
        }
        for (Actor* const thing : room->GetActors()) {
            if (thing != caster.actor && thing->IsVisibleThisFrame() &&
                IsReached(thing->GetBoundingSphere())) {
                thing->Draw(view);
            }
        }
    }
    if (caster.shadesItself) {
        caster.actor->Draw(view);
    }
}

void BFShadowMapManager::ShowMap() const // draws the map in the upper left of the screen
{
    constexpr std::uint32_t kWhite = 0xFFFFFFFF;
    static constexpr BFDynamicVertex kCorners[] = {{{-1, 1, 0}, kWhite, 0, 0},
                                                   {{-0.25f, 1, 0}, kWhite, 1, 0},
                                                   {{-0.25f, 0, 0}, kWhite, 1, 1},
                                                   {{-1, 0, 0}, kWhite, 0, 1}};
    static constexpr std::uint16_t kTriangles[] = {0, 1, 2, 0, 2, 3};
    const BFPCShaders& shaders = BFDirect3DRenderer::Get()->GetPCDevice().GetShaders();
    mView.DrawMesh({.pixels = shaders.psTexture, .textures = {{mColours.Get()}}}, kCorners, kTriangles);
}

void BFShadowMapManager::RenderShadows(const BFCamera& camera)
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    BFPCShadow& shadow = renderer.GetShadow();
    const bool hasFog = renderer.IsFogOn();
    const BFRect viewport = renderer.GetViewport();
    for (const ShadowCaster& caster : mCasters) {
        SetupLightCamera(caster);
        const std::vector<BFRoom*> rooms = FindReceivers(caster);
        if (rooms.empty()) {
            continue;
        }
        BFLightNode& light = *caster.light;
        const BFColor& colour = light.mDiffuse;
        const float brightness = 0.299f * colour.red + 0.587f * colour.green + 0.114f * colour.blue;
        const float left = 1 - std::min(light.mIntensity * brightness, 1.0f) * gLightScale * caster.strength;
        renderer.FogOff();
        renderer.SaveRenderTarget();
        renderer.SetMaterialOverride(mMaterial);
        DrawMap(caster);
        renderer.RestoreRenderTarget();
        renderer.SetViewport(viewport);

        shadow.map = mDepths;
        shadow.light = {.light = &light,
                        .diffuse = colour,
                        .position = light.GetWorld().position,
                        .direction = mLightCamera.GetView().forward};
        shadow.coneAngle = mLightCamera.mFieldOfView;
        shadow.origin = mLightCamera.mEye + mRange * mLightCamera.GetView().forward;
        shadow.color = {left, left, left, 1};
        shadow.strength = caster.strength;
        shadow.toMap = mLightCamera.GetViewProjection() * GetTextureBias(float(mColours->GetWidth()));
        DrawReceivers(caster, rooms, camera);
        renderer.ClearMaterialOverride();
    }
    if (mCasters.empty()) {
        return;
    }
    shadow.map = {};
    if (hasFog) {
        renderer.FogOn();
    }
    camera.Apply();
    if (gShowsMap) {
        ShowMap();
    }
}
