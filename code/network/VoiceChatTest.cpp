#include "code/network/VoiceChat.h"

#include "code/sound/TestMissionSound.h"

#include <cmath>
#include <numbers>

namespace {

// Another player hums during an otherwise silent mission.
class Hum {
public:
    Hum() { PostToLocalSlot(kMsgSetSpeaker, kSlot); }

    void Arrive()
    {
        snd::VoiceCodec::Block block;
        for (std::int16_t& sample : block) {
            const double turns = 300.0 * mSamples++ / snd::VoiceCodec::kRate;
            sample = std::int16_t(8000 * std::sin(2 * std::numbers::pi * turns));
        }
        const std::vector<std::uint8_t> packed = mCodec.Pack(block);
        PostToLocalSlot(kMsgVoiceData, kSlot, ++mBlocks, std::span<const std::uint8_t>(packed));
    }

    static float Listen() // listens for the length of a block
    {
        return snd::probe::Level(snd::probe::Listen(*SndMgr::Get()->GetDevice(), 0.04f), 0);
    }

private:
    static constexpr std::uint8_t kSlot = 3;
    snd::VoiceCodec mCodec;
    int mSamples = 0;
    std::uint32_t mBlocks = 0;
};

TEST(VoiceChat, PlaysWithoutGapsAtTheChosenVolume)
{
    const TestMissionSound sound;
    int& volume = BFGameStateMgr::Get()->GetOptions()->mAudio.mMasterVolume;
    volume = 10;
    VoiceChat chat;
    chat.RegisterHandlers();
    Hum hum;
    for (int i = 0; i < 5; ++i) {
        hum.Arrive();
        Hum::Listen();
    }
    const float level = Hum::Listen(); // the next block is late
    EXPECT_GT(level, 0.1f);
    for (int i = 0; i < 5; ++i) {
        hum.Arrive();
        EXPECT_NEAR(Hum::Listen(), level, 0.2f * level) << i;
    }
    volume = 0;
    hum.Arrive();
    Hum::Listen(); // the sound fades out
    hum.Arrive();
    EXPECT_LT(Hum::Listen(), 0.01f);
    OzeMessageMgr::Get()->UnregisterObject(&chat);
}

} // namespace
