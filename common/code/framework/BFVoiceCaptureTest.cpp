#include "common/code/framework/BFVoiceCapture.h"

#include "common/code/framework/TestManagers.h"
#include "platform/sound/Microphone.h"

#include <gtest/gtest.h>

namespace {

class BFVoiceCaptureTest : public testing::Test {
protected:
    BFVoiceCaptureTest()
    {
        OzeMessageMgr::Get()->RegisterHandler(kMsgVoiceCaptureReady,
                                              {this, &BFVoiceCaptureTest::HandleReady});
        OzeMessageMgr::Get()->RegisterHandler(kMsgVoiceCaptured, {this, &BFVoiceCaptureTest::HandleCaptured});
        EXPECT_TRUE(mCapture.Initialize("manual"));
        SetGameMode(1);
    }
    ~BFVoiceCaptureTest() override { mCapture.Shutdown(); }

    void HandleReady(const BFGameMessage&) { ++mReady; }
    void HandleCaptured(const BFGameMessage& message) // like the recogniser
    {
        std::int32_t stream = 0, bytes = 0;
        void* address = nullptr;
        ASSERT_TRUE(message.Read(stream, bytes, address));
        mHeard.push_back(bytes);
        mFirstSamples.push_back(*static_cast<const std::int16_t*>(address));
        PostToLocalSlot(kMsgVoiceProcessed, 0, mUnderstood);
    }

    void SetGameMode(std::uint32_t mode) { PostToLocalSlot(kMsgGameStateChanged, mode << 16, 1u); }
    void PushToTalk(bool pressed) { PostToLocalSlot(kMsgPushToTalk, pressed); }
    std::vector<int> Hear(std::size_t bytes) // returns the sizes posted by the next update
    {
        mHeard.clear();
        mFirstSamples.clear();
        std::vector<std::int16_t> samples(bytes / 2);
        for (std::int16_t& sample : samples) {
            sample = mNextSample++;
        }
        mCapture.GetMicrophone()->Feed(samples);
        mCapture.Update();
        return mHeard;
    }

    TestManagers mManagers;
    BFVoiceCapture mCapture;
    int mReady = 0;
    bool mUnderstood = false;
    std::int16_t mNextSample = 0;
    std::vector<int> mHeard;
    std::vector<int> mFirstSamples;
};

using Sizes = std::vector<int>;

TEST_F(BFVoiceCaptureTest, PostsWholeBlocks)
{
    EXPECT_EQ(mReady, 1);
    PushToTalk(true);
    EXPECT_EQ(Hear(1278), Sizes());
    EXPECT_EQ(Hear(1722), Sizes({2560}));
    EXPECT_EQ(Hear(840), Sizes({1280})); // 440 bytes were left over
    EXPECT_EQ(mFirstSamples, Sizes({1280}));
    EXPECT_EQ(Hear(15360), Sizes({15360}));
    EXPECT_EQ(Hear(3840), Sizes({1280, 2560})); // across the end of the buffer
    EXPECT_EQ(mFirstSamples, Sizes({9600, 10240}));
}

TEST_F(BFVoiceCaptureTest, KeyStartsRecordingAndAPhraseEndsIt)
{
    PushToTalk(false);
    EXPECT_EQ(Hear(1280), Sizes());
    SetGameMode(2);
    PushToTalk(true);
    EXPECT_EQ(Hear(1280), Sizes({1280}));
    PushToTalk(false); // in multiplayer, releasing the key ends the recording
    EXPECT_EQ(Hear(1280), Sizes());
    SetGameMode(1);
    PushToTalk(true);
    EXPECT_EQ(Hear(19200), Sizes({19200}));
    PushToTalk(true); // has no effect while capturing
    mUnderstood = true;
    EXPECT_EQ(Hear(2560), Sizes({1280})); // the part after the buffer's end is dropped
    EXPECT_EQ(Hear(1280), Sizes());

    mUnderstood = false;
    PushToTalk(true);
    EXPECT_EQ(Hear(2560), Sizes({2560})); // begins at the start of the buffer again
}

} // namespace
