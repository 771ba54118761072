#include "code/shell/hud/HUDMapOverlay.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/shell/hud/HUDMarkers.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/OzeUIDataMgr.h"

namespace {

enum Piece : std::size_t { kTopLeft = 1, kTopRight, kBottomLeft, kBottomRight, kBar, kBarFill };
constexpr BFArea kPlayerSign = {0, 0, 0.24609375f, 0.24609375f},
                 kGoalSign = {0, 0.25f, 0.24609375f, 0.49609375f};

std::int32_t GetGameType() // 0: no match
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.IsMultiplayer() ? state.GetGameInfo().mGameType : 0;
}

int GetTeam(const SimHuman& human)
{
    return OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(human.GetControllerSlot());
}

} // namespace

HUDMapOverlay::HUDMapOverlay() : HUDPanel(4) {}
HUDMapOverlay::~HUDMapOverlay() = default;

const HUDMarkers& HUDMapOverlay::GetMarkers() const
{
    return gHUDMarkers.at(GetView());
}

void HUDMapOverlay::CreateResources()
{
    constexpr BFVector2 kSignSize = {64, 64}, kBarSize = {74, 18};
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

void HUDMapOverlay::Update() // also while the display is switched off: the panels know that themselves
{
    if (GetStatus().human) {
        DrawEmblems();
        DrawGoals();
        DrawFlag();
    }
    BFContainer::Update();
}

void HUDMapOverlay::DrawPieces()
{
    constexpr float kAlpha = 0.498f;
    const HUDMarkers::Thing& thing = GetMarkers().thing;
    if (!thing.isShown || !GetStatus().human) {
        return;
    }
    BFColor colour = GetForegroundColor();
    colour.alpha = kAlpha;
    const BFVector2 size = GetPieceSize(kTopLeft);
    const float left = thing.area.left - size.x / 2, right = thing.area.right - size.x / 2,
                top = thing.area.top - size.y / 2, bottom = thing.area.bottom - size.y / 2;
    PutPiece(kTopLeft, {left, top, size.x, size.y}, colour);
    PutPiece(kTopRight, {right, top, size.x, size.y}, colour);
    PutPiece(kBottomLeft, {left, bottom, size.x, size.y}, colour);
    PutPiece(kBottomRight, {right, bottom, size.x, size.y}, colour);
}

void HUDMapOverlay::DrawEmblems() // of the own side, above the mates' names
{
    constexpr float kHeight = 32, kAlpha = 0.8f;
    const std::int32_t type = GetGameType();
    if (!mEmblems || type == 0 || OzeStateMgr::Get()->GetGameInfo().HasOneTeam()) {
        return;
    }
    const auto& mates = GetMarkers().mates;
    if (const int team = GetTeam(*GetStatus().human); std::exchange(mEmblemTeam, team) != team) {
        const bool isCorvale = team == OzeGameInfo::kCorvale;
        mEmblems->SetUp(std::uint32_t(mates.size()),
                        {isCorvale ? "hud_q7_teamgraphic.bfb" : "hud_merc_teamgraphic.bfb", true, false});
    }
    const float width =
        kHeight * float(mEmblems->GetTextureWidth()) / float(std::max<int>(mEmblems->GetTextureHeight(), 1));
    const float lift = float(BFFontMgr::Get()->GetFont(0).GetHeight()) / 2;
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float across = screen.GetPixelWidth(), down = screen.GetPixelHeight();
    BFColor colour = GetTableColour(kUsualColour);
    colour.alpha = kAlpha;
    std::uint32_t count = 0;
    for (const HUDMarkers::Mate& mate : mates) {
        if (mate.isShown) {
            const float bottom = mate.y - lift;
            mEmblems->SetTextureArea(count, {0, 0, 1, 1});
            mEmblems->SetPosition(count, {(mate.x - width / 2) * across, (bottom - kHeight) * down,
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
    constexpr BFVector2 kBelow = {0, 41}; // the sign
    if (GetGameType() != OzeGameInfo::kRivalry) {
        return;
    }
    for (const ObjectiveMarker& marker : OzeRulesMgr::Get()->GetObjectiveMarkers()) {
        DrawSign(marker.place, kGoalSign, marker.holder);
        if (marker.progress >= 0) {
            mProgress.SetFill(marker.progress);
            mProgress.SetBarColor(GetTableColour(kAlertColour));
            mProgress.Draw(marker.place, kBelow);
        }
    }
}

// Who carries the flag is marked; to himself, where he has to bring it.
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
    if (type == 0 || type == OzeGameInfo::kFreeForAll || !GetStatus().human) {
        return;
    }
    for (const HUDMarkers::Mate& mate : GetMarkers().mates) {
        const auto* const human = mate.isShown ? BFGameObjectMgr::Find<SimHuman>(mate.object) : nullptr;
        const BFString name = human ? human->GetDisplayName() : BFString();
        if (!name.IsEmpty()) {
            DrawName(name, mate.x, mate.y, GetTableColour(kFriendColour));
        }
    }
}
