#include "common/code/onlineservice/client/JVChatClient.h"

#include "platform/net/Listener.h"
#include "platform/os/TestAwait.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

constexpr std::uint32_t kLoopback = 0x0100007F;
constexpr std::array<std::byte, 8> kKey{std::byte(1), std::byte(2), std::byte(3)};

// The server's side: sends and receives whole texts.
class ChatServer {
public:
    explicit ChatServer(JVChatClient& client)
    {
        net::Listener listener;
        EXPECT_TRUE(listener.Open(kLoopback) && client.Connect(kLoopback, listener.GetPort()) &&
                    listener.WaitFor(kLongestAwait) && mStream.Accept(listener.Accept()));
    }
    void Say(const std::string& text)
    {
        JVBytes frame(text.size() + 32);
        auto length = std::uint32_t(frame.size() - 2);
        ASSERT_TRUE(mCipher.Encrypt(std::as_bytes(std::span(text)), &frame[2], length));
        frame[0] = std::byte(length >> 8);
        frame[1] = std::byte(length);
        const auto bytes = std::span(frame).first(2 + length);
        mStream.SendNow(bytes.first(5)); // the rest follows later, to split the frame
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        mStream.SendNow(bytes.subspan(5));
    }
    std::string Hear(int lines)
    {
        std::string all;
        Await([&] {
            const bool isThere = mStream.PumpReceive();
            const auto bytes = mStream.GetReceived().View();
            const std::size_t length =
                bytes.size() < 2 ? 0 : std::size_t(bytes[0]) << 8 | std::size_t(bytes[1]);
            const bool isWhole = length > 0 && bytes.size() >= 2 + length;
            if (isWhole) {
                std::array<char, 1000> text;
                std::uint32_t size = text.size();
                EXPECT_TRUE(mCipher.Decrypt(bytes.subspan(2, length),
                                            std::as_writable_bytes(std::span(text)).data(), size));
                mStream.GetReceived().Drop(2 + length);
                all.append(text.data(), size);
            }
            return !isThere || (!isWhole && std::ranges::count(all, '\n') >= lines);
        });
        return all;
    }

private:
    JVTcpStream mStream;
    JVBlowfishCipher mCipher{kKey};
};

TEST(JVChatClient, ExchangesLinesOfText)
{
    EXPECT_FALSE(JVChatLogin("Ann", "game", "ann") || JVChatStep() || JVChatClose());
    JVChatClient client(kKey);
    EXPECT_FALSE(client.Send(kJVChatPing, {})) << "not connected yet";
    ChatServer server(client);
    EXPECT_TRUE(JVChatLogin("Ann", "game", "Ann of the Yard"));
    EXPECT_EQ(server.Hear(2), "NICK :Ann\r\nUSER game +i 0 :Ann of the Yard\r\n");

    std::string heard;
    const auto note = [&heard](const char* what) {
        return [&heard, what](const std::string& sender, const JVChatClient::Parameters& parameters) {
            heard += std::string(what) + '(' + sender;
            for (const std::string& parameter : parameters) {
                heard += '|' + parameter;
            }
            heard += ')';
        };
    };
    client.OnCommand(kJVChatPrivate, note("says"));
    client.OnCommand(kJVChatOther, note("other"));
    client.OnReply(0, note("reply"));
    client.OnReply(433, note("taken"));
    server.Say(":Bob!b@far PRIVMSG  #yard :good morning: all\r\n:Ann NICK Anna\r\nPING :abc\r\n"
               "lost\r\n:nothing\r\n\r\n001 Ann\r\n433 * Ann\r\n434 x\r\n" // 434 has no listener
               "JOIN 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16\r\nhalf a li");
    EXPECT_TRUE(Await([&heard] { return JVChatStep() && heard.ends_with("|15)"); }));
    EXPECT_EQ(heard, "says(Bob|#yard|good morning: all)other()reply(|Ann)taken(|*|Ann)"
                     "other(|1|2|3|4|5|6|7|8|9|10|11|12|13|14|15)");
    EXPECT_EQ(client.GetNickname(), "Anna");
    EXPECT_EQ(server.Hear(1), "PONG :abc\r\n");
}

} // namespace
