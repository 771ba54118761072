#include "common/code/onlineservice/client/JVServerLink.h"

namespace {
constexpr std::uint8_t kClassHigh = 4;
constexpr int kIdleTimeout = 105; // in seconds
} // namespace

bool JVServerLink::ConnectLink(const std::string& address, std::uint16_t port, int id, int keepAliveSeconds,
                               std::uint8_t classLow)
{
    mLink =
        std::make_unique<JVLink>(JVLink::kHasStream, keepAliveSeconds, kClassHigh, classLow, kIdleTimeout);
    mIsAlive = mLink->Connect(address, port);
    if (mIsAlive) {
        mId = id;
    }
    return mIsAlive;
}

bool JVServerLink::IsLinkConnected() const
{
    return mLink && (mIsAlive || mLink->HasReceived());
}

bool JVServerLink::SendOnLink(std::uint8_t type, std::uint8_t classLow, const JVMessageTree& tree)
{
    return mLink && mLink->SendTree(type, kClassHigh, classLow, tree);
}

bool JVServerLink::SendSecure(std::uint8_t type, std::uint8_t classLow, const JVMessageTree& tree)
{
    return mLink && mLink->SendSecureTree(type, kClassHigh, classLow, tree);
}

std::optional<JVQueuedMessage> JVServerLink::ReceiveFromLink()
{
    std::optional<JVQueuedMessage> message = TakeReceived();
    if (!message && mLink && mIsAlive) {
        mIsAlive = mLink->Update();
        message = TakeReceived();
    }
    return message;
}

std::optional<JVQueuedMessage> JVServerLink::TakeReceived()
{
    while (const std::unique_ptr<JVMessage> message = mLink ? mLink->Receive() : nullptr) {
        if (message->GetKind() != JVMessageKind::Raw) { // raw messages aren't used here
            return JVQueuedMessage{message->GetTypeId(),
                                   static_cast<const JVTreeMessage&>(*message).GetTree(), mId};
        }
    }
    return std::nullopt;
}
