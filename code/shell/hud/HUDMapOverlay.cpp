#include "code/shell/hud/HUDMapOverlay.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/OzeUIDataMgr.h"

namespace {

enum Piece : std::size_t { kTopLeft = 1, kTopRight, kBottomLeft, kBottomRight, kBar, kBarFill };
constexpr BFArea kPlayerSign = {0, 0, 0.24609375f, 0.24609375f},
                 kGoalSign = {0, 0.25f, 0.24609375f, 0.49609375f},
                 kTerminalSign = {0.5f, 0.25f, 0.74609375f, 0.49609375f},
                 kMainframeSign = {0.5f, 0, 0.74609375f, 0.24609375f};
// Indexed by ObjectiveMarker::Piece.
constexpr std::array kObjectiveSigns = {kGoalSign, kTerminalSign, kMainframeSign, kGoalSign};

constexpr std::int32_t kNoMatch = -1;

std::int32_t GetGameType()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.IsMultiplayer() ? state.GetGameInfo().mGameType : kNoMatch;
}

int GetTeam(const SimHuman& human)
{
    return OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(human.GetControllerSlot());
}

float GetHalfLine() // half the height of a name
{
    return float(BFFontMgr::Get()->GetFont(0).GetHeight()) / 2;
}

} // namespace

HUDMapOverlay::HUDMapOverlay() : HUDPanel(std::uint32_t(4 * gHUDMarkers[0].things.size())) {}
HUDMapOverlay::~HUDMapOverlay() = default;

const HUDMarkers& HUDMapOverlay::GetMarkers() const
{
    return gHUDMarkers.at(GetView());
}

void HUDMapOverlay::Align(std::uint16_t areaWidth, std::uint16_t areaHeight) // keeps panels in the view
{
    const auto height = std::uint16_t(IsScreenSplit() ? areaHeight / 2 : areaHeight);
    SetSize(areaWidth, height);
    SetRelativePosition({0, std::int16_t(GetView() * height)});
    UpdateAbsolutePosition();
    HUDPanel::Align(areaWidth, height);
}

void HUDMapOverlay::CreateResources()
{
    constexpr BFVector2 kSignSize = {64, 64}, kBarSize = {74, 18};
    if (GetView() != 0 && !IsScreenSplit()) {
        return;
    }
    HUDPanel::CreateResources();
    mEmblems = std::make_unique<BFComponentModel>();
    mEmblemTeam = -1;
    if (OzeUIDataMgr* const data = OzeUIDataMgr::Get()) {
        data->LoadTeamGraphic(OzeGameInfo::kCorvale);
        data->LoadTeamGraphic(OzeGameInfo::kMercenaries);
    }
    mSign.SetupSingle(BFStrMgr::Get()->GetString(TextId(106, 17)), kSignSize, kGoalSign);
    mProgress.Setup(BFStrMgr::Get()->GetString(TextId(106, 4)), kBarSize, GetPiece(kBar), GetPiece(kBarFill));
}

void HUDMapOverlay::ReleaseResources()
{
    HUDPanel::ReleaseResources();
    mEmblems.reset();
    mSign = {};
    mProgress = {};
}

// All views share one camera, which is still where the last view was drawn from.
void HUDMapOverlay::ShowCamera() const
{
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if (const SimCamera* const camera = simulation ? simulation->GetCamera(GetView()) : nullptr) {
        camera->PlaceDisplay();
        OzeDisplayMgr::Get()->SetSplitViewport(int(GetView()), 2);
    }
}

void HUDMapOverlay::Update() // panels check for themselves whether the HUD is switched off
{
    if (IsScreenSplit()) {
        ShowCamera();
    }
    if (GetStatus().human) {
        DrawEmblems();
        DrawGoals();
        DrawFlag();
    }
    BFContainer::Update();
    if (OzeDisplayMgr* const display = OzeDisplayMgr::Get(); display && IsScreenSplit()) {
        display->SetSplitViewport(0, 1);
    }
}

void HUDMapOverlay::DrawPieces()
{
    constexpr float kAlpha = 0.498f;
    if (!GetStatus().human) {
        return;
    }
    BFColor colour = GetForegroundColor();
    colour.alpha = kAlpha;
    const BFVector2 size = GetPieceSize(kTopLeft);
    const auto put = [&](Piece piece, float x, float y) {
        const float top = y - size.y / 2 - float(mPosition.y);
        const bool isInOtherView = GetView() == 0 ? top + size.y > float(mHeight) : top < 0;
        if (!isInOtherView || !IsScreenSplit()) {
            PutPiece(piece, {x, top, size.x, size.y}, colour);
        }
    };
    for (const HUDMarkers::Thing& thing : GetMarkers().things) {
        if (thing.isShown) {
            const float left = thing.area.left - size.x / 2, right = thing.area.right - size.x / 2;
            put(kTopLeft, left, thing.area.top);
            put(kTopRight, right, thing.area.top);
            put(kBottomLeft, left, thing.area.bottom);
            put(kBottomRight, right, thing.area.bottom);
        }
    }
}

