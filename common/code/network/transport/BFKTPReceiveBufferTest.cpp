/*
 * Feeds raw bytes to both receive buffers through Put and drains them with TakePayloads, which
 * ends each payload with a semicolon so that message borders show. The last test covers how the
 * message send buffer limits, separates and consumes messages.
 */
#include "common/code/network/transport/BFKTPReceiveBuffer.h"

#include "common/code/network/transport/BFKTPSendBuffer.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<std::uint8_t>;

unsigned Put(BFKTPReceiveBuffer& buffer, const Bytes& bytes)
{
    std::ranges::copy(bytes, buffer.FreeSpace().begin());
    return buffer.Commit(bytes.size());
}

std::string TakePayloads(BFKTPReceiveBuffer& buffer)
{
    std::string all;
    for (; buffer.HasMessage(); buffer.PopFront()) {
        all += std::string(buffer.GetPayload().begin(), buffer.GetPayload().end()) + ';';
    }
    return all;
}

TEST(BFKTPReceiveBuffer, FindsMessagesWhereverTheStreamIsCut)
{
    // 0x46 starts a message with a two-byte length, low byte first; 0x24 is a keep-alive of a
    // single byte.
    const Bytes stream = {0x46, 1, 0, 'a', 0x24, 0x46, 2, 0, 'b', 'c', 0x24, 0x46, 1, 0, 'd'};
    for (std::size_t cut = 0; cut <= stream.size(); ++cut) {
        BFKTPStreamReceiveBuffer buffer(16);
        Put(buffer, Bytes(stream.begin(), stream.begin() + long(cut)));
        std::string text = TakePayloads(buffer);
        Put(buffer, Bytes(stream.begin() + long(cut), stream.end()));
        text += TakePayloads(buffer);
        EXPECT_EQ(text, "a;bc;d;") << cut;
        // All 16 bytes are free again only if the keep-alives went along with the messages.
        EXPECT_EQ(buffer.FreeSpace().size(), 16u);
    }
}

TEST(BFKTPReceiveBuffer, InvalidDataBreaksTheStream)
{
    // The complete message before 0x13 is lost too. The second header asks for 3 + 14 bytes, one
    // more than fits.
    const Bytes kUnknown = {0x46, 1, 0, 'a', 0x13}, kTooLong = {0x46, 14, 0, 'a'};
    for (const Bytes& junk : {kUnknown, kTooLong}) {
        BFKTPStreamReceiveBuffer buffer(16);
        EXPECT_EQ(Put(buffer, junk), 0u);
        EXPECT_TRUE(buffer.IsBroken());
        EXPECT_FALSE(buffer.HasMessage());
    }
}

TEST(BFKTPReceiveBuffer, KeepsOnlyWholeUserMessagesOfAPayload)
{
    BFKTPMessageReceiveBuffer buffer(32);
    // The third message states nine bytes but brings one, so it isn't counted.
    EXPECT_EQ(Put(buffer, {0x46, 1, 0, 'a', 0x46, 1, 0, 'b', 0x46, 9, 0, 'c'}), 2u);
    EXPECT_EQ(Put(buffer, {0x24, 0x46, 1, 0, 'd'}), 0u);
    EXPECT_EQ(Put(buffer, {0x99, 1}), 0u);
    // Would fail if remains of an earlier payload were still in the buffer.
    EXPECT_EQ(Put(buffer, {0x46, 1, 0, 'e'}), 1u);
    EXPECT_EQ(TakePayloads(buffer), "a;b;e;");
}

TEST(BFKTPSendBuffer, HoldsWholeMessages)
{
    BFKTPMessageSendBuffer messages(12);
    const Bytes payload(5, 'x');
    EXPECT_TRUE(messages.Append(0x42, payload));
    // Each message takes 3 + 5 bytes. A second would bring the total to 16 of 12, while the
    // one-byte keep-alive still fits.
    EXPECT_FALSE(messages.Append(0x42, payload));
    EXPECT_TRUE(messages.Append(0x20, {}));
    EXPECT_EQ(messages.Front().size(), 8u);
    messages.Consume(8);
    EXPECT_EQ(Bytes(messages.Front().begin(), messages.Front().end()), Bytes{0x24});
    messages.Consume(1);
    EXPECT_TRUE(messages.IsEmpty() && messages.Front().empty());
}

} // namespace
