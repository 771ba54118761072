#include "code/sound/SpeechMgr.h"

#include "code/data/MissionFile.h"
#include "code/main/FireTeam.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/MissionSounds.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr std::string_view kPlayersBank = "tavrek"; // the player never speaks

float GetNow()
{
    return BFClockMgr::Get()->GetTime();
}

std::vector<SimHuman*> GetPeople(const FireTeam* team)
{
    std::vector<SimHuman*> people;
    if (team) {
        for (const FireTeamMember& member : team->GetMembers()) {
            if (auto* const human = BFGameObjectMgr::Find<SimHuman>(member.objectID)) {
                people.push_back(human);
            }
        }
    }
    return people;
}

// For sound designers: takes the index of a squad member and the number of a cue.
void PlayCue(const BFConsoleVariable*, int argc, const char* const* argv)
{
    const std::vector<SimHuman*> squad = GetPlayersSquad();
    const std::size_t member = argc > 2 ? std::size_t(std::atoi(argv[1])) : squad.size();
    const std::size_t cue = argc > 2 ? std::size_t(std::atoi(argv[2])) : kVoiceCues.size();
    SndMgr* const sounds = SndMgr::Get();
    if (member >= squad.size() || cue >= kVoiceCues.size() || !sounds) {
        return;
    }
    if (const SoundEvent* const event =
            sounds->FindStreamEventByBank(GetVoiceBank(*squad[member]), kVoiceCues[cue])) {
        OzeSimulationMgr::Get()->GetSounds().GetSpeech().PlayVoiceCue(*squad[member], *event);
    }
}
const BFConsoleCommand kPlayCue("play_voice_cue", PlayCue);

bool CanWait(const SoundEvent& line) // false: the line is spoken while others talk
{
    return !line.mName.Contains("dead") && !line.mName.Contains("wounded");
}

} // namespace

BFString GetVoiceBank(const SimHuman& human)
{
    BFString bank = human.GetDisplayName();
    bank.MakeLower();
    return bank;
}

std::vector<SimHuman*> GetPlayersSquad()
{
    OzeRulesMgr* const rules = OzeRulesMgr::Get();
    return GetPeople(rules ? rules->GetSideFireTeam(OzeRulesMgr::kPlayersSide) : nullptr);
}

SpeechMgr::SpeechMgr()
{
    using S = SpeechMgr;
    static constexpr BFHandlerRow<S> kRows[] = {
        {kMsgVoiceCue, &S::HandleVoiceCueMessage},
        {kMsgTeamVoiceCue, &S::HandleTeamVoiceCueMessage},
        {kMsgPlayCommandSound, &S::HandlePlaySoundEventFromCommand},
        {kMsgPlayActorSound, &S::HandleActorSound},
        {kMsgPlayActorStream, &S::HandlePlaySoundStreamFromActor},
        {kMsgEnemyVoiceCue, &S::HandleEnemyVoiceCue},
        {kMsgMultiplayerCry, &S::HandleMPVoiceCue},
        {kMsgTeamVoice, &S::HandleTeamVoice},
        {kMsgAgentVoice, &S::HandleAgentVoice},
    };
    RegisterHandlers(*this, kRows);
}

SpeechMgr::~SpeechMgr()
{
    OzeMessageMgr::Get()->UnregisterObject(this);
}

void SpeechMgr::Reset()
{
    mSpeakers = {};
    mRadio = {};
    mReports = {};
    mChatterPause = 0;
}

void SpeechMgr::PauseChatter()
{
    mChatterPause = BFRandom::GetShared().GetFloatInRange(10, 20);
}

void SpeechMgr::Update()
{
    ++mFrame;
    mChatterPause = std::max(mChatterPause - BFClockMgr::Get()->GetFrameTime(), 0.0f);
    const SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp()) {
        return;
    }
    if (!OzeSimulationMgr::Get()->IsFrozen()) {
        ProcessSpeakerQueues();
    }
    if (!BFGameStateMgr::Get()->IsMultiplayer()) {
        mReports.Update(*this);
    }
}

