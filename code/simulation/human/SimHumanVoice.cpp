// What people say unprompted: civilians and hostages about what they see, enemies about the fight.
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/sound/MissionSounds.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

float GetNow()
{
    return BFClockMgr::Get()->GetTime();
}

float DrawTime(float least, float most)
{
    return GetNow() + BFRandom::GetShared().GetFloatInRange(least, most);
}

struct Sightings {
    bool isScared = false, isShotAt = false;
    bool seesEnemy = false, seesSquad = false, seesDead = false;
};

Sightings Gather(const SimHuman& human)
{
    Sightings sightings;
    for (const Awareness& known : human.mMemory->GetRecords()) {
        if (known.IsNoise()) {
            sightings.isScared |= known.mDetail == Awareness::kExplosion || known.mDetail == Awareness::kShot;
            sightings.isShotAt |= known.mDetail == Awareness::kNearMiss;
            continue;
        }
        const bool isSeen = known.IsSighting() && known.IsIn(Awareness::kInSight);
        auto* const other = isSeen ? BFGameObjectMgr::Find<SimHuman>(known.mObject) : nullptr;
        if (!other || other->IsCivilian()) {
            continue;
        }
        if (!other->IsDead()) {
            (other->GetStatusFlag() ? sightings.seesEnemy : sightings.seesSquad) = true;
        } else if (human.IsHostage()) { // only the first hostage to see a body cries out
            sightings.seesDead |= !std::exchange(other->mVoice.mWasSeenDead, true);
        }
    }
    return sightings;
}

void Say(const SimHuman& human, const std::string& kind, const std::string& what)
{
    const BFString cue =
        kind + (human.mRole.mIsMale ? "m" : "f") + std::to_string(human.mVoice.mNumber) + what;
    SendMessageToTeamMask1(kPlayersTeam, kMsgPlayActorStream, cue, 0.0f, false, false, human.GetObjectID());
}

bool FollowsEscort(const SimHuman& human)
{
    const HumanAI* const agent = human.GetAgent();
    return human.mRole.mActorState == HumanRole::kLedHostage && agent &&
           agent->IsCurrentBehaviorType(FollowBehavior::kType);
}

// A hostage's next line, or null. Some lines come only once, or not again for a while.
const char* ChooseHostageCue(SimHuman& human, const Sightings& sightings, bool isFreed)
{
    HumanVoice& voice = human.mVoice;
    const float now = GetNow();
    if (sightings.isShotAt && now > voice.mNextShotAt) {
        voice.mNextShotAt = DrawTime(5, 10);
        return "_shot_at";
    }
    if (isFreed) {
        return "_rescue_capture";
    }
    if (sightings.seesDead) {
        return "_team_die";
    }
    if (sightings.seesSquad && !std::exchange(voice.mHasSeenSquad, true)) {
        return "_see_corvale";
    }
    if (sightings.seesEnemy && now > voice.mNextEnemySeen) {
        constexpr float kPause = 60;
        voice.mNextEnemySeen = now + kPause;
        return "_see_merc";
    }
    if (FollowsEscort(human)) {
        return std::exchange(voice.mHasSaidFollow, true) ? "_control" : "_follow";
    }
    return sightings.seesSquad || sightings.seesEnemy ? nullptr : "_left_alone";
}

// A contact tells the squad when a hostage or civilian has died.
void ReportDeath(SimHuman& human, float now)
{
    constexpr float kDelay = 1.5f;
    SndMgr* const sounds = SndMgr::Get();
    if (!human.IsDead() || human.mVoice.mIsMourned || !sounds || BFGameStateMgr::Get()->IsMultiplayer()) {
        return;
    }
    human.mVoice.mDeath.Arm(now, kDelay, kDelay);
    if (human.mVoice.mDeath.IsDue(now) && !sounds->IsVoiceStreamPlaying()) {
        human.mVoice.mIsMourned = true;
        const char* const line = human.IsHostage() ? "hostage_dead" : "civilian_dead";
        if (const SoundEvent* const event = sounds->FindStreamEventByBank("varnell", line)) {
            sounds->PlayVoiceLine(*event);
        }
    }
}

void NoteAlert(SimHuman& human, const BFGameMessage& message)
{
    message.Get(1, human.mSenses.mIsAlert);
}

constexpr HumanMessageRow kRows[] = {{kMsgSetAgentAlert, NoteAlert}};

} // namespace

