#include "common/code/framework/display/OzeDisplayMgr.h"

#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/core/BFLog.h"
#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kLeastMenuWidth = 1024, kLeastMenuHeight = 768;

} // namespace

OzeDisplayMgr* OzeDisplayMgr::Create()
{
    if (!Get()) {
        SetInstance(BFRef<BFDisplayMgr>::Take(new OzeDisplayMgr));
    }
    return Get();
}

OzeDisplayMgr* OzeDisplayMgr::Get()
{
    return static_cast<OzeDisplayMgr*>(BFDisplayMgr::Get());
}

int OzeDisplayMgr::InitHandlers()
{
    static constexpr BFHandlerRow<OzeDisplayMgr> kRows[] = {
        {kMsgTakeScreenshot, &OzeDisplayMgr::HandleTakeScreenshot},
        {kMsgWindowFocus, &OzeDisplayMgr::HandleWindowFocus},
        {kMsgWindowActivation, &OzeDisplayMgr::HandleWindowActivation},
        {kMsgMissionBuilt, &OzeDisplayMgr::HandleMissionBuilt},
        {kMsgStartPlay, &OzeDisplayMgr::HandleStartPlay},
        {kMsgCycleRenderMode, &OzeDisplayMgr::HandleCycleRenderMode},
        {kMsgFreezeWorld, &OzeDisplayMgr::HandleFreezeWorld},
        {kMsgResetMission, &OzeDisplayMgr::KeepTexturesOfPeople, 1}, // before the people are deleted
        {kMsgGameStateChanged, &OzeDisplayMgr::HandleStateChange},
        {kMsgGameLoading, &OzeDisplayMgr::ShowLoadingNotice},
        {kMsgToggleFirstPersonModel, &OzeDisplayMgr::HandleToggleFirstPersonModel},
    };
    BFDisplayMgr::InitHandlers();
    return RegisterHandlers(*this, kRows);
}

int OzeDisplayMgr::InitDisplay(bool forceWindowed)
{
    const int status = BFDisplayMgr::InitDisplay(forceWindowed);
    if (status == 0) {
        ApplyVideoOptions();
        ApplyBrightness();
        LoadWaypointIcon();
    }
    return status;
}

void OzeDisplayMgr::Notify(std::int32_t what)
{
    BFDisplayMgr::Notify(what);
    mHasPlayBegun = false;
    BFCharacterDataMgr::ClearCharacters();
    if (mWaypointIcon) {
        mWaypointIcon->SetAnimSetting3(true, true); // restarts the icon's animation
    }
}

// Loading a saved game usually needs the same people's textures again, which take long to read.
void OzeDisplayMgr::KeepTexturesOfPeople(const BFGameMessage&)
{
    if (BFMapScene::Get()) {
        const std::vector<BFSurface*> textures =
            GetRenderer()->GetSurfaceManager().CollectTextures(BFPerformanceType::Character);
        mKeptTextures = {textures.begin(), textures.end()};
    }
}

void OzeDisplayMgr::HandleStateChange(const BFGameMessage&)
{
    if (BFGameStateMgr::Get()->GetGameType() == BFGameStateMgr::kTypeFrontEnd) {
        mKeptTextures.clear();
    }
}

void OzeDisplayMgr::Release()
{
    mWaypointIcon = {}; // must go before the renderer
    mKeptTextures.clear();
    BFCharacterDataMgr::ClearCharacters();
    BFDisplayMgr::Release();
}

void OzeDisplayMgr::ApplyBrightness()
{
    const int brightness = BFGameStateMgr::Get()->GetOptions()->mVideo.mBrightness;
    GetRenderer()->SetBrightness(float(brightness) * 0.1f);
}

void OzeDisplayMgr::ApplyVideoOptions()
{
    const BFVideoOptions& options = BFGameStateMgr::Get()->GetOptions()->mVideo;
    BFDirect3DRenderer& renderer = *GetRenderer();
    renderer.SetMipLodBias(std::clamp(options.mMipMapLODBias, -10.0f, 0.0f));
    renderer.SetTextureFilterType(options.mTextureFilterType);
    renderer.SetMaxAnisotropy(options.mMaxAnisotropy);
    renderer.SetTextureCompression(options.mCompressTextures);
    renderer.SetFeature(BFRenderer::kWorldPixelLights, options.mSpecularLighting);
    renderer.SetFeature(BFRenderer::kCharacterPixelLights, options.mCharacterSpecularLighting);
    ApplyTextureDetail(BFPerformanceType::Level, options.mLevelTextureDetail);
    ApplyTextureDetail(BFPerformanceType::Character, options.mCharacterTextureDetail);
    ApplyTextureDetail(BFPerformanceType::Effect, options.mEffectTextureDetail);
    SetReflectionMode(options.mReflectionDetail);
    PostProcessManager::sFollowsGamma = BFGameStateMgr::Get()->GetOptions()->mGraphics.mUseHDR;
    ParticleColliderForce::SetParticleDetail(options.mParticleDetail);
}

