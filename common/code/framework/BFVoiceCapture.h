#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string_view>

class BFGameMessage;
namespace snd {
class Microphone;
}

// Records speech, 16-bit mono at 16000 samples a second, and hands it on in whole blocks of 40 milliseconds.
// The push-to-talk key starts it. For a voice command the recogniser ends it when it has heard a phrase, in a
// game with others the key does.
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
    virtual void Update(); // every frame, but never from a message handler: the bytes it posts live shortly
    virtual void RegisterHandlers();
    virtual void UnregisterHandlers();
    virtual void HandleMessage(const BFGameMessage& message);
    virtual bool SetFormat();

    // The bytes are only valid for the handlers of the message: they copy what they keep.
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
    bool mRelease = false; // as the recogniser said last
    bool mFailed = false;  // for good
};
