#include "code/data/GunFile.h"

#include "common/code/core/records/TestLog.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

class GunFileTest : public testing::Test {
protected:
    bool Load(const std::string& text)
    {
        TestFolder::Write("test.gun", text);
        return mGun.Load("test.gun");
    }

    TestLog mLog;
    TestFolder mFolder;
    GunFile mGun;
};

TEST_F(GunFileTest, AttachmentsHaveSeparateSettings)
{
    ASSERT_TRUE(Load(R"(<GunFile version="4.0">
        <Common weaponClass="Pistol" reloadClass="magic" colour="red"/>
        <RedDot usableBy="Enemy">
            <UsableByMPClasses clsSniper="0"/>
            <RenderData modelFileName="Rifle.QOB"><Zoom numLevels="3" level0="2" level1="4" modifier1="5" level2="6"/></RenderData>
            <RateOfFire><FullAuto AVAILABLE="1" endSound="9"/></RateOfFire>
        </RedDot>
        <Sling/>
    </GunFile>)"));
    EXPECT_TRUE(mGun.IsPistol());
    EXPECT_EQ(mGun.mReloadClass, ReloadClass::Unknown);
    EXPECT_THAT(TestLog::Take(), HasSubstr("Unsupported attribute in Common: colour\n"));

    EXPECT_FALSE(mGun.mAttachments[0].mAvailable);
    const GunAttachment& dot = mGun.mAttachments[std::size_t(AttachmentSlot::RedDot)];
    EXPECT_TRUE(dot.mAvailable);
    EXPECT_EQ(dot.mUsableBy, ItemSide::Enemy);
    EXPECT_EQ(dot.mClasses, 0xFF & ~clsSniper);
    EXPECT_EQ(dot.mRender.mModelFileName, "rifle.qob");
    EXPECT_EQ(dot.mRender.mZoom.mCount, 2);
    EXPECT_EQ(dot.mRender.mZoom.mModifiers[1], 5);
    EXPECT_TRUE(dot.mRateOfFire.mModes[RateOfFireSelector::kSingleShot].mAvailable);
    EXPECT_EQ(dot.mRateOfFire.mModes[RateOfFireSelector::kFullAuto].mEndSound, 9);

    ASSERT_TRUE(Load(R"(<GunFile version="5"><Common weaponClass="pistol"/></GunFile>)"));
    EXPECT_FALSE(mGun.IsPistol());
    EXPECT_FALSE(Load("<gunfile/>"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("Invalid XML root node in file: test.gun\n"));
}

TEST_F(GunFileTest, OldFilesFillTheDefaultSlot)
{
    ASSERT_TRUE(Load(R"(<GunFile>
        <GeneralSettings name="Old" class="shotgun" baseClipSize="8" maxRange="50" pelletCount="9"/>
        <GunAttachments>
            <None Available="0" ModelFileName="no.qob"><Zoom><Level value="3"/><Level value="6"/></Zoom></None>
            <Stock Available="1" ModelFileName="Old.qob" FPMotionSetFile="pump"/>
            <Other Available="1" ModelFileName="late.qob"/>
        </GunAttachments>
    </GunFile>)"));
    const GunAttachment& gun = mGun.mAttachments[0];
    EXPECT_TRUE(gun.mAvailable);
    EXPECT_EQ(mGun.mWeaponClass, WeaponClass::Shotgun);
    EXPECT_EQ(gun.mReload.mClipSize, 8);
    EXPECT_EQ(gun.mWeapon.mRange, 50);
    EXPECT_EQ(gun.mWeapon.mPelletCount, 9);
    EXPECT_EQ(gun.mRender.mModelFileName, "old.qob");
    EXPECT_EQ(gun.mRender.mFPMotionSetDir, "pump");
    EXPECT_EQ(gun.mRender.mZoom.mCount, 2);
    EXPECT_EQ(gun.mRender.mZoom.mLevels[1], 6);
    EXPECT_EQ(TestLog::Take(), "");

    ASSERT_TRUE(Load("<GunFile><GunAttachments/></GunFile>"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("No available attachment to convert when parsing old GunFile\n"));
}

// Other machines read this layout, whose order differs from the XML file's.
TEST_F(GunFileTest, BinaryFormKeepsItsLayout)
{
    mGun.mName = "N";
    mGun.mUI.mDamage = 0x155;
    GunAttachment& gun = mGun.mAttachments[0];
    gun.mRender.mModelFileName = "m";
    gun.mRender.mAttachmentModelName = "a";
    gun.mRender.mFPModelFile = "f";
    gun.mRender.mZoom.mCount = 1;
    gun.mRateOfFire.mModes[RateOfFireSelector::kFullAuto].mEndSound = 0x11223344;
    gun.mPlayerAccuracy.mReady.mDecay = 0.5f;
    std::ostringstream out;
    mGun.WriteBin(out);
    const std::string bytes = out.str();

    const std::size_t first = 12 + 43 + 1 + 14; // header, fixed fields and name, AI accuracy
    EXPECT_EQ(bytes.size(), first + 6 * (69 + 140 + 21) + 3 + 8);
    EXPECT_EQ(bytes.substr(12, 6), std::string("\1\0\0\0N\1", 6));
    EXPECT_EQ(bytes[12 + 5 + 1 + 12 + 4], '\x55');
    EXPECT_EQ(bytes.substr(first, 21), std::string("\0\3\xFF\xFF\xFF\0\0\1\0\0\0m\1\0\0\0f\0\0\0\0", 21));
    const std::size_t accuracy = first + 69 + 21 + 3 + 8;
    EXPECT_EQ(bytes.substr(accuracy - 4, 4), "\x44\x33\x22\x11");
    EXPECT_EQ(bytes.substr(accuracy + 140 - 8, 4), std::string("\0\0\0\x3F", 4)); // the decay
}

} // namespace
