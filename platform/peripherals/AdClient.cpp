/*
 * Stands in for an advertising service without using a network. Sessions and zones are created at
 * once under a fixed handle, and polling that handle reports it ready. Requesting or polling
 * targets and media returns an error code, so a caller that stops at the first error never gets a
 * target to show.
 */
#include "platform/peripherals/AdClient.h"

namespace {

constexpr int kOffline = -1; // error code

class OfflineAdClient final : public AdClient {
public:
    void Pump() override {}
    void Flush() override {}

    int RequestSession(const std::string&) override { return 0; }
    int LeaveSession() override { return 0; }
    int CreateSession(Handle& session) override
    {
        // The same handle serves every session. It only has to differ from 0, which Poll rejects.
        session = 1;
        return 0;
    }
    int PollSession(Handle session, int& status) override { return Poll(session, status); }
    void CancelSession(Handle) override {}
    std::string GetSessionName(Handle) const override { return "offline"; }

    int CreateZone(const std::string&, Handle& zone) override
    {
        zone = 1;
        return 0;
    }
    int PollZone(Handle zone, int& status) override { return Poll(zone, status); }

    int RequestTarget(const std::string&, Handle&) override { return kOffline; }
    int PollTarget(Handle, int&) override { return kOffline; }
    int ReportImpression(Handle, const Impression&) override { return kOffline; }

    int RequestMedia(Handle, Handle&) override { return kOffline; }
    int PollMedia(Handle, int&) override { return kOffline; }
    int DownloadMedia(Handle) override { return kOffline; }
    int GetMediaBytes(Handle, std::span<const std::byte>&) override { return kOffline; }
    int GetMediaType(Handle) const override { return 0; }
    void MarkMediaUsed(Handle) override {}

private:
    // Sets the status to ready even for handle 0; only the return value tells them apart: Poll(1)
    // returns 0 and Poll(0) returns kOffline.
    static int Poll(Handle handle, int& status)
    {
        status = kReady;
        return handle == 0 ? kOffline : 0;
    }
};

} // namespace

std::unique_ptr<AdClient> AdClient::Open(std::string_view driver, std::string_view, int, int)
{
    return driver == "offline" ? std::make_unique<OfflineAdClient>() : nullptr;
}
