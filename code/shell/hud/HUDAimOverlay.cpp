#include "code/shell/hud/HUDAimOverlay.h"

#include "code/data/UserProfile.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/HUDMarkers.h"
#include "code/simulation/SimPlayerView.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <cmath>

namespace {

enum Piece : std::size_t {
    kRing,
    kCap,
    kLineEnd,
    kThickLine,
    kTaper,
    kTick,
    kThinLine,
    kFoot,
    kBreath = 9,
    kArrowUp,
    kArrowUpRight,
    kArrowRight
};

// Rises from 0 to 1 and falls back to 0, in one period each.
float GetPulse(float period, float since = 0)
{
    const float phase = std::fmod((BFClockMgr::Get()->GetTime() - since) / period, 2.0f);
    return phase <= 1 ? phase : 2 - phase;
}

} // namespace

const BFHandlerRow<HUDAimOverlay> HUDAimOverlay::kRows[] = {
    {kMsgSetDesignatedTarget, &HUDAimOverlay::HandleTarget},
    {kMsgResetMission, &HUDAimOverlay::HandleReset},
    {kMsgResetHud, &HUDAimOverlay::HandleReset},
};

HUDAimOverlay::HUDAimOverlay() : HUDPanel(32) {}
HUDAimOverlay::~HUDAimOverlay() = default;

void HUDAimOverlay::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDAimOverlay::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDAimOverlay::CreateResources()
{
    HUDPanel::CreateResources();
    if (OzeUIDataMgr* const data = OzeUIDataMgr::Get()) {
        data->GetSniperIndicator(); // keeps the file loaded between missions
    }
    mSigns = std::make_unique<BFComponentModel>();
    mSigns->SetUp(std::uint32_t(gHUDMarkers[0].mates.size() + 1), {"sniper_indicator.bfb", true, false});
}

void HUDAimOverlay::ReleaseResources()
{
    HUDPanel::ReleaseResources();
    mSigns.reset();
}

void HUDAimOverlay::HandleTarget(const BFGameMessage& message)
{
    message.Read(mTarget);
    mTargetTime = BFClockMgr::Get()->GetTime();
}

void HUDAimOverlay::Update()
{
    FillView();
    Track();
    BFContainer::Update();
    SubmitMarkers();
}

void HUDAimOverlay::Track()
{
    constexpr float kHeight = 1, kNear = 0.4f, kFar = 0.6f; // above the target's feet; fractions of the view
    constexpr Arrow kArrows[3][3] = {
        {kUpLeft, kUp, kUpRight}, {kLeft, kNoArrow, kRight}, {kDownLeft, kDown, kDownRight}};
    mArrow = kNoArrow;
    mIsTargetOnScreen = false;
    const SimHuman* const target = BFGameObjectMgr::Find<SimHuman>(mTarget);
    if (!target || target->IsDead()) {
        mTarget = -1;
        return;
    }
    const BFSceneCamera& camera = OzeDisplayMgr::Get()->GetCamera();
    const BFVector3 point = target->GetPosition() + OzeGameConstants::kUp * kHeight;
    const BFVector3 way = (point - camera.mEye).GetNormalized();
    if (way.Dot(camera.GetView().forward) < std::cos(camera.mFieldOfView)) {
        return;
    }
    const BFVector4 place = camera.ProjectToScreen(point);
    const BFRect& view = camera.mViewport;
    const float x = (place.x - view.minX) / (view.maxX - view.minX),
                y = (place.y - view.minY) / (view.maxY - view.minY);
    const auto third = [](float part) { return part <= kNear ? 0 : part >= kFar ? 2 : 1; };
    mArrow = kArrows[third(y)][third(x)];
    mIsTargetOnScreen = x >= 0 && x <= 1 && y >= 0 && y <= 1;
    mTargetPlace = {place.x, place.y};
}

void HUDAimOverlay::DrawPieces()
{
    if (!GetStatus().human || OzeStateMgr::Get()->IsMultiplayer()) {
        return;
    }
    DrawLine();
    DrawBreath();
    DrawArrow(mArrow);
    const HUDStatus& status = GetStatus();
    const bool marksEnemies = OzeStateMgr::Get()->GetGameInfo().mAutoAssist != 0;
    PutCentred(kRing, 0, 0,
               !status.friendAhead.IsEmpty()        ? GetTableColour(kFriendColour)
               : status.aimsAtEnemy && marksEnemies ? GetTableColour(kAlertColour)
                                                    : GetColor());
}

// x and y are in pixels from the middle.
void HUDAimOverlay::PutCentred(std::size_t piece, float x, float y, const BFColor& colour, int flip)
{
    const BFVector2 size = GetPieceSize(piece);
    PutPiece(piece,
             {std::floor((float(mWidth) - size.x) / 2) + x, std::floor((float(mHeight) - size.y) / 2) + y,
              size.x, size.y},
             colour, flip);
}