std::span<const HumanMessageRow> GetHumanVoiceMessages()
{
    return kRows;
}

void SimHuman::UpdateVoiceCues()
{
    if (!BFGameStateMgr::Get()->IsGameType7() || OzeSimulationMgr::IsInScene()) {
        return;
    }
    if (mVoice.mNextCue == 0) {
        mVoice.mNextCue = DrawTime(45, 180);
    }
    const float now = GetNow();
    if (IsCivilian()) {
        ReportDeath(*this, now);
    }
    if (IsHostage()) {
        UpdateHostageCue(now);
    } else if (IsCivilian()) {
        UpdateCivilianCue(now);
    } else if (GetStatusFlag()) {
        UpdateVoiceEvents(now);
    }
}

void SimHuman::UpdateCivilianCue(float now)
{
    if (IsDead() || now < mVoice.mNextCue) {
        return;
    }
    const Sightings sightings = Gather(*this);
    const bool isScared = sightings.isScared || sightings.isShotAt;
    Say(*this, "c_",
        sightings.seesSquad   ? isScared ? "_see_corvale_scared" : "_see_corvale_safe"
        : sightings.seesEnemy ? isScared ? "_see_enemy_scared" : "_see_enemy_safe"
                              : "_idle");
    mVoice.mNextCue = isScared && sightings.seesSquad   ? DrawTime(30, 60)
                      : isScared && sightings.seesEnemy ? DrawTime(15, 30)
                                                        : DrawTime(45, 180);
}

void SimHuman::UpdateHostageCue(float now)
{
    constexpr float kPause = 3; // seconds between two cues, at least
    if (IsDead() || now - mVoice.mLastCue < kPause) {
        return;
    }
    mVoice.mHasSaidFollow &= FollowsEscort(*this);
    const Sightings sightings = Gather(*this);
    const bool isFreed = mVoice.mCapture.TakeDue(now);
    const bool reacts = isFreed || sightings.seesDead || (sightings.isShotAt && now > mVoice.mNextShotAt);
    const char* const cue =
        reacts || now > mVoice.mNextCue ? ChooseHostageCue(*this, sightings, isFreed) : nullptr;
    if (cue) {
        Say(*this, "h_", (mRole.mActorState == HumanRole::kLedHostage ? "_r" : "_m") + std::string(cue));
        mVoice.mLastCue = now;
        mVoice.mNextCue = sightings.seesEnemy || sightings.isScared ? DrawTime(15, 45) : DrawTime(45, 180);
    }
}

void SimHuman::UpdateVoiceEvents(float now)
{
    constexpr float kLongestSpeech = 2;
    static constexpr std::int32_t kCues[HumanVoice::kEventCount] = {
        // in the order of HumanVoice::Event
        kCryTakingFire, kCryMateDown, kCryTaunt, kCryPanic, kCryKamikaze, kCryAdvance};
    mVoice.mIsSpeaking &= now - mVoice.mSpeechStart <= kLongestSpeech;
    const auto& wounds = mState.mControls.mDamage.mCurrent;
    if (mVoice.mLastWounds && *mVoice.mLastWounds != wounds) {
        const HumanAI* const agent = GetAgent();
        if (!agent || !agent->KeepsQuiet()) { // most guards surrender at the moment they are hit
            mVoice.mEvents[HumanVoice::kWounded].Arm(now, 2, 4);
        }
    }
    mVoice.mLastWounds = wounds;
    for (int i = 0; i < HumanVoice::kEventCount; ++i) {
        if (mVoice.mEvents[std::size_t(i)].TakeDue(now)) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, GetObjectID(), kCues[i]);
        }
    }
}

void SimHuman::ArmVoiceEvent(HumanVoice::Event event, float least, float most)
{
    SpeechMgr& speech = OzeSimulationMgr::Get()->GetSounds().GetSpeech();
    if (!GetStatusFlag() || (event == HumanVoice::kEvent6 && speech.IsChatterPaused())) {
        return;
    }
    if (event == HumanVoice::kEvent6) {
        speech.PauseChatter();
    }
    mVoice.mEvents[event].Arm(GetNow(), least, most);
}

void SimHuman::ArmCaptureCue()
{
    mVoice.mCapture.Arm(GetNow(), 0, 1);
}

void SimHuman::SetSpeaking(bool on)
{
    mVoice.mIsSpeaking = on;
    mVoice.mSpeechStart = GetNow();
}
