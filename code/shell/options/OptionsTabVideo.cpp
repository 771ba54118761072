/*
 * Edits the display options on a basic and an advanced page of the same tab. Setup fills three
 * tables from what the display supports, and Refresh lowers some options to the machine's limits
 * before showing them. Simple options go through GetLinks; filter, smoothing and resolution are
 * tables that ShowFilter, FillResolutions and Apply handle themselves. Brightness doesn't wait for
 * Apply: the slider changes it live, and mBrightness keeps the value that hiding the tab puts
 * back.
 */
#include "code/shell/options/OptionsTabVideo.h"

#include "code/shell/ShellHelpers.h"
#include "common/code/framework/display/MachineOptions.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "platform/window/Window.h"

namespace {

enum Child : std::uint32_t {
    kHeads = 1, // above the two lists of the second page
    kResolutions,
    kBrightness = 4,
    kShowDefaultsButton,
    kAdvancedButton,
    kBasicButton,
    kResetButton,
    kHDR,
    kVSync,
    kWorldDecals,
    kCharacterDecals,
    kSpecular,
    kCharacterSpecular,
    kPostProcessing,
    kObjectShadows,
    kSmoothing,
    kLevelTextures = 19, // a drop-down list, like every second child after it; captions stand between them
    kCharacterTextures = 21,
    kCharacterModels = 23,
    kCharacterShadows = 25,
    kEffectTextures = 27,
    kParticles = 29,
    kReflections = 31,
    kFilters
};
constexpr std::uint32_t kThreeDetails[] = {kLevelTextures, kCharacterTextures, kCharacterModels,
                                           kEffectTextures, kParticles};
constexpr std::uint32_t kFiveDetails[] = {kCharacterShadows, kReflections};
constexpr std::uint32_t kNone = TextId(103, 121), kLow = TextId(103, 81), kMedium = TextId(103, 82),
                        kHigh = TextId(103, 83), kVeryHigh = TextId(103, 84);
constexpr std::uint32_t kShaderModel2 = 0xFFFF0200;

bool HasShaderModel2()
{
    return OzeDisplayMgr::Get()->GetRenderer()->GetPixelShaderVersion() >= kShaderModel2;
}

void AddRow(BFTable& list, const BFString& text, int value)
{
    list.AddRow(std::uint32_t(value)).cells = {text};
}

void Select(BFTable* list, int value) // selects the nearest lower value if this one isn't listed
{
    // With rows 0, 1, 2 and 4, a value of 16 is lowered to 4. The search stops at 0 even if that
    // isn't listed.
    while (list && value > 0 && !list->FindRow(std::uint32_t(value))) {
        --value;
    }
    if (list) {
        list->SelectKey(std::uint32_t(value));
        list->Refill(false);
    }
}

int GetValue(BFTable* list) // 0 when none is selected
{
    const BFTable::Row* const row = list ? list->GetRow(list->GetSelectedItem()) : nullptr;
    return row ? int(row->key) : 0;
}

} // namespace

std::vector<OptionsTab::Link> OptionsTabVideo::GetLinks(BFBaseOptions& options) const
{
    BFVideoOptions& video = options.mVideo;
    return {{kHDR, &options.mGraphics.mUseHDR},
            {kVSync, &options.mGraphics.mVSyncEnabled},
            {kBrightness, &video.mBrightness},
            {kWorldDecals, &video.mShowWorldDecals},
            {kCharacterDecals, &video.mShowCharacterDecals},
            {kSpecular, &video.mSpecularLighting},
            {kCharacterSpecular, &video.mCharacterSpecularLighting},
            {kPostProcessing, &video.mPostProcessingEffects},
            {kObjectShadows, &video.mDynamicObjectShadowDetail},
            {kLevelTextures, &video.mLevelTextureDetail},
            {kCharacterTextures, &video.mCharacterTextureDetail},
            {kCharacterModels, &video.mCharacterModelDetail},
            {kCharacterShadows, &video.mCharacterShadowDetail},
            {kEffectTextures, &video.mEffectTextureDetail},
            {kParticles, &video.mParticleDetail},
            {kReflections, &video.mReflectionDetail}};
}

void OptionsTabVideo::ResetImageSize()
{
    OptionsTab::ResetImageSize();
    mResolutions = dynamic_cast<BFTable*>(GetChild(kResolutions));
    mFilters = dynamic_cast<BFTable*>(GetChild(kFilters));
    mSmoothing = dynamic_cast<BFTable*>(GetChild(kSmoothing));
    // Each text's position is its key, so the stored detail is the row number. Row 0 is selected
    // until the options are shown.
    const auto fill = [this](std::span<const std::uint32_t> lists, std::span<const std::uint32_t> texts) {
        for (const std::uint32_t child : lists) {
            if (auto* const list = dynamic_cast<BFDropDown*>(GetChild(child))) {
                for (std::uint32_t i = 0; i < texts.size(); ++i) {
                    list->SetItemById(i, texts[i], i);
                }
                list->Select(0);
            }
        }
    };
    fill(kThreeDetails, std::array{kLow, kMedium, kHigh});
    // The :: is needed to reach the text id, as BFComponent has a kNone of its own.
    fill(kFiveDetails, std::array{::kNone, kLow, kMedium, kHigh, kVeryHigh});
}

