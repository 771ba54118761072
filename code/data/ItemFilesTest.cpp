#include "code/data/AttachmentTableFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/ProjectileFile.h"
#include "code/data/TestDataFile.h"
#include "code/data/WeaponSetFile.h"
#include "common/code/core/records/TestLog.h"

#include <gmock/gmock.h>
#include <set>

namespace {

using testing::HasSubstr;

TEST(HandHeldItemFile, OnlyMinesHaveATrigger)
{
    const TestFolder folder;
    HandHeldItemFile item;
    ASSERT_TRUE(LoadText(item, R"(<HandHeldItemFile><GeneralSettings class="Proximity_Mine"/>
                              <ProximityMineSettings triggerRadius="3"/></HandHeldItemFile>)"));
    ASSERT_TRUE(item.Save("mine.itm"));
    EXPECT_THAT(TestFolder::Read("mine.itm"), HasSubstr("ProximityMineSettings"));
    const std::size_t size = GetBytes(item).size();
    item.mItemClass = ItemClass::Sensor;
    ASSERT_TRUE(item.Save("sensor.itm"));
    EXPECT_THAT(TestFolder::Read("sensor.itm"), Not(HasSubstr("ProximityMineSettings")));
    EXPECT_EQ(GetBytes(item).size(), size - 16);
}

TEST(ProjectileFile, ClassNamesAreCaseSensitive)
{
    const TestLog log;
    const TestFolder folder;
    ProjectileFile projectile;
    ASSERT_TRUE(
        LoadText(projectile, R"(<ProjectileFile><GeneralSettings class="Frag"><Lid/></GeneralSettings><Pin/>
                                    </ProjectileFile>)"));
    EXPECT_EQ(projectile.mProjectileClass, ProjectileClass::NotGrenade);
    EXPECT_THAT(TestLog::Take(),
                testing::AllOf(HasSubstr("Unsupported tag: Lid"), HasSubstr("Invalid XML tag: Pin")));
    EXPECT_EQ(GetBytes(projectile).size(), 12 + 16 + 28 + 33 + 22 + 20u);
}

TEST(ExplosionData, ForceFallsOffWithDistance)
{
    ExplosionData explosion;
    explosion.mKillRange = 2;
    explosion.mBlastForce = 100;
    EXPECT_EQ(explosion.GetForce(0), 0); // has no range yet
    explosion.mMaxRange = 10;
    explosion.mBaseDamageMin = explosion.mBaseDamageMax = 20;
    EXPECT_EQ(explosion.GetForce(1), explosion.GetForce(2));
    EXPECT_NEAR(explosion.GetForce(5), 100 * std::cos(0.25f * 1.5707964f), 1e-3);
    EXPECT_EQ(explosion.GetForce(50), 0) << "must not be negative";
    EXPECT_EQ(explosion.GetDamage(5), 18); // 18.48 rounded down
}

TEST(WeaponSetFile, PicksByChance)
{
    const TestFolder folder;
    WeaponSetFile set;
    ASSERT_TRUE(LoadText(set, R"(<WeaponSetFile>
        <Primary><Firearm file="Equip/AS9.gun" chance="150"/><ThrownItem file="frag.prj"/></Primary>
        <Item1><Firearm file="as9.gun"/><HandHeldItem file="none.itm" chance="0"/></Item1>
    </WeaponSetFile>)"));
    EXPECT_EQ(set.mSlots[WeaponSetFile::kPrimary].GetSize(), 1);
    EXPECT_EQ(set.mSlots[WeaponSetFile::kItem1].GetSize(), 1);
    BFString name = "before";
    std::uint16_t kind = 1;
    EXPECT_FALSE(set.PickRandomItem(WeaponSetFile::kSecondary, name, kind));
    EXPECT_FALSE(set.PickRandomItem(WeaponSetFile::kItem1, name, kind));
    EXPECT_EQ(name, "before");
    EXPECT_TRUE(set.PickRandomItem(WeaponSetFile::kPrimary, name, kind));
    EXPECT_EQ(name, "as9.gun");
    EXPECT_EQ(kind, 68);
}

TEST(WeaponSetFile, DrawsSeparatelyForEachSoldier) // even for soldiers armed at the same moment
{
    const TestFolder folder;
    WeaponSetFile set;
    ASSERT_TRUE(LoadText(set, R"(<WeaponSetFile><Item1><ThrownItem file="frag.prj" chance="50"/>
                                 <ThrownItem file="flashbang.prj" chance="50"/></Item1></WeaponSetFile>)"));
    std::set<std::string> drawn;
    for (int i = 0; i < 50; ++i) {
        BFString name;
        std::uint16_t kind = 0;
        EXPECT_TRUE(set.PickRandomItem(WeaponSetFile::kItem1, name, kind));
        drawn.insert(name.GetText());
    }
    EXPECT_EQ(drawn.size(), 2u);
}

TEST(AttachmentTableFile, FindsLowerCaseNames)
{
    const TestLog log;
    const TestFolder folder;
    AttachmentTableFile table;
    ASSERT_TRUE(LoadText(table, R"(<AttachmentTableFile><VersionNumber>1</VersionNumber><Belt>a.qob</Belt>
                               <RedDot>Models/RedDot.POB</RedDot></AttachmentTableFile>)"));
    std::uint32_t index = 9;
    EXPECT_FALSE(table.FindEntry("RedDot", index));
    EXPECT_TRUE(table.FindEntry("reddot", index));
    EXPECT_EQ(index, 1);
    EXPECT_EQ(table.mEntries[1].mFile, "models/reddot.pob");
    EXPECT_FALSE(table.Save("missing/table.atf"));
    EXPECT_THAT(TestLog::Take(),
                HasSubstr("AttachmentTableFile: Could not open missing/table.atf for saving\n"));
}

} // namespace
