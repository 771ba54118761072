#include "common/code/network/game/CompactMessage.h"

#include "common/code/core/BFTypedValues.h"
#include "common/code/framework/TestClock.h"
#include "common/code/framework/TestManagers.h"
#include "common/code/simcore/BFSimScene.h"

#include <gtest/gtest.h>

namespace {

class CompactMessages : public testing::Test {
protected:
    CompactMessages() { BFSimScene::GetInstance(); }
    ~CompactMessages() override { BFSimScene::DestroyInstance(); }

    // Writes and reads the message like the network. Returns null if it arrives damaged.
    static BFRef<BFGameMessage> Send(const CompactForm& form, BFGameMessage& message, std::size_t& size)
    {
        CompactMessage sent(form);
        sent.AttachMessage(message);
        BFNetStream stream;
        EXPECT_TRUE(sent.Write(stream));
        size = stream.GetLength() - 4u; // without type and length
        std::uint16_t type = 0;
        EXPECT_TRUE(stream.ReadU16(type));
        EXPECT_EQ(type, form.type);
        const CompactMessage got(form, 1, nullptr, stream);
        return BFRef<BFGameMessage>(got.IsValid() ? got.GetMessage() : nullptr);
    }

    TestManagers mManagers;
};

TEST_F(CompactMessages, ArriveUnchangedInFewBytes)
{
    constexpr CompactForm kHit = {93, 3026, kMsgHitReport, "iifvdU"};
    const BFVector3 point{1.5f, -2, 0.25f}, direction = BFVector3{1, 2, -2}.GetNormalized();
    std::size_t size = 0;
    const auto message = BFGameMessage::Create(kMsgHitReport, 5, 300, 0.5f, point, direction, 7u);
    const BFRef<BFGameMessage> hit = Send(kHit, *message, size);
    ASSERT_TRUE(hit);
    EXPECT_EQ(size, 2u + 3 + 3 + 9 + 4 + 4);
    std::int32_t target = 0, source = 0;
    std::uint32_t flags = 0;
    float force = 0;
    BFVector3 gotPoint, gotDirection;
    ASSERT_TRUE(hit->Read(target, source, force, gotPoint, gotDirection, flags));
    EXPECT_EQ(target, 5);
    EXPECT_EQ(source, 300);
    EXPECT_EQ(flags, 7u);
    EXPECT_NEAR(force, 0.5f, 1e-4f);
    EXPECT_LT(BFVector3::Distance(gotPoint, point), 1e-3f);
    EXPECT_LT(BFVector3::Distance(gotDirection, direction), 1e-3f);

    const auto aimless = BFGameMessage::Create(kMsgHitReport, 5, -1, 0.0f, point, BFVector3(), 0u);
    ASSERT_TRUE(Send(kHit, *aimless, size)->Get(4, gotDirection));
    EXPECT_EQ(gotDirection, BFVector3()) << "a missing direction must stay missing";
}

TEST_F(CompactMessages, CarryANestedMessage)
{
    constexpr CompactForm kCarried = {143, 3023, kMsgCarriedMessage, "m", true};
    constexpr std::uint16_t kInts = BFInt::kClassID;
    std::size_t size = 0;
    const auto carrier = BFGameMessage::Create(kMsgCarriedMessage, kMsgAddObjective, kInts, 4, -5);
    const BFRef<BFGameMessage> inner = Send(kCarried, *carrier, size);
    std::int32_t first = 0, second = 0;
    ASSERT_TRUE(inner && inner->Read(first, second));
    EXPECT_EQ(inner->GetID(), kMsgAddObjective);
    EXPECT_EQ(inner->GetPayloadCount(), 2u);
    EXPECT_EQ(first, 4);
    EXPECT_EQ(second, -5);
}

TEST_F(CompactMessages, KeepTheirTimeInAReplay) // without times, a replay would play all messages at once
{
    constexpr CompactForm kFired = {100, 3015, kMsgWeaponFired, "i"};
    constexpr float kStep = 1.0f / 256; // resolution of a stored time
    const TestClock clock;
    std::stringstream replay;
    CompactMessage recorded(kFired), played(kFired);
    recorded.AttachMessage(*BFGameMessage::Create(kMsgWeaponFired, 4));
    recorded.WriteBin(replay);
    TestClock::Wait(20);
    played.ReadBin(replay);
    std::int32_t shooter = 0;
    EXPECT_TRUE(played.GetMessage()->Read(shooter) && shooter == 4);
    EXPECT_NEAR(played.GetMessage()->GetTimeStamp(), recorded.GetMessage()->GetTimeStamp(), kStep);
    EXPECT_GT(BFClockMgr::Get()->GetTime(), played.GetMessage()->GetTimeStamp() + kStep);
}

TEST_F(CompactMessages, AreRefusedWhenTruncated)
{
    constexpr CompactForm kSpeech = {213, 3024, kMsgVoiceData, "buB", true};
    const std::array<std::uint8_t, 60> block = {1, 2, 3};
    const auto message =
        BFGameMessage::Create(kMsgVoiceData, std::uint8_t(4), 9u, std::span<const std::uint8_t>(block));
    std::size_t size = 0;
    std::span<const std::uint8_t> heard;
    const BFRef<BFGameMessage> speech = Send(kSpeech, *message, size);
    ASSERT_TRUE(speech && speech->Get(2, heard));
    EXPECT_TRUE(std::ranges::equal(heard, block));
    for (std::uint16_t length = 0; length < size; ++length) {
        const std::vector<std::uint8_t> bytes(length, 0xFF);
        BFNetStream stream;
        stream.WriteBytes(bytes);
        EXPECT_FALSE(CompactMessage(kSpeech, 1, nullptr, stream).IsValid()) << length;
    }
}

} // namespace
