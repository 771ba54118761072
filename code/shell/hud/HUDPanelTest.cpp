#include "code/main/OzeInputMgr.h"
#include "code/shell/hud/HUDHintBox.h"
#include "code/shell/hud/HUDMarkers.h"
#include "code/shell/hud/TestHud.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/TestWidgets.h"

#include <cmath>

namespace {

enum Kind : std::uint8_t {
    kGauge = 20,
    kNightVision = 21,
    kHealth = 96,
    kRounds = 97,
    kFireMode = 98,
    kStance = 99,
    kItem = 101,
    kWeapon = 102
};

// Each piece covers one texel, whose position is its number.
std::vector<BFArea> MakePieces()
{
    std::vector<BFArea> pieces;
    for (int i = 0; i < 8; ++i) {
        pieces.push_back({float(i), 0, float(i + 1), 1});
    }
    return pieces;
}

std::string Describe(const std::vector<QuadRenderer::Quad>& quads) // "1 at 0;0 36x36"
{
    constexpr float kTexels = 64;
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const auto across = [&](float x) { return std::to_string(std::lround(x * screen.displayWidth)); };
    const auto down = [&](float y) { return std::to_string(std::lround(y * screen.displayHeight)); };
    std::string text;
    for (const auto& [place, texture, first, second] : quads) {
        text += (text.empty() ? "" : ", ") + std::to_string(int(texture.left * kTexels)) + " at " +
                across(place.left) + ";" + down(place.top) + " " + across(place.right - place.left) + "x" +
                down(place.bottom - place.top);
    }
    return text;
}

class HUDPanelTest : public WidgetTest {
protected:
    ~HUDPanelTest() override { HUDStatus::Set({}); }
};

TEST_F(HUDPanelTest, PanelsShowThePlayersStatus)
{
    const auto human = BFRef<SimHuman>::Take(new SimHuman);
    SimHuman* const somebody = human.Get();
    HUDStatus sound{.human = somebody, .health = 3, .stance = 1};
    sound.weapon = {.picture = "as9.bfb", .configuration = 2, .fireMode = 2, .rounds = 15, .capacity = 30};
    sound.item = {.picture = "frag.bfb", .count = 2};
    sound.useDone = 0.4f;
    HUDStatus uncounted{.human = somebody, .health = 1};
    uncounted.weapon.isCounted = false;
    uncounted.item.fuse = 61.9f;
    const struct {
        const char* name;
        Kind kind;
        const HUDStatus status;
        const char *quads, *text;
    } kCases[] = {
        {"sound", kHealth, sound, "1 at 0;0 36x36, 5 at 0;0 123x27", ""},
        {"nobody", kHealth, {}, "1 at 0;0 36x36, 2 at 0;0 123x27", ""},
        {"half a magazine", kRounds, sound, "1 at 0;0 123x27, 2 at 34;10 43x15", "15"},
        {"no magazine", kRounds, uncounted, "1 at 0;0 123x27, 2 at 34;10 0x15", "---"},
        {"no weapon", kRounds, {.human = somebody}, "1 at 0;0 123x27, 2 at 34;10 0x15", "0"},
        {"no soldier", kRounds, {}, "1 at 0;0 123x27, 2 at 34;10 0x15", " "},
        {"automatic", kFireMode, sound, "3 at 0;0 132x18", ""},
        {"crouched", kStance, sound, "1 at 0;0 132x18", ""},
        {"standing", kStance, uncounted, "2 at 0;0 132x18", ""},
        {"picture that is missing", kWeapon, sound, "", ""},
        {"no picture", kWeapon, uncounted, "", ""},
        {"two grenades", kItem, sound, "", "2"},
        {"a bomb's timer", kItem, uncounted, "", "1:01"},
        {"a use", kGauge, sound, "0 at 0;0 123x27, 1 at 34;10 34x15", ""},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        HUDStatus::Set(c.status);
        BFComponent& panel = Load({.kind = c.kind,
                                   .width = 132,
                                   .height = 18,
                                   .pieces = MakePieces(),
                                   .children = {TestLabel("Text")}});
        EXPECT_EQ(Describe(Draw(panel)), c.quads);
        EXPECT_EQ(dynamic_cast<BFLabel&>(*panel.GetChild(0)).GetText(), c.text);
    }
}

TEST_F(HUDPanelTest, PlayerChoosesColoursAndVisibility)
{
    BFComponent& panel = Load({.kind = kStance, .width = 10, .height = 10, .pieces = MakePieces()});
    PostToLocalSlot(kMsgHudForegroundColour, 0xFF102030u);
    PostToLocalSlot(kMsgHudForegroundAlpha, 102u);
    ASSERT_EQ(Draw(panel).size(), 1u);
    panel.Update();
    EXPECT_EQ(mTest.renderer.Take().at(0).first, 0x66102030u);
    for (const std::size_t shown : {0u, 1u}) {
        PostToLocalSlot(kMsgToggleHud);
        panel.Update();
        EXPECT_EQ(mTest.renderer.Take().size(), shown);
    }
}

TEST_F(HUDPanelTest, NightVisionEndsWhenTheHumanChanges)
{
    constexpr std::size_t kGrainAndGrid = 2, kDark = 1;
    const std::array people = {BFRef<SimHuman>::Take(new SimHuman), BFRef<SimHuman>::Take(new SimHuman)};
    people[1]->SetObjectID(7);
    BFComponent& panel = Load({.kind = kNightVision});
    HUDStatus::Set({.human = people[0].Get(), .hasNightVision = true});
    EXPECT_EQ(Draw(panel).size(), kGrainAndGrid + kDark); // it has just been switched on
    HUDStatus::Set({.human = people[1].Get()});
    panel.Update();
    EXPECT_TRUE(mTest.renderer.Take().empty());
}

class BFHudContainerTest : public testing::Test {
protected:
    std::vector<std::uint32_t> GetSeen(const HUDStatus& status) // panels that draw something
    {
        HUDStatus::Set(status);
        ShellRoot::Get()->Update();
        std::vector<std::uint32_t> seen;
        for (std::uint32_t i = 0; i < mHud.GetBody().GetChildCount(); ++i) {
            const BFComponent& panel = *mHud.GetBody().GetChild(i);
            if (panel.IsShown() && panel.GetWidth() > 0) {
                seen.push_back(i);
            }
        }
        return seen;
    }

