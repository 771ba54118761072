/*
 * Runs the display against a mock daemon on the local machine, through greeting, pictures, key
 * presses and a restart, with invented ticks instead of real waiting for the display. The painter
 * is tested without any connection, by comparing whole pictures of short texts.
 */
#include "platform/peripherals/DaemonDisplay.h"

#include "platform/net/Listener.h"

#include <arpa/inet.h>
#include <cstring>
#include <gtest/gtest.h>
#include <optional>

namespace {

// A mock of the daemon.
class StandIn {
public:
    // Port 0 lets the system choose a free one. The restart passes the former port, where the
    // display calls again.
    explicit StandIn(std::uint16_t port = 0) { EXPECT_TRUE(mListener.Open(htonl(INADDR_LOOPBACK), port)); }

    std::uint16_t GetPort() const { return mListener.GetPort(); }
    void Greet()
    {
        ASSERT_TRUE(mListener.WaitFor(1000));
        mClient = mListener.Accept();
        mClient.SetNonBlocking(true);
        // The size of 16 leaves out the terminating zero, which the display would take for the
        // first byte of a key state.
        mClient.Send(std::as_bytes(std::span("G15 daemon HELLO", 16)));
    }
    void SetKeys(std::uint64_t keys) { mClient.Send(std::as_bytes(std::span(&keys, 1))); }
    std::size_t CountBytes() // received since the last call
    {
        std::array<std::byte, 4096> bytes;
        std::size_t count = 0;
        // Ends once nothing has arrived for 20 ms, since a picture may come in several pieces.
        while (mClient.WaitFor(net::Readable, 20) == net::Readable) {
            count += std::size_t(std::max(mClient.Receive(bytes), 0));
        }
        return count;
    }

private:
    net::Listener mListener;
    net::Socket mClient;
};

TEST(DaemonDisplay, ReconnectsWhenTheDaemonRestarts)
{
    constexpr std::size_t kPicture = 1048;
    std::optional<StandIn> daemon(std::in_place);
    const std::uint16_t port = daemon->GetPort();
    DaemonDisplay display(port);
    ASSERT_TRUE(display.HasDaemon());
    EXPECT_FALSE(display.IsConnected()); // the daemon hasn't sent its greeting yet
    std::uint32_t now = 0;
    // Several updates are needed: one hears the greeting and sends the request, and the next
    // paints and sends the picture.
    const auto live = [&] {
        for (int i = 0; i < 5; ++i) {
            display.Update(now += 16);
        }
    };
    // Without a dark pixel the picture would equal the blank one that the display starts from, and
    // wouldn't be sent.
    display.SetFill(display.AddBar(160, 2), 1);

    daemon->Greet();
    live();
    EXPECT_TRUE(display.IsConnected());
    EXPECT_EQ(daemon->CountBytes(), 4 + kPicture);
    live();
    EXPECT_EQ(daemon->CountBytes(), 0u); // nothing has changed

    // Bit 24 is button 1, as the buttons begin at bit 23. Both states are waiting before the
    // update, which must read only the first.
    daemon->SetKeys(1 << 24);
    daemon->SetKeys(0);
    display.Update(now += 16);
    EXPECT_TRUE(display.WasPressed(1)); // even a short press counts
    EXPECT_FALSE(display.WasPressed(0));
    live();
    EXPECT_FALSE(display.WasPressed(1));

    daemon.reset();
    live();
    EXPECT_FALSE(display.IsConnected());
    daemon.emplace(port);
    // Skips the pause of 2000 ms between calls.
    now += 2000;
    live();
    daemon->Greet();
    live();
    EXPECT_EQ(daemon->CountBytes(), 4 + kPicture);
}

TEST(DaemonDisplay, NoticesThatNoDaemonIsRunning)
{
    // The temporary mock is destroyed at the end of this statement, so its port has no listener.
    const std::uint16_t port = StandIn().GetPort();
    EXPECT_FALSE(DaemonDisplay(port).HasDaemon());
}

DisplayPicture Paint(const char* text, bool scrolling = false, std::uint32_t tick = 0)
{
    MemoryDisplay display;
    display.SetText(display.AddText(scrolling, 25), text);
    return DisplayPainter().Paint(display.GetPage(), tick);
}

TEST(DisplayPainter, TextsAreClippedAndControlCharactersBlank)
{
    EXPECT_NE(Paint("e"), Paint("\xE9"));
    // The last letter of Latin-1 is drawn as a y, and both control characters as spaces.
    EXPECT_EQ(Paint("y  !"), Paint("\xFF\x01\x85!"));
    // The final r doesn't fit into 25 pixels, and a static text drops it whole.
    EXPECT_EQ(Paint("Treffe"), Paint("Treffer"));
    // A text that fits stays still, whatever the tick; the longer one below has moved by 10
    // pixels.
    EXPECT_EQ(Paint("Anna", true), Paint("Anna", true, 1000));
    EXPECT_NE(Paint("Annabelle", true), Paint("Annabelle", true, 1000));
    const DisplayPicture moving = Paint("Annabelle", true, 700);
    for (int x = 25; x < DisplayPicture::kWidth; ++x) {
        EXPECT_FALSE(moving.IsDark(x, 2)) << x;
    }
}

} // namespace
