#include "code/shell/hud/HUDReticule.h"

#include "code/data/UserProfile.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFStrMgr.h"

#include <cmath>

namespace {

// Pieces are in pixels of the picture; x and y are in pixels on screen, from the middle.
constexpr BFArea kFront = {0, 179, 177, 256}, kFrontLeft = {79, 0, 216, 138}, kLeft = {0, 0, 76, 176};
struct HitMark {
    float x, y;
    BFArea piece;
    bool isMirroredAcross = false, isMirroredDown = false;
};
constexpr HitMark kHitMarks[] = {
    // counterclockwise
    {-88, -104, kFront},
    {-102, -103, kFrontLeft},
    {-104, -88, kLeft},
    {-102, -35, kFrontLeft, false, true},
    {-88, 28, kFront, false, true},
    {-35, -35, kFrontLeft, true, true},
    {28, -88, kLeft, true},
    {-35, -103, kFrontLeft, true},
};

} // namespace

HUDReticule::HUDReticule() : HUDPanel(15) {}
HUDReticule::~HUDReticule() = default;

void HUDReticule::CreateResources()
{
    constexpr std::uint32_t kPicture = TextId(106, 6);
    HUDPanel::CreateResources();
    mHits = std::make_unique<BFComponentModel>();
    mHits->SetUp(std::size(kHitMarks), {BFStrMgr::Get()->GetString(kPicture), true, false});
}

void HUDReticule::ReleaseResources()
{
    HUDPanel::ReleaseResources();
    mHits.reset();
}

BFComponent::Point HUDReticule::GetMiddle() const
{
    return {std::int16_t(mParent->GetWidth() / 2), std::int16_t(mParent->GetHeight() / 2)};
}

bool HUDReticule::IsCrosshairShown() const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& game = state.GetGameInfo();
    if (GetStatus().health == 0 || !state.GetOptions()->mGame.mDisplayReticule) {
        return false;
    }
    return state.IsMultiplayer() ? game.mAllowReticule != 0 &&
                                       !(game.HasOneTeam() && game.mCoOpSetting == UserProfile::kChallenge)
                                 : OzeRulesMgr::Get()->mDifficultyLevel != UserProfile::kChallenge;
}

BFColor HUDReticule::GetCrosshairColour() const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool hasFriends =
        !state.IsMultiplayer() || state.GetGameInfo().mGameType != OzeGameInfo::kFreeForAll;
    const HUDStatus& status = GetStatus();
    const bool isFriend = !status.friendAhead.IsEmpty() && hasFriends;
    return GetTableColour(isFriend ? kFriendColour : kAlertColour);
}

void HUDReticule::DrawPieces()
{
    const HUDStatus& status = GetStatus();
    if (status.looksThroughRedDot || status.looksThroughRifleScope) {
        DrawSight();
    } else if (IsCrosshairShown()) {
        DrawCrosshair();
    }
}

void HUDReticule::DrawCrosshair()
{
    constexpr std::size_t kDot = 21;
    constexpr float kMiddleSize = 16, kMarkSize = 0.02f; // pixels; fraction of the screen height
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const auto put = [&, middle = GetMiddle()](float x, float y, float size) {
        if (std::abs(y) > float(middle.y)) {
            return; // it would be in the other player's view
        }
        PutPiece(kDot, {float(middle.x) + x - size / 2, float(middle.y) + y - size / 2, size, size},
                 GetCrosshairColour());
    };
    const float away = GetStatus().spread / 2 * screen.displayWidth, size = kMarkSize * screen.displayHeight;
    put(0, 0, kMiddleSize);
    put(-away, 0, size);
    put(0, -away, size);
    put(0, away, size);
    put(away, 0, size);
}

// Draws a bright dot; in a scope also fine lines, which are thicker to the left, to the right and below.
void HUDReticule::DrawSight()
{
    constexpr std::size_t kDot = 22, kFill = 23;
    constexpr float kDotSize = 16, kGap = 8;     // pixels
    constexpr float kPost = 0.25f, kEnd = 0.75f; // fractions of the way to the upper edge
    constexpr BFColor kRim = {0, 0, 0, 0.4f};    // keeps the lines visible against the sky
    const auto x = float(GetMiddle().x), y = float(GetMiddle().y);
    if (GetStatus().looksThroughRifleScope) {
        const float post = std::floor(kPost * y), end = std::floor(kEnd * y);
        const BFArea lines[] = {// offsets from the middle
                                {-end, -3, -post, 3},  {post, -3, end, 3},  {-3, post, 3, end},
                                {-post, -1, -kGap, 1}, {kGap, -1, post, 1}, {-1, kGap, 1, post},
                                {-1, -post, 1, -kGap}};
        for (const BFArea& line : lines) {
            const float width = line.right - line.left, height = line.bottom - line.top;
            PutPiece(kFill, {x + line.left - 1, y + line.top - 1, width + 2, height + 2}, kRim);
            PutPiece(kFill, {x + line.left, y + line.top, width, height}, GetColor());
        }
    }
    PutPiece(kDot, {x - kDotSize / 2, y - kDotSize / 2, kDotSize, kDotSize}, GetTableColour(kAlertColour));
}

void HUDReticule::Render()
{
    HUDPanel::Render();
    if (mHits && GetStatus().health != 0) {
        DrawDamageDirections();
    }
}

void HUDReticule::DrawDamageDirections()
{
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float x = screen.GetPixelWidth(), y = screen.GetPixelHeight();
    const float u = 1 / float(mHits->GetTextureWidth()), v = 1 / float(mHits->GetTextureHeight());
    const BFColor colour = GetTableColour(kAlertColour);
    const Point middle = GetMiddle();
    std::uint32_t count = 0;
    for (std::size_t direction = 0; direction < std::size(kHitMarks); ++direction) {
        if (!ShellRoot::Get()->WasHitFrom(GetView(), GetStatus().facing, direction)) {
            continue;
        }
        const HitMark& mark = kHitMarks[direction];
        const BFArea& piece = mark.piece;
        const float left = mScreenRect.left + (float(middle.x) + mark.x) * x,
                    top = mScreenRect.top + (float(middle.y) + mark.y) * y;
        BFArea texture = {piece.left * u, piece.top * v, piece.right * u, piece.bottom * v};
        if (mark.isMirroredAcross) {
            std::swap(texture.left, texture.right);
        }
        if (mark.isMirroredDown) {
            std::swap(texture.top, texture.bottom);
        }
        mHits->SetTextureArea(count, texture);
        mHits->SetPosition(
            count, {left, top, left + (piece.right - piece.left) * x, top + (piece.bottom - piece.top) * y});
        mHits->SetColours(count++, colour, colour);
    }
    mHits->SetQuadCount(count);
    mHits->Draw();
}

void HUDReticule::RenderOverlay()
{
    constexpr float kHeight = 0.65f; // where the name is drawn, as a fraction of the view's height
    const BFString& name = GetStatus().friendAhead;
    if (name.IsEmpty() || OzeStateMgr::Get()->IsMultiplayerOrMode5()) {
        return;
    }
    DrawName(name, float(GetMiddle().x), float(mPosition.y) + float(mParent->GetHeight()) * kHeight,
             GetTableColour(kFriendColour));
}