void OptionsTabVideo::Setup()
{
    mBrightness = GetOptions().mVideo.mBrightness;
    ShowAdvanced(false);
    FillResolutions();
    // The filter and smoothing tables need their rows before Refresh, which selects the stored
    // values in them.
    FillFilters();
    FillSmoothing();
    Refresh();
}

void OptionsTabVideo::ShowAdvanced(bool on)
{
    for (std::uint32_t child = 0; child < GetChildCount(); ++child) {
        // On the basic page are children 0, 2, 3, 4 and 6; the rest belong to the advanced page,
        // and the reset button is on both. A child shows if isBasic differs from on: child 4 is
        // basic, so it shows when on is false.
        const bool isBasic = child != kHeads && child <= kAdvancedButton && child != kShowDefaultsButton;
        GetChild(child)->SetVisible(child == kResetButton || isBasic != on);
    }
}

void OptionsTabVideo::FillResolutions()
{
    constexpr int kLeastWidth = 800, kLeastHeight = 600;
    if (!mResolutions) {
        return;
    }
    const BFGraphicsOptions& options = GetOptions().mGraphics;
    const win::DisplayMode own = {options.mDisplayWidth, options.mDisplayHeight};
    mModes = win::GetModes();
    if (std::ranges::count(mModes, own) == 0) { // chosen for a window or on another monitor
        mModes.insert(std::ranges::upper_bound(mModes, own), own);
    }
    int selected = 0;
    mResolutions->ClearRows();
    for (std::size_t i = 0; i < mModes.size(); ++i) {
        const auto [width, height] = mModes[i];
        // The current size is spared this limit, so it has a row to select even when it's small.
        if (mModes[i] != own && (width < kLeastWidth || height < kLeastHeight)) {
            continue;
        }
        // The key is the index in mModes, not the row number: with 640x480 skipped before 800x600,
        // the first row has key 1. Apply looks the size up by this key.
        AddRow(*mResolutions, std::to_string(width) + "x" + std::to_string(height), int(i));
        if (mModes[i] == own) {
            selected = int(i);
        }
    }
    mResolutions->SelectKey(std::uint32_t(selected));
    mResolutions->Refill(false);
}

void OptionsTabVideo::FillFilters()
{
    constexpr std::uint32_t kFirstText = TextId(111, 24);
    if (!mFilters) {
        return;
    }
    const int most = OzeDisplayMgr::Get()->GetRenderer()->GetCaps().maxAnisotropy;
    mFilters->ClearRows();
    std::uint32_t text = kFirstText;
    for (const int value : {0, 1, 2, 4, 8, 16}) { // the first two need no anisotropy
        // A step is offered if the limit exceeds half of it: with most at 8, 8 passes (8 > 4) and
        // 16 doesn't (8 > 8 fails).
        if (value < 2 || most > value / 2) {
            AddRow(*mFilters, BFStrMgr::Get()->GetString(text), value);
        }
        // Advances for values left out as well, so each text stays with its value: 8 has the
        // fifth.
        ++text;
    }
}

void OptionsTabVideo::FillSmoothing()
{
    constexpr int kTypes = 16;
    constexpr std::uint32_t kFirstText = TextId(111, 31);
    if (!mSmoothing) {
        return;
    }
    mSmoothing->ClearRows();
    for (int type = 0; type < kTypes; ++type) {
        if (OzeDisplayMgr::Get()->GetRenderer()->SupportsMultisampleType(type)) {
            AddRow(*mSmoothing, BFStrMgr::Get()->GetString(kFirstText + std::uint32_t(type)), type);
        }
    }
}

void OptionsTabVideo::LimitToMachine()
{
    constexpr std::size_t kLargeMemory = 68157439; // bytes of video memory for the finest textures
    BFVideoOptions& options = GetOptions().mVideo;
    const bool isCapable = HasShaderModel2();
    if (!isCapable) {
        options.mSpecularLighting = options.mCharacterSpecularLighting = false;
        // Keeps the level within the keys left enabled below: 3 becomes 1, while 0 stays.
        options.mCharacterShadowDetail = std::min(options.mCharacterShadowDetail, 1);
    }
    GetChild(kSpecular)->SetEnabled(isCapable);
    GetChild(kCharacterSpecular)->SetEnabled(isCapable);
    const auto enable = [this](std::uint32_t child, std::uint32_t key, bool on) {
        if (auto* const list = dynamic_cast<BFDropDown*>(GetChild(child))) {
            list->EnableByKey(key, on);
        }
    };
    // Key 2 is the high setting of both texture lists; it is disabled with this much memory or
    // less.
    const bool isLarge = OzeDisplayMgr::Get()->GetRenderer()->GetCaps().videoMemory > kLargeMemory;
    enable(kLevelTextures, 2, isLarge);
    enable(kCharacterTextures, 2, isLarge);
    for (const std::uint32_t detail : {2u, 3u, 4u}) {
        enable(kCharacterShadows, detail, isCapable);
    }
}