    TestHud mHud;
};

TEST_F(BFHudContainerTest, VisiblePanelsDependOnThePlayersStatus)
{
    using H = BFHudContainer;
    using testing::ElementsAre;
    EXPECT_THAT(GetSeen({}), testing::IsEmpty()); // nothing is shown until play begins
    PostToLocalSlot(kMsgStartPlay);
    EXPECT_THAT(GetSeen({.health = 3}),
                ElementsAre(H::kHealth, H::kRounds, H::kWeapon, H::kItem, H::kFireMode, H::kStance));
    EXPECT_THAT(GetSeen({.gas = 2, .isScoped = true}),
                ElementsAre(H::kAimOverlay, H::kHealth, H::kRounds, H::kGas, H::kStance));
    EXPECT_THAT(GetSeen({.useDone = 0}), ElementsAre(H::kUseGauge, H::kHealth, H::kRounds, H::kWeapon,
                                                     H::kItem, H::kFireMode, H::kStance));
    EXPECT_THAT(GetSeen({.context = kInputSpectating}), ElementsAre(H::kSpectator)); // hides own status
    HUDStatus charging{.health = 3};
    charging.vision.charge = 0.4f;
    EXPECT_THAT(GetSeen(charging), testing::Contains(H::kDevice));
    PostToLocalSlot(kMsgSetHudVisible, std::uint8_t(0), false);
    EXPECT_THAT(GetSeen({}), testing::IsEmpty());
    PostToLocalSlot(kMsgSetHudVisible, std::uint8_t(0), true);
    EXPECT_THAT(GetSeen({}), testing::Contains(H::kHealth));
    PostToLocalSlot(kMsgResetMission, false, false);
    EXPECT_THAT(GetSeen({}), testing::IsEmpty());
}

TEST_F(BFHudContainerTest, KeepsAFadeStartedByAScript)
{
    TestListener fades({kMsgFadeScreen});
    PostToLocalSlot(kMsgStartPlay);
    EXPECT_EQ(fades.Take().size(), 1u);
    PostToLocalSlot(kMsgResetMission, false, false);
    PostToLocalSlot(kMsgFadeScreen, std::uint8_t(3), 1.0f, 1.0f, 1.0f);
    PostToLocalSlot(kMsgStartPlay);
    EXPECT_EQ(fades.Take().size(), 1u) << "play must not fade in before the script's scene";
}

TEST_F(BFHudContainerTest, EachHalfOfASplitScreenHasItsOwnDisplay)
{
    using H = BFHudContainer;
    ShellRoot& root = *ShellRoot::Get();
    BFComponent& second = *root.GetHUDChild(H::kSecondBody);
    PostToLocalSlot(kMsgStartPlay);
    EXPECT_FALSE(second.IsVisible());
    PostToLocalSlot(kMsgResetMission, false, false);

    mHud.data.state.SetFlags(BFGameStateMgr::kSplitScreen, true);
    second.CreateResources();
    root.FitToDisplay();
    PostToLocalSlot(kMsgStartPlay);
    HUDStatus::Set({.health = 3}, 0);
    HUDStatus::Set({.health = 3}, 1);
    PostToLocalSlot(kMsgScreenMarker, 2u, 100.0f, 100.0f, 0.0f, false); // doors, one in each view
    PostToLocalSlot(kMsgScreenMarker, 2u, 100.0f, 400.0f, 0.0f, false);
    mHud.renderer.Take();
    root.Update();
    const std::string quads = Describe(mHud.renderer.Take());
    for (const char* const place : {"392;142 16x16", "392;442 16x16", "64;64 36x36", "64;364 36x36",
                                    "16;248 36x36", "16;548 36x36"}) { // crosshairs, doors, health
        EXPECT_THAT(quads, testing::HasSubstr(place));
    }
    HUDStatus::Set({.isScoped = true}, 1);
    root.Update();
    EXPECT_FALSE(mHud.GetBody().GetChild(H::kAimOverlay)->IsVisible());
    EXPECT_TRUE(second.AsContainer()->GetChild(H::kAimOverlay)->IsVisible());
    HUDStatus::Set({}, 1);
}

TEST_F(BFHudContainerTest, NamesOfCloseTeammatesStayInTheirView)
{
    constexpr std::int32_t kMate = 7;
    OzeStateMgr& state = mHud.data.state;
    state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost, 0));
    state.SetFlags(BFGameStateMgr::kSplitScreen, true);
    state.GetGameInfo().mGameType = OzeGameInfo::kTerroristHunt;
    state.GetPlayer(0).mDetails.mName = "l";
    BFClassUtils::Get()->RegisterClass<SimHuman>();
    auto* const mate =
        dynamic_cast<SimHuman*>(BFGameObjectMgr::Instance()->CreateObjectAt(SimHuman::kClassID, kMate, 0, 0));
    ShellRoot& root = *ShellRoot::Get();
    root.GetHUDChild(BFHudContainer::kSecondBody)->CreateResources();
    root.FitToDisplay();
    PostToLocalSlot(kMsgStartPlay);
    for (const std::size_t view : {0, 1}) {
        constexpr float kHalf = 300, kAbove = 20; // the head is above the view
        HUDStatus::Set({.human = mate, .isScoped = true, .isReloading = true}, view); // skips the range
        gHUDMarkers[view].mates[0] = {
            .object = kMate, .x = 400, .y = float(view) * kHalf - kAbove, .isShown = true};
        mHud.renderer.Take();
        root.Update();
        const std::string quads = Describe(mHud.renderer.Take());
        EXPECT_THAT(quads, testing::HasSubstr(view == 0 ? "399;1 3x15" : "399;301 3x15"));
        EXPECT_THAT(quads, testing::HasSubstr(view == 0 ? "392;0 16x16" : "392;300 16x16")); // the sign
        gHUDMarkers[view] = {};
        HUDStatus::Set({}, view);
    }
}

