#include "code/network/VoiceChat.h"

#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

void RequestFloor(bool isWanted)
{
    PostMessageToTeamMask2(kTalkTeam, kMsgRequestVoiceFloor, GetOwnSlot(), isWanted);
}

} // namespace

void VoiceChat::RegisterHandlers()
{
    using V = VoiceChat;
    static constexpr BFHandlerRow<V> kRows[] = {
        {kMsgPushToTalk, &V::HandlePushToTalk},
        {kMsgSetSpeaker, &V::HandleSpeaker},
        {kMsgVoiceCaptured, &V::HandleCaptured},
        {kMsgVoiceData, &V::HandleSpeech},
    };
    ::RegisterHandlers(*this, kRows);
}

void VoiceChat::Stop()
{
    mLoudspeaker.reset();
    mWaiting = 0;
    mWantsToTalk = false;
    mSpeaker = kNoPlayerSlot;
    mSequences = {};
}

void VoiceChat::HandleNewPlayer(std::uint8_t slot)
{
    mSequences[slot] = 0;
}

void VoiceChat::HandlePushToTalk(const BFGameMessage& message)
{
    if (BFGameStateMgr::Get()->IsMultiplayer() && message.Read(mWantsToTalk)) {
        RequestFloor(mWantsToTalk);
    }
}

void VoiceChat::HandleSpeaker(const BFGameMessage& message)
{
    if (!message.Read(mSpeaker)) {
        return;
    }
    if (mWaiting > 0) {
        StartLoudspeaker(); // plays the rest of the previous speaker's sound
    }
    mCodec.Reset();
    if (mSpeaker == kNoPlayerSlot && mWantsToTalk) { // the floor is free again
        RequestFloor(true);
    }
}

void VoiceChat::HandleCaptured(const BFGameMessage& message)
{
    std::int32_t stream = 0, bytes = 0;
    void* sound = nullptr;
    if (mSpeaker != GetOwnSlot() || !BFGameStateMgr::Get()->IsMultiplayer() ||
        !message.Read(stream, bytes, sound) || !sound) {
        return;
    }
    constexpr std::size_t kBlock = std::tuple_size_v<snd::VoiceCodec::Block>;
    const auto* samples = static_cast<const std::int16_t*>(sound);
    for (std::size_t left = std::size_t(bytes) / 2; left >= kBlock; left -= kBlock, samples += kBlock) {
        const std::vector<std::uint8_t> packed =
            mCodec.Pack(std::span<const std::int16_t, kBlock>(samples, kBlock));
        const BFRef<BFGameMessage> speech = BFGameMessage::Create(
            kMsgVoiceData, mSpeaker, ++mSequences[mSpeaker], std::span<const std::uint8_t>(packed));
        speech->SetDestinationTeamMask2(kTalkTeam);
        speech->SetDeliveryKind(BFGameMessage::kVoice); // late speech is useless
        OzeMessageMgr::Get()->Post(*speech);
    }
}

void VoiceChat::HandleSpeech(const BFGameMessage& message)
{
    std::uint8_t slot = kNoPlayerSlot;
    std::uint32_t sequence = 0;
    std::span<const std::uint8_t> packed;
    if (!message.Read(slot, sequence, packed) || slot >= kPlayerSlotCount || slot != mSpeaker ||
        slot == GetOwnSlot() || sequence <= mSequences[slot]) {
        return; // not the current speaker, our own voice, or out of order
    }
    mSequences[slot] = sequence;
    Play(packed);
}

void VoiceChat::StartLoudspeaker()
{
    mLoudspeaker->Start();
    mWaiting = 0;
}

void VoiceChat::Play(std::span<const std::uint8_t> packed)
{
    constexpr int kAhead = 3; // blocks of jitter buffer: each gap would be heard as a click
    snd::VoiceCodec::Block block;
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp() || !mCodec.Unpack(packed, block)) {
        return;
    }
    if (!mLoudspeaker) {
        snd::DirectOutput* const output = sounds->GetDirectsoundObject();
        if (!output) {
            return;
        }
        mLoudspeaker = output->CreateVoice(snd::VoiceCodec::kRate, 1, false);
    }
    const BFAudioOptions& audio = BFGameStateMgr::Get()->GetOptions()->mAudio;
    mLoudspeaker->SetGain(float(audio.mHeadsetVolume * audio.mMasterVolume) * 0.01f);
    if (mWaiting == 0 && !mLoudspeaker->IsPlaying()) {
        mLoudspeaker->Stop(); // after an underrun
    }
    mLoudspeaker->Write(block);
    if (!mLoudspeaker->IsPlaying() && ++mWaiting == kAhead) {
        StartLoudspeaker();
    }
}
