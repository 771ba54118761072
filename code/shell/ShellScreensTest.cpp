#include "code/data/MissionData.h"
#include "code/main/MainLoop.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeInputMgr.h"
#include "code/main/OzeSaveGameHeader.h"
#include "code/main/TestCampaigner.h"
#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "code/shell/BFKeyCapturePanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/options/OptionsMenu.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/OzeUIMgr.h"
#include "common/code/ui/TestInterface.h"
#include "platform/graphics/DrawingProbe.h"
#include "platform/os/System.h"

#include <deque>
#include <fstream>
#include <functional>

namespace {

constexpr int kEscape = 0x01, kForward = 0x11, kEnter = 0x1C, kQuickSave = 0x3F, kQuickLoad = 0x42,
              kUp = 0xC8, kLeft = 0xCB; // scan codes
enum Screen : std::uint16_t {
    kMainMenu = 20,
    kSinglePlayer = 21,
    kPause = 25,
    kDebriefing = 26,
    kMissions = 32,
    kSoldier = 37,
    kPauseObjectives = 63,
    kObjectives = 65,
    kCredits = 70
};

// Simulates a player while the main loop runs: waits until the screen shows what the next step expects, then
// sends mouse and key input, one event per frame.
class Player : public BFRunnable {
public:
    struct Step {
        const char* name;
        std::function<bool()> isReached;
        std::function<void()> act;
    };

    void Play(TestGame& game, std::vector<Step> steps)
    {
        mGame = &game;
        mSteps = std::move(steps);
        FindPointer();
        mGame->game.AddChild(this);
        RunMainLoop(mGame->game);
        EXPECT_EQ(mNext, mSteps.size()); // the last step has stopped the game
    }

    void StepBack(std::size_t steps) { mNext -= steps; } // repeats them
    void FindPointer() // moves it to the corner, as its position is unknown at first and after a mission
    {
        constexpr int kFar = 5000;
        Move([this] {
            mGame->input.Move(-kFar, -kFar);
            mX = mY = 0;
        });
    }
    void PointAt(const BFComponent& component)
    {
        const int x = component.GetPosition().x + component.GetWidth() / 2;
        const int y = component.GetPosition().y + component.GetHeight() / 2;
        Move([=, this] { mGame->input.Move(x - std::exchange(mX, x), y - std::exchange(mY, y)); });
    }
    void HoldButton(bool down)
    {
        Move([=, this] { mGame->input.Button(SDL_BUTTON_LEFT, down); });
    }
    void Click(const BFComponent& component)
    {
        PointAt(component);
        HoldButton(true);
        HoldButton(false);
    }
    void HoldKey(int scanCode, bool down)
    {
        Move([=, this] { mGame->input.Key(scanCode, down); });
    }
    void Type(std::initializer_list<int> scanCodes)
    {
        for (const int scanCode : scanCodes) {
            HoldKey(scanCode, true);
            HoldKey(scanCode, false);
        }
    }
    void Write(const std::string& utf8)
    {
        Move([=, this] { mGame->input.Write(utf8); });
    }

    std::uint16_t GetClassID() const override { return 0; }
    void Update() override
    {
        TestFrames::Pass();
        if (!mMoves.empty()) {
            const std::function<void()> move = std::move(mMoves.front());
            mMoves.pop_front();
            mFrames = 0;
            return move();
        }
        if (mNext < mSteps.size() && mSteps[mNext].isReached()) {
            if (std::exchange(mIsDrawn, !mIsDrawn)) { // acts one frame later, once the screen is drawn
                gfx::Device& device = BFDisplayMgr::Get()->GetRenderer()->GetDevice();
                gfx::TakePicture(device, *device.GetBackBuffer());
                mSteps[mNext++].act();
            }
        } else if (++mFrames > kLongest) {
            ADD_FAILURE() << "never reached: " << (mNext < mSteps.size() ? mSteps[mNext].name : "the end");
            mGame->game.Stop();
        }
    }

protected:
    int InitHandlers() override { return 0; }

private:
    static constexpr int kLongest = 6000; // frames, for one step

