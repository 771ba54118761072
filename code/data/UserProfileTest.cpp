/*
 * Checks that a player profile survives saving and loading, that damaged or odd input still leaves
 * usable values, and that several running games can share one file without losing each other's
 * changes. Each test starts with a fresh log, folder and profile and works on brimwall.pro. Save
 * and Load are called on the profile itself where the file's content matters, and through
 * SharedFile where backups, merging or waiting matter. The environment variable XDG_DATA_HOME
 * decides where the password keys are kept, so changing it plays the part of moving to another
 * machine.
 */
#include "code/data/UserProfile.h"

#include "common/code/core/records/SharedFile.h"
#include "common/code/core/records/TestLog.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using testing::HasSubstr;

class UserProfileTest : public testing::Test {
protected:
    // The members are built before this body runs, so mFolder already has its path here.
    UserProfileTest() { UseKeysOf("home"); }
    // The variable belongs to the whole process and stays set until the next call. The machine's
    // name is appended to the folder's path without a separator.
    void UseKeysOf(const std::string& machine)
    {
        setenv("XDG_DATA_HOME", (mFolder.GetPath() + machine).c_str(), 1);
    }
    // Loads into the same mProfile each time, so what an earlier load or setter left there must
    // not show through.
    bool Load(const std::string& text)
    {
        TestFolder::Write("brimwall.pro", text);
        return mProfile.Load("brimwall.pro");
    }
    std::string GetPassword(std::size_t account) const
    {
        return std::string(mProfile.GetAccounts()[account].mPassword);
    }

    TestLog mLog;
    TestFolder mFolder;
    UserProfile mProfile;
};

TEST_F(UserProfileTest, SavesPlayerData)
{
    EXPECT_EQ(mProfile.FindFreeAccount(), 0);
    mProfile.mDifficultyLevel = 2;
    mProfile.mPercentComplete = 40;
    mProfile.mCurrentAccount = 1;
    mProfile.SetMissionCompleted(0, UserProfile::kNormal);
    mProfile.SetMissionCompleted(15, UserProfile::kChallenge);
    // Mission 16 is one past the last, and level 3 is neither kNormal nor kChallenge. Both calls
    // must leave the flags as they are.
    mProfile.SetMissionCompleted(16, UserProfile::kNormal);
    mProfile.SetMissionCompleted(1, 3);
    // Names are cut to 32 characters, so 40 letters come back as 32.
    mProfile.SetAccountName(0, std::string(40, 'n'));
    // The angle brackets would break the XML if they were written without escaping.
    mProfile.SetAccountName(1, "Jo <1>");
    mProfile.SetAccountPassword(1, "top secret");
    // Account 8 is one past the last slot and must be ignored, not written behind the array.
    mProfile.SetAccountPassword(8, "nobody's");
    ASSERT_TRUE(mProfile.Save("brimwall.pro"));
    EXPECT_THAT(TestFolder::Read("brimwall.pro"), Not(HasSubstr("secret")));

    UserProfile read;
    ASSERT_TRUE(read.Load("brimwall.pro"));
    EXPECT_EQ(read.mDifficultyLevel, 2);
    EXPECT_EQ(read.mPercentComplete, 40);
    EXPECT_EQ(read.mMissionFlags, mProfile.mMissionFlags);
    EXPECT_TRUE(read.IsMissionCompleted(0) && read.IsMissionCompleted(15));
    EXPECT_FALSE(read.IsMissionCompleted(1) || read.IsMissionCompleted(16));
    EXPECT_EQ(read.GetAccounts()[0].mName.View(), std::string(32, 'n'));
    EXPECT_EQ(read.GetAccounts()[1].mPassword, "top secret");
    // Slots 0 and 1 have names, so the first slot with an empty name is 2.
    EXPECT_EQ(read.FindFreeAccount(), 2);
    BFString name;
    read.GetCurrentAccountName(name);
    EXPECT_EQ(name, "Jo <1>");
    read.mCurrentAccount = 200; // out of range
    read.GetCurrentAccountName(name);
    EXPECT_EQ(name, "");
}

