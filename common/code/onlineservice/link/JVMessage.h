#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"

#include <memory>

class JVCipherContext;

constexpr std::uint32_t JVHEADERSIZE = 6;
constexpr std::uint32_t MAXMESSAGESIZE = 3000000;

enum class JVMessageKind : std::uint8_t { Tree, Raw, SecureTree };

// These read the header of a frame.
std::uint32_t JVFrameLength(std::span<const std::byte> header); // includes the header; needs three bytes
std::uint8_t JVFrameKind(std::span<const std::byte> header); // may be 3, which is invalid; needs four bytes
bool JVCheckFrameHeader(std::span<const std::byte> available);

// A message between the client and the service's servers. Its frame begins with its length.
class JVMessage {
public:
    enum Flag : std::uint8_t {
        kPriority = 0x1F,  // 0 comes first
        kLatestOnly = 0x20 // a newer message replaces a queued one
    };

    virtual ~JVMessage() = default;
    static std::unique_ptr<JVMessage> Make(std::uint8_t kind); // an empty one to decode into; null for kind 3

    JVMessageKind GetKind() const { return mKind; }
    std::uint8_t GetTypeId() const { return mTypeId; }
    std::uint8_t GetFlags() const { return mFlags; }

    // Both need the ciphers of the link that sends or has received the message.
    virtual bool Encode(JVCipherContext& ciphers, JVBytes& frame) const = 0;
    virtual bool Decode(JVCipherContext& ciphers, std::span<const std::byte> frame) = 0;
    virtual void DumpToString(std::string& text) const = 0;
    virtual void Print() const = 0;

protected:
    JVMessage(JVMessageKind kind, std::uint8_t typeId, std::uint8_t flags)
        : mKind(kind), mTypeId(typeId), mFlags(flags)
    {
    }
    void WriteHeader(std::span<std::byte> frame) const;
    bool ReadHeader(std::span<const std::byte> frame); // false if its length is wrong

private:
    JVMessageKind mKind;
    std::uint8_t mTypeId;
    std::uint8_t mFlags;
};

class JVTreeMessage : public JVMessage {
public:
    JVTreeMessage() : JVTreeMessage(0, 0, 0, 0, {}) {}
    JVTreeMessage(std::uint8_t typeId, std::uint8_t flags, std::uint8_t classHigh, std::uint8_t classLow,
                  JVMessageTree tree)
        : JVTreeMessage(JVMessageKind::Tree, typeId, flags, classHigh, classLow, std::move(tree))
    {
    }
    const JVMessageTree& GetTree() const { return mTree; }

    bool Encode(JVCipherContext& ciphers, JVBytes& frame) const override;
    bool Decode(JVCipherContext& ciphers, std::span<const std::byte> frame) override;
    void DumpToString(std::string& text) const override;
    void Print() const override;

protected:
    JVTreeMessage(JVMessageKind kind, std::uint8_t typeId, std::uint8_t flags, std::uint8_t classHigh,
                  std::uint8_t classLow, JVMessageTree tree);

private:
    void Write(std::string& text, const char* open, const char* gap) const;

    std::uint8_t mClassHigh, mClassLow; // 0 to 15
    JVMessageTree mTree;
};

// Encrypted with the link's session key, while plain messages are only scrambled.
class JVSecureTreeMessage final : public JVTreeMessage {
public:
    JVSecureTreeMessage() : JVSecureTreeMessage(0, 0, 0, 0, {}) {}
    JVSecureTreeMessage(std::uint8_t typeId, std::uint8_t flags, std::uint8_t classHigh,
                        std::uint8_t classLow, JVMessageTree tree)
        : JVTreeMessage(JVMessageKind::SecureTree, typeId, flags, classHigh, classLow, std::move(tree))
    {
    }
};

// Unencrypted bytes. The type tells the server where to forward them.
class JVRawMessage final : public JVMessage {
public:
    JVRawMessage() : JVRawMessage(0, 0, 0, {}) {}
    JVRawMessage(std::int16_t sender, std::uint8_t typeId, std::uint8_t flags,
                 std::span<const std::byte> payload)
        : JVMessage(JVMessageKind::Raw, typeId, flags), mSender(sender),
          mPayload(payload.begin(), payload.end())
    {
    }
    std::int16_t GetSender() const { return mSender; }
    const JVBytes& GetPayload() const { return mPayload; }

    bool Encode(JVCipherContext& ciphers, JVBytes& frame) const override;
    bool Decode(JVCipherContext& ciphers, std::span<const std::byte> frame) override;
    void DumpToString(std::string& text) const override;
    void Print() const override;

private:
    std::int16_t mSender;
    JVBytes mPayload;
};
