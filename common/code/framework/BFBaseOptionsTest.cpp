#include "common/code/framework/BFBaseOptions.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFLog.h"
#include "common/code/core/records/SharedFile.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;
using testing::Not;

namespace {

std::string sLog;

class BFBaseOptionsTest : public testing::Test {
protected:
    BFBaseOptionsTest()
    {
        setenv("XDG_DATA_HOME", mFolder.GetPath().c_str(), 1); // location of the password key
        std::filesystem::create_directory("data");
        sLog.clear();
        BFLog::Create(BFLog::kMain)->SetCallback([](const std::string& text) { sLog += text; });
    }
    ~BFBaseOptionsTest() override { BFLog::Get(BFLog::kMain)->SetCallback(nullptr); }

    bool Start() // loads the options as the game does
    {
        BFFileSystem::Get().BuildRoots("data/");
        return mOptions.LoadOrReset(mFolder.GetPath());
    }
    static void Write(const std::string& groups, const std::string& version = "optionsVersion = \"2\"")
    {
        TestFolder::Write(kFile, "<PreferencesFile><Preferences " + version + ">" + groups +
                                     "</Preferences></PreferencesFile>");
    }

    static constexpr const char* kFile = "data/options.xml";
    TestFolder mFolder;
    BFBaseOptions mOptions;
};

TEST_F(BFBaseOptionsTest, SavedOptionsAreReadBack)
{
    EXPECT_FALSE(Start());
    EXPECT_FALSE(std::filesystem::exists(kFile)) << "the hardware isn't known yet";
    EXPECT_THAT(sLog,
                HasSubstr("Could not find global_options file options.xml for reading, using defaults"));

    mOptions.mGraphics.mFullScreen = false;
    mOptions.mVideo.mBrightness = 9;
    mOptions.mInput.mMouseRadiansPerPixel = 0.0125f;
    mOptions.mMultiplayer.mChatMacros[3] = "\"go\" & <cover>";
    mOptions.mDebug.mEnableNetworkLog = true;
    EXPECT_TRUE(mOptions.Save(kFile));

    mOptions.ResetAll();
    EXPECT_EQ(mOptions.mVideo.mBrightness, 5);
    EXPECT_TRUE(Start());
    EXPECT_FALSE(mOptions.mGraphics.mFullScreen);
    EXPECT_EQ(mOptions.mVideo.mBrightness, 9);
    EXPECT_EQ(mOptions.mInput.mMouseRadiansPerPixel, 0.0125f);
    EXPECT_EQ(mOptions.mMultiplayer.mChatMacros[3], "\"go\" & <cover>");
    EXPECT_TRUE(mOptions.mDebug.mEnableNetworkLog);
    EXPECT_EQ(mOptions.mGame.mHudThemes[5].foreground, "255:234:0:255");
}

TEST_F(BFBaseOptionsTest, DamagedFileIsKept)
{
    for (const std::string damaged : {"", "<PreferencesFile><Preferences", "<Other></Other>"}) {
        SCOPED_TRACE(damaged);
        TestFolder::Write(kFile, damaged);
        sLog.clear();
        EXPECT_FALSE(Start());
        EXPECT_THAT(sLog, HasSubstr("Could not load global_options file options.xml"));
        EXPECT_EQ(mOptions.mVideo.mBrightness, 5);
        EXPECT_EQ(TestFolder::Read(kFile), damaged);

        EXPECT_TRUE(SharedFile<BFBaseOptions>().Save(kFile, mOptions));
        EXPECT_EQ(TestFolder::Read(std::string(kFile) + ".damaged"), damaged);
        EXPECT_EQ(FileTroubles::Take().mDamaged, std::vector<BFString>{"options.xml"});
        EXPECT_TRUE(Start());
    }
    EXPECT_TRUE(FileTroubles::Take().mDamaged.empty());
}

TEST_F(BFBaseOptionsTest, CopiesOfTheGameKeepEachOthersChanges)
{
    ASSERT_TRUE(mOptions.Save(kFile));
    BFBaseOptions other = mOptions, stored;
    SharedFile<BFBaseOptions> file, otherFile;
    file.SetKnown(mOptions);
    otherFile.SetKnown(other);
    mOptions.mVideo.mBrightness = 9;
    mOptions.mGame.mAlwaysRun = true;
    EXPECT_TRUE(file.Save(kFile, mOptions));
    other.mVideo.mBrightness = 7;
    other.mMultiplayer.mServerPassword = "secret";
    EXPECT_TRUE(otherFile.Save(kFile, other));
    EXPECT_TRUE(file.Save(kFile, mOptions));                               // no new changes
    EXPECT_TRUE(SharedFile<BFBaseOptions>().Save(kFile, BFBaseOptions())); // started before the file existed
    ASSERT_TRUE(stored.Load(kFile));
    EXPECT_EQ(stored.mVideo.mBrightness, 7); // changed by both: the later change wins
    EXPECT_TRUE(stored.mGame.mAlwaysRun);
    EXPECT_EQ(stored.mMultiplayer.mServerPassword, "secret");
}

TEST_F(BFBaseOptionsTest, FailedSaveIsReportedOnceAndRetried)
{
    ASSERT_TRUE(mOptions.Save(kFile));
    SharedFile<BFBaseOptions> file;
    file.SetKnown(mOptions);
    mOptions.mVideo.mBrightness = 9;
    std::filesystem::rename("data", "gone");
    for (const bool isFirst : {true, false}) {
        EXPECT_FALSE(file.Save(kFile, mOptions));
        EXPECT_EQ(FileTroubles::Take().mIsUnsaved, isFirst);
    }
    std::filesystem::rename("gone", "data");
    EXPECT_TRUE(SharedFile<BFBaseOptions>().Save("data/other.xml", mOptions)); // also saves the first file
    EXPECT_FALSE(FileTroubles::Take().mIsUnsaved);
    ASSERT_TRUE(mOptions.Load(kFile));
    EXPECT_EQ(mOptions.mVideo.mBrightness, 9);
}

TEST_F(BFBaseOptionsTest, FileMissingFromTheIndexIsFound)
{
    BFFileSystem::Get().BuildRoots("data/");
    Write("<video brightness = \"8\"/>");
    EXPECT_TRUE(mOptions.LoadOrReset(mFolder.GetPath()));
    EXPECT_EQ(mOptions.mVideo.mBrightness, 8);
}

TEST_F(BFBaseOptionsTest, MalformedValuesAreParsedAndClamped)
{
    Write("<video specularLighting = \"TRUE\" maxAnisotropy = \"12abc\" brightness = \"abc\" other = \"1\"/>"
          "<Audio masterVolume = \"3\"/><audio sfxVolume = \"99999999999\" radioVolume = \"-3\"/>"
          "<input mouseLookSensitivity = \"0\"/>" // 0 would disable mouse look
          "<multiplayer gameName = \"  A name of twenty-2 \" playerName = \"   \"/>"
          "<video particleDetail = \"2\" maxBulletHoles = \"-1\"/>");
    EXPECT_TRUE(Start());
    EXPECT_FALSE(mOptions.mVideo.mSpecularLighting);
    EXPECT_EQ(mOptions.mVideo.mMaxAnisotropy, 12);
    EXPECT_EQ(mOptions.mVideo.mMaxBulletHoles, 0);
    EXPECT_EQ(mOptions.mVideo.mBrightness, 0);
    EXPECT_EQ(mOptions.mVideo.mParticleDetail, 2);
    EXPECT_EQ(mOptions.mAudio.mMasterVolume, 8);
    EXPECT_EQ(mOptions.mAudio.mSfxVolume, 10);
    EXPECT_EQ(mOptions.mAudio.mRadioVolume, 0);
    EXPECT_EQ(mOptions.mInput.mMouseLookSensitivity, 1);
    EXPECT_EQ(mOptions.mMultiplayer.mGameName, "A name of twenty");
    EXPECT_EQ(mOptions.mMultiplayer.mPlayerName, "Player");
}

TEST_F(BFBaseOptionsTest, OldFileIsRewrittenWithAnEncryptedPassword)
{
    for (const char* version : {"", "optionsVersion = \"1\""}) {
        SCOPED_TRACE(version);
        Write("<multiplayer serverPassword = \"open sesame\"/>", version);
        EXPECT_TRUE(Start());
        const std::string file = TestFolder::Read(kFile);
        EXPECT_THAT(file, HasSubstr("optionsVersion = \"2\""));
        EXPECT_THAT(file, Not(HasSubstr("sesame")));

        mOptions.ResetAll();
        EXPECT_TRUE(Start());
        EXPECT_EQ(mOptions.mMultiplayer.mServerPassword, "open sesame");
        EXPECT_EQ(TestFolder::Read(kFile), file); // an up-to-date file isn't rewritten
    }
    EXPECT_THAT(sLog, Not(HasSubstr("sesame")));
}

TEST_F(BFBaseOptionsTest, DefaultsFitTheHardware)
{
    struct Case {
        BFBaseOptions::Hardware hardware;
        int width, antiAliasing, particles, textures, characterTextures, shadows, filter;
        bool hdr, specular, decals;
    };
    const Case kCases[] = {
        {{1024, 3000, 0xFFFF0300, 16, 1920, 1080}, 1920, 3, 2, 2, 2, 4, 2, true, true, true},
        {{96, 2400, 0xFFFF0200, 16}, 800, 0, 1, 0, 1, 1, 2, false, false, true},
        {{32, 1500, 0xFFFF0104, 8}, 800, 0, 0, 0, 0, 1, 1, false, false, false},
        {{512, 3000, 0xFFFF0104, 16}, 1024, 3, 2, 2, 2, 1, 2, true, false, true},
        {{192, 0, 0xFFFF0200, 16}, 1024, 0, 1, 1, 2, 1, 2, false, false, true}, // clock speed 0 means unknown
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.hardware.videoMemory);
        mOptions.SetDefaults(c.hardware);
        EXPECT_EQ(mOptions.mGraphics.mDisplayWidth, c.width);
        EXPECT_EQ(mOptions.mGraphics.mFullScreenAAType, c.antiAliasing);
        EXPECT_EQ(mOptions.mGraphics.mUseHDR, c.hdr);
        EXPECT_EQ(mOptions.mVideo.mParticleDetail, c.particles);
        EXPECT_EQ(mOptions.mVideo.mLevelTextureDetail, c.textures);
        EXPECT_EQ(mOptions.mVideo.mCharacterTextureDetail, c.characterTextures);
        EXPECT_EQ(mOptions.mVideo.mCharacterShadowDetail, c.shadows);
        EXPECT_EQ(mOptions.mVideo.mTextureFilterType, c.filter);
        EXPECT_EQ(mOptions.mVideo.mSpecularLighting, c.specular);
        EXPECT_EQ(mOptions.mVideo.mShowCharacterDecals, c.decals);
    }
}

TEST_F(BFBaseOptionsTest, HudThemeColoursAreParsed)
{
    struct Case {
        int theme;
        const char* text; // colours of theme 0
        float red, green, blue, alpha;
    };
    const Case kCases[] = {
        {3, "", 1, 70 / 255.0f, 0, 1},          {7, "51:0:255:102", 0.2f, 0, 1, 0.4f},
        {-1, "51:0:255:102", 0.2f, 0, 1, 0.4f}, {0, "255", 0, 0, 0, 1},
        {0, "255:51", 1, 0, 0, 0.2f},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.text);
        mOptions.mGame.mHudTheme = c.theme;
        mOptions.mGame.mHudThemes[0].foreground = c.text;
        const BFVector4 color = mOptions.GetHudThemeForeground();
        EXPECT_FLOAT_EQ(color.x, c.red);
        EXPECT_FLOAT_EQ(color.y, c.green);
        EXPECT_FLOAT_EQ(color.z, c.blue);
        EXPECT_FLOAT_EQ(color.w, c.alpha);
    }
}

} // namespace