void OptionsTabVideo::Refresh()
{
    // Goes first, because it may lower options that are shown next.
    LimitToMachine();
    ShowOptions(GetOptions());
    ShowFilter(GetOptions());
}

void OptionsTabVideo::ShowFilter(const BFBaseOptions& options)
{
    const BFVideoOptions& video = options.mVideo;
    // One table shows two options: from 2 up the row is the anisotropy, below that the filter
    // type. Apply splits the row again.
    Select(mFilters, video.mMaxAnisotropy >= 2 ? video.mMaxAnisotropy : video.mTextureFilterType);
    Select(mSmoothing, options.mGraphics.mFullScreenAAType);
}

void OptionsTabVideo::Apply()
{
    // The links are stored first, since brightness and reflections are read from the options
    // below.
    OptionsTab::Apply();
    BFVideoOptions& video = GetOptions().mVideo;
    BFGraphicsOptions& graphics = GetOptions().mGraphics;
    mBrightness = video.mBrightness;
    OzeDisplayMgr::Get()->SetReflectionMode(video.mReflectionDetail);
    const int filter = GetValue(mFilters);
    // Row 8 gives filter type 2 and anisotropy 8, row 1 gives 1 and 1, and row 0 gives 0 and 1.
    video.mTextureFilterType = std::min(filter, 2);
    video.mMaxAnisotropy = std::max(filter, 1);
    graphics.mFullScreenAAType = GetValue(mSmoothing);
    const BFTable::Row* const row =
        mResolutions ? mResolutions->GetRow(mResolutions->GetSelectedItem()) : nullptr;
    if (row && row->key < mModes.size()) {
        graphics.mDisplayWidth = mModes[row->key].width;
        graphics.mDisplayHeight = mModes[row->key].height;
    }
    OzeDisplayMgr::Get()->ApplyBrightness();
}

void OptionsTabVideo::ShowDefaults()
{
    // A temporary set is only shown, so the real options don't change until Apply. The resolution
    // table isn't touched.
    BFBaseOptions options;
    options.SetDefaults(GetHardware());
    // The live brightness and the ticked state of vertical sync are carried over, so showing the
    // defaults leaves these two controls as they are.
    options.mVideo.mBrightness = GetOptions().mVideo.mBrightness;
    options.mGraphics.mVSyncEnabled = IsTicked(*GetChild(kVSync));
    if (!HasShaderModel2()) {
        options.mVideo.mSpecularLighting = options.mVideo.mCharacterSpecularLighting = false;
    }
    ShowOptions(options);
    ShowFilter(options);
}

void OptionsTabVideo::ResetToDefaults()
{
    GetOptions().AutoDetect(GetHardware());
    FillResolutions();
    // Both the remembered value and the live one are set, so that hiding the tab doesn't bring the
    // earlier brightness back.
    SetBrightness(mBrightness = GetOptions().mVideo.mBrightness);
    Refresh();
    SaveOptions();
}

void OptionsTabVideo::SetBrightness(int brightness)
{
    GetOptions().mVideo.mBrightness = brightness;
    if (OzeDisplayMgr* const display = OzeDisplayMgr::Get()) {
        display->ApplyBrightness();
    }
}

void OptionsTabVideo::SetVisible(bool on)
{
    const bool wasVisible = IsVisible();
    OptionsTab::SetVisible(on);
    if (on) {
        mBrightness = GetOptions().mVideo.mBrightness;
    } else if (wasVisible && GetOptions().mVideo.mBrightness != mBrightness) { // the change wasn't applied
        SetBrightness(mBrightness);
        // The slider goes back too, or a later Apply would store the rejected value from it.
        GetChild(kBrightness)->SetUserValue(std::uint32_t(mBrightness));
    }
}

void OptionsTabVideo::OnButton(const BFComponent& clicked)
{
    // Child numbers count only within a parent: a row in one of the tables could share a button's
    // number, so it goes to the default case and counts as a change.
    const bool isOwn = clicked.GetParent() == this;
    switch (isOwn ? clicked.GetId() : BFComponent::kNone) {
    case kShowDefaultsButton:
        ShowDefaults();
        EnableApply();
        break;
    case kAdvancedButton:
    case kBasicButton:
        ShowAdvanced(clicked.GetId() == kAdvancedButton);
        break;
    case kResetButton:
        ResetToDefaults();
        break;
    default:
        EnableApply();
    }
}

void OptionsTabVideo::OnChange(std::uint32_t child)
{
    if (child == kBrightness) {
        SetBrightness(int(GetChild(kBrightness)->GetUserValue()));
    }
}