// Only dying or wounded people speak while others do. The commander also waits while the player is deafened,
// except in a match, where reports soon go out of date.
void SpeechMgr::ProcessSpeakerQueues()
{
    constexpr float kRadioDelay = 2;
    const auto isTalking = [](const SimHuman* human) { return human->mVoice.mIsSpeaking; };
    SndMgr& sounds = *SndMgr::Get();
    bool isQuiet = !sounds.IsVoiceStreamPlaying() && std::ranges::none_of(GetPlayersSquad(), isTalking);
    for (SpeakerSlot& slot : mSpeakers) {
        const SoundEvent* const line = slot.IsDue(mFrame) ? slot.GetNext() : nullptr;
        if (!line || (!isQuiet && CanWait(*line))) {
            continue;
        }
        slot.Clear(); // the speaker's other lines are out of date
        const auto* const human = BFGameObjectMgr::Find<SimHuman>(slot.mSpeaker);
        isQuiet &= !human || !PlayVoiceCue(*human, *line);
    }
    const bool isHeard = !sounds.IsDeafened() || BFGameStateMgr::Get()->IsMultiplayer();
    const SoundEvent* const report = mRadio.IsDue(mFrame) ? mRadio.GetNext() : nullptr;
    if (report && (isQuiet || !CanWait(*report)) && isHeard && GetNow() - mRadio.mBatchTime >= kRadioDelay) {
        mRadio.DropNext();
        sounds.PlayVoiceLine(*report);
    }
}

bool SpeechMgr::IsSpeakerBusy(const SimHuman& human) const
{
    const auto slot = std::ranges::find(mSpeakers, human.GetObjectID(), &SpeakerSlot::mSpeaker);
    return human.mVoice.mIsSpeaking || (slot != mSpeakers.end() && slot->IsWaiting());
}

bool SpeechMgr::PlayVoiceCue(const SimHuman& human, const SoundEvent& event)
{
    if (human.mVoice.mIsSpeaking) {
        return false;
    }
    const bool isLastWord = event.mName == kVoiceCues[kCueDead]; // nothing interrupts it, and no lips move
    return SndMgr::Get()->PlayVoiceLine(event, isLastWord ? kNobody : human.GetObjectID()) != nullptr;
}

SpeakerSlot* SpeechMgr::FindSlot(std::int32_t speaker, bool takesFree)
{
    const auto slot = std::ranges::find_if(mSpeakers, [=](const SpeakerSlot& each) {
        return each.mSpeaker == speaker || (takesFree && each.mSpeaker == kNobody);
    });
    if (slot == mSpeakers.end()) {
        return nullptr;
    }
    slot->mSpeaker = speaker;
    return &*slot;
}

void SpeechMgr::AddPotentialVoiceCue(std::int32_t speaker, std::int32_t cue)
{
    constexpr float kFirePause = 20;
    TellRecorder(kMsgVoiceCue, speaker, cue);
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(speaker);
    SndMgr* const sounds = SndMgr::Get();
    const bool isCutShort = cue == kCueDead && human && human->IsHeadDestroyed();
    if (!human || !sounds || !sounds->IsUp() || cue == kCueManDown || isCutShort) {
        return;
    }
    const BFString bank = GetVoiceBank(*human);
    if (bank == kPlayersBank) {
        return;
    }
    const bool isKnown = cue >= 0 && std::size_t(cue) < kVoiceCues.size();
    const SoundEvent* const event =
        isKnown ? sounds->FindStreamEventByBank(bank, kVoiceCues[std::size_t(cue)]) : nullptr;
    if (!isKnown) {
        BFErrorRecord("SpeechMgr::AddPotentialVoiceCue") << "+++++     Event is NULL.\n";
    }
    SpeakerSlot* const slot = FindSlot(speaker, event != nullptr);
    if (cue == kCueDead) {
        if (slot) {
            slot->Clear(); // dying replaces all other lines
        }
        LetOthersMourn(*human, bank);
    }
    if (!slot || !event || (cue == kCueTakingFire && GetNow() - slot->mLastTakingFire < kFirePause)) {
        return;
    }
    if (cue == kCueTakingFire) {
        slot->mLastTakingFire = GetNow();
    }
    slot->Add(*event, mFrame, GetNow(), false);
}

