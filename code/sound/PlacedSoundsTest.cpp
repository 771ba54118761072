#include "code/data/MissionFile.h"
#include "code/data/SoundEntries.h"
#include "code/sound/MissionSounds.h"
#include "code/sound/TestMissionSound.h"

namespace {

constexpr std::uint32_t kDoorShuts = 0x60006;
constexpr BFVector3 kPlace{5, 5, 1}, kFar{5, 5, 1.5f};

// A sound in the middle of the yard, heard from beside it.
class PlacedSoundsTest : public testing::Test, public TestMissionSound {
protected:
    static void Place(std::int32_t type, std::initializer_list<BFVector3> points)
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
    static float LiveAt(const BFVector3& place)
    {
        ListenAt(place);
        return Live(1);
    }
};

TEST_F(PlacedSoundsTest, MessagesSelectSoundsByEventAndPlace)
{
    Place(0, {kPlace});
    EXPECT_EQ(LiveAt(kPlace), 0);
    PostToLocalSlot(kMsgPlaySoundEmitter, kFar, kDoorShuts, 0.0f);
    EXPECT_EQ(LiveAt(kPlace), 0);
    PostToLocalSlot(kMsgPlaySoundEmitter, kPlace, kDoorShuts, 0.0f);
    const float loud = LiveAt(kPlace);
    EXPECT_GT(loud, 0.001f);
    PostToLocalSlot(kMsgPlaySoundEmitter, kPlace, kDoorShuts, -12.0f);
    EXPECT_LT(LiveAt(kPlace), loud / 2);
    PostToLocalSlot(kMsgPlaySoundEmitter, kPlace, kDoorShuts, 0.0f);
    PostToLocalSlot(kMsgStopSoundEmitter, kPlace, kDoorShuts);
    EXPECT_EQ(LiveAt(kPlace), 0);

    const BFVector3 above = kPlace + BFVector3{0, 0, 3};
    Place(0, {above});
    for (SetupFileSoundEntry& entry :
         OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileSoundEntry>()) {
        entry.mGrounded = true;
    }
    PostToLocalSlot(kMsgWorldPopulated);
    PostToLocalSlot(kMsgPlaySoundEmitter, kFar, kDoorShuts, 0.0f);
    PostToLocalSlot(kMsgStopSoundEmitter, above, kDoorShuts);
    EXPECT_GT(LiveAt(kPlace), 0.001f) << "scripts only know the height in the mission's file";
}

TEST_F(PlacedSoundsTest, SavedGameKeepsPlayingSounds)
{
    Place(0, {kPlace});
    PlacedSounds& sounds = OzeSimulationMgr::Get()->GetSounds().GetPlaced();
    std::stringstream silent, playing;
    sounds.WriteBin(silent);
    PostToLocalSlot(kMsgLinkEmitterToObject, kPlace, kDoorShuts, mHuman->GetObjectID());
    PostToLocalSlot(kMsgPlaySoundEmitter, kPlace, kDoorShuts, 0.0f);
    sounds.WriteBin(playing);
    const auto load = [&sounds](std::istream& saved) {
        sounds.Clear();
        sounds.ReadBin(saved);
        PostToLocalSlot(kMsgWorldPopulated);
    };
    load(silent);
    EXPECT_EQ(LiveAt(kPlace), 0);
    load(playing);
    EXPECT_GT(LiveAt(mHuman->GetPosition()), 0.001f);
}

TEST_F(PlacedSoundsTest, LineIsHeardAlongItsWholeLength)
{
    Place(1, {{1, 1, 1}, {1, 11, 1}});
    const float begin = LiveAt({2, 1, 1}), middle = LiveAt({2, 6, 1});
    EXPECT_GT(begin, 0.001f);
    EXPECT_NEAR(middle / begin, 1, 0.3f);
}

} // namespace