TEST_F(BFHudContainerTest, SightMarkIsShownEvenWithoutCrosshair)
{
    constexpr std::size_t kCrosshair = 5, kDot = 1, kDotAndLines = 15;
    BFComponent& reticule = *mHud.GetBody().GetChild(BFHudContainer::kReticule);
    PostToLocalSlot(kMsgStartPlay);
    const struct {
        const char* name;
        HUDStatus status;
        std::size_t quads, quadsWithout;
    } kCases[] = {
        {"no sight", {.health = 3}, kCrosshair, 0},
        {"red dot", {.health = 3, .looksThroughRedDot = true}, kDot, kDot},
        {"scope", {.health = 3, .looksThroughRifleScope = true}, kDotAndLines, kDotAndLines},
        {"dead", {}, 0, 0},
    };
    bool& isOn = mHud.data.state.GetOptions()->mGame.mDisplayReticule;
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        HUDStatus::Set(c.status);
        for (const bool hasCrosshair : {true, false}) {
            isOn = hasCrosshair;
            mHud.renderer.Take();
            reticule.Update();
            const auto quads = mHud.renderer.Take();
            EXPECT_EQ(quads.size(), hasCrosshair ? c.quads : c.quadsWithout);
            EXPECT_EQ(Describe(quads).find("392;292 16x16") != std::string::npos, !quads.empty()); // middle
        }
    }
    isOn = true;
}

TEST_F(BFHudContainerTest, HintsNameThePlayersKeys)
{
    KeyMapping& keys = OzeInputMgr::Create()->GetCurrentMapping();
    keys.AddBinding(KeyMapping::FindKeyCode("key_space"), -1, KeyMapping::FindActionId("perform_action"));
    keys.AddBinding(-1, -1, KeyMapping::FindActionId("run"));
    const struct {
        const char *text, *shown;
    } kCases[] = {
        {"%perform_action% opens it", "[Space] opens it"},
        {"no %dance%, but %perform_action%", "no %dance%, but [Space]"},
        {"%run% has no key", "[Run] has no key"},
        {"all of it, 100%%", "all of it, 100%"},
        {"100%", "100%"},
        {"", ""},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(FillInKeyNames(c.text), c.shown);
    }
    OzeInputMgr::Destroy();
}