void HUDAimOverlay::DrawLine()
{
    constexpr float kMargin = 40, kThickLength = 120, kGap = 2, kRingRadius = 13;
    const float middle = float(mHeight / 2), end = float(mWidth / 2) - kRingRadius;
    const auto put = [&](std::size_t piece, float x, float y, float width, float height) { // on both sides
        PutPiece(piece, {x, middle + y, width, height}, GetColor());
        PutPiece(piece, {float(mWidth) - x - width, middle + y, width, height}, GetColor(), kMirrored);
    };
    const auto putWhole = [&](std::size_t piece, float x, float y) {
        const BFVector2 size = GetPieceSize(piece);
        put(piece, x, y, size.x, size.y);
        return x + size.x;
    };
    float x = putWhole(kLineEnd, kMargin, -2);
    put(kThickLine, x, -2, kThickLength, GetPieceSize(kThickLine).y);
    x = putWhole(kTaper, x + kThickLength, -2);
    x = putWhole(kTick, x + kGap, -3);
    put(kThinLine, x, -1, end - x, 2);
}

// A thin line leads from the ring down to the breath gauge.
void HUDAimOverlay::DrawBreath()
{
    const auto& breath = GetStatus().breath;
    const bool isShown = breath.part >= 0;
    const float centre = float(mWidth / 2), bottom = float(mHeight);
    const float scale = IsScreenSplit() ? 0.5f : 1; // there is less room below the ring
    const BFVector2 foot = GetPieceSize(kFoot), cap = GetPieceSize(kCap);
    const BFVector2 bar = {GetPieceSize(kBreath).x, GetPieceSize(kBreath).y * scale};
    const float footTop = bottom - (isShown ? 144.0f : 62.0f) * scale - foot.y;
    const float lineTop = float(mHeight / 2 + 13);
    PutPiece(kFoot, {centre - foot.x / 2, footTop, foot.x, foot.y}, GetColor());
    PutPiece(kThinLine, {centre - 1, lineTop, 2, footTop - lineTop}, GetColor());
    if (!isShown) {
        return;
    }
    const float used = std::floor(breath.part * bar.y), top = bottom - 134 * scale;
    const BFColor rest = breath.isHeld ? GetColor() : GetTableColour(kAlertColour);
    PutPiece(kBreath, {centre - bar.x / 2, top, bar.x, used}, GetForegroundColor());
    PutPiece(kBreath, {centre - bar.x / 2, top + used, bar.x, bar.y - used}, rest);
    PutPiece(kCap, {centre - cap.x / 2, bottom - 86 * scale, cap.x, cap.y}, GetColor());
    PutPiece(kCap, {centre - cap.x / 2, bottom - 145 * scale, cap.x, cap.y}, GetColor(), kUpsideDown);
}

void HUDAimOverlay::DrawArrow(Arrow arrow)
{
    struct Place { // pixels from the middle: x to the nearer edge, y to the farther one
        std::size_t piece;
        float x, y;
        int across, down; // direction; 0: centred
    };
    constexpr Place kPlaces[] = {
        {kArrowUp, 0, 52, 0, -1},      {kArrowUpRight, 22, 40, 1, -1},  {kArrowRight, 52, 0, 1, 0},
        {kArrowUpRight, 22, 40, 1, 1}, {kArrowUp, 0, 52, 0, 1},         {kArrowUpRight, 22, 40, -1, 1},
        {kArrowRight, 52, 0, -1, 0},   {kArrowUpRight, 22, 40, -1, -1},
    };
    if (arrow == kNoArrow) {
        return;
    }
    const Place& place = kPlaces[arrow];
    const BFVector2 size = GetPieceSize(place.piece);
    const float x = float(place.across) * (place.x + size.x / 2);
    const float y = float(place.down) * (place.y - size.y / 2);
    PutCentred(place.piece, x, y, GetTableColour(kAlertColour),
               (place.across < 0 ? kMirrored : kPlain) | (place.down > 0 ? kUpsideDown : kPlain));
}

void HUDAimOverlay::SubmitMarkers()
{
    constexpr float kSize = 16, kPeriod = 0.5f, kTargetPeriod = 0.25f;
    if (!mSigns || !GetStatus().human) {
        return;
    }
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float across = screen.GetPixelWidth(), down = screen.GetPixelHeight();
    std::uint32_t count = 0;
    const auto put = [&](float x, float y, BFColor colour, float alpha) {
        colour.alpha = alpha;
        mSigns->SetTextureArea(count, {0, 0, 1, 1});
        mSigns->SetPosition(count, {(x - kSize / 2) * across, (y - kSize / 2) * down,
                                    (x + kSize / 2) * across, (y + kSize / 2) * down});
        mSigns->SetColours(count++, colour, colour);
    };
    const float lift = float(BFFontMgr::Get()->GetFont(0).GetHeight()) / 2;
    const float highest = float(mPosition.y) + kSize / 2; // above it is the other player's view
    for (const HUDMarkers::Mate& mate : gHUDMarkers.at(GetView()).mates) {
        if (mate.isShown) {
            put(mate.x, std::max(mate.y - lift, highest), GetForegroundColor(), GetPulse(kPeriod));
        }
    }
    if (mIsTargetOnScreen && OzeRulesMgr::Get()->mDifficultyLevel == UserProfile::kNormal) {
        put(mTargetPlace.x, mTargetPlace.y, GetTableColour(kAlertColour),
            GetPulse(kTargetPeriod, mTargetTime));
    }
    mSigns->SetQuadCount(count);
    mSigns->Draw();
}
