#pragma once

#include "common/code/onlineservice/client/JVFieldReader.h"
#include "common/code/onlineservice/client/JVServerLink.h"

// Base of the clients that use the router's link: the connection and the queue that they share with the core,
// and a listener, which is never null.
template <class Listener> class JVSubClient {
public:
    JVSubClient() = default;
    JVSubClient(const JVSubClient&) = delete;
    JVSubClient& operator=(const JVSubClient&) = delete;

    bool SetConnection(JVServerLink& connection, JVEventQueue& queue) // false if there is one already
    {
        const bool isFree = !mConnection;
        if (isFree) {
            mConnection = &connection;
            mQueue = &queue;
        }
        return isFree;
    }
    bool Reset()
    {
        mConnection = nullptr;
        mQueue = nullptr;
        return true;
    }
    void SetListener(Listener& listener) { mListener = &listener; }
    Listener& GetListener() const { return *mListener; }
    bool HasConnection() const { return mConnection != nullptr; }

protected:
    bool Send(std::uint8_t type, const JVMessageTree& tree) const
    {
        return mConnection && mConnection->SendOnLink(type, JVServerLink::kRouter, tree);
    }

    // Each row handles one event: it reads the message and calls the listener.
    template <class Client> struct Row {
        std::uint16_t event;
        void (*tell)(Client& self, JVFieldReader& in);
    };

    // Takes the message with this number from the queue. False if the listener wasn't called.
    template <class Client>
    static bool Tell(Client& self, std::span<const Row<Client>> rows, std::uint16_t event)
    {
        self.mCurrent = self.mQueue ? self.mQueue->Take(event) : std::nullopt;
        if (!self.mCurrent) {
            return false;
        }
        for (const Row<Client>& row : rows) {
            if (row.event == event) {
                JVFieldReader in(*self.mCurrent, event);
                row.tell(self, in);
                return in.IsGood();
            }
        }
        return false;
    }

    JVServerLink* mConnection = nullptr;
    JVEventQueue* mQueue = nullptr;
    std::optional<JVQueuedMessage> mCurrent; // holds the texts that the listener receives

private:
    inline static Listener sNobody;
    Listener* mListener = &sNobody;
};
