#pragma once

#include "platform/net/Socket.h"
#include "platform/os/System.h"
#include "platform/os/TestAwait.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <string>

// Runs the online service of tools/lobby as a separate process, as all links of a process share their keys.
class TestLobby {
public:
    TestLobby() : mProgram(popen(("exec \"" + GetProgramFolder() + "lobby\"").c_str(), "r"))
    {
        std::array<char, 16> line{};
        EXPECT_TRUE(mProgram && std::fgets(line.data(), int(line.size()), mProgram))
            << "the service doesn't start";
        mPort = std::uint16_t(std::atoi(line.data()));
    }
    ~TestLobby()
    {
        Ask("/quit");
        if (mProgram) {
            pclose(mProgram);
        }
    }
    TestLobby(const TestLobby&) = delete;
    TestLobby& operator=(const TestLobby&) = delete;

    std::uint16_t GetPort() const { return mPort; }

    std::string Ask(const std::string& command) // see tools/lobby/Pages.cpp
    {
        const std::string request = "GET " + command + " HTTP/1.1\r\n\r\n";
        net::Socket socket;
        std::array<char, 1024> answer;
        if (!socket.Open(true) || !socket.Connect(0x0100007F, mPort, kLongestAwait)) {
            return {};
        }
        socket.Send(std::as_bytes(std::span(request)));
        socket.WaitFor(net::Readable, kLongestAwait);
        const int length = socket.Receive(std::as_writable_bytes(std::span(answer)));
        return {answer.data(), std::size_t(std::max(0, length))};
    }

private:
    std::FILE* mProgram;
    std::uint16_t mPort = 0;
};
