#pragma once

#include "code/sound/SpeakerSlot.h"
#include "code/sound/SquadReports.h"
#include "common/code/core/BFString.h"

#include <array>
#include <span>

class BFGameMessage;
class SimHuman;
class SndMgr;

// Decides who says what, and when. Messages offer voice cues for people, who say the most important one once
// nobody else is talking. The commander speaks by radio.
class SpeechMgr {
public:
    SpeechMgr();
    ~SpeechMgr();
    SpeechMgr(const SpeechMgr&) = delete;
    SpeechMgr& operator=(const SpeechMgr&) = delete;

    void Update();
    void Reset();
    void Exchange(BFBinaryExchange& stream) { mReports.Exchange(stream); } // reads or writes a saved game

    void AddPotentialVoiceCue(std::int32_t speaker, std::int32_t cue);
    bool AddPotentialVoiceCueFromCommand(std::int32_t cue); // false: the commander has no such line
    void QueueRadioEvent(const SoundEvent& event);
    bool PlayVoiceCue(const SimHuman& human, const SoundEvent& event); // bypasses the queue
    bool IsSpeakerBusy(const SimHuman& human) const;                   // talking, or about to talk

    // During a pause, enemies don't chat.
    bool IsChatterPaused() const { return mChatterPause > 0; }
    void PauseChatter();

    // In SpeechMgrActors.cpp.
    void PlaySoundFromActor(const SimHuman& human, const SoundEvent& event, bool isForced, float level = 0,
                            int recording = -1);

private:
    void HandleVoiceCueMessage(const BFGameMessage& message);
    void HandleTeamVoiceCueMessage(const BFGameMessage& message);
    void HandlePlaySoundEventFromCommand(const BFGameMessage& message);
    void HandleActorSound(const BFGameMessage& message);
    void HandlePlaySoundStreamFromActor(const BFGameMessage& message);
    void HandleEnemyVoiceCue(const BFGameMessage& message);
    void HandleMPVoiceCue(const BFGameMessage& message);
    void HandleTeamVoice(const BFGameMessage& message);
    void HandleAgentVoice(const BFGameMessage& message);
    void SayByPlan(std::int32_t speaker, std::int32_t cue);

    void ProcessSpeakerQueues();
    // Returns the speaker's slot or, if `takesFree` is set, a free one. Null if there is none.
    SpeakerSlot* FindSlot(std::int32_t speaker, bool takesFree);
    void LetOthersMourn(const SimHuman& fallen, const BFString& bank);

    std::array<SpeakerSlot, 3> mSpeakers; // squad members with something to say
    SpeakerSlot mRadio;
    SquadReports mReports;
    std::uint32_t mFrame = 0;
    float mChatterPause = 0; // seconds left
};

BFString GetVoiceBank(const SimHuman& human);
std::vector<SimHuman*> GetPlayersSquad(); // existing members, including the player
