#include "code/main/OzeVoiceCommandMgr.h"

#include "code/ai/HumanSquadLeader.h"
#include "code/main/VoiceOrders.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFVoiceCapture.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "platform/os/Files.h"

#include <cstdio>

namespace {

std::string ReadVoiceFile(const char* name) // empty when there is none
{
    BFString path;
    return BFFileSystem::Get().FindFile(name, path) ? LoadFile(path.GetText()) : "";
}

} // namespace

int OzeVoiceCommandMgr::Initialize()
{
    const int status = BFRunnable::Initialize();
    if (status == 0) {
        LoadVoiceFiles();
    }
    BFVoiceCapture::Instance().Initialize(); // also needed for voice chat
    return status;
}

int OzeVoiceCommandMgr::InitHandlers()
{
    using V = OzeVoiceCommandMgr;
    static constexpr BFHandlerRow<V> kRows[] = {
        {kMsgBlockGameInput, &V::HandleBlock},        {kMsgWindowFocus, &V::HandleFocus},
        {kMsgWindowActivation, &V::HandleActivation}, {kMsgSetStateBroadcast, &V::HandleStateBroadcast},
        {kMsgPushToTalk, &V::HandlePushToTalk},       {kMsgVoiceCaptured, &V::HandleCaptured},
    };
    return RegisterHandlers(*this, kRows);
}

void OzeVoiceCommandMgr::LoadVoiceFiles()
{
    const std::string user = ReadVoiceFile("corvale_us.usr");
    mRecognizer = SpeechRecognizer::Open("sphinx", ReadVoiceFile("corvale_us.vnn"));
    if (!mRecognizer || !mRecognizer->SetVocabulary(ReadVoiceFile("corvale_us.xvocab")) ||
        !mRecognizer->CheckUser(user)) {
        mRecognizer.reset();
        return;
    }
    mRecognizer->Adapt(user);
    mState = State::Ready;
}

void OzeVoiceCommandMgr::Release()
{
    if (IsReleased()) {
        return;
    }
    OzeMessageMgr::Get()->UnregisterObject(this);
    BFVoiceCapture::Instance().Shutdown();
    BFRunnable::Release();
}

void OzeVoiceCommandMgr::Update()
{
    if (mHasFocus && mIsActive && !mIsBlocked) {
        BFVoiceCapture::Instance().Update();
    }
}

void OzeVoiceCommandMgr::HandleFocus(const BFGameMessage& message)
{
    message.Read(mHasFocus);
}

void OzeVoiceCommandMgr::HandleActivation(const BFGameMessage& message)
{
    message.Read(mIsActive);
}

void OzeVoiceCommandMgr::HandleStateBroadcast(const BFGameMessage& message)
{
    bool on = false;
    if (message.Read(on)) {
        mIsBlocked = !on;
    }
}

void OzeVoiceCommandMgr::HandleBlock(const BFGameMessage& message)
{
    message.Read(mIsBlocked);
}

void OzeVoiceCommandMgr::HandlePushToTalk(const BFGameMessage& message)
{
    bool pressed = false;
    if (BFGameStateMgr::Get()->IsGameMode1() && message.Read(pressed) && pressed) {
        mState = State::Recording;
        if (!FindSpeaker()) {
            mSpeakerID = BFGameStateMgr::Get()->GetLocalPlayerObjectID();
        }
    }
}

void OzeVoiceCommandMgr::HandleCaptured(const BFGameMessage& message)
{
    std::int32_t stream = 0, bytes = 0;
    void* sound = nullptr;
    if (!BFGameStateMgr::Get()->IsGameMode1() || !message.Read(stream, bytes, sound) || bytes < 0) {
        return;
    }
    const bool isDone = // without a recogniser, nothing else would end the recording
        !mRecognizer ||
        ProcessAudio(stream, {static_cast<const std::int16_t*>(sound), std::size_t(bytes) / 2});
    PostToLocalSlot(kMsgVoiceProcessed, stream, isDone);
}

bool OzeVoiceCommandMgr::ProcessAudio(int stream, std::span<const std::int16_t> samples)
{
    if (stream != 0) {
        return true;
    }
    unsigned flags = 0;
    if (mState == State::Recording && !samples.empty()) {
        flags = mRecognizer->Process(samples);
        if ((flags & SpeechRecognizer::kRecordingFinished) != 0) {
            mState = State::Recorded;
        }
    } else if (mState == State::Recorded) {
        std::puts("finished recording needing more process time");
        flags = mRecognizer->Process({});
    }
    if ((flags & SpeechRecognizer::kResultReady) == 0) {
        return false;
    }
    mState = State::Ready;
    std::vector<SpeechRecognizer::Result> results;
    if (mRecognizer->GetResults(results) && !results.empty()) {
        mState = State::Handled;
        if (SquadLeader* const speaker = FindSpeaker()) {
            GiveSpokenOrder(*speaker, mSpeakerID, results.front());
        }
    } else {
        std::puts("error in getting results");
    }
    mSpeakerID = -1;
    return true;
}

SquadLeader* OzeVoiceCommandMgr::FindSpeaker() const
{
    if (SquadLeader* const leader = HumanSquadLeader::Find(mSpeakerID)) {
        return leader;
    }
    return BFGameObjectMgr::Find<SquadLeader>(mSpeakerID);
}
