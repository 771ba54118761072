#pragma once

#include "common/code/onlineservice/link/JVCipherContext.h"
#include "common/code/onlineservice/link/JVDatagramChannel.h"
#include "common/code/onlineservice/link/JVLinkQueues.h"
#include "common/code/onlineservice/link/JVTcpStream.h"
#include "platform/net/Lookup.h"

// A connection to one of the service's servers. Its owner calls Update regularly, then takes the messages. If
// JVPatience allows no waiting, Connect returns while still connecting; messages are queued until then.
class JVLink {
public:
    enum Flag { kHasStream = 0x02, kHasDatagrams = 0x08 };
    enum Channel { kByStream = 2, kByDatagram = 8 };

    // The classes are part of the link's own messages. Times are in seconds; 0 means never.
    JVLink(int flags, int keepAliveSeconds, std::uint8_t classHigh, std::uint8_t classLow, int idleTimeout,
           int sendBufferSize = 0, int receiveBufferSize = 0);
    virtual ~JVLink();
    JVLink(const JVLink&) = delete;
    JVLink& operator=(const JVLink&) = delete;

    virtual bool Connect(const std::string& host, std::uint16_t port, std::uint16_t datagramPort = 0);
    bool Accept(net::Socket connected); // called on the server's side
    virtual bool Close();
    virtual bool Update(); // false once the link is lost
    virtual std::unique_ptr<JVMessage> Receive() { return Receive(nullptr); }
    std::unique_ptr<JVMessage> Receive(Channel* channel); // null if there is none
    bool HasReceived() const { return mReceiveQueue.GetCount() > 0; }

    // These return false if the message is too long, or secure while the link isn't.
    bool SendTree(std::uint8_t typeId, std::uint8_t classHigh, std::uint8_t classLow,
                  const JVMessageTree& tree);
    bool SendTreeAtEnd(std::uint8_t typeId, const JVMessageTree& tree);
    bool SendSecureTree(std::uint8_t typeId, std::uint8_t classHigh, std::uint8_t classLow,
                        const JVMessageTree& tree);
    bool SendMessage(const JVMessage& message);
    bool SendRaw(const JVRawMessage& message); // sends a datagram if it is marked kLatestOnly

    // Agrees on a session key, waiting for at most 5 s. The side that asks first gets the other's key.
    bool Secure();
    bool IsSecured() const { return mIsSecured; }
    std::int32_t GetClientId() const { return mClientId; }

protected:
    void HandleKeyExchange(const JVMessageTree& body);
    static bool IsKeyExchange(const JVMessage& message);

    int mKeepAliveSeconds;
    std::uint8_t mClassHigh, mClassLow;
    JVCipherContext mCiphers;
    JVSendQueue mSendQueue;
    JVReceiveQueue mReceiveQueue;
    std::uint32_t mServerAddress = 0;

private:
    enum class KeyStep : std::int16_t { kPublicKey = 1, kSessionKey, kNotSecured };

    bool Open();
    bool UpdateLookup();
    bool HasWholeFrame() const;
    bool ReadFrames();
    void FlushSendQueue();
    void KeepAlive();
    std::unique_ptr<JVMessage> ReceiveStream();
    void SendKeyExchange(KeyStep step, std::span<const std::byte> bytes);

    // In JVLinkDatagrams.cpp.
    bool OpenDatagrams();
    void Register();
    void FlushDatagrams();
    void SendDatagramHello();
    std::unique_ptr<JVMessage> ReceiveDatagram();
    std::unique_ptr<JVRawMessage> DecodeDatagram(std::span<const std::byte> datagram);

    std::unique_ptr<JVTcpStream> mStream;
    std::unique_ptr<JVDatagramChannel> mDatagrams;
    std::list<JVRawMessage> mPendingDatagrams;
    std::optional<net::Lookup> mLookup; // while the server's address is not known yet
    double mLookupEnd = 0;
    double mLastKeepAliveTime = 0;
    std::uint16_t mServerPort = 0, mDatagramPort = 0;
    std::uint16_t mServerDatagramPort = 0;
    std::int32_t mSessionId = 0; // the server's id for this link
    std::int32_t mClientId = 0;  // our own id, which marks the server's datagrams
    bool mIsSecured = false;
};