void OzeDisplayMgr::ApplyTextureDetail(BFPerformanceType type, int detail)
{
    static constexpr BFSurfaceManager::Detail kDetails[] = {{1, 1, 2}, {1, 0, 1}, {1, 0, 0}};
    const BFSurfaceManager::Detail& wanted = kDetails[std::clamp(detail, 0, 2)];
    BFSurfaceManager& textures = GetRenderer()->GetSurfaceManager();
    if (textures.GetDetail(type) != wanted) {
        textures.SetDetail(type, wanted);
        textures.ReloadTextures(type);
    }
}

// Each mode selects what mirrors show. See BFRenderer::SetRenderOptions for the bits.
void OzeDisplayMgr::SetReflectionMode(int mode)
{
    struct Change {
        std::uint32_t cleared, set, setWithEffects;
    };
    static constexpr Change kChanges[] = {{0x7FFF80, 0, 0},
                                          {0x7CFF00, 0x30000, 0},
                                          {0x2CFD00, 0x530200, 0},
                                          {0x24D900, 0x5B2600, 0x40000},
                                          {0x45900, 0x7BA600, 0x40800}};
    const bool hasEffects = BFGameStateMgr::Get()->GetOptions()->mVideo.mPostProcessingEffects;
    std::uint32_t features = GetRenderer()->GetFeatures();
    if (mode != 0) {
        features |= BFRenderer::kReflections;
    }
    if (mode >= 0 && mode < int(std::size(kChanges))) {
        const Change& change = kChanges[mode];
        features = (features & ~change.cleared) | change.set | (hasEffects ? change.setWithEffects : 0);
    }
    GetRenderer()->SetFeatures(features);
    if (BFMapScene* const scene = BFMapScene::Get()) {
        scene->SetMirrorSourcesHidden(mode != 0);
    }
}

const SurfaceMaterialRecord& OzeDisplayMgr::GetSurfaceMaterial(std::uint32_t id)
{
    static constexpr auto kRecords = [] {
        std::array<SurfaceMaterialRecord, 83> records{};
        for (std::uint32_t i = 0; i < records.size(); ++i) {
            records[i].id = i;
        }
        return records;
    }();
    return kRecords[id < kRecords.size() ? id : 0];
}

void OzeDisplayMgr::SetDisplayMode(int width, int height)
{
    ApplyVideoOptions();
    BFDirect3DRenderer& renderer = *GetRenderer();
    const BFGraphicsOptions& options = BFGameStateMgr::Get()->GetOptions()->mGraphics;
    const bool vSync = options.mVSyncEnabled && !renderer.IsWindowed();
    int samples = std::clamp(options.mFullScreenAAType, 0, 15);
    while (samples > 0 && !renderer.SupportsMultisampleType(samples)) {
        --samples;
    }
    const gfx::Mode& mode = renderer.GetMode();
    if ((mode.width == width && mode.height == height && mode.samples == samples && mode.vsync == vSync) ||
        BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe)) {
        return;
    }
    renderer.ChangeDisplayMode(width, height, renderer.GetColourDepth(), renderer.GetDepthBufferDepth(),
                               vSync, samples);
    HandleDeviceLost();
    SetViewport(0, 0, renderer.GetBackBufferWidth(), renderer.GetBackBufferHeight());
    GetCamera().Apply();
}

std::pair<int, int> OzeDisplayMgr::GetMenuSize(int width, int height, bool isFullScreen)
{
    const int fits = std::min(width / kLeastMenuWidth, height / kLeastMenuHeight); // how many times menus fit
    if (fits > 0) { // text stays sharp if each picture pixel covers a whole number of monitor pixels
        const int pixels = isFullScreen ? fits : 1;
        return {width / pixels, height / pixels};
    }
    const float scale =
        std::max(float(kLeastMenuWidth) / float(width), float(kLeastMenuHeight) / float(height));
    return {int(std::lround(float(width) * scale)), int(std::lround(float(height) * scale))};
}

// The size to which the picture is stretched: the monitor's in full screen, otherwise its own.
std::pair<int, int> OzeDisplayMgr::GetCoveredSize()
{
    const std::vector<win::Monitor> monitors = win::GetMonitors();
    const auto primary = std::ranges::find(monitors, true, &win::Monitor::primary);
    if (GetRenderer()->IsWindowed() || primary == monitors.end()) {
        return {GetRenderer()->GetBackBufferWidth(), GetRenderer()->GetBackBufferHeight()};
    }
    return {primary->width, primary->height};
}

