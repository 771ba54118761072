#include "code/data/AICombatModelFile.h"
#include "code/data/AttachmentTableFile.h"
#include "code/data/CampaignFile.h"
#include "code/data/CharacterGameSetFile.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/data/CollisionSoundDBFile.h"
#include "code/data/CombatModelFile.h"
#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/KeyMapping.h"
#include "code/data/MissionFile.h"
#include "code/data/ProjectileFile.h"
#include "code/data/TestDataFile.h"
#include "code/data/WeaponSetFile.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFXMLDocument.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFEnvironmentFile.h"
#include "platform/os/System.h"

#include <gmock/gmock.h>
#include <memory>

namespace {

using testing::HasSubstr;

using FilePtr = std::unique_ptr<BFDataFile>;
template <class T> FilePtr New()
{
    return std::make_unique<T>();
}

// The files of the sample data, and texts for what those don't cover.
struct Case {
    std::string name;
    FilePtr (*create)();
    std::string text = TestFolder::Read(GetProgramFolder() + "data/" + name);
};
const std::vector<Case>& GetCases()
{
    static const std::vector<Case> cases = {
        {"equip/as9.gun", New<GunFile>},
        {"equip/m36c.gun", New<GunFile>},
        {"equip/mtar21.gun", New<GunFile>},
        {"equip/m9.gun", New<GunFile>},
        {"equip/pump.gun", New<GunFile>},
        {"equip/ram.itm", New<HandHeldItemFile>},
        {"equip/frag.prj", New<ProjectileFile>},
        {"kits/r_tavrek_default.wsf", New<WeaponSetFile>},
        {"kits/guard.wsf", New<WeaponSetFile>},
        {"actor/r_tavrek_01.cms", New<CharacterModelSetFile>},
        {"actor/e_guard_01.cms", New<CharacterModelSetFile>},
        {"actor/h_clerk_01.cms", New<CharacterModelSetFile>},
        {"actor/mp_default.cgs", New<CharacterGameSetFile>},
        {"actor/guard.cgs", New<CharacterGameSetFile>},
        {"actor/clerk.cgs", New<CharacterGameSetFile>},
        {"campaignfile.xml", New<CampaignFile>},
        {"cmbtmodl.xml", New<CombatModelFile>},
        {"mission/default.acm", New<AICombatModelFile>},
        {"collision_sound_db.xml", New<CollisionSoundDBFile>},
        {"map/yard.env", New<BFEnvironmentFile>},
        {"attachment_table.atf", New<AttachmentTableFile>},
        {"mission/m01.mis", New<MissionFile>},
        {"mission/mp01.mis", New<MissionFile>},
        {"mission/drill.mis", New<MissionFile>},
        {"mission/patrols.mis", New<MissionFile>},
        {"belt.atf", New<AttachmentTableFile>,
         "<AttachmentTableFile><belt>belt.qob</belt></AttachmentTableFile>"},
        {"choices.cms", New<CharacterModelSetFile>,
         R"(<CharacterModelSetFile><Head>
                <ModelName>head.chr</ModelName>
                <Morph maxTarget="old" midTarget="" minTarget="young" rangeMax="0.900000" rangeMin="0.100000"/>
                <TextureReplaceEntry key="eyes.bfb" value="blue.bfb" percentage="30"/>
                <TextureReplaceEntry key="eyes.bfb" value="brown.bfb" percentage="70"/>
                <AttachmentEntry><AttachmentName>hair</AttachmentName><60>short</60><40>long</40></AttachmentEntry>
            </Head></CharacterModelSetFile>)"},
        {"training.xml", New<CampaignFile>,
         R"(<CampaignFile><Campaign missionNumber="2" filename="m02.mis"/>
                          <Training missionNumber="1" filename="t01.mis"/></CampaignFile>)"},
        {"sounds.xml", New<CollisionSoundDBFile>,
         R"(<CollisionSoundDBFile><TotalNumEntries>1</TotalNumEntries><LookupEntries>
                <LookupEntry collisionSoundID="5898250" count="2" types="6">
                    <ObjectA><WeightClasses count="1" classes="2"/>
                             <SurfaceTypes count="2"><Surface type="1"/><Surface type="7"/></SurfaceTypes></ObjectA>
                    <ObjectB><WeightClasses count="2" classes="24"/>
                             <SurfaceTypes count="1"><Surface type="3"/></SurfaceTypes></ObjectB>
                </LookupEntry></LookupEntries></CollisionSoundDBFile>)"},
        {"fog.env", New<BFEnvironmentFile>,
         R"(<EnvironmentFile><MapFileName>yard.map</MapFileName><SkyboxFileName>sky.qob</SkyboxFileName>
                <Night>1</Night><HavokShadowColor>0.25</HavokShadowColor>
                <Fog Near="10" Far="50" PS2Density="0.5" Red="1" Green="2" Blue="3" LayerRange="4" LayerHeight="5"/>
                <HeatHaze HeatHazeLayerRange="20" HeatHazeLayerHeight="2" HeatHazeStrength="0.75"/>
                <ColorRemap RemapDefault="default.bfb" RemapBitmap="dusk.bfb"/></EnvironmentFile>)"},
        {"mine.itm", New<HandHeldItemFile>,
         R"(<HandHeldItemFile>
               <VersionNumber>1.3</VersionNumber>
               <GeneralSettings name="Mine" class="proximity_mine" modelFile="mine.qob" exclusive="1" count="3">
                   <UsableByMPClasses clsAssault="0" clsDemo="1"/>
               </GeneralSettings>
               <ProximityMineSettings armingTime="2" triggerForce="0.5" triggerRadius="3" detonationDelay="0.25"/>
               <ExplosionData visualType="Claymore" isDirectional="1" maxRange="8.000000"/>
               <UIData damage="90"/>
            </HandHeldItemFile>)"},
        {"keys.xml", New<KeyMapping>,
         R"(<KeyMapping><Actions>
                <bind action="fire_weapon" key1="key_left_mouse" key2=""/>
                <bind action="run" key1="key_[" key2="key_f10"/>
            </Actions></KeyMapping>)"},
        {"every kind.mis", New<MissionFile>, TestFolder::Read("code/data/MissionFileTest.mis")},
    };
    return cases;
}

FilePtr Read(const Case& c, const std::string& bytes, bool complete)
{
    FilePtr file = c.create();
    std::istringstream in(bytes);
    file->ReadBin(in);
    EXPECT_EQ(bool(in), complete);
    return file;
}

// Checks that actual has everything that expected has.
void ExpectContained(const BFXMLTag& expected, const BFXMLTag& actual)
{
    SCOPED_TRACE(expected.GetName());
    for (const BFXMLAttribute& attribute : expected.Attributes()) {
        BFString value;
        EXPECT_TRUE(actual.GetAttribute(attribute.mName.GetText(), value)) << attribute.mName;
        EXPECT_EQ(value, attribute.mValue) << attribute.mName;
    }
    if (expected.GetChildCount() == 0) {
        EXPECT_EQ(actual.GetValue(), expected.GetValue());
    }
    auto next = actual.Children().begin();
    for (const BFXMLTag& child : expected.Children()) {
        while (next != actual.Children().end() && next->GetName() != child.GetName()) {
            ++next;
        }
        ASSERT_TRUE(next != actual.Children().end()) << "has no " << child.GetName();
        ExpectContained(child, *next++);
    }
}

BFXMLDocument& Parse(BFXMLDocument& document, const std::string& text)
{
    std::istringstream in(text);
    EXPECT_TRUE(document.Parse(in));
    return document;
}

TEST(SampleData, SurvivesXMLAndBinaryRoundTrips)
{
    const auto& cases = GetCases();
    const TestLog log;
    const TestFolder folder;
    BFFileSystem::Get().BuildRoots("data/"); // forgets the files of other tests
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        TestFolder::Write("before", c.text);
        const FilePtr file = c.create();
        ASSERT_TRUE(file->Load("before"));
        file->SetPath(c.name);
        ASSERT_TRUE(file->Save("after"));
        BFXMLDocument before, after;
        ExpectContained(*Parse(before, c.text).GetRoot(), *Parse(after, TestFolder::Read("after")).GetRoot());

        const std::string bytes = GetBytes(*file);
        EXPECT_EQ(GetBytes(*Read(c, bytes, true)), bytes);
        EXPECT_EQ(file->GetBinarySize(), bytes.size());
        EXPECT_EQ(TestLog::Take(), "");
    }
}