TEST_F(UserProfileTest, DamagedFilesAreBackedUp)
{
    mProfile.mDifficultyLevel = 2;
    ASSERT_TRUE(mProfile.Save("brimwall.pro"));
    const std::string whole = TestFolder::Read("brimwall.pro");
    // Half of the text has lost its closing root tag, so parsing must fail.
    const std::string damaged = whole.substr(0, whole.size() / 2);
    EXPECT_FALSE(Load(damaged));
    EXPECT_THAT(TestLog::Take(), HasSubstr("[ERROR | UserProfile::Load | "));
    // The level was 2 before the failed load. Getting 1 shows that the defaults replaced the old
    // values.
    EXPECT_EQ(mProfile.mDifficultyLevel, 1);
    SharedFile<UserProfile> file;
    // The first save meets the damaged file and sets it aside. The second meets a whole file and
    // must not replace the backup with it.
    ASSERT_TRUE(file.Save("brimwall.pro", mProfile));
    ASSERT_TRUE(file.Save("brimwall.pro", mProfile));
    EXPECT_EQ(TestFolder::Read("brimwall.pro.damaged"), damaged);
    EXPECT_TRUE(mProfile.Load("brimwall.pro"));

    EXPECT_FALSE(mProfile.Save("missing/brimwall.pro"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("Could not open missing/brimwall.pro for saving\n"));
}

// Plays two games in one process: each has its own profile and its own SharedFile, which remembers
// the state that its game last knew. A save must add only the differences from that state to what
// the file holds now.
TEST_F(UserProfileTest, ConcurrentGamesKeepEachOthersChanges)
{
    mProfile.SetMissionCompleted(0, UserProfile::kNormal);
    UserProfile other = mProfile, stored;
    SharedFile<UserProfile> file, otherFile;
    ASSERT_TRUE(file.Save("brimwall.pro", mProfile));
    // Without this starting point, otherFile could not tell what its game changed from what it had
    // merely read.
    otherFile.SetKnown(other);
    mProfile.SetMissionCompleted(1, UserProfile::kNormal);
    mProfile.SetAccountName(0, "Ann");
    ASSERT_TRUE(file.Save("brimwall.pro", mProfile));
    other.mDifficultyLevel = UserProfile::kChallenge;
    other.SetMissionCompleted(1, UserProfile::kChallenge);
    other.SetAccountName(0, "Bob"); // slot 0 is still free in this copy
    // The file has had Ann in slot 0 since the last save, so Bob has to move to slot 1 there,
    // although he stays in slot 0 of this copy.
    ASSERT_TRUE(otherFile.Save("brimwall.pro", other));
    mProfile.SetAccountPassword(0, "of Ann");
    mProfile.SetMissionCompleted(2, UserProfile::kNormal);
    ASSERT_TRUE(file.Save("brimwall.pro", mProfile));

    ASSERT_TRUE(stored.Load("brimwall.pro"));
    EXPECT_EQ(stored.mDifficultyLevel, UserProfile::kChallenge);
    // Mission 1 was completed at the normal level in one game and at the challenge level in the
    // other. The merged flag keeps both marks, 0x11.
    EXPECT_THAT(std::vector(stored.mMissionFlags.begin(), stored.mMissionFlags.begin() + 4),
                testing::ElementsAre(0x01, 0x11, 0x01, 0));
    EXPECT_EQ(stored.GetAccounts()[0].mPassword, "of Ann");
    EXPECT_EQ(stored.GetAccounts()[1].mName, "Bob");
    EXPECT_EQ(stored.mCurrentAccount, 1); // Bob was selected last

    // Clearing slot 0 here must remove Bob from slot 1 of the file and leave Ann in slot 0 alone.
    // The save from the other game that follows must not bring him back.
    other.SetAccountName(0, {}); // Bob's slot in this copy
    other.SetAccountPassword(0, {});
    ASSERT_TRUE(otherFile.Save("brimwall.pro", other));
    ASSERT_TRUE(file.Save("brimwall.pro", mProfile));
    ASSERT_TRUE(stored.Load("brimwall.pro"));
    EXPECT_EQ(stored.GetAccounts()[0].mName, "Ann");
    EXPECT_EQ(stored.FindAccount("Bob"), -1);
}

TEST_F(UserProfileTest, ConcurrentSavesWaitForEachOther)
{
    ASSERT_TRUE(mProfile.Save("brimwall.pro"));
    for (const std::uint32_t first : {0u, 8u}) {
        // Each child process gets its own copy of mProfile, so the file is all they share. One
        // completes missions 0 to 7, the other 8 to 15. If reading, merging and writing were not
        // one step, a save could drop flags that the other child had just stored.
        if (fork() == 0) {
            SharedFile<UserProfile> file;
            file.SetKnown(mProfile);
            for (std::uint32_t mission = first; mission < first + 8; ++mission) {
                mProfile.SetMissionCompleted(mission, UserProfile::kNormal);
                file.Save("brimwall.pro", mProfile);
            }
            // Leaves without running destructors or returning to the test runner, as the folder
            // and the remaining tests belong to the parent.
            _exit(0);
        }
    }
    // wait returns -1 once no child is left, so the file is read only after both have finished.
    while (wait(nullptr) > 0) {
    }
    ASSERT_TRUE(mProfile.Load("brimwall.pro"));
    EXPECT_THAT(mProfile.mMissionFlags, testing::Each(0x01));
}

TEST_F(UserProfileTest, OldPasswordsBecomeProtected)
{
    const struct {
        // The second case has the same version number that is written today, so the version alone
        // does not tell how a password is stored.
        std::string version, stored, password;
    } kCases[] = {{"1.0", "clear text", "clear text"},
                  {"1.2", "~~k~G#~~k~)#~*####(##~~l~~l~~l~)####", "abababa"}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.version);
        ASSERT_TRUE(Load("<UserProfile><General VersionNumber=\"" + c.version +
                         "\"/><Accounts><Account name=\"Jo\" password=\"" + c.stored +
                         "\"/></Accounts></UserProfile>"));
        EXPECT_EQ(GetPassword(0), c.password);
        ASSERT_TRUE(mProfile.Save("brimwall.pro"));
        const std::string saved = TestFolder::Read("brimwall.pro");
        EXPECT_THAT(saved, AllOf(HasSubstr("VersionNumber = \"1.2\""), Not(HasSubstr(c.stored))));
        // The second load reads the newly written form, which must give the same password as the
        // old one.
        ASSERT_TRUE(mProfile.Load("brimwall.pro"));
        EXPECT_EQ(GetPassword(0), c.password);
    }
}

