#include "common/code/onlineservice/link/JVLink.h"
#include "common/code/onlineservice/link/JVMessageNames.h"
#include "common/code/onlineservice/link/JVPatience.h"

#include <algorithm>

bool JVLink::Secure()
{
    constexpr int kStep = 50; // in ms
    constexpr double kLongestWait = 5;
    if (mIsSecured) {
        return true;
    }
    if (!mStream || !mStream->IsOpen()) {
        return false;
    }
    SendKeyExchange(KeyStep::kPublicKey, std::as_bytes(std::span(&mCiphers.GetPublicKey(), 1)));
    const double end =
        JVSeconds() + std::min(kLongestWait, JVPatience::Limit(int(kLongestWait * 1000)) / 1000.0);
    do {
        if (!Update()) {
            return false;
        }
        ReceiveStream(); // nothing else is expected before the keys
        if (mIsSecured) {
            return true;
        }
        JVPatience::Wait(mStream->GetSocket().GetSocket(), kStep);
    } while (JVSeconds() < end && !JVPatience::IsStopped());
    return false;
}

bool JVLink::IsKeyExchange(const JVMessage& message)
{
    return message.GetKind() == JVMessageKind::Tree && message.GetTypeId() == kJVKeyExchange;
}

void JVLink::SendKeyExchange(KeyStep step, std::span<const std::byte> bytes)
{
    constexpr std::uint8_t kClassHigh = 8, kClassLow = 2;
    SendTree(kJVKeyExchange, kClassHigh, kClassLow, JVList(int(step), JVList(1, bytes.size(), bytes)));
}

// The link only counts as secured with a complete session key: the next message would be readable without it.
void JVLink::HandleKeyExchange(const JVMessageTree& body)
{
    std::int16_t step = 0;
    std::int32_t length = 0;
    const JVMessageTree* fields = nullptr;
    const JVBytes* bytes = nullptr;
    if (!body.GetShort(step, 0) || !body.GetList(fields, 1)) {
        return;
    }
    if (KeyStep(step) == KeyStep::kNotSecured) {
        mIsSecured = false;
        return;
    }
    if (!fields->GetNumber(length, 1) || !fields->GetBinaryNode(bytes, 2) ||
        bytes->size() != std::size_t(length)) {
        return;
    }
    JVBytes result;
    if (KeyStep(step) == KeyStep::kPublicKey && bytes->size() <= sizeof(JVRsaPublicKey)) {
        JVRsaPublicKey peer;
        std::ranges::copy(*bytes, std::as_writable_bytes(std::span(&peer, 1)).begin());
        if (mCiphers.EncryptForPeer(peer, mCiphers.GetSessionKey(), result)) {
            SendKeyExchange(KeyStep::kSessionKey, result);
            mIsSecured = true;
        }
    } else if (KeyStep(step) == KeyStep::kSessionKey && mCiphers.DecryptFromPeer(*bytes, result) &&
               result.size() == JVCipherContext::kSessionKeySize) {
        mCiphers.SetSessionKey(result);
        mIsSecured = true;
    }
}