    void Move(std::function<void()> move) { mMoves.push_back(std::move(move)); }

    TestGame* mGame = nullptr;
    std::vector<Step> mSteps;
    std::size_t mNext = 0;
    bool mIsDrawn = false;
    std::deque<std::function<void()>> mMoves;
    int mX = 0, mY = 0; // pointer position
    int mFrames = 0;    // spent waiting for a step
};

// Speeds up the tests: fine textures take long to load, and large images to draw.
struct PlainOptions {
    explicit PlainOptions(bool isHeard)
    {
        BFBaseOptions options;
        options.mGraphics.mDisplayWidth = 640;
        options.mGraphics.mDisplayHeight = 480;
        options.mVideo.mCompressTextures = options.mVideo.mPostProcessingEffects = false;
        options.mVideo.mLevelTextureDetail = options.mVideo.mCharacterTextureDetail =
            options.mVideo.mReflectionDetail = 0;
        options.mAudio.mDisableSound = !isHeard;
        options.Save("data/options.xml");
    }
};

// Records the sound in a file. As the data contains no music, only interface sounds are heard.
class Recorder {
public:
    Recorder()
    {
        const std::filesystem::path made = GetProgramFolder() + "data/audio";
        std::filesystem::copy(made / "shell.fsb", "data/audio/shell.fsb");
        SampleFolder::Scan();
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", "heard.raw", 1);
    }
    ~Recorder()
    {
        unsetenv("SDL_AUDIODRIVER");
        unsetenv("SDL_DISKAUDIOFILE");
    }
    Recorder(const Recorder&) = delete;
    Recorder& operator=(const Recorder&) = delete;

    static float GetLoudest()
    {
        std::ifstream file("heard.raw", std::ios::binary);
        float loudest = 0;
        for (float value; file.read(reinterpret_cast<char*>(&value), sizeof value);) {
            loudest = std::max(loudest, std::abs(value));
        }
        return loudest;
    }
};

class ShellScreensTest : public testing::Test {
protected:
    explicit ShellScreensTest(bool isHeard = true) : mOptions(isHeard)
    {
        BFRandom::GetShared().Seed(1); // otherwise each run plays a different mission
    }

    static constexpr std::uint32_t kLost = TextId(103, 86), kWon = TextId(103, 87); // texts in the debriefing

    BFComponent& Get(std::initializer_list<std::uint32_t> place) // a screen, its child, and so on
    {
        BFComponent* component = ShellRoot::Get();
        for (const std::uint32_t child : place) {
            component = component->GetChild(child);
        }
        return *component;
    }
    BFComponent& Get(std::uint16_t screen, const char* name) { return *Get({screen}).FindChildByName(name); }
    bool IsOpen(std::uint16_t screen) // false while it still slides
    {
        const BFComponent& shown = Get({screen});
        return shown.IsVisible() && shown.GetPosition().x == shown.GetRelativePosition().x;
    }

    bool IsSoldierSeen() // samples the chest, which is brighter than the page
    {
        gfx::Device& device = BFDisplayMgr::Get()->GetRenderer()->GetDevice();
        const BFComponent& place = Get(kSoldier, "Model");
        const std::uint32_t colour = gfx::TakePicture(device, *device.GetBackBuffer())
                                         .At(place.GetPosition().x + place.GetWidth() / 2,
                                             place.GetPosition().y + place.GetHeight() / 4);
        return (colour >> 8 & 0xFF) > 0x20;
    }

