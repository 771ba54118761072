#include "code/sound/PlacedSounds.h"

#include "code/data/MissionFile.h"
#include "code/data/SoundEntries.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/sound/SndMgr.h"
#include "platform/sound/SoundProbe.h"

namespace {

constexpr std::uint32_t kDoorShuts = 0x60006;
constexpr BFVector3 kPlace{5, 5, 1}, kFar{5, 5, 1.5f};

// A sound in the middle of the yard, heard from beside it.
class PlacedSoundsTest : public testing::Test {
protected:
    PlacedSoundsTest()
    {
        std::filesystem::create_symlink(GetProgramFolder() + "data/audio/doors.fsb", "data/audio/doors.fsb");
        SampleFolder::Scan();
        mOptions.mAudio.mMasterVolume = 10;
        SndMgr::CreateInstance()->Init(mOptions, "manual");
        PostToLocalSlot(kMsgGameStateChanged, 0x07010000u, 1u);
    }
    ~PlacedSoundsTest() override { SndMgr::Destroy(); }

    void Place(std::int32_t type, std::initializer_list<BFVector3> points) const
    {
        auto entry = std::make_unique<SetupFileSoundEntry>();
        entry->mSoundID = kDoorShuts;
        entry->mPlayOnStart = false;
        entry->mType = type;
        for (const BFVector3& point : points) {
            SoundPoint place;
            place.mPos = point;
            entry->mPoints.Append(place);
        }
        OzeDataMgr::Get()->GetActiveMission().mLists.AddObject(std::move(entry));
        PostToLocalSlot(kMsgWorldPopulated);
    }
    static float ListenAt(const BFVector3& place)
    {
        SndMgr& sounds = *SndMgr::Get();
        sounds.UpdateListener(place, {1, 0, 0});
        float loudest = 0;
        for (int i = 0; i < 10; ++i) {
            TestThings::Live(0.1f);
            sounds.Update();
            loudest = std::max(loudest, snd::probe::Level(snd::probe::Listen(*sounds.GetDevice(), 0.1f), 0));
        }
        return loudest;
    }

    TestThings mThings;
    BFBaseOptions mOptions;
};

TEST_F(PlacedSoundsTest, AMessageNamesTheEventAndItsPlace)
{
    Place(0, {kPlace});
    EXPECT_EQ(ListenAt(kPlace), 0);
    PostToLocalSlot(kMsgPlaySoundEmitter, kFar, kDoorShuts, 0.0f);
    EXPECT_EQ(ListenAt(kPlace), 0);
    PostToLocalSlot(kMsgPlaySoundEmitter, kPlace, kDoorShuts, 0.0f);
    const float loud = ListenAt(kPlace);
    EXPECT_GT(loud, 0.001f);
    PostToLocalSlot(kMsgPlaySoundEmitter, kPlace, kDoorShuts, -12.0f);
    EXPECT_LT(ListenAt(kPlace), loud / 2);
    PostToLocalSlot(kMsgPlaySoundEmitter, kPlace, kDoorShuts, 0.0f);
    PostToLocalSlot(kMsgStopSoundEmitter, kPlace, kDoorShuts);
    EXPECT_EQ(ListenAt(kPlace), 0);
}

TEST_F(PlacedSoundsTest, ALineIsHeardAlongAllOfIt)
{
    Place(1, {{1, 1, 1}, {1, 11, 1}});
    const float begin = ListenAt({2, 1, 1}), middle = ListenAt({2, 6, 1});
    EXPECT_GT(begin, 0.001f);
    EXPECT_NEAR(middle / begin, 1, 0.3f);
}

} // namespace
