#include "common/code/framework/BFVoiceCapture.h"

#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "platform/sound/Microphone.h"

BFVoiceCapture::BFVoiceCapture() = default;
BFVoiceCapture::~BFVoiceCapture() = default;

BFVoiceCapture& BFVoiceCapture::Instance()
{
    static BFVoiceCapture capture;
    return capture;
}

bool BFVoiceCapture::Initialize(std::string_view driver)
{
    mMicrophone = snd::Microphone::Open(driver, kRate, kBufferBytes);
    if (!mMicrophone) {
        return false;
    }
    RegisterHandlers();
    return SetFormat();
}

void BFVoiceCapture::Shutdown()
{
    UnregisterHandlers();
    mMicrophone.reset();
    mCapturing = false;
}

void BFVoiceCapture::RegisterHandlers()
{
    static constexpr BFHandlerRow<BFVoiceCapture> kRows[] = {
        {kMsgVoiceProcessed, &BFVoiceCapture::HandleMessage},
        {kMsgPushToTalk, &BFVoiceCapture::HandlePushToTalk},
        {kMsgGameStateChanged, &BFVoiceCapture::HandleGameStateChanged},
    };
    ::RegisterHandlers(*this, kRows);
    mRegistered = true;
}

void BFVoiceCapture::UnregisterHandlers()
{
    if (mRegistered) {
        OzeMessageMgr::Get()->UnregisterObject(this);
        mRegistered = false;
    }
}

void BFVoiceCapture::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() == kMsgVoiceProcessed) {
        message.Get(1, mRelease);
    }
}

void BFVoiceCapture::HandlePushToTalk(const BFGameMessage& message)
{
    bool pressed = false;
    if (!message.Read(pressed)) {
        return;
    }
    if (pressed && !mCapturing) {
        mReadPosition = 0;
        mCapturing = mMicrophone->Start();
    } else if (!pressed && mCapturing && !mOfflineGame) {
        mMicrophone->Stop();
        mCapturing = false;
    }
}

void BFVoiceCapture::HandleGameStateChanged(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    if (message.Read(state)) {
        mOfflineGame = BFGameStateMgr::HasGameMode(state, BFGameStateMgr::kAlone);
    }
}

bool BFVoiceCapture::SetFormat()
{
    PostToLocalSlot(kMsgVoiceCaptureReady);
    return true;
}

void BFVoiceCapture::Update()
{
    if (!mCapturing || mFailed) {
        return;
    }
    mFailed = !ReadCapturedData();
}

bool BFVoiceCapture::ReadCapturedData()
{
    std::size_t cursor = 0;
    if (!mMicrophone->GetCursor(cursor)) {
        return false;
    }
    const std::size_t arrived = (cursor + kBufferBytes - mReadPosition) % kBufferBytes;
    const std::size_t whole = arrived - arrived % kBlockBytes;
    for (const std::span<const std::byte> part : mMicrophone->Lock(mReadPosition, whole)) {
        if (part.empty()) {
            continue;
        }
        PostCapturedData(0, part);
        mReadPosition = (mReadPosition + part.size()) % kBufferBytes;
        if (mRelease && mOfflineGame) { // the recogniser has heard a phrase: drops the rest
            mMicrophone->Stop();
            mCapturing = false;
            break;
        }
    }
    return true;
}

void BFVoiceCapture::PostCapturedData(int stream, std::span<const std::byte> bytes)
{
    PostToLocalSlot(kMsgVoiceCaptured, stream, int(bytes.size()), const_cast<std::byte*>(bytes.data()));
}
