#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string_view>

class BFGameMessage;
namespace snd {
class Microphone;
}

// Records speech (16-bit mono, 16 kHz) and posts it in whole blocks of 40 ms. The push-to-talk key starts the
// recording. In a multiplayer game releasing the key ends it; in single player, where speech is a voice
// command, the recogniser does once it has heard a phrase.
class BFVoiceCapture {
public:
    static constexpr int kRate = 16000;
    static constexpr std::size_t kBlockBytes = 1280;
    static constexpr std::size_t kBufferBytes = 16 * kBlockBytes;

    BFVoiceCapture();
    virtual ~BFVoiceCapture();
    static BFVoiceCapture& Instance();

    virtual bool Initialize(std::string_view driver = "device"); // false without a microphone
    virtual void Shutdown();
    virtual void Update(); // every frame, but never from a message handler: the posted bytes are short-lived
    virtual void RegisterHandlers();
    virtual void UnregisterHandlers();
    virtual void HandleMessage(const BFGameMessage& message);
    virtual bool SetFormat();

    // The bytes are only valid while the message is handled: handlers must copy what they keep.
    virtual void PostCapturedData(int stream, std::span<const std::byte> bytes);

    snd::Microphone* GetMicrophone() { return mMicrophone.get(); }

private:
    void HandlePushToTalk(const BFGameMessage& message);
    void HandleGameStateChanged(const BFGameMessage& message);
    bool ReadCapturedData(); // false when the microphone has failed

    std::unique_ptr<snd::Microphone> mMicrophone;
    std::size_t mReadPosition = 0;
    bool mRegistered = false;
    bool mOfflineGame = false; // game mode 1
    bool mCapturing = false;
    bool mRelease = false; // the recogniser has heard a phrase
    bool mFailed = false;  // the microphone has failed and isn't tried again
};
