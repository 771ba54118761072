#pragma once

#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "platform/peripherals/SpeechRecognizer.h"

class BFGameMessage;
class SquadLeader;

// Lets the player give orders by voice: while the push-to-talk key is held, a speech recogniser listens to
// the microphone, and the phrase that it finds becomes an order message. Without the voice files, nothing is
// recognised.
class OzeVoiceCommandMgr : public BFRunnable, public BFSingleton<OzeVoiceCommandMgr> {
public:
    int Initialize() override;
    void Update() override;
    void Release() override;
    const char* GetName() const override { return "VoiceCommand"; }
    std::uint16_t GetClassID() const override { return 35; }

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeVoiceCommandMgr>;
    enum class State { Ready = 1, Recording, Recorded, Handled, Loading };

    OzeVoiceCommandMgr() = default;
    void LoadVoiceFiles();
    // Returns true when no more audio is needed.
    bool ProcessAudio(int stream, std::span<const std::int16_t> samples);
    SquadLeader* FindSpeaker() const; // null when there is none

    void HandleFocus(const BFGameMessage& message);
    void HandleActivation(const BFGameMessage& message);
    void HandleStateBroadcast(const BFGameMessage& message);
    void HandleBlock(const BFGameMessage& message);
    void HandlePushToTalk(const BFGameMessage& message);
    void HandleCaptured(const BFGameMessage& message);

    std::unique_ptr<SpeechRecognizer> mRecognizer; // null without the voice files
    State mState = State::Loading;
    std::int32_t mSpeakerID = -1; // the object that the player controlled when the recording began
    bool mHasFocus = true;
    bool mIsActive = true;
    bool mIsBlocked = false;
};