std::pair<int, int> OzeDisplayMgr::GetMenuSize()
{
    const auto [width, height] = GetCoveredSize();
    return GetMenuSize(width, height, !GetRenderer()->IsWindowed());
}

void OzeDisplayMgr::SetMenuMode()
{
    const auto [width, height] = GetMenuSize();
    SetDisplayMode(width, height);
}

bool OzeDisplayMgr::SuitsMenus()
{
    const int width = GetRenderer()->GetBackBufferWidth(), height = GetRenderer()->GetBackBufferHeight();
    return width >= kLeastMenuWidth && height >= kLeastMenuHeight && width <= GetMenuSize().first;
}

void OzeDisplayMgr::SetMissionMode()
{
    const BFGraphicsOptions& options = BFGameStateMgr::Get()->GetOptions()->mGraphics;
    const auto [width, height] = GetCoveredSize();
    if (GetRenderer()->IsWindowed()) {
        const std::vector<win::Monitor> monitors = win::GetMonitors();
        const bool fits = !monitors.empty() && options.mDisplayWidth < monitors[0].width &&
                          options.mDisplayHeight < monitors[0].height; // room for the window frame
        SetDisplayMode(fits ? options.mDisplayWidth : width, fits ? options.mDisplayHeight : height);
        return;
    }
    const float scale = std::max(float(options.mDisplayWidth) / float(width),
                                 float(options.mDisplayHeight) / float(height)); // neither side gets shorter
    SetDisplayMode(int(std::lround(float(width) * scale)), int(std::lround(float(height) * scale)));
}

void OzeDisplayMgr::SetSplitViewport(int view, int viewCount)
{
    if (view < 0 || view >= viewCount || viewCount > 4) {
        return;
    }
    const int width = GetRenderer()->GetBackBufferWidth(), height = GetRenderer()->GetBackBufferHeight();
    const int columns = viewCount > 2 ? 2 : 1, rows = viewCount > 1 ? 2 : 1;
    const int column = view % columns, row = view / columns;
    SetViewport(width * column / columns, height * row / rows, width * (column + 1) / columns,
                height * (row + 1) / rows);
}

void OzeDisplayMgr::HandleDeviceLost()
{
    if (mIsResetting || !GetRenderer() || !GetRenderer()->CanResetDevice() || !GetRenderer()->NeedsReset()) {
        return;
    }
    BFDirect3DRenderer& renderer = *GetRenderer();
    mIsResetting = true;
    renderer.GetTextureMemory().EvictTextures(false); // keeps render targets, which can't be reloaded
    renderer.Resize3DEnvironment();
    if (renderer.GetCaps().hasCard) { // without a card, textures are loaded when next drawn
        for (const BFPerformanceType type : {BFPerformanceType::Effect, BFPerformanceType::Character,
                                             BFPerformanceType::Interface, BFPerformanceType::Level}) {
            renderer.GetSurfaceManager().PreloadTextures(type);
        }
    }
    mIsResetting = false;
}

void OzeDisplayMgr::EndFrame()
{
    if (ShowsFrameRate()) {
        DrawFrameRate();
    }
    BFDisplayMgr::EndFrame();
    if (std::exchange(mWantsScreenshot, false)) {
        const BFVector3& place = GetCamera().mEye;
        BFLog::Printf(" <<<<<<<<<<<<<< taking screenshot from location: %f %f %f\n", double(place.x),
                      double(place.y), double(place.z));
        TakeScreenshot();
    }
}

void OzeDisplayMgr::HandleTakeScreenshot(const BFGameMessage&)
{
    mWantsScreenshot = true; // taken by EndFrame, once the picture is complete
}

void OzeDisplayMgr::HandleWindowFocus(const BFGameMessage& message)
{
    if (bool isFocused; message.Read(isFocused) && isFocused) {
        HandleDeviceLost();
    }
}

void OzeDisplayMgr::HandleWindowActivation(const BFGameMessage& message)
{
    if (!GetRenderer() || !message.Read(mIsInFront)) {
        return;
    }
    if (std::exchange(mIsAbsenceTold, false) && mIsInFront) { // the deferred message hasn't arrived yet
        DispatchMessageToLocal(kMsgWindowActivation, true);
    }
    if (mIsInFront) {
        GetRenderer()->ResumeMovie();
        HandleDeviceLost();
    } else {
        PauseForOthers();
        GetRenderer()->PauseMovie();
    }
}