    static const SimHuman* GetHuman() { return TestSoldier::GetHuman(); }
    static float GetWayFrom(const BFVector3& place)
    {
        return GetHuman() ? BFVector3::Distance(GetHuman()->GetPosition(), place) : 0;
    }
    static void ShowWorld(bool on) // drawing the world takes most of the time
    {
        OzeUIMgr::Get()->SetWorldDrawer(on ? [] { OzeSimulationMgr::Get()->DrawWorld(); }
                                           : std::function<void()>());
    }
    bool PlayToTheEnd(void (TestCampaigner::*frame)()) // returns whether the mission has ended
    {
        const bool isOver = IsOpen(kDebriefing) && IsOpen(kObjectives);
        ShowWorld(isOver);
        if (isOver) {
            mCampaigner.Rest();
        } else if (BFGameStateMgr::Get()->IsGameType7() && GetHuman()) {
            (mCampaigner.*frame)();
        }
        return isOver;
    }
    bool HasResult(std::uint32_t text)
    {
        const auto* const result = dynamic_cast<const BFTextComponent*>(&Get({kObjectives, 4}));
        return result && result->GetText() == BFStrMgr::Get()->GetString(text);
    }
    static bool HasQuickSave()
    {
        const auto& games = OzeDataMgr::Get()->GetSaveHeaders();
        return !games.empty() && games.back().mFileName == OzeGameConstants::kQuickSave;
    }

