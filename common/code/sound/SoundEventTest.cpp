#include "common/code/sound/BFSndMgrParse.h"
#include "common/code/sound/TestSound.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

SoundEventTable Parse(const std::string& content)
{
    SoundEventTable table;
    TestFolder::Write("events.xml", "<Project>" + content + "</Project>");
    EXPECT_TRUE(BFSndMgrParse::LoadSoundEvents(table, "events.xml"));
    return table;
}

SoundEventTable ParseBank(const std::string& events)
{
    return Parse("<SoundBanks><Bank Name=\"Test\">" + events + "</Bank></SoundBanks>");
}

TEST(SoundEvent, DistancesDependOnTypeAndName)
{
    const TestFolder folder;
    const struct {
        const char* attributes;
        float min, max, rolloff;
    } kCases[] = {
        {R"(Min="3" Max="40" Rolloff="50")", 3, 40, 50},
        {R"(Type="stopngo" Min="3" Max="4" Rolloff="5")", 12, 120, 800},
        {R"(Type="stopngo")", 0, 0, 0},
        {R"(Name="door_rl" Min="5" Max="9")", 1, 9, 0},
        {R"(Min="0.5")", 1, 10, 100},
        {R"(Min="0.5" Max="20")", 0.5f, 20, 0},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.attributes);
        const SoundEventTable table = ParseBank("<Event ID=\"65539\" " + std::string(c.attributes) + "/>");
        ASSERT_EQ(table.mBanks.GetSize(), 1u);
        EXPECT_EQ(table.mBanks[0].mBaseID, 65536);
        const SoundEvent& event = table.mBanks[0].mEvents[0];
        EXPECT_EQ(event.mMinDistance, c.min);
        EXPECT_EQ(event.mMaxDistance, c.max);
        EXPECT_EQ(event.mRolloff, c.rolloff);
    }
}

TEST(SoundEvent, VolumesFollowTheNamesOfTheRecordings)
{
    const TestFolder folder;
    const struct {
        const char* attributes;
        int volume;
    } kCases[] = {
        {R"(Volume="-3")", -3},
        {R"(Volume="-3.9" Name="w_m_rifle")", -3},
        {R"(Volume="-3" Name="flesh")", -5},
        {R"(Volume="0" Name="frag_flesh")", -4},
        {R"(Volume="0" Name="breath_1")", -8},
        {R"(Name="flesh")", 0},
    };
    for (const auto& c : kCases) {
        const SoundEventTable table =
            ParseBank("<Event><Resource " + std::string(c.attributes) + "/></Event>");
        EXPECT_EQ(table.mBanks[0].mEvents[0].GetFirstVolume(), c.volume) << c.attributes;
    }
}

TEST(SoundEvent, BinaryFormMatchesTheText)
{
    const TestFolder folder;
    const SoundEventTable table = Parse(R"(
        <SoundBanks>
            <Bank Name="Guns" Localize="true"><Event Name="shot" ID="65537" Type="playrnd" Looping="true"
                Reverb="false" Priority="200" StartPosition="7" Min="1" Max="2" Rolloff="3" RndDelayMin="4"
                RndDelayMax="5" PitchLow="200" PitchHigh="3" VolumeLine="2" PercentChance="101">
                <Resource Index="3" Volume="-6" LipSync="0a1F2"/><Resource Index="4"/></Event></Bank>
            <Bank Name="Music" IsStream="true" BankMode="1"><Event Name="tune" ID="131072"/></Bank>
        </SoundBanks>
        <EAX><Preset Name="hall" ID="2"><Room room="-500"><Deeper roomHF="-70"/></Room><Decay time="1.5"/>
            <Reflections reflections="-20.7" panY="0.5"/></Preset></EAX>)");
    std::stringstream bytes;
    table.WriteBin(bytes);
    SoundEventTable read;
    read.ReadBin(bytes);
    ASSERT_TRUE(bytes);
    std::ostringstream again;
    read.WriteBin(again);
    EXPECT_EQ(again.str(), bytes.str());

    ASSERT_EQ(read.mBanks.GetSize(), 1u);
    EXPECT_TRUE(read.mBanks[0].mLocalize);
    const SoundEvent& shot = read.mBanks[0].mEvents[0];
    EXPECT_EQ(shot.mName, "shot");
    EXPECT_EQ(shot.mType, SoundEvent::Type::PlayRandom);
    EXPECT_EQ(shot.mFlags, SoundEvent::kLooping | SoundEvent::kReverb);
    EXPECT_EQ(shot.mPitchLow, 0);
    EXPECT_EQ(shot.mPitchHigh, 3);
    EXPECT_EQ(shot.mPercentChance, 100);
    EXPECT_THAT(shot.mVariations[0].mLipSync, ElementsAre(0x0A, 0x10));
    EXPECT_EQ(shot.mVariations[1].mIndex, 4);
    EXPECT_TRUE(read.mStreamBanks[0].HasOwnFiles());
    ASSERT_EQ(read.mPresets.GetSize(), 2u);
    const snd::Reverb& hall = read.mPresets[1].mProperties;
    EXPECT_EQ(hall.room, -500);
    EXPECT_EQ(hall.roomHF, -70);
    EXPECT_EQ(hall.decay, 1.5f);
    EXPECT_EQ(hall.reflections, -20);
    EXPECT_EQ(hall.reflectionsPan.y, 0.5f);
}

