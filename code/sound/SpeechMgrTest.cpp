#include "code/sound/SpeechMgr.h"
#include "code/main/FireTeam.h"
#include "code/sound/MissionSounds.h"
#include "code/sound/TestMissionSound.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFBinaryExchange.h"

#include <gmock/gmock.h>

namespace {

SoundEvent MakeLine(int priority)
{
    SoundEvent line;
    line.mPriority = priority;
    return line;
}

TEST(SpeakerSlot, MostImportantCueComesFirst)
{
    const SoundEvent low = MakeLine(10), middle = MakeLine(30), high = MakeLine(50), equal = MakeLine(50);
    const auto tell = [&](bool isRadio) {
        SpeakerSlot slot;
        for (const SoundEvent* const line : {&middle, &high, &equal, &low}) {
            slot.Add(*line, 100, 1, isRadio);
        }
        EXPECT_FALSE(slot.IsDue(109));
        EXPECT_TRUE(slot.IsDue(110));
        std::vector<const SoundEvent*> said;
        for (; slot.IsWaiting(); slot.DropNext()) {
            said.push_back(slot.GetNext());
        }
        return said;
    };
    EXPECT_THAT(tell(false), testing::ElementsAre(&high, &equal, &middle)) << "lines of a person";
    EXPECT_THAT(tell(true), testing::ElementsAre(&high, &equal, &middle, &low)) << "lines of the commander";
}

// The player and two squad members.
class SpeechMgrTest : public testing::Test, public TestMissionSound {
protected:
    SpeechMgrTest()
    {
        mTessik = AddMate("Tessik");
        mHadrel = AddMate("Hadrel");
        PostToLocalSlot(kMsgAddCompany, BFString("Squad"), 0u, true, -1);
        PostToLocalSlot(kMsgAddPlatoon, BFString("Squad"), 0u, 0u, -1);
        PostToLocalSlot(kMsgAddFireTeam, BFString("Squad"), 0u, 0u, 0u, BFString());
        PostToLocalSlot(kMsgSetTeamPosition, std::uint8_t(OzeRulesMgr::kPlayersSide), 0u, 0u, 0u);
        FireTeam* const team = OzeRulesMgr::Get()->GetFireTeam(0, 0, 0);
        for (std::uint32_t i = 0; const SimHuman* const human : {mHuman, mTessik, mHadrel}) {
            team->SetMember(i++, human->GetObjectID());
        }
    }
    static SimHuman* AddMate(const char* name)
    {
        SimHuman* const mate = MakeHuman({10, 9.5f, 0.1f}, 0, BFGameObject::kNoSlot);
        mate->mRole.mActor->mName = name;
        mate->mTeam = 0;
        return mate;
    }
    static void Offer(const SimHuman& speaker, std::int32_t cue)
    {
        PostToLocalSlot(kMsgVoiceCue, speaker.GetObjectID(), cue);
    }

    SimHuman *mTessik, *mHadrel;
};

TEST_F(SpeechMgrTest, OthersWaitWhileASquadMemberSpeaks)
{
    constexpr std::int32_t kClear = 22, kHolding = 4;
    Offer(*mTessik, kClear);
    EXPECT_EQ(Live(0.1f), 0) << "more important cues may still come";
    EXPECT_GT(Live(0.5f), 0.001f);
    EXPECT_TRUE(mTessik->mVoice.mIsSpeaking);
    Offer(*mHadrel, kHolding);
    Live(0.3f);
    EXPECT_FALSE(mHadrel->mVoice.mIsSpeaking);
    Live(3);
    EXPECT_FALSE(mTessik->mVoice.mIsSpeaking) << "must have finished";
    Offer(*mHuman, kClear);
    Live(0.5f);
    EXPECT_FALSE(mHuman->mVoice.mIsSpeaking) << "the player has no voice";
}

TEST_F(SpeechMgrTest, SquadIsHeardBesideMutePeople)
{
    for (int i = 0; i < 3; ++i) {
        Offer(*AddMate("Miller"), kCueEnemySpotted); // has no recordings
    }
    Offer(*mTessik, kCueClear);
    Live(0.6f);
    EXPECT_TRUE(mTessik->mVoice.mIsSpeaking);
}

TEST_F(SpeechMgrTest, SpeakerChosenByAPlanSaysItsLine)
{
    PostToLocalSlot(kMsgTeamVoice, mHuman->GetObjectID(), FindVoiceCue("clear"), 0.0f, mHadrel->GetObjectID(),
                    0);
    EXPECT_GT(Live(0.6f), 0.001f);
    EXPECT_TRUE(mHadrel->mVoice.mIsSpeaking);
    EXPECT_EQ(FindVoiceCue("ENtaunt"), kCryTaunt);
}

TEST_F(SpeechMgrTest, SquadMemberReactsToADeath)
{
    const SpeechMgr& speech = OzeSimulationMgr::Get()->GetSounds().GetSpeech();
    Offer(*AddMate("Terry"), kCueDead);
    EXPECT_FALSE(speech.IsSpeakerBusy(*mHadrel)) << "must not take an ally for Tessik";
    Offer(*mTessik, kCueDead);
    EXPECT_TRUE(speech.IsSpeakerBusy(*mHadrel));
}

TEST_F(SpeechMgrTest, MatchRadioIgnoresDeafness)
{
    SndMgr& sounds = *SndMgr::Get();
    for (const bool isMatch : {false, true}) {
        OzeStateMgr::Get()->SetState(OzeStateMgr::MakeState(
            OzeStateMgr::kTypePlaying, isMatch ? OzeStateMgr::kHost : OzeStateMgr::kAlone));
        sounds.StartDeafening(10);
        OzeSimulationMgr::Get()->GetSounds().GetSpeech().QueueRadioEvent(
            *sounds.FindStreamEventByBank("morvane", "bomb_armed"));
        Live(2.5f);
        EXPECT_EQ(sounds.IsVoiceStreamPlaying(), isMatch);
    }
}

TEST_F(SpeechMgrTest, SavedGameKeepsTheCommandersReports)
{
    SpeechMgr& speech = OzeSimulationMgr::Get()->GetSounds().GetSpeech();
    const auto write = [&speech] {
        std::ostringstream out;
        BFBinaryExchange stream(out);
        speech.Exchange(stream);
        return out.str();
    };
    mTessik->mState.mControls.mDamage.mIsDead = true;
    Live(0.1f);
    const std::string told = write();
    speech.Reset();
    EXPECT_NE(write(), told);
    std::istringstream in(told);
    BFBinaryExchange stream(in);
    speech.Exchange(stream);
    EXPECT_EQ(write(), told);
}

TEST_F(SpeechMgrTest, EnemyCryNeedsAKnownTypeAndVoice)
{
    constexpr std::int32_t kIntruder = 0, kUnknown = 16;
    SimHuman* const guard = MakeHuman({8, 9.5f, 0.1f}, 0, BFGameObject::kNoSlot);
    const auto cry = [guard](std::int32_t type) {
        PostToLocalSlot(kMsgEnemyVoiceCue, guard->GetObjectID(), type);
    };
    SndMgr::Get()->LoadBank("m01_enemy", true, false);
    TestLog::Take();
    cry(kUnknown);
    EXPECT_THAT(TestLog::Take(), testing::HasSubstr("type out of range!"));
    cry(kIntruder);
    EXPECT_EQ(Live(1), 0) << "this mission has no such voices";
}

} // namespace