// Picks the first squad member who has a line about the fallen one and nothing else to say.
void SpeechMgr::LetOthersMourn(const SimHuman& fallen, const BFString& bank)
{
    constexpr std::size_t kLetters = 2; // cue names contain the start of the person's name
    if (std::ranges::count(kMemberReports, bank.View(), &MemberReport::bank) == 0) {
        return; // an ally, whose name may start like a squad member's
    }
    const std::string name = bank == "hadrel" ? std::string(kVoiceCues[kCueHadrelDown])
                                              : "down_" + std::string(bank.View().substr(0, kLetters));
    const auto cue = std::ranges::find(kVoiceCues, name);
    for (const SimHuman* const mate : GetPlayersSquad()) {
        const bool isAble = mate != &fallen && !mate->IsDead() && !mate->IsPlayerOfThisMachine();
        if (cue != kVoiceCues.end() && isAble && !IsSpeakerBusy(*mate) &&
            SndMgr::Get()->FindStreamEventByBank(GetVoiceBank(*mate), name)) {
            AddPotentialVoiceCue(mate->GetObjectID(), std::int32_t(cue - kVoiceCues.begin()));
            return;
        }
    }
}

bool SpeechMgr::AddPotentialVoiceCueFromCommand(std::int32_t cue)
{
    SndMgr* const sounds = SndMgr::Get();
    const auto* const player =
        BFGameObjectMgr::Find<SimHuman>(BFGameStateMgr::Get()->GetLocalPlayerObjectID());
    const BFString mission = OzeDataMgr::Get()->GetActiveMission().GetKey();
    const std::string_view bank = GetMissionVoices(mission).commander;
    if (bank.empty() || !sounds || !player || (player->IsDead() && cue != kCuePlayerDead)) {
        return false;
    }
    const SoundEvent* const event = sounds->FindStreamEventByBank(bank, kVoiceCues.at(std::size_t(cue)));
    if (!event) {
        BFErrorRecord("SpeechMgr::AddPotentialVoiceCueFromCommand") << "Event not found!\n";
        return false;
    }
    QueueRadioEvent(*event);
    return true;
}

void SpeechMgr::QueueRadioEvent(const SoundEvent& event)
{
    mRadio.Add(event, mFrame, GetNow(), true);
}

void SpeechMgr::HandleVoiceCueMessage(const BFGameMessage& message)
{
    std::int32_t speaker = -1, cue = -1;
    if (message.Read(speaker, cue)) {
        AddPotentialVoiceCue(speaker, cue);
    }
}

// A random team member who has nothing else to say answers.
void SpeechMgr::HandleTeamVoiceCueMessage(const BFGameMessage& message)
{
    std::int32_t leader = -1, cue = -1;
    const auto* const human = message.Read(leader, cue) ? BFGameObjectMgr::Find<SimHuman>(leader) : nullptr;
    std::vector<SimHuman*> speakers = GetPeople(human ? human->GetFireTeam() : nullptr);
    std::erase_if(speakers, [this](const SimHuman* each) {
        return each->IsPlayerOfThisMachine() || each->IsDead() || IsSpeakerBusy(*each);
    });
    if (!speakers.empty()) {
        const int chosen = BFRandom::GetShared().GetIntInRange(0, int(speakers.size()) - 1);
        AddPotentialVoiceCue(speakers[std::size_t(chosen)]->GetObjectID(), cue);
    }
}

void SpeechMgr::HandlePlaySoundEventFromCommand(const BFGameMessage& message)
{
    static constexpr std::string_view kCommanders[] = {"morvane", "varnell", "mirrad"};
    static constexpr const char* kMethod = "SpeechMgr::HandlePlaySoundEventFromCommand";
    BFString name, speaker;
    SndMgr* const sounds = SndMgr::Get();
    if (!message.Read(name, speaker) || !sounds || !sounds->IsUp()) {
        return;
    }
    name.MakeLower();
    speaker.MakeLower();
    if (std::ranges::count(kCommanders, speaker.View()) == 0) {
        BFErrorRecord(kMethod) << "+++++     actor not valid!\n";
    } else if (const SoundEvent* const event = sounds->FindStreamEventByBank(speaker, name)) {
        sounds->PlayVoiceLine(*event);
    } else {
        BFErrorRecord(kMethod) << "+++++     event not found!\n";
    }
}
