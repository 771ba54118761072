// Draws the map for each player.
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/sound/SndMgr.h"

namespace {

// The area of the mirrors in the reflected picture, which has the full screen size even for a split view.
BFRect GetMirrorPixels(const BFRect& mirrors, const BFRect& viewport, const BFRect& whole)
{
    const float scaleX = whole.maxX / (viewport.maxX - viewport.minX);
    const float scaleY = whole.maxY / (viewport.maxY - viewport.minY);
    return {std::floor((mirrors.minX - viewport.minX) * scaleX),
            std::floor((mirrors.maxX - viewport.minX) * scaleX) + 1,
            std::floor((mirrors.minY - viewport.minY) * scaleY),
            std::floor((mirrors.maxY - viewport.minY) * scaleY) + 1};
}

// Whether the image shows the player's own body. Puddles don't, as they would show the feet from below.
bool ShowsWhoLooks(const SceneImage& image)
{
    constexpr float kMostLean = 0.7f; // cosine of 45 degrees
    return image.reflects && std::abs(image.plane.normal.z) < kMostLean;
}

// Animates furniture such as flags and steam; in visible rooms even out of view, as it may move into view.
void AdvanceFurniture(const BFMapScene& scene)
{
    for (const std::unique_ptr<Actor>& actor : scene.GetActors()) {
        const BFRoom* const room = actor->GetRoom();
        if (actor->mFlags & Actor::kNotSimulated && actor->mNode && room &&
            (room->IsVisibleThisFrame() || actor->IsVisibleThisFrame())) {
            OzeDisplayMgr::AdvanceNodeAnimations(*actor->mNode, BFClockMgr::Get()->GetTime(), false);
        }
    }
}

} // namespace

void OzeDisplayMgr::SetFog(int view, bool isOn, int red, int green, int blue, float start, float end,
                           float density)
{
    const BFColor color = {float(red) / 255, float(green) / 255, float(blue) / 255, 1};
    mFogs[std::size_t(view)] = {isOn, color, start, end, density};
}

void OzeDisplayMgr::RenderScene(bool, int view, int viewCount)
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    BFMapScene* const scene = BFMapScene::Get();
    if (!scene || state.IsGameType9() || state.TestFlags(BFGameStateMgr::kAutoServe)) {
        return;
    }
    if (view == 0) {
        AdvanceScene();
    }
    BFDirect3DRenderer& renderer = *GetRenderer();
    SetSplitViewport(view, viewCount);
    UpdateListener(view, viewCount);
    GetCamera().mPlayer = std::size_t(view) % mViewZooms.size();
    mViewZooms[GetCamera().mPlayer] = GetCameraZoom();
    GetCamera().Apply();
    if (std::exchange(mIsMissionNew, false)) {
        mKeptTextures.clear(); // textures of people in the new mission stay loaded
        WarmUp();
    }
    if (viewCount > 1) { // screen positions differ in a split view
        ShowBodyForPass();
        scene->BuildSceneImages(GetCamera());
        HideBodyAfterPass();
    }
    AdvanceFurniture(*scene);
    if (view == 0 && mSceneHooks.update) {
        mSceneHooks.update(GetCamera());
    }
    if (mSceneHooks.beginView) {
        mSceneHooks.beginView(GetCamera());
    }
    renderer.SetRenderMode(mRenderMode);
    for (std::size_t i = 0; i < scene->GetImages().size(); ++i) {
        DrawPass(scene->NextImageToDraw(), mFogs[std::size_t(view) % mFogs.size()]);
    }
    renderer.SetRenderMode(2); // the interface is always drawn normally
    if (mSceneHooks.drawOverlays) {
        mSceneHooks.drawOverlays(GetCamera());
    }
    DrawHands();
    if (mSceneHooks.endView) {
        mSceneHooks.endView();
    }
    if (viewCount > 1) { // a single view draws them once the picture is complete
        GetCamera().Apply();
        DrawScreenEffects();
    }
    SetViewport(0, 0, renderer.GetBackBufferWidth(), renderer.GetBackBufferHeight());
    GetOverlayCamera().Apply();
}

void OzeDisplayMgr::DrawScreenEffects()
{
    if (BFMapScene::Get() && mSceneHooks.drawScreen) {
        mSceneHooks.drawScreen(GetCamera());
        GetOverlayCamera().Apply();
    }
}

// Called once a frame, not once per view.
void OzeDisplayMgr::AdvanceScene()
{
    const BFClockMgr& clock = *BFClockMgr::Get();
    BFMapScene& scene = *BFMapScene::Get();
    scene.UpdateLights(clock.GetFrameTime(), clock.GetTime());
    if (HasActiveSky()) {
        scene.mSky->Update(clock.GetFrameTime());
    }
}

