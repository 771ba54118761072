#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>

// Client of an advertising service: sessions and zones for the game, targets and their media for billboards
// in the world. Operations return 0 or an error code; polls also return a status.
class AdClient {
public:
    enum Status { kReady = 1, kPending = 2, kWantsNextMedia = 6 }; // any other means failure
    enum MediaType { kJpeg = 1, kEngineImage = 5 };
    using Handle = int; // 0: none

    struct Impression { // how the player sees a billboard
        bool visible;
        float facing; // cosine of the viewing angle
        float size;   // diameter / distance
        int displayWidth;
        int displayHeight;
    };

    // Driver "offline" uses no network: sessions and zones are ready at once, and no target exists. Null for
    // any other driver.
    static std::unique_ptr<AdClient> Open(std::string_view driver, std::string_view product, int displayWidth,
                                          int displayHeight);
    virtual ~AdClient() = default; // closes the session
    virtual void Pump() = 0;       // does pending work
    virtual void Flush() = 0;      // writes pending reports

    virtual int RequestSession(const std::string& name) = 0;
    virtual int LeaveSession() = 0;
    virtual int CreateSession(Handle& session) = 0;
    virtual int PollSession(Handle session, int& status) = 0;
    virtual void CancelSession(Handle session) = 0;
    virtual std::string GetSessionName(Handle session) const = 0;

    virtual int CreateZone(const std::string& name, Handle& zone) = 0;
    virtual int PollZone(Handle zone, int& status) = 0;

    virtual int RequestTarget(const std::string& name, Handle& target) = 0;
    virtual int PollTarget(Handle target, int& status) = 0;
    virtual int ReportImpression(Handle target, const Impression& impression) = 0;

    virtual int RequestMedia(Handle target, Handle& media) = 0; // in: the last one or 0; out: the next
    virtual int PollMedia(Handle media, int& status) = 0;
    virtual int DownloadMedia(Handle media) = 0;
    virtual int GetMediaBytes(Handle media, std::span<const std::byte>& bytes) = 0;
    virtual int GetMediaType(Handle media) const = 0;
    virtual void MarkMediaUsed(Handle media) = 0;
};