TEST_F(BFHudContainerTest, TextPlateIsAsWideAsItsText)
{
    constexpr int kMargin = 12, kMiddle = 400, kRight = 784;
    mHud.data.state.SetState(
        BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost, 0));
    HUDStatus::Set({.context = kInputRespawn, .respawnDelay = 28.7f});
    const auto look = [this](BFComponent& line) {
        line.CreateResources();
        line.SetVisible(true);
        mHud.renderer.Take();
        line.Update();
        const int width = dynamic_cast<BFLabel&>(*line.AsContainer()->GetChild(0)).GetTextWidth();
        EXPECT_GT(width, 0);
        return std::pair(Describe(mHud.renderer.Take()), width + 2 * kMargin);
    };
    const auto [entry, entryWidth] = look(*ShellRoot::Get()->GetChild(BFHudContainer::kSpectatorLine));
    EXPECT_THAT(entry, testing::HasSubstr(" at " + std::to_string(kMiddle - entryWidth / 2) + ";"));
    EXPECT_THAT(entry, testing::HasSubstr(" " + std::to_string(entryWidth) + "x"));
    const auto [counter, counterWidth] = look(*mHud.GetBody().GetChild(BFHudContainer::kCounter));
    EXPECT_THAT(counter, testing::HasSubstr(" at " + std::to_string(kRight - counterWidth) + ";"));
}

TEST_F(BFHudContainerTest, PanelsDoNotCoverEachOther)
{
    using H = BFHudContainer;
    struct Place {
        BFString name;
        int x, y, width, height;
        enum { kAlways, kAlone, kInMatch } isSeen = kAlways;
    };
    const auto placeOf = [](const BFComponent& part) {
        return Place{part.GetName(), part.GetPosition().x, part.GetPosition().y, part.GetWidth(),
                     part.GetHeight()};
    };
    const auto touch = [](int at, int size, int otherAt, int otherSize) {
        return at < otherAt + otherSize && otherAt < at + size;
    };
    ShellRoot& root = *ShellRoot::Get();
    const struct {
        bool isSplit;
        H::Child body, menu;
        std::uint32_t notice;
        int top, height;
    } kViews[] = {{false, H::kBody, H::kOrderMenu, ShellRoot::kLastTextLayer, 0, 600},
                  {true, H::kBody, H::kOrderMenu, ShellRoot::kLastTextLayer, 0, 300},
                  {true, H::kSecondBody, H::kSecondOrderMenu, 0, 300, 300}};
    for (const auto& view : kViews) {
        mHud.data.state.SetFlags(BFGameStateMgr::kSplitScreen, view.isSplit);
        root.FitToDisplay();
        PostToLocalSlot(kMsgShowHint, BFComponent::kNoString, // the longest hint that must fit
                        "Look at a door: [Space] opens it. From further away the same key gives your squad "
                        "an order, and [G] the go.");
        std::vector<Place> places = {
            {"a mate's name", 368, view.top + view.height * 65 / 100 - 7, 64, 14, Place::kAlone}};
        BFContainer& body = *root.GetHUDChild(view.body)->AsContainer();
        for (std::uint32_t i = 0; i < body.GetChildCount(); ++i) {
            places.push_back(placeOf(*body.GetChild(i)));
            const bool isAlone =
                i == H::kMates || i == H::kTeamOrders || i == H::kTeamMode || i == H::kCounter;
            const bool isInMatch = i == H::kMicrophone || (i >= H::kTeamScores && i <= H::kPurpleHeart) ||
                                   (i == H::kSensor && view.isSplit); // order menus cover the sensor
            places.back().isSeen = isAlone ? Place::kAlone : isInMatch ? Place::kInMatch : Place::kAlways;
        }
        for (std::uint32_t menu = 0; menu < 2; ++menu) {
            places.push_back(placeOf(*root.GetHUDChild(view.menu + menu)));
            places.back().isSeen = Place::kAlone;
        }
        places.push_back(
            placeOf(view.notice != 0 ? *root.GetChild(view.notice) : *root.GetHUDChild(H::kSecondNotice)));
        for (std::size_t a = 0; a < places.size(); ++a) {
            for (std::size_t b = 0; b < a; ++b) {
                const Place &one = places[a], &other = places[b];
                if (one.isSeen + other.isSeen != Place::kAlone + Place::kInMatch) {
                    EXPECT_FALSE(touch(one.x, one.width, other.x, other.width) &&
                                 touch(one.y, one.height, other.y, other.height))
                        << one.name << " and " << other.name << " at " << view.top << " of " << view.height;
                }
            }
        }
    }
}

} // namespace