TEST_F(UserProfileTest, SavingOnAnotherMachineKeepsPasswords)
{
    mProfile.SetAccountPassword(0, "secret");
    ASSERT_TRUE(mProfile.Save("brimwall.pro"));
    UseKeysOf("laptop");
    ASSERT_TRUE(mProfile.Load("brimwall.pro"));
    EXPECT_EQ(GetPassword(0), "");
    // The password could not be read with these keys, but the stored text must be written back
    // unchanged. Writing the empty password instead would lose it for the home machine.
    ASSERT_TRUE(mProfile.Save("brimwall.pro"));
    UseKeysOf("home");
    ASSERT_TRUE(mProfile.Load("brimwall.pro"));
    EXPECT_EQ(GetPassword(0), "secret");

    TestFolder::Write("file");
    UseKeysOf("file"); // not a folder, so no key can be saved
    mProfile.SetAccountPassword(1, "new");
    // The save has to fail here rather than store the new password in clear text.
    EXPECT_FALSE(mProfile.Save("brimwall.pro"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("Could not protect the password"));
    EXPECT_THAT(TestFolder::Read("brimwall.pro"), Not(HasSubstr("new")));
}

TEST_F(UserProfileTest, NumbersOutOfRangeAreCorrected)
{
    ASSERT_TRUE(Load(R"(<UserProfile><General difficultyLevel="9"/><Accounts current="20"/></UserProfile>)"));
    // The level 9 is lowered to the nearest limit, 2, while the account 20 falls back to the first
    // slot, not to the last.
    EXPECT_EQ(std::pair(mProfile.mDifficultyLevel, mProfile.mCurrentAccount),
              std::pair(std::uint8_t(UserProfile::kChallenge), std::uint8_t(0)));
}

// All missions claim number 1, so only their order can tell them apart. The notes between them
// must not count: otherwise index 1 would be the first mission, whose 2 means completed. Of the 20
// missions, the last four have no flag and must be dropped.
TEST_F(UserProfileTest, MissionsCountByOrderNotNumber)
{
    std::string missions;
    for (int i = 0; i < 20; ++i) {
        missions +=
            "<Note/><Mission number=\"1\" completedNormal=\"" + std::to_string(i == 1 ? 256 : 2) + "\"/>";
    }
    ASSERT_TRUE(Load("<UserProfile><MissionData>" + missions + "</MissionData><Hat/></UserProfile>"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("Invalid XML tag: 'Hat', file 'brimwall.pro'\n"));
    EXPECT_FALSE(mProfile.IsMissionCompleted(1)); // 256 is 0 in eight bits
    EXPECT_TRUE(mProfile.IsMissionCompleted(15));
}

} // namespace
