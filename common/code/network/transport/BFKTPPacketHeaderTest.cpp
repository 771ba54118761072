/*
 * Compares the encoding of header and elements with literal bytes, then checks that reading
 * accepts those bytes and rejects damaged or short ones. The element test runs its whole table
 * through one loop over base pointers, so the expected bytes in each row are all that differs.
 */
#include "common/code/network/transport/BFKTPPacketHeader.h"

#include "common/code/network/transport/BFKTPPacketElement.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<std::uint8_t>;

TEST(BFKTPPacketHeader, EncodesLengthsInStepsOf255)
{
    BFKTPPacketHeader header;
    // These cost 1, 2, 2 and 3 of the ten length bytes, which leaves two.
    for (const std::size_t length : {254, 255, 256, 510}) {
        header.Add(length);
    }
    EXPECT_EQ(header.GetBytesLeft(), 2u);
    Bytes bytes(BFKTPPacketHeader::kSize);
    header.Write(bytes.data());
    EXPECT_EQ(Bytes(bytes.begin(), bytes.end() - 1), (Bytes{0xF0, 254, 255, 0, 255, 1, 255, 255, 0, 0, 0}));

    BFKTPPacketHeader read;
    ASSERT_TRUE(read.Read(bytes));
    EXPECT_TRUE(std::ranges::equal(read.GetLengths(), header.GetLengths()));
    // Adding one changes the sum by one modulo 256, even where 255 wraps to 0, so the check byte
    // no longer fits. Each byte is restored afterwards, so just one is wrong at a time.
    for (std::uint8_t& byte : bytes) {
        ++byte;
        EXPECT_FALSE(read.Read(bytes));
        --byte;
    }
    EXPECT_FALSE(read.Read(std::span(bytes).first(11)));
    // Two bytes reach 255 + 254; 510 already needs a third.
    EXPECT_EQ(BFKTPPacketHeader::GetLongest(2), 509u);
}

TEST(BFKTPPacketElement, MatchesTheWireFormat)
{
    BFKTPReliableRequestOpenPacketElement request;
    request.mOrdered = true;
    BFKTPReliableAcknowledgeOpenPacketElement answer;
    answer.mSequence = 0x102;
    BFKTPReliableOpenCompletePacketElement complete;
    BFKTPResetPacketElement reset;
    BFKTPReliableClosePacketElement close;
    BFKTPPingPacketElement ping(true, 0x304);
    BFKTPAcknowledgePacketElement acknowledge;
    acknowledge.mHighest = 0x102;
    // Numbers go out low byte first, so 0x106 becomes 6, 1.
    acknowledge.mMissing = {5, 0x106};
    const Bytes payload = {7, 8};
    BFKTPOrderedDataPacketElement ordered;
    BFKTPUnorderedDataPacketElement unordered;
    ordered.mSequence = unordered.mSequence = 0x102;
    BFKTPUnreliableDataPacketElement unreliable;
    BFKTPVoiceDataPacketElement voice;
    ordered.mPayload = unordered.mPayload = unreliable.mPayload = voice.mPayload = payload;
    const std::pair<BFKTPPacketElement*, Bytes> kCases[] = {
        {&request, {0x10, 1, 2, 1}},
        {&answer, {0x20, 1, 2, 2, 1}},
        {&complete, {0x30, 2, 1}}, // the only one with its ports reversed
        {&ping, {0x40, 1, 4, 3}},
        {&reset, {0x50, 1, 2}},
        {&acknowledge, {0x60, 1, 2, 2, 1, 5, 0, 6, 1}},
        {&close, {0x70, 1, 2}},
        {&ordered, {1, 1, 2, 2, 1, 7, 8}},
        {&unordered, {2, 1, 2, 2, 1, 7, 8}},
        {&unreliable, {3, 1, 2, 7, 8}},
        {&voice, {4, 1, 2, 7, 8}},
    };
    for (const auto& [element, bytes] : kCases) {
        // Different port numbers reveal swapped fields.
        element->mDestinationPort = 1;
        element->mSourcePort = 2;
        Bytes written(element->Size());
        element->Write(written.data());
        EXPECT_EQ(written, bytes);
        const Bytes copy = bytes;
        EXPECT_TRUE(element->Read(copy));
        element->Write(written.data());
        EXPECT_EQ(written, bytes);
        // Even the shortest element, a type byte and two ports, needs three bytes.
        EXPECT_FALSE(element->Read(std::span(copy).first(2)));
    }
}

} // namespace
