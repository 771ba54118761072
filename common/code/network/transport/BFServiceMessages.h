#pragma once

#include "common/code/core/BFString.h"
#include "common/code/network/transport/BFTransportMessage.h"
#include "common/code/network/transport/BFVersion.h"

// Messages between machines that aren't connected. From connected ones, LAN messages and pings are refused.

class BFLanQueryMessage final : public BFMessageClass<BFLanQueryMessage> { // asks for games on the LAN
public:
    static constexpr std::uint16_t kType = 1001;

    explicit BFLanQueryMessage(std::uint32_t gameKey) : BFMessageClass(kType), mGameKey(gameKey) {}
    BFLanQueryMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    std::uint32_t mGameKey = 0; // 0 for any game
};

struct BFLanServerInfo {
    std::uint32_t mGameKey = 0;
    BFString mName;
    BFAddress mPingAddress, mListenAddress, mSecondaryAddress;
};

class BFLanServerInfoMessage final : public BFMessageClass<BFLanServerInfoMessage> {
public:
    static constexpr std::uint16_t kType = 1002;

    explicit BFLanServerInfoMessage(const BFLanServerInfo& info) : BFMessageClass(kType), mInfo(info) {}
    BFLanServerInfoMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    BFLanServerInfo mInfo;
};

class BFLanServerLeavingMessage final : public BFMessageClass<BFLanServerLeavingMessage> {
public:
    static constexpr std::uint16_t kType = 1003;

    BFLanServerLeavingMessage() : BFMessageClass(kType) {}
    BFLanServerLeavingMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    void Handle(BFNetSet& set) override;
};

class BFPingMessage final : public BFMessageClass<BFPingMessage> {
public:
    static constexpr std::uint16_t kType = 1006;

    explicit BFPingMessage(std::uint32_t clock) : BFMessageClass(kType), mClock(clock) {}
    BFPingMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    std::uint32_t mClock = 0; // the sender's, in milliseconds
};

// Base of the game's own message, which adds fields and handles the request.
class BFVersionRequestMessage : public BFTransportMessage {
public:
    static constexpr std::uint16_t kType = 1007;

    BFVersionRequestMessage() : BFTransportMessage(kType) {}
    BFVersionRequestMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;

    std::uint32_t mFirstValue = 0;
    BFVersion mVersion, mRequiredVersion;
    bool mFlag = false;
    std::uint32_t mSecondValue = 0;
};

class BFVersionInfoMessage : public BFTransportMessage {
public:
    static constexpr std::uint16_t kType = 1008;

    BFVersionInfoMessage() : BFTransportMessage(kType) {}
    BFVersionInfoMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;

    BFVersion mVersion, mRequiredVersion;
};
