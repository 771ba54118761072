#include "common/code/network/ConnectMessages.h"

#include "common/code/framework/TestManagers.h"
#include "common/code/network/BFNetGameMessage.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

using namespace std::string_literals;

std::string Write(const BFTransportMessage& message)
{
    BFNetStream stream;
    EXPECT_TRUE(message.Write(stream));
    return {reinterpret_cast<const char*>(stream.GetBytes().data()), stream.GetLength()};
}

template <class Message> std::string Write(void (*fill)(Message& message))
{
    Message message;
    fill(message);
    return Write(message);
}

// The expected bytes are written by hand: a round trip would miss a mistake that both ends share.
TEST(ConnectMessages, MatchTheWireFormat)
{
    EXPECT_EQ(Write<HostVersionMessage>([](HostVersionMessage& m) {
                  m.mVersion = {1, 2, 'B'};
                  m.mRequiredVersion = {1, 1, 'A'};
              }),
              "\xF0\x03\x01\x02\x42\x01\x01\x41"s);
    EXPECT_EQ(Write<EntryRequestMessage>([](EntryRequestMessage& m) {
                  m.mGameID = 0x01020304;
                  m.mVersion = {1, 2, 'B'};
                  m.mPlayers = 2;
              }),
              "\xBB\x0B\x04\x03\x02\x01\x01\x02\x42\x02"s);
    EXPECT_EQ(Write(PasswordQuestionMessage()), "\xC1\x0B\0"s);
    EXPECT_EQ(Write<PasswordMessage>([](PasswordMessage& m) { m.mText = "drill"; }),
              "\xC0\x0B\0\x05\0drill"s);
    EXPECT_EQ(Write<MachineNumberMessage>([](MachineNumberMessage& m) { m.mMachine = 5; }), "\xBE\x0B\x05"s);
    EXPECT_EQ(Write<UserMessage>([](UserMessage& m) {
                  m.mUser.mHasSecondPlayer = true;
                  m.mUser.mName = "Ada";
                  m.mUser.mID = -2;
                  m.mUser.mText = "hi";
              }),
              "\xBD\x0B\x01\x03\0Ada\xFE\xFF\xFF\xFF\x02\0hi"s);
    EXPECT_EQ(
        Write<DismissalMessage>([](DismissalMessage& m) { m.mReason = DisconnectReason::kNoSecondPlayer; }),
        "\xBF\x0B\xFF"s);
}

TEST(BFNetGameMessage, MatchesTheWireFormat)
{
    const TestManagers managers;
    // Message 517 at 12.75 s with a signed and an unsigned integer.
    const std::string bytes = "\x05\x02\x0C\0\xC0\x02\x08\0\x01\0\0\0\x09\0\x07\0\0\0"s;
    const auto message = BFGameMessage::Create(0);
    std::istringstream in(bytes);
    message->ReadBin(in);
    message->SetDestinationMask(std::uint64_t(1) << 32 | 2);
    BFNetGameMessage direct;
    direct.AttachMessage(*message);
    EXPECT_EQ(Write(direct), "\xBA\x0B\x12\0"s + bytes);
    BFNetRelayMessage relayed;
    relayed.AttachMessage(*message);
    EXPECT_EQ(Write(relayed), "\xC2\x0B\x1A\0\x01\0\0\0\x02\0\0\0"s + bytes);
}

} // namespace
