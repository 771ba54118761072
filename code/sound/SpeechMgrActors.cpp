// Lines of enemies, hostages and other characters.
#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/SpeechMgr.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

bool IsForced(std::int32_t cry) // heard even if the person is talking or dead
{
    return cry == kCryDying || cry == kCryPain || cry == kCryOnFire;
}

bool IsLastCry(const BFString& event) // heard to its end, though the person is out of action
{
    return event == "ENwounded" || event == "ENonfire";
}

// This character is heard by radio at any distance.
bool IsKallum(const SimHuman& human)
{
    BFString name = human.mName;
    name.MakeLower();
    return name.Contains("kallum");
}

// Bartenders don't count, as they are heard from where they stand.
bool IsOnPlayersSide(const SimHuman& human)
{
    const auto* const player =
        BFGameObjectMgr::Find<SimHuman>(BFGameStateMgr::Get()->GetLocalPlayerObjectID());
    return player && SimQueries::AreMates(*player, human) && !human.mName.View().ends_with("Bartender");
}

} // namespace

void SpeechMgr::PlaySoundFromActor(const SimHuman& human, const SoundEvent& event, bool isForced, float level,
                                   int recording)
{
    SndMgr& sounds = *SndMgr::Get();
    const std::int32_t id = human.GetObjectID();
    if ((human.IsDead() || human.mVoice.mIsSpeaking) && !isForced) {
        return;
    }
    if (human.mVoice.mIsSpeaking) {
        sounds.StopVoiceOf(id);
    }
    const bool isKallum = IsKallum(human);
    if (isKallum || IsOnPlayersSide(human)) {
        if (isKallum || !sounds.IsVoiceStreamPlaying()) {
            sounds.PlaySound(event.mID, {.level = level, .recording = recording, .speaker = id});
        }
    } else if (human.GetStatusFlag() && !(human.IsHeadDestroyed() && event.mName == "ENwounded")) {
        sounds.PlayEmitterAt(event.mID, human.GetPosition(), false, 0, IsLastCry(event.mName) ? kNobody : id,
                             recording);
    }
}

void SpeechMgr::HandleActorSound(const BFGameMessage& message)
{
    static constexpr const char* kMethod = "SpeechMgr::PlaySoundFromActor";
    std::uint32_t id = 0;
    float level = 0;
    std::int32_t recording = -1, actor = -1;
    const SndMgr* const sounds = SndMgr::Get();
    if (!message.Read(id, level, recording, actor) || !sounds || !sounds->IsUp()) {
        return;
    }
    const SoundEvent* const event = sounds->FindSoundEvent(std::int32_t(id));
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(actor);
    if (!event) {
        BFErrorRecord(kMethod) << "there is no sound event for " << id << '\n';
    } else if (!human) {
        BFErrorRecord(kMethod) << "there is no actor for the GameObjectID\n";
    } else {
        PlaySoundFromActor(*human, *event, false, level, recording);
    }
}

void SpeechMgr::HandlePlaySoundStreamFromActor(const BFGameMessage& message)
{
    static constexpr const char* kMethod = "SpeechMgr::HandlePlaySoundStreamFromActor";
    BFString stream;
    bool loops = false;
    std::int32_t actor = -1;
    SndMgr* const sounds = SndMgr::Get();
    if (!message.Get(0, stream) || !message.Get(3, loops) || !message.Get(4, actor) || !sounds ||
        !sounds->IsUp()) {
        return;
    }
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(actor);
    if (!human || human->IsDead()) {
        BFErrorRecord(kMethod) << (human ? "I'm dead!\n" : "There is no actor for the GameObjectID\n");
        return;
    }
    const bool isCivilian = human->IsCivilian();
    if (human->mVoice.mIsSpeaking && !isCivilian) { // only civilians interrupt themselves
        return;
    }
    if (isCivilian || !IsOnPlayersSide(*human)) {
        sounds->PlayStreamEmitterAt(stream, loops, human->GetPosition(), actor);
    } else if (!sounds->IsVoiceStreamPlaying()) {
        stream.MakeLower();
        if (const SoundEvent* const event = sounds->FindStreamEvent(stream)) {
            sounds->PlayVoiceLine(*event, actor);
        }
    }
}

void SpeechMgr::HandleEnemyVoiceCue(const BFGameMessage& message)
{
    static constexpr const char* kMethod = "SpeechMgr::HandleEnemyVoiceCue";
    std::int32_t actor = -1, type = -1;
    SndMgr* const sounds = SndMgr::Get();
    if (!message.Read(actor, type) || !sounds || !sounds->IsUp()) {
        return;
    }
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(actor);
    if (type < 0 || std::size_t(type) >= std::size(kEnemyCries)) {
        BFErrorRecord(kMethod) << "type out of range!'\n";
        return;
    }
    if (!human) {
        BFErrorRecord(kMethod) << "there is no SimHuman for the GameObjectID\n";
        return;
    }
    const BFString mission = OzeDataMgr::Get()->GetActiveMission().GetKey();
    const std::string bank = std::string(GetMissionVoices(mission).recorded) + "_enemy";
    const SoundEvent* const event =
        IsKallum(*human) ? nullptr : sounds->FindEventInBank(bank, kEnemyCries[std::size_t(type)]);
    if (event) {
        PlaySoundFromActor(*human, *event, IsForced(type));
    }
}

// Each side has its own cues.
void SpeechMgr::SayByPlan(std::int32_t speaker, std::int32_t cue)
{
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(speaker);
    if (human && human->GetStatusFlag()) {
        PostToLocalSlot(kMsgEnemyVoiceCue, speaker, cue);
    } else {
        AddPotentialVoiceCue(speaker, cue);
    }
}

void SpeechMgr::HandleTeamVoice(const BFGameMessage& message)
{
    std::int32_t leader = -1, cue = -1, speaker = -1;
    float value = 0;
    if (message.Read(leader, cue, value, speaker)) {
        SayByPlan(speaker, cue);
    }
}

void SpeechMgr::HandleAgentVoice(const BFGameMessage& message)
{
    std::int32_t speaker = -1;
    std::uint16_t cue = 0;
    if (message.Read(speaker, cue)) {
        SayByPlan(speaker, cue);
    }
}

void SpeechMgr::HandleMPVoiceCue(const BFGameMessage& message)
{
    static constexpr std::string_view kCries[][2] = {{"f_wounded", "m_wounded"}, {"f_pain", "m_pain"}};
    std::int32_t actor = -1, type = -1;
    SndMgr* const sounds = SndMgr::Get();
    const auto* const human = message.Read(actor, type) ? BFGameObjectMgr::Find<SimHuman>(actor) : nullptr;
    if (!human || !sounds || !sounds->IsUp()) {
        return;
    }
    if (type < 0 || std::size_t(type) >= std::size(kCries)) {
        BFErrorRecord("SpeechMgr::HandleMPVoiceCue")
            << "SpeechMgr::HandlMPVoiceCue(): Type is out of range!\n";
        return;
    }
    if (const SoundEvent* const event =
            sounds->FindEventInBank("mp_death", kCries[type][human->mRole.mIsMale])) {
        const bool isLastCry = event->mName.Contains("wounded");
        sounds->StopVoiceOf(actor); // each pellet causes a cry, but only the last one is heard
        sounds->PlayEmitterAt(event->mID, human->GetPosition(), false, 0, isLastCry ? kNobody : actor);
    }
}