    Player mPlayer; // outlives the game, which releases it
    SampleFolder mFolder;
    MissionData mMissions;
    Recorder mSound;
    PlainOptions mOptions;
    TestFrames mFrames;
    TestGame mGame;
    TestCampaigner mCampaigner{mGame.input};
};

TEST_F(ShellScreensTest, GameIsPlayableFromStartToQuit)
{
    enum Child : std::uint32_t { kMode = 1, kChallenge = 8, kSquadSize = 10, kOpponents = 12 };
    constexpr std::uint16_t kQuestion = ShellRoot::kQuestionBox;
    const auto isIn = [](const BFComponent& component, BFButton::State state) {
        return component.GetState() == state;
    };
    Player& p = mPlayer;
    BFVector3 place; // where the game was saved
    p.Play(
        mGame,
        {
            {"main menu", [&] { return IsOpen(kMainMenu) && SndMgr::Get()->IsShellMusicPlaying(); },
             [&] { p.PointAt(Get(kMainMenu, "SinglePlayer")); }},
            {"entry below the pointer",
             [&] { return isIn(Get(kMainMenu, "SinglePlayer"), BFButton::kHighlightedState); },
             [&] { p.HoldButton(true); }},
            {"entry held down", [&] { return isIn(Get(kMainMenu, "SinglePlayer"), BFButton::kPressedState); },
             [&] { p.HoldButton(false); }},
            {"missions",
             [&] {
                 return IsOpen(kSinglePlayer) && IsOpen(kMissions) && SndMgr::Get()->IsBriefingMusicPlaying();
             },
             [&] { p.Click(Get({kMissions, kMode, 0})); }},
            {"list of modes", [] { return BFDropDown::GetOpen(); },
             [&] { p.PointAt(Get({kMissions, kMode, 2})); }},
            {"mode below the pointer",
             [&] { return isIn(Get({kMissions, kMode, 2}), BFButton::kHighlightedState); },
             [&] { p.Click(Get({kMissions, kMode, 2})); }},
            {"options of a hunt", [&] { return Get({kMissions, kOpponents}).IsVisible(); },
             [&] { p.Click(Get({kMissions, kChallenge})); }},
            {"harder level", [&] { return isIn(Get({kMissions, kChallenge}), BFButton::kSelectedState); },
             [&] { p.Click(Get({kMissions, kSquadSize, 0})); }},
            {"smaller squad", [&] { return Get({kMissions, kSquadSize}).GetUserValue() == 3; },
             [&] { p.Click(Get({kMissions, kOpponents, 0})); }},
            {"numbers of opponents", [] { return BFDropDown::GetOpen(); },
             [&] { p.Click(Get({kMissions, kOpponents, 3})); }},
            {"many opponents", [] { return !BFDropDown::GetOpen(); },
             [&] { p.PointAt(Get(kSinglePlayer, "Mission")); }},
            {"entry to start from", [] { return true; }, [&] { p.Type({kUp}); }},
            {"focus moved by a key",
             [&] { return isIn(Get(kSinglePlayer, "MenuTop"), BFButton::kHighlightedState); },
             [&] { p.Type({kEnter}); }},
            {"main menu again", [&] { return IsOpen(kMainMenu) && !IsOpen(kSinglePlayer); },
             [&] { p.Click(Get(kMainMenu, "SinglePlayer")); }},
            {"mission of the campaign", [&] { return IsOpen(kSinglePlayer) && IsOpen(kMissions); },
             [&] { p.Click(Get(kSinglePlayer, "Squad")); }},
            {"soldier", [&] { return IsOpen(kSoldier) && IsSoldierSeen(); },
             [&] { p.Click(Get(kSinglePlayer, "Start")); }},
            {"mission", [] { return BFGameStateMgr::Get()->IsGameType7() && GetHuman(); },
             [&] {
                 place = GetHuman()->GetPosition();
                 p.Type({kQuickSave});
             }},
            {"saved game", [] { return HasQuickSave(); },
             [&] {
                 ShowWorld(false);
                 p.HoldKey(kForward, true);
             }},
            {"further away", [&] { return GetWayFrom(place) > 1; },
             [&] {
                 p.HoldKey(kForward, false);
                 p.Type({kQuickLoad});
             }},
            {"loaded game",
             [&] { return BFGameStateMgr::Get()->IsGameType7() && GetHuman() && GetWayFrom(place) < 0.1f; },
             [&] {
                 PostToLocalSlot(kMsgStartReplayRecording);
                 p.Type({kEscape});
             }},
            {"menu over the mission", [&] { return IsOpen(kPause) && IsOpen(kPauseObjectives); },
             [&] { p.Type({kEscape}); }},
            {"mission again", [&] { return !IsOpen(kPause); },
             [] { PostToLocalSlot(kMsgStopReplayRecording); }},
            {"end of the mission", [&] { return PlayToTheEnd(&TestCampaigner::Lose); },
             [&] {
                 EXPECT_TRUE(HasResult(kLost));
                 p.FindPointer();
                 p.PointAt(Get(kDebriefing, "Continue"));
             }},
            {"way back", [&] { return isIn(Get(kDebriefing, "Continue"), BFButton::kHighlightedState); },
             [&] { p.Click(Get(kDebriefing, "Continue")); }},
            {"next mission", [&] { return IsOpen(kSinglePlayer) && IsOpen(kMissions); },
             [&] { p.Click(Get(kSinglePlayer, "MenuTop")); }},
            {"main menu after it", [&] { return IsOpen(kMainMenu) && !IsOpen(kSinglePlayer); },
             [] { PostToLocalSlot(kMsgStartReplayPlayback); }},
            {"replay instead of the menus",
             [&] {
                 return !IsOpen(kMainMenu) && Get({ShellRoot::kHud, 0}).IsShown() && GetWayFrom(place) < 0.1f;
             },
             [] { PostToLocalSlot(kMsgReturnToShell, std::uint16_t(kMainMenu)); }},
            {"main menu after the replay", [&] { return IsOpen(kMainMenu); },
             [&] {
                 p.FindPointer();
                 p.Click(Get(kMainMenu, "Credits"));
             }},
            {"credits", [&] { return IsOpen(kCredits); }, [&] { p.Click(Get(kMainMenu, "Quit")); }},
            {"question", [&] { return IsOpen(kQuestion); }, [&] { p.Type({kEscape}); }},
            {"credits again", [&] { return IsOpen(kCredits) && !IsOpen(kQuestion); },
             [&] { p.Click(Get(kMainMenu, "Quit")); }},
            {"question again", [&] { return IsOpen(kQuestion); }, [&] { p.Type({kLeft, kEnter}); }},
        });
    EXPECT_GT(Recorder::GetLoudest(), 0.05f);
}

class CampaignTest : public ShellScreensTest {
protected:
    CampaignTest() : ShellScreensTest(false) {}
};

TEST_F(CampaignTest, CanBeWonWithKeysAndMouse)
{
    constexpr int kMostTries = 5; // a stray bullet can end any of them
    Player& p = mPlayer;
    int tries = 0;
    bool isWon = false;
    p.Play(mGame, {
                      {"main menu", [&] { return IsOpen(kMainMenu); },
                       [&] { p.Click(Get(kMainMenu, "SinglePlayer")); }},
                      {"mission", [&] { return IsOpen(kSinglePlayer) && IsOpen(kMissions); },
                       [&] { p.Click(Get(kSinglePlayer, "Start")); }},
                      {"end of the mission", [&] { return PlayToTheEnd(&TestCampaigner::Win); },
                       [&] {
                           isWon = HasResult(kWon);
                           p.FindPointer();
                           p.Click(Get(kDebriefing, "Continue"));
                           if (!isWon && ++tries < kMostTries) {
                               p.StepBack(2);
                           }
                       }},
                      {"next mission", [&] { return IsOpen(kSinglePlayer) && IsOpen(kMissions); },
                       [&] { mGame.game.Stop(); }},
                  });
    EXPECT_TRUE(isWon);
}

TEST_F(ShellScreensTest, BoxesShowMessagesAndAcceptText)
{
    constexpr std::uint16_t kMessage = ShellRoot::kMessageBox, kEntry = ShellRoot::kTextEntryBox;
    constexpr std::uint32_t kWasSaved = TextId(103, 29);
    ShellRoot& root = *ShellRoot::Get();
    Player& p = mPlayer;
    std::string name;
    p.Play(mGame, {
                      {"main menu", [&] { return IsOpen(kMainMenu); },
                       [&] { root.ShowMessageBox(BFStrMgr::Get()->GetString(kWasSaved), kMainMenu); }},
                      {"message", [&] { return IsOpen(kMessage); }, [&] { p.Click(Get(kMessage, "OK")); }},
                      {"main menu again", [&] { return !IsOpen(kMessage); },
                       [&] {
                           root.ShowTextEntryBox(kMainMenu, 20, [&](BFDialogBox&, const BFString& text) {
                               name = text;
                               mGame.game.Stop();
                           });
                       }},
                      {"empty field", [&] { return IsOpen(kEntry); }, [&] { p.Write("Fr\u00FChschicht"); }},
                      {"filled field", [] { return true; }, [&] { p.Type({kEnter}); }},
                  });
    EXPECT_EQ(name, "Fr\xFChschicht"); // in the encoding of the game's fonts
}

// Every text of the shell file must fit its component, and texts written by code must fit their columns.
TEST(ShellTexts, FitTheirComponentsInEveryLanguage)
{
    constexpr struct {
        std::uint32_t first, count;
        int width;
    } kWritten[] = {{TextId(104, 3), 2, 48},     // ready or not
                    {TextId(103, 293), 4, 72},   // classes
                    {TextId(103, 129), 6, 146},  // game types
                    {TextId(103, 81), 4, 72},    // ratings
                    {TextId(103, 258), 11, 176}, // kinds of equipment
                    {TextId(103, 269), 6, 164},  // attachments
                    {TextId(103, 345), 1, 132}}; // an unnamed custom character
    struct Text : BFTextComponent {              // gives access to protected members
        static int GetWidth(const BFTextComponent& shown)
        {
            return (shown.*&Text::GetFont)().GetTextWidth(shown.GetText()) + (shown.*&Text::mInset).x;
        }
    };
    const std::function<void(BFComponent&)> check = [&](BFComponent& component) {
        if (const auto* const label = dynamic_cast<BFLabel*>(&component);
            label && label->HasStyle(BFLabel::kWraps)) {
            EXPECT_LE(label->GetTextHeight(), label->GetHeight()) << label->GetText();
        } else if (const auto* const text = dynamic_cast<BFTextComponent*>(&component)) {
            if (component.GetName().Contains("Col")) {
                BFTable::MarkHead(component, true); // leaves room for the sorting arrow
            }
            const bool isCut = label ? label->IsCut() : Text::GetWidth(*text) > text->GetWidth();
            EXPECT_FALSE(isCut) << text->GetText();
        }
        BFContainer* const container = component.AsContainer();
        for (std::uint32_t i = 0; container && i < container->GetChildCount(); ++i) {
            if (BFComponent* const child = container->GetChild(i)) {
                check(*child);
            }
        }
    };
    TestInterface test;
    TestInterface::CopySampleData();
    BFFontMgr::Get()->LoadFontFile("data/shell/font.bfres");
    for (const std::string language : {"english", "french", "spanish", "german", "italian"}) {
        SCOPED_TRACE(language);
        BFStrMgr::Get()->LoadStrings("shell/" + language + "/");
        BFScreen root;
        ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
        check(root);
        for (const auto& [first, count, width] : kWritten) {
            for (std::uint32_t text = first; text < first + count; ++text) {
                const BFString written = BFStrMgr::Get()->GetString(text);
                EXPECT_LE(BFFontMgr::Get()->GetFont(0).GetTextWidth(written), width) << written;
            }
        }
        BFComponent& goals = *root.GetChild(ShellRoot::kObjectivesPanel)->FindChildByName("Objectives");
        auto& row = dynamic_cast<BFLabel&>(*goals.AsContainer()->GetChild(0));
        for (const std::uint32_t objective : {TextId(1824, 25), TextId(1824, 26), TextId(1824, 27)}) {
            for (const std::uint32_t state : {TextId(103, 390), TextId(103, 391)}) { // done, failed
                row.SetText(BFStrMgr::Get()->GetString(objective) + "\t" + BFStrMgr::Get()->GetString(state));
                EXPECT_FALSE(row.IsCut()) << row.GetText();
            }
        }
        BFComponent& controls =
            *root.GetChild(ShellRoot::kOptionsMenu)->AsContainer()->GetChild(OptionsMenu::kControlsTab);
        BFComponent& bindings = *controls.AsContainer()->FindChildByName("Bindings");
        auto& binding = dynamic_cast<BFLabel&>(*bindings.AsContainer()->GetChild(0));
        for (std::size_t i = 0; const DefaultKeyBinding* const action = OzeInputMgr::GetBindableRow(i); ++i) {
            binding.SetText(GetNameOfAction(action->mAction) + "\t");
            EXPECT_FALSE(binding.IsCut()) << binding.GetText();
        }
        for (std::int32_t key = 0; key < 512; ++key) {
            binding.SetText("\t" + GetNameOfKey(key) + "\t" + GetNameOfKey(key));
            EXPECT_FALSE(binding.IsCut()) << binding.GetText();
        }
    }
}

// A screen that was never entered must not save its empty controls as options when it is hidden.
TEST(OptionsMenu, ApplyIsDisabledInitially)
{
    TestInterface test;
    TestInterface::CopySampleData();
    BFFontMgr::Get()->LoadFontFile("data/shell/font.bfres");
    BFScreen root;
    ASSERT_EQ(root.Initialize("quarro.bfres", false), 0);
    auto* const menu = dynamic_cast<OptionsMenu*>(root.GetChild(ShellRoot::kOptionsMenu));
    ASSERT_TRUE(menu);
    EXPECT_FALSE(menu->GetChild(OptionsMenu::kApplyButton)->IsEnabled());
}

} // namespace