TEST(SampleData, DamagedFilesAreNeverPartlyRead)
{
    const auto& cases = GetCases();
    const TestLog log;
    const TestFolder folder;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const std::string fresh = GetBytes(*c.create());
        for (const std::string& text :
             {std::string(), std::string("<Other/>"), c.text.substr(0, c.text.size() / 2)}) {
            TestFolder::Write("damaged", text);
            const FilePtr file = c.create();
            EXPECT_FALSE(file->Load("damaged"));
            EXPECT_THAT(TestLog::Take(), HasSubstr("::Load"));
            EXPECT_EQ(GetBytes(*file), fresh);
        }

        TestFolder::Write("whole", c.text);
        const FilePtr file = c.create();
        ASSERT_TRUE(file->Load("whole"));
        std::string bytes = GetBytes(*file);
        for (std::size_t cut = 0; cut < bytes.size(); cut += 1 + bytes.size() / 97) {
            EXPECT_EQ(GetBytes(*Read(c, bytes.substr(0, cut), false)), fresh) << cut;
            EXPECT_THAT(TestLog::Take(), HasSubstr("::ReadBin | "));
        }
        bytes.replace(4, 4, "\xFF\xFF\xFF\x7F"); // the length of the path
        EXPECT_EQ(GetBytes(*Read(c, bytes, false)), fresh);
        TestLog::Take();
    }
}

} // namespace