TEST(SoundEvent, RandomVariationsDoNotRepeat)
{
    for (const std::uint32_t count : {1u, 2u, 5u}) {
        SoundEvent event;
        event.mType = SoundEvent::Type::PlayRandom;
        event.mVariations.SetSize(count);
        std::set<const SoundVariation*> heard;
        const SoundVariation* last = nullptr;
        for (int i = 0; i < 50; ++i) {
            event.SelectVariation();
            EXPECT_TRUE(event.mVariation != last || count == 1);
            last = event.mVariation;
            heard.insert(last);
        }
        EXPECT_EQ(heard.size(), count);
    }
}

TEST(SoundEvent, EventsAreFoundByNameBankOrId)
{
    TestSound sound(R"(
        <Bank Name="Speech" IsStream="true"><Event Name="a_rt_1" ID="65536"/><Event Name="b" ID="65537"/></Bank>
        <Bank Name="Yard_amb" IsStream="true"><Event Name="a_rt_1" ID="131072"/><Event Name="b" ID="131073"/></Bank>
        <Bank Name="World"><Event Name="b" ID="196610"/></Bank>)");
    sound.Start();
    SndMgr& manager = *SndMgr::Get();
    EXPECT_EQ(manager.FindStreamEvent("a_rt_1")->mID, 131072); // room tones are searched for among ambiences
    EXPECT_EQ(manager.FindStreamEvent("b")->mID, 65537);
    EXPECT_EQ(manager.FindStreamEventByBank("yard_amb", "b")->mID, 131073);
    EXPECT_EQ(manager.FindSoundEventByName("b")->mID, 196610);
    EXPECT_EQ(manager.FindSoundEvent(196609), nullptr);
    EXPECT_EQ(manager.GetStreamBankNameByIndex(131099), "Yard_amb");
    EXPECT_EQ(TestLog::Take(), "");
    EXPECT_EQ(manager.FindStreamEventByBank("speech", "c"), nullptr);
    EXPECT_THAT(TestLog::Take(), HasSubstr("no event could be found for bank:speech and name: c\n"));
}

TEST(SoundEvent, NewerFileIsUsedUnlessItIsDamaged)
{
    const std::string damaged(100, '\x7F');
    TestSound sound(R"(<Bank><Event Name="fresh" ID="65536"/></Bank>)");
    const std::filesystem::path text = "data/audio/quarro_evt.xml";
    const std::filesystem::path binary = "data/audio/quarro_evt.bin";
    const auto isFresh = [&] {
        sound.Start();
        return SndMgr::Get()->FindSoundEvent(65536) != nullptr;
    };
    const auto date = [](const std::filesystem::path& path, int minutes) {
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() +
                                                   std::chrono::minutes(minutes));
    };
    date(text, -4);
    EXPECT_TRUE(isFresh());
    const std::string compiled = TestFolder::Read(binary);
    ASSERT_FALSE(compiled.empty());

    TestFolder::Write(text, "<Project/>"); // not looked at: the binary is newer
    date(text, -5);
    EXPECT_TRUE(isFresh());
    date(text, -2); // an updated text, written before the old one was compiled
    EXPECT_FALSE(isFresh());
    EXPECT_NE(TestFolder::Read(binary), compiled);

    EXPECT_EQ(TestLog::Take(), "");
    TestFolder::Write(text,
                      R"(<Project><SoundBanks><Bank><Event ID="65536"/></Bank></SoundBanks></Project>)");
    TestFolder::Write(binary, damaged);
    date(binary, 2);
    EXPECT_TRUE(isFresh());
    EXPECT_THAT(TestLog::Take(), HasSubstr("quarro_evt.bin is damaged\n"));

    // A damaged text is reported at every start, and not compiled into an empty binary.
    const std::string good = TestFolder::Read(binary);
    TestFolder::Write(text, "<Project><SoundBanks><Bank");
    date(text, 2);
    for (int start = 0; start < 2; ++start) {
        EXPECT_FALSE(isFresh());
        EXPECT_TRUE(SndMgr::Get()->IsUp());
        EXPECT_THAT(TestLog::Take(), HasSubstr("[ERROR | BFSndMgrParse::LoadSoundEvents | 420] "));
    }
    EXPECT_EQ(TestFolder::Read(binary), good);

    std::filesystem::remove(text);
    EXPECT_TRUE(isFresh());
    std::filesystem::remove(binary);
    EXPECT_FALSE(isFresh());
    EXPECT_FALSE(SndMgr::Get()->IsUp());
    EXPECT_EQ(TestLog::Take(), "");
}

} // namespace
