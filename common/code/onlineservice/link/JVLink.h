#pragma once

#include "common/code/onlineservice/link/JVCipherContext.h"
#include "common/code/onlineservice/link/JVDatagramChannel.h"
#include "common/code/onlineservice/link/JVLinkQueues.h"
#include "common/code/onlineservice/link/JVTcpStream.h"
#include "platform/net/Lookup.h"

// One connection to a server of the service. Its owner calls Update regularly and then takes the messages. On
// a thread without patience it may still be connecting after Connect; what is sent then waits.
class JVLink {
public:
    enum Flag { kHasStream = 0x02, kHasDatagrams = 0x08 };
    enum Channel { kByStream = 2, kByDatagram = 8 };

    // The classes stand in each message of the link's own; times are seconds, 0 for never.
    JVLink(int flags, int keepAliveSeconds, std::uint8_t classHigh, std::uint8_t classLow, int idleTimeout,
           int sendBufferSize = 0, int receiveBufferSize = 0);
    virtual ~JVLink();
    JVLink(const JVLink&) = delete;
    JVLink& operator=(const JVLink&) = delete;

    virtual bool Connect(const std::string& host, std::uint16_t port, std::uint16_t datagramPort = 0);
    bool Accept(net::Socket connected); // the server's end
    virtual bool Close();
    virtual bool Update(); // false: the link is lost
    virtual std::unique_ptr<JVMessage> Receive() { return Receive(nullptr); }
    std::unique_ptr<JVMessage> Receive(Channel* channel); // null when there is none
    bool HasReceived() const { return mReceiveQueue.GetCount() > 0; }

    // False when the message is too long, or secure and the link is not.
    bool SendTree(std::uint8_t typeId, std::uint8_t classHigh, std::uint8_t classLow,
                  const JVMessageTree& tree);
    bool SendTreeAtEnd(std::uint8_t typeId, const JVMessageTree& tree);
    bool SendSecureTree(std::uint8_t typeId, std::uint8_t classHigh, std::uint8_t classLow,
                        const JVMessageTree& tree);
    bool SendMessage(const JVMessage& message);
    bool SendRaw(const JVRawMessage& message); // as a datagram, if only the latest one counts

    // Agrees on a session key, for at most 5 s. Whoever asks first gets the other's key.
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
    std::int32_t mSessionId = 0; // the server's number for this link
    std::int32_t mClientId = 0;  // ours, by which we know the server's datagrams
    bool mIsSecured = false;
};
