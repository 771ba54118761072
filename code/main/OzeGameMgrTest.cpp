#include "code/main/OzeGameMgr.h"

#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "code/shell/ShellRoot.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFLanguage.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFButton.h"
#include "platform/movie/MovieProbe.h"
#include "platform/os/System.h"
#include "platform/os/TestAwait.h"

#include <cstring>
#include <gmock/gmock.h>

namespace {

TEST(StartOptions, AreReadFromLeftToRight)
{
    const char* const kWords[] = {"-DEMO",     "-autoserve", "-mission", "t\xC3\xBCr \xE2\x98\x85",
                                  "-language", "german",     "-name",    "",
                                  "-exit",     "-mission"};
    const StartOptions options(kWords);
    EXPECT_TRUE(options.mIsDemo && options.mIsUnattended);
    EXPECT_FALSE(options.mIsAutoServe || options.mLogsMemory);
    EXPECT_EQ(options.mMission, "t\xC3\xBCr \xE2\x98\x85");
    EXPECT_EQ(options.mLanguage, BFLanguage::kGerman);
    EXPECT_EQ(options.mCommandLine,
              "-DEMO -autoserve -mission \"t\xFCr \xE2\x98\x85\" -language german -name \"\" -exit -mission");
}

TEST(OzeGameMgr, CommandLineOverridesTheLanguageOption)
{
    const SampleFolder folder;
    BFBaseOptions options;
    options.mGame.mLanguage = "german";
    options.Save("data/options.xml");
    const std::pair<const char*, int> kCases[] = {
        {"English", BFLanguage::kEnglish}, {"french", BFLanguage::kFrench}, {"klingon", BFLanguage::kGerman}};
    for (const auto& [word, language] : kCases) {
        EXPECT_EQ(TestGame({"-language", word}).game.GetLanguage(), language);
    }
    EXPECT_EQ(TestGame().game.GetLanguage(), BFLanguage::kGerman);
}

TEST(StartOptions, PasswordIsHidden)
{
    std::string words[] = {"-Password", "secret", "-client", "host", "-password"};
    char* const arguments[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(),
                               words[4].data()};
    StartOptions::HidePassword(arguments);
    EXPECT_THAT(words, testing::ElementsAre("-Password", "******", "-client", "host", "-password"));
}

TEST(OzeGameMgr, StartsInTheFrontEndOrTheNamedMission)
{
    const SampleFolder folder;
    {
        const TestGame game;
        EXPECT_EQ(OzeStateMgr::Get()->GetStateValue(), 0x03000000u);
        EXPECT_STREQ(game.game.GetLanguagePrefix(), "en_");
    }
    std::filesystem::remove_all("data/audio"); // removes the English sounds
    TestFolder::Write("data/audio/fr_quarro_evt.xml", "<Project/>");
    SampleFolder::Scan();
    const TestLog log;
    const TestGame game({"-mission", "m01.mis", "-language", "french"});
    EXPECT_THAT(TestLog::Take(), testing::HasSubstr("Could not find map file yard.map"));
    EXPECT_EQ(OzeStateMgr::Get()->GetStateValue(), 0x03010000u) << "a missing map leads back to the menu";
    EXPECT_STREQ(game.game.GetLanguagePrefix(), "fr_");
    EXPECT_TRUE(SndMgr::Get()->IsUp());
}

// The expected values are those for a software renderer, which the tests use.
TEST(OzeGameMgr, FirstStartAdaptsTheOptionsToTheHardware)
{
    const SampleFolder folder;
    const TestGame game;
    BFBaseOptions saved;
    EXPECT_TRUE(saved.LoadAndValidate("data/options.xml"));
    for (const BFBaseOptions* options : {&saved, OzeStateMgr::Get()->GetOptions()}) {
        EXPECT_EQ(options->mGraphics.mDisplayWidth, 1024);
        EXPECT_FALSE(options->mGraphics.mUseHDR);
        EXPECT_EQ(options->mVideo.mCharacterShadowDetail, 1);
        EXPECT_EQ(options->mVideo.mReflectionDetail, 3);
    }
}

void WriteLogo()
{
    std::filesystem::create_directory("data/Movies");
    SampleMovie{.colors = std::vector<std::uint32_t>(100, 0xFFFF0000), .tracks = {100}}.Write(
        "data/Movies/Qev_CorporateLogo.bik");
    SampleFolder::Scan();
}

TEST(OzeGameMgr, LogoPlaysOnWhenAScreenIsRequested)
{
    const SampleFolder folder;
    WriteLogo();
    const TestFrames frames; // time stands still, so that the logo doesn't end
    const TestGame game;
    game.game.Update();
    const BFMoviePlayer& player = BFDisplayMgr::Get()->GetRenderer()->GetMoviePlayer();
    EXPECT_TRUE(player.IsPlaying());

    const auto wanted = std::uint16_t(ShellRoot::kMainMenu + 2);
    PostToLocalSlot(kMsgReturnToShell, wanted);
    game.game.Update();
    EXPECT_TRUE(player.IsPlaying());
    PostToLocalSlot(kMsgMenuKey); // skips it
    game.game.Update();
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_TRUE(ShellRoot::Get()->GetChild(wanted)->IsVisible());
}

TEST(OzeGameMgr, ClickThatSkipsTheLogoDoesNotReachTheMenu)
{
    const SampleFolder folder;
    WriteLogo();
    const TestFrames frames;
    const TestGame game;
    game.game.Update();
    BFComponent& menu = *ShellRoot::Get()->GetChild(ShellRoot::kMainMenu);
    const BFComponent& button = *menu.FindChildByName("SinglePlayer");
    for (const std::uint16_t click : {kMsgUiPrimaryDown, kMsgUiPrimaryUp}) {
        PostToLocalSlot(click, button.GetPosition().x + 1, button.GetPosition().y + 1);
    }
    EXPECT_TRUE(menu.IsVisible());
    EXPECT_NE(button.GetState(), BFButton::kSelectedState);
}

// The whole program's sound goes into a file here, through the audio device's thread.
TEST(OzeGameMgr, SoundIsHeardUnlessThePlayerDisablesIt)
{
    std::streamoff silence = 0; // length of the part already known to be silent
    const auto isHeard = [&silence] {
        static constexpr std::array<char, 65536> kSilence = {};
        std::array<char, kSilence.size()> piece;
        std::ifstream file("heard.raw", std::ios::binary);
        file.seekg(silence);
        while (file.read(piece.data(), piece.size()), file.gcount() > 0) {
            if (std::memcmp(piece.data(), kSilence.data(), std::size_t(file.gcount())) != 0) {
                return true;
            }
            silence += file.gcount();
        }
        return false;
    };
    for (const bool isDisabled : {false, true}) {
        SCOPED_TRACE(isDisabled);
        silence = 0;
        const SampleFolder folder;
        constexpr auto kOptions =
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
        std::filesystem::copy(GetProgramFolder() + "data/audio", "data/audio", kOptions);
        BFBaseOptions options;
        options.mAudio.mDisableSound = isDisabled;
        options.Save("data/options.xml");
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", "heard.raw", 1);
        setenv("SDL_DISKAUDIODELAY", "5", 1); // ms per block: faster than real time
        {
            const TestGame game;
            SndMgr::Get()->PlayInterfaceSound(0);
            EXPECT_TRUE(isDisabled || Await([&] {
                            game.game.Update();
                            return isHeard();
                        }));
        }
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        EXPECT_EQ(std::filesystem::exists("heard.raw"), !isDisabled);
        EXPECT_EQ(isHeard(), !isDisabled);
    }
}

struct FlowCase {
    const char* name;
    std::uint32_t before;
    std::uint16_t message;
    std::int32_t roundEvent;
    std::uint32_t after;
};

constexpr FlowCase kFlowCases[] = {
    {"a round is reset", 0x07020304, kMsgRoundEvent, 1, 0x03021000},
    {"a mission is loaded from the front end", 0x03020304, kMsgRoundEvent, 2, 0x04020304},
    {"a mission follows another", 0x09010304, kMsgRoundEvent, 2, 0x05010304},
    {"a mission starts", 0x05010304, kMsgRoundEvent, 3, 0x07010304},
    {"a mission ends", 0x07010304, kMsgRoundEvent, 5, 0x09010304},
    {"back to the front end", 0x07010304, kMsgReturnToShell, 0, 0x03010000},
    {"back from the network", 0x07020304, kMsgReturnToShell, 0, 0x03040000},
};

// Replaces the state manager without notifying anyone, as missions would be loaded otherwise.
struct QuietState {
    void HandleSetState(const BFGameMessage& message)
    {
        std::uint32_t state = 0;
        message.Read(state);
        OzeStateMgr::Get()->SetState(state);
    }
};

TEST(OzeGameMgr, MessagesChangeTheGameState)
{
    const SampleFolder folder;
    const TestGame game;
    OzeMessageMgr::Get()->UnregisterObject(OzeStateMgr::Get());
    QuietState state;
    OzeMessageMgr::Get()->RegisterHandler(kMsgSetGameState, {&state, &QuietState::HandleSetState});
    for (const FlowCase& c : kFlowCases) {
        SCOPED_TRACE(c.name);
        OzeStateMgr::Get()->SetState(c.before);
        if (c.message == kMsgRoundEvent) {
            PostToLocalSlot(c.message, c.roundEvent);
        } else {
            PostToLocalSlot(c.message);
        }
        EXPECT_EQ(OzeStateMgr::Get()->GetStateValue(), c.after);
    }
}

TEST(OzeGameMgr, OnlyRankedRoundsEndWhenTheHostLeaves)
{
    using State = BFGameStateMgr;
    const SampleFolder folder;
    const TestGame game;
    for (const bool isRanked : {false, true}) {
        OzeStateMgr::Get()->SetState(State::MakeState(State::kTypePlaying, State::kHost));
        OzeStateMgr::Get()->GetGameInfo().mIsRanked = isRanked;
        TestListener results({kMsgRoundWon, kMsgRoundEvent}); // the second one would open the table of scores
        PostToLocalSlot(kMsgReturnToShell);
        EXPECT_EQ(results.Take().size(), isRanked ? 1u : 0u);
    }
}

} // namespace
