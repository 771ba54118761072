#include "common/code/onlineservice/link/JVMessage.h"

#include "common/code/onlineservice/link/JVCipherContext.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>
#include <cstdio>

namespace {
constexpr std::size_t kRawHeaderSize = 7;
}

std::uint32_t JVFrameLength(std::span<const std::byte> header)
{
    return std::uint32_t(header[0]) << 16 | std::uint32_t(header[1]) << 8 | std::uint32_t(header[2]);
}

std::uint8_t JVFrameKind(std::span<const std::byte> header)
{
    return std::uint8_t(header[3]) >> 6;
}

bool JVCheckFrameHeader(std::span<const std::byte> available)
{
    if (available.size() < JVHEADERSIZE) {
        return false;
    }
    const std::uint32_t length = JVFrameLength(available);
    if (length > MAXMESSAGESIZE) {
        std::puts("On a lSize>MAXMESSAGESIZE");
        return false;
    }
    if (length < JVHEADERSIZE) {
        std::puts("On a lSize<JVHEADERSIZE");
        return false;
    }
    return true;
}

std::unique_ptr<JVMessage> JVMessage::Make(std::uint8_t kind)
{
    switch (JVMessageKind(kind)) {
    case JVMessageKind::Tree:
        return std::make_unique<JVTreeMessage>();
    case JVMessageKind::Raw:
        return std::make_unique<JVRawMessage>();
    case JVMessageKind::SecureTree:
        return std::make_unique<JVSecureTreeMessage>();
    }
    return nullptr;
}

void JVMessage::WriteHeader(std::span<std::byte> frame) const
{
    const std::size_t length = frame.size();
    frame[0] = std::byte(length >> 16);
    frame[1] = std::byte(length >> 8);
    frame[2] = std::byte(length);
    frame[3] = std::byte(int(mKind) << 6 | (mFlags & kLatestOnly));
    frame[4] = std::byte(mTypeId);
}

bool JVMessage::ReadHeader(std::span<const std::byte> frame)
{
    if (frame.size() < JVHEADERSIZE || JVFrameLength(frame) != frame.size()) {
        return false;
    }
    mFlags = std::uint8_t(frame[3]) & (kPriority | kLatestOnly);
    mTypeId = std::uint8_t(frame[4]);
    return true;
}

JVTreeMessage::JVTreeMessage(JVMessageKind kind, std::uint8_t typeId, std::uint8_t flags,
                             std::uint8_t classHigh, std::uint8_t classLow, JVMessageTree tree)
    : JVMessage(kind, typeId, flags), mClassHigh(classHigh), mClassLow(classLow), mTree(std::move(tree))
{
}

bool JVTreeMessage::Encode(JVCipherContext& ciphers, JVBytes& frame) const
{
    JVBytes plain, body;
    mTree.Serialize(plain);
    if (!plain.empty() && !ciphers.EncryptBody(GetKind(), plain, body)) {
        return false;
    }
    if (body.size() + JVHEADERSIZE > MAXMESSAGESIZE) {
        return false; // no receiver accepts it
    }
    frame.assign(JVHEADERSIZE, std::byte(0));
    frame.insert(frame.end(), body.begin(), body.end());
    WriteHeader(frame);
    frame[5] = std::byte(mClassHigh << 4 | (mClassLow & 15));
    return true;
}

bool JVTreeMessage::Decode(JVCipherContext& ciphers, std::span<const std::byte> frame)
{
    mTree.Clear();
    if (!ReadHeader(frame)) {
        return false;
    }
    mClassHigh = std::uint8_t(frame[5]) >> 4;
    mClassLow = std::uint8_t(frame[5]) & 15;
    JVBytes plain;
    return frame.size() == JVHEADERSIZE ||
           (ciphers.DecryptBody(GetKind(), frame.subspan(JVHEADERSIZE), plain) && mTree.Parse(plain));
}

void JVTreeMessage::DumpToString(std::string& text) const
{
    Write(text, "[ ", " ");
}

void JVTreeMessage::Print() const
{
    std::string text;
    Write(text, "[", "");
    std::fputs(text.c_str(), stdout);
}

// Shows the request of a reply, or the code of a lobby message, before its body.
void JVTreeMessage::Write(std::string& text, const char* open, const char* gap) const
{
    text += '[' + JVMessageTypeName(GetTypeId()) + "] ";
    const JVMessageTree* payload = nullptr;
    if (GetTypeId() == kJVSuccess || GetTypeId() == kJVFail) {
        std::byte request{};
        std::int16_t number = 0;
        if (!mTree.GetBinaryExact({&request, 1}, 0) && mTree.GetShort(number, 0)) {
            request = std::byte(number);
        }
        text += open + JVMessageTypeName(std::uint8_t(request)) + gap;
        if (mTree.GetList(payload, 1)) {
            payload->AppendCompact(text);
        }
        text += "]\n";
        return;
    }
    if (GetTypeId() != kJVLobbyMessage) {
        mTree.AppendCompact(text);
        text += '\n';
        return;
    }
    std::int16_t code = 0;
    std::string name;
    mTree.GetShort(code, 0);
    mTree.GetList(payload, 1);
    const bool hasName = code == 0 && payload; // the name precedes the code
    if (hasName) {
        mTree.GetTextBounded(name, 0, 16);
        const JVMessageTree* const outer = payload;
        payload = nullptr;
        outer->GetShort(code, 0);
        outer->GetList(payload, 1);
        text += "[\"" + name + "\" ";
    }
    text += open + std::to_string(std::uint16_t(code)) + gap;
    if (payload && (code == kJVSuccess || code == kJVFail)) {
        std::int16_t request = 0;
        payload->GetShort(request, 0);
        text += open + std::to_string(std::uint16_t(request)) + gap;
        if (!payload->GetList(payload, 1)) {
            payload = nullptr;
        }
    }
    if (payload) {
        payload->AppendCompact(text);
    }
    text += hasName ? "] ]\n" : "]\n";
}

bool JVRawMessage::Encode(JVCipherContext&, JVBytes& frame) const
{
    if (mPayload.size() + kRawHeaderSize > MAXMESSAGESIZE) {
        return false;
    }
    frame.assign(kRawHeaderSize, std::byte(0));
    frame.insert(frame.end(), mPayload.begin(), mPayload.end());
    WriteHeader(frame);
    frame[5] = std::byte(mSender); // the only little-endian number in a frame
    frame[6] = std::byte(mSender >> 8);
    return true;
}

bool JVRawMessage::Decode(JVCipherContext&, std::span<const std::byte> frame)
{
    if (frame.size() < kRawHeaderSize || !ReadHeader(frame)) {
        return false;
    }
    mSender = std::int16_t(int(frame[5]) | int(frame[6]) << 8);
    mPayload.assign(frame.begin() + kRawHeaderSize, frame.end());
    return true;
}

void JVRawMessage::DumpToString(std::string& text) const
{
    const std::uint8_t event = mPayload.empty() ? std::uint8_t(0) : std::uint8_t(mPayload[0]);
    text += JVRoutingName(GetTypeId()) + ':' + JVEventName(event) +
            ":     Sender=" + std::to_string(mSender) + "  Message=";
    for (const std::byte byte : mPayload) {
        text += std::to_string(int(byte)) + '-';
    }
    text += '\n';
}

void JVRawMessage::Print() const
{
    std::string text;
    DumpToString(text);
    std::fputs(text.c_str(), stdout);
}