// Draws the whole map once to load everything it needs. Otherwise, opening a door could stall the game.
void OzeDisplayMgr::WarmUp()
{
    BFDirect3DRenderer& renderer = *GetRenderer();
    BFSceneCamera& camera = GetCamera();
    camera.BeginListener();
    camera.BeginCollect();
    BFMapScene::Get()->DrawEverything(camera);
    camera.EndCollect();
    camera.EndListener();
    if (renderer.GetFeatures() & BFRenderer::kReflections) {
        renderer.BeginMirrorPicture(); // allocates its memory
        renderer.EndMirrorPicture();
    }
    renderer.Clear(gfx::ClearTarget | gfx::ClearDepth | gfx::ClearStencil, 0);
}

void OzeDisplayMgr::UpdateListener(int view, int viewCount)
{
    if (SndMgr* const sound = SndMgr::Get()) {
        sound->UpdateListener(GetCamera().mEye, GetCamera().GetView().forward, view, viewCount);
    }
}

void OzeDisplayMgr::ShowBodyForPass()
{
    if (mOwnBody) {
        mOwnBody->SetHidden(false);
    }
}

void OzeDisplayMgr::HideBodyAfterPass()
{
    if (mOwnBody) {
        mOwnBody->SetHidden(true);
    }
}

void OzeDisplayMgr::DrawPass(std::size_t image, const Fog& fog)
{
    BFDirect3DRenderer& renderer = *GetRenderer();
    BFMapScene& scene = *BFMapScene::Get();
    BFSceneCamera& camera = GetCamera();
    if (fog.isOn) {
        renderer.SetFog({BFDirect3DRenderer::Fog::kRange, fog.color, fog.start, fog.end, fog.density});
    }
    const auto show = [&](const BFRect& part, const BFRect& viewport) {
        camera.mPart = part;
        camera.mViewport = viewport;
        camera.UpdateMatrices();
        camera.Apply();
    };
    const bool isMirror = scene.GetImages()[image].IsMirror();
    const BFRect part = camera.mPart, viewport = camera.mViewport;
    const BFRect whole = {0, float(renderer.GetBackBufferWidth()), 0, float(renderer.GetBackBufferHeight())};
    if (isMirror) { // most mirrors are small; a full picture would cost as much as the view itself
        const BFRect pixels = GetMirrorPixels(scene.GetImages()[image].mirrorRect, viewport, whole);
        show({pixels.minX / whole.maxX, pixels.maxX / whole.maxX, pixels.minY / whole.maxY,
              pixels.maxY / whole.maxY},
             pixels);
    }
    const bool drawsSky = HasActiveSky() && scene.ImageNeedsSky(image);
    camera.BeginListener();
    camera.BeginCollect();
    const bool showsBody = ShowsWhoLooks(scene.GetImages()[image]);
    if (showsBody) {
        ShowBodyForPass();
    }
    scene.DrawSceneImage(camera, image, drawsSky);
    if (!isMirror) {
        DrawWaypointIcon();
    }
    if (mSceneHooks.draw) {
        mSceneHooks.draw(camera);
    }
    camera.EndCollect();
    camera.EndListener(); // draws the deferred transparent parts last
    if (showsBody) {
        HideBodyAfterPass();
    }
    if (mSceneHooks.drawLate) {
        camera.BeginListener();
        mSceneHooks.drawLate(camera);
        camera.EndListener();
    }
    if (drawsSky) {
        renderer.FogOff();
        scene.mSky->DrawLensFlare(camera, 0);
        renderer.FogOn();
    }
    if (isMirror) {
        show(part, viewport);
        scene.DrawMirrorSurfaces(camera, image);
    }
    renderer.SetFog({});
}

// Draws the player's hands and weapon. Walls and smoke never cover them, and a scope doesn't magnify them.
void OzeDisplayMgr::DrawHands()
{
    if (GetSceneRoot().GetChildren().empty()) {
        return;
    }
    constexpr float kNear = 0.05f;
    BFSceneCamera& camera = GetCamera();
    const float farther = std::exchange(camera.mNear, kNear);
    const float fieldOfView = std::exchange(camera.mFieldOfView, OzeGameConstants::kFieldOfView);
    const auto apply = [&camera] {
        camera.UpdateMatrices();
        camera.Apply();
    };
    apply();
    GetRenderer()->Clear(gfx::ClearDepth, 0);
    camera.BeginListener();
    camera.BeginCollect();
    for (const BFRef<BFLightNode>& light : GetSceneLights()) {
        camera.PushLight({light.Get(), 0});
    }
    GetSceneRoot().Draw(camera, 0);
    for (std::size_t i = 0; i < GetSceneLights().size(); ++i) {
        camera.PopLight();
    }
    if (mSceneHooks.drawOnHands) {
        mSceneHooks.drawOnHands(camera);
    }
    camera.EndCollect();
    camera.EndListener();
    camera.mNear = farther;
    camera.mFieldOfView = fieldOfView;
    apply();
}

void OzeDisplayMgr::HandleCycleRenderMode(const BFGameMessage& message)
{
    if (bool isPressed; message.Read(isPressed) && isPressed) {
        mRenderMode = (mRenderMode + 2) % 3; // shows less each time, then everything again
    }
}
