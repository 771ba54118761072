#include "code/shell/hud/HUDNightVision.h"

#include "code/shell/hud/HUDPanel.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

HUDNightVision::HUDNightVision() = default;
HUDNightVision::~HUDNightVision() = default;

void HUDNightVision::CreateResources()
{
    constexpr float kGrainAlpha = 0.05f, kGridAlpha = 38 / 255.0f;
    BFComponent::CreateResources();
    const auto make = [](const char* texture, const BFColor& colour) {
        auto model = std::make_unique<BFComponentModel>();
        model->SetUp(1, {texture, true, false});
        model->SetAllColours(colour, colour);
        model->SetQuadCount(1);
        return model;
    };
    mGrain = make("static_noise.bfb", {1, 1, 1, kGrainAlpha});
    mGrid = make("hud_nv_hexgrid.bfb", {1, 1, 1, kGridAlpha});
    mDark = make(kWhiteTexture, {0, 0, 0, 0});
    MoveGrain();
}

void HUDNightVision::ReleaseResources()
{
    BFComponent::ReleaseResources();
    mGrain.reset();
    mGrid.reset();
    mDark.reset();
    mHuman = -1;
}

void HUDNightVision::MoveGrain()
{
    BFRandom& random = BFRandom::GetShared();
    const float u = random.GetFloatInRange(-1, 1), v = random.GetFloatInRange(-1, 1);
    const float height = HUDPanel::IsScreenSplit() ? 3.75f / 2 : 3.75f;
    mGrain->SetTextureArea(0, {u, v, u + 5, v + height});
    mGrainTime = 0;
}

float HUDNightVision::GetDarkness()
{
    constexpr float kDarkTime = 0.5f, kEnd = 2;
    const float since = BFClockMgr::Get()->GetTime() - mChangeTime;
    if (mChange == kNoChange || (since >= kDarkTime && (mChange == kSwitchedOff || since >= kEnd))) {
        mChange = kNoChange;
        return 0;
    }
    return since < kDarkTime ? 1 : 1 - (since - kDarkTime) / (kEnd - kDarkTime);
}

void HUDNightVision::Update()
{
    constexpr float kGrainPeriod = 0.025f;
    constexpr std::int32_t kOnSound = 0x10005, kOffSound = 0x10006;
    const HUDStatus& status = HUDStatus::Get(HUDPanel::GetViewOf(*this));
    if (!status.human || !mGrain) {
        return;
    }
    if (const std::int32_t id = status.human->GetObjectID(); std::exchange(mHuman, id) != id) {
        mIsOn = false; // no switch-off effect for what another human wore
        mChange = kNoChange;
    }
    if (status.hasNightVision != mIsOn) {
        mIsOn = status.hasNightVision;
        mChange = mIsOn ? kSwitchedOn : kSwitchedOff;
        mChangeTime = BFClockMgr::Get()->GetTime();
        if (SndMgr* const sound = SndMgr::Get()) {
            sound->PlaySound(mIsOn ? kOnSound : kOffSound);
        }
    }
    if (!mIsOn && mChange == kNoChange) {
        return;
    }
    mGrainTime += BFClockMgr::Get()->GetFrameTime();
    if (mGrainTime >= kGrainPeriod) {
        MoveGrain();
    }
    // The grid's cells keep their width in pixels.
    constexpr float kAcross = 1.8f / 640, kDown = 1.8f / 480;
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float width = screen.displayWidth, height = screen.displayHeight;
    const BFArea view = mParent->GetScreenRect();
    mGrid->SetTextureArea(
        0, {0, 0, width * kAcross, height / width * height * kDown * (view.bottom - view.top)});
    const float darkness = GetDarkness();
    mDark->SetAllColours({0, 0, 0, darkness}, {0, 0, 0, darkness});
    mDark->SetQuadCount(darkness > 0);
    for (BFComponentModel* const layer : {mGrain.get(), mGrid.get(), mDark.get()}) {
        layer->SetPosition(0, view);
        layer->Draw();
    }
}