float HUDMapOverlay::GetEmblemHeight() const // 0: there are no teams
{
    const bool hasSides = GetGameType() != kNoMatch && !OzeStateMgr::Get()->GetGameInfo().HasOneTeam();
    return !hasSides ? 0 : IsScreenSplit() ? 16 : 32;
}

// The head of a close teammate may be above the view. The name must not end up in the other player's view.
float HUDMapOverlay::GetNameY(const HUDMarkers::Mate& mate) const
{
    return std::max(mate.y, float(mPosition.y) + GetEmblemHeight() + GetHalfLine());
}

void HUDMapOverlay::DrawEmblems() // the player's team emblem, above the teammates' names
{
    constexpr float kAlpha = 0.8f;
    const float height = GetEmblemHeight();
    if (!mEmblems || height == 0) {
        return;
    }
    const auto& mates = GetMarkers().mates;
    if (const int team = GetTeam(*GetStatus().human); std::exchange(mEmblemTeam, team) != team) {
        const bool isCorvale = team == OzeGameInfo::kCorvale;
        mEmblems->SetUp(std::uint32_t(mates.size()),
                        {isCorvale ? "hud_q7_teamgraphic.bfb" : "hud_merc_teamgraphic.bfb", true, false});
    }
    const float width =
        height * float(mEmblems->GetTextureWidth()) / float(std::max<int>(mEmblems->GetTextureHeight(), 1));
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float across = screen.GetPixelWidth(), down = screen.GetPixelHeight();
    BFColor colour = GetTableColour(kUsualColour);
    colour.alpha = kAlpha;
    std::uint32_t count = 0;
    for (const HUDMarkers::Mate& mate : mates) {
        if (mate.isShown) {
            const float bottom = GetNameY(mate) - GetHalfLine();
            mEmblems->SetTextureArea(count, {0, 0, 1, 1});
            mEmblems->SetPosition(count, {(mate.x - width / 2) * across, (bottom - height) * down,
                                          (mate.x + width / 2) * across, bottom * down});
            mEmblems->SetColours(count++, colour, colour);
        }
    }
    mEmblems->SetQuadCount(count);
    mEmblems->Draw();
}

void HUDMapOverlay::DrawSign(const BFVector3& point, const BFArea& piece, std::uint8_t holder)
{
    mSign.SetPiece(piece);
    mSign.SetColor(GetTableColour(OzeRulesMgr::Get()->GetTeamColour(holder)));
    mSign.Draw(point);
}

void HUDMapOverlay::DrawGoals()
{
    constexpr BFVector2 kBelow = {0, 41}; // offset from the sign
    if (GetGameType() != OzeGameInfo::kRivalry) {
        return;
    }
    for (const ObjectiveMarker& marker : OzeRulesMgr::Get()->GetObjectiveMarkers()) {
        DrawSign(marker.place, kObjectiveSigns.at(marker.piece), marker.holder);
        if (marker.progress >= 0) {
            mProgress.SetFill(marker.progress);
            mProgress.SetBarColor(GetTableColour(kAlertColour));
            mProgress.Draw(marker.place, kBelow);
        }
    }
}

// Marks the flag carrier. The carrier sees the flag's destination instead.
void HUDMapOverlay::DrawFlag()
{
    if (GetGameType() != OzeGameInfo::kRetrieval) {
        return;
    }
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const SimHuman& player = *GetStatus().human;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const flag = dynamic_cast<const SimCTFObject*>(object.Get());
        const auto* const carrier = flag ? BFGameObjectMgr::Find<SimHuman>(flag->GetCarrier()) : nullptr;
        if (!carrier) {
            continue;
        }
        const int team = GetTeam(*carrier);
        if (carrier == &player && team >= 0) {
            DrawSign(OzeRulesMgr::Get()->GetGoalZone(std::uint8_t(team)).mCentre, kGoalSign,
                     carrier->GetControllerSlot());
        } else if (team == GetTeam(player) || game.mShowEnemyFlagMarker != 0) {
            DrawSign(carrier->GetViewPoint(), kPlayerSign, carrier->GetControllerSlot());
        }
    }
}

void HUDMapOverlay::RenderOverlay()
{
    const std::int32_t type = GetGameType();
    if (type == kNoMatch || type == OzeGameInfo::kFreeForAll || !GetStatus().human) {
        return;
    }
    for (const HUDMarkers::Mate& mate : GetMarkers().mates) {
        const auto* const human = mate.isShown ? BFGameObjectMgr::Find<SimHuman>(mate.object) : nullptr;
        const BFString name = human ? human->GetDisplayName() : BFString();
        if (!name.IsEmpty()) {
            DrawName(name, mate.x, GetNameY(mate), GetTableColour(kFriendColour));
        }
    }
}
