#pragma once

#include "common/code/onlineservice/link/JVLink.h"
#include "common/code/onlineservice/link/JVMessageNames.h"
#include "platform/net/Listener.h"

#include <functional>
#include <gtest/gtest.h>
#include <thread>

// A fake server of the service: it accepts all connections, and a function answers their messages.
class TestServer {
public:
    using Answer = std::function<void(JVLink& link, int type, const JVMessageTree& tree)>;

    explicit TestServer(Answer answer) : mAnswer(std::move(answer))
    {
        EXPECT_TRUE(mListener.Open(0x0100007F));
    }
    std::uint16_t GetPort() const { return mListener.GetPort(); }

    void Update()
    {
        if (mListener.WaitFor(0)) {
            auto link = std::make_unique<JVLink>(JVLink::kHasStream, 0, std::uint8_t(8), std::uint8_t(2), 0);
            EXPECT_TRUE(link->Accept(mListener.Accept()));
            mLinks.push_back(std::move(link));
        }
        for (const auto& link : mLinks) {
            link->Update();
            while (const auto message = link->Receive()) {
                mAnswer(*link, message->GetTypeId(), static_cast<const JVTreeMessage&>(*message).GetTree());
            }
            link->Update();
        }
    }
    JVLink& GetLink() { return *mLinks.back(); }
    void HangUp() { mLinks.clear(); }

    // Runs an operation that blocks until this server has answered.
    template <class Operation> bool During(Operation operation)
    {
        std::jthread server([this](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                Update();
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });
        return operation();
    }

private:
    net::Listener mListener;
    std::vector<std::unique_ptr<JVLink>> mLinks;
    Answer mAnswer;
};

// These send messages in the servers' format.
inline void SendDone(JVLink& link, int request, const JVMessageTree& fields)
{
    link.SendTree(kJVSuccess, 8, 2, JVList(JVByte(std::uint8_t(request)), fields));
}

inline void SendFailed(JVLink& link, int request, int error)
{
    link.SendTree(kJVFail, 8, 2, JVList(JVByte(std::uint8_t(request)), JVList(JVWord(error))));
}

inline void SendTyped(JVLink& link, int type, const JVMessageTree& tree)
{
    link.SendTree(std::uint8_t(type), 8, 2, tree);
}
