/*
 * Converts elements to and from their bytes in a datagram. The derived methods let the base class
 * handle the common three bytes and add their own fields behind them, except where the layout
 * differs. Write() relies on the caller for room of Size() bytes, while Read() checks the length
 * itself because its input comes from the network.
 */
#include "common/code/network/transport/BFKTPPacketElement.h"

#include "common/code/network/transport/BFKTPReceiveTracker.h"

#include <algorithm>
#include <utility>

namespace {

// Low byte first, whatever the machine's own order: 0x1234 is stored as 0x34, 0x12.
void WriteNumber(std::uint8_t* out, std::uint16_t number)
{
    out[0] = std::uint8_t(number);
    out[1] = std::uint8_t(number >> 8);
}

std::uint16_t ReadNumber(const std::uint8_t* bytes)
{
    return std::uint16_t(bytes[0] | bytes[1] << 8);
}

} // namespace

void BFKTPPacketElement::Write(std::uint8_t* out) const
{
    out[0] = mType;
    out[1] = mDestinationPort;
    out[2] = mSourcePort;
}

bool BFKTPPacketElement::Read(std::span<const std::uint8_t> bytes)
{
    // The type in byte 0 isn't compared here; the caller must already have picked the class that
    // fits it.
    if (bytes.size() < 3) {
        return false;
    }
    mDestinationPort = bytes[1];
    mSourcePort = bytes[2];
    return true;
}

void BFKTPReliableRequestOpenPacketElement::Write(std::uint8_t* out) const
{
    BFKTPPacketElement::Write(out);
    out[3] = mOrdered;
}

bool BFKTPReliableRequestOpenPacketElement::Read(std::span<const std::uint8_t> bytes)
{
    mOrdered = bytes.size() >= 4 && bytes[3] != 0;
    return bytes.size() >= 4 && BFKTPPacketElement::Read(bytes);
}

void BFKTPReliableAcknowledgeOpenPacketElement::Write(std::uint8_t* out) const
{
    BFKTPPacketElement::Write(out);
    WriteNumber(out + 3, mSequence);
}

bool BFKTPReliableAcknowledgeOpenPacketElement::Read(std::span<const std::uint8_t> bytes)
{
    if (bytes.size() < 5) {
        return false;
    }
    mSequence = ReadNumber(&bytes[3]);
    return BFKTPPacketElement::Read(bytes);
}

void BFKTPReliableOpenCompletePacketElement::Write(std::uint8_t* out) const
{
    BFKTPPacketElement::Write(out);
    // The base has just written the destination to byte 1 and the source to byte 2; Read() undoes
    // this exchange.
    std::swap(out[1], out[2]);
}

bool BFKTPReliableOpenCompletePacketElement::Read(std::span<const std::uint8_t> bytes)
{
    const bool isRead = BFKTPPacketElement::Read(bytes);
    std::swap(mDestinationPort, mSourcePort);
    return isRead;
}

void BFKTPPingPacketElement::Write(std::uint8_t* out) const
{
    BFKTPPacketElement::Write(out);
    // Overwrites the port bytes that the base wrote, as a ping has no ports. Read() therefore
    // skips the base and leaves both port fields alone.
    out[1] = mIsReply;
    WriteNumber(out + 2, mStamp);
}

bool BFKTPPingPacketElement::Read(std::span<const std::uint8_t> bytes)
{
    if (bytes.size() < 4) {
        return false;
    }
    mIsReply = bytes[1] != 0;
    mStamp = ReadNumber(&bytes[2]);
    return true;
}

void BFKTPAcknowledgePacketElement::Write(std::uint8_t* out) const
{
    BFKTPPacketElement::Write(out);
    WriteNumber(out + 3, mHighest);
    for (std::size_t i = 0; i < mMissing.size(); ++i) {
        WriteNumber(out + 5 + 2 * i, mMissing[i]);
    }
}

bool BFKTPAcknowledgePacketElement::Read(std::span<const std::uint8_t> bytes)
{
    if (bytes.size() < 5) {
        return false;
    }
    mHighest = ReadNumber(&bytes[3]);
    // The count follows from the length: 12 bytes give (12 - 5) / 2 = 3 numbers, and the odd last
    // byte is ignored. The limit bounds the memory that one element can claim.
    mMissing.resize(std::min<std::size_t>((bytes.size() - 5) / 2, BFKTPReceiveTracker::kWindow));
    for (std::size_t i = 0; i < mMissing.size(); ++i) {
        mMissing[i] = ReadNumber(&bytes[5 + 2 * i]);
    }
    return BFKTPPacketElement::Read(bytes);
}

void BFKTPReliableDataPacketElement::Write(std::uint8_t* out) const
{
    BFKTPPacketElement::Write(out);
    WriteNumber(out + 3, mSequence);
    std::ranges::copy(mPayload, out + kHeadSize);
}

bool BFKTPReliableDataPacketElement::Read(std::span<const std::uint8_t> bytes)
{
    if (bytes.size() <= kHeadSize) { // a payload is never empty
        return false;
    }
    mSequence = ReadNumber(&bytes[3]);
    // Only a view of the input, so the datagram must stay unchanged while the element is in use.
    mPayload = bytes.subspan(kHeadSize);
    return BFKTPPacketElement::Read(bytes);
}

void BFKTPDatagramPacketElement::Write(std::uint8_t* out) const
{
    BFKTPPacketElement::Write(out);
    std::ranges::copy(mPayload, out + kHeadSize);
}

bool BFKTPDatagramPacketElement::Read(std::span<const std::uint8_t> bytes)
{
    // A head without any payload is refused, as for reliable data.
    if (bytes.size() <= kHeadSize) {
        return false;
    }
    mPayload = bytes.subspan(kHeadSize);
    return BFKTPPacketElement::Read(bytes);
}
