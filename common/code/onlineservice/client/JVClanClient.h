#pragma once

#include "common/code/onlineservice/client/JVFieldReader.h"
#include "common/code/onlineservice/client/JVListeners.h"

class JVServicesClient;

// Players' clans, provided by one of the services. Requests return false while it isn't connected.
class JVClanClient {
public:
    explicit JVClanClient(JVServicesClient& services) : mServices(services) {}
    JVClanClient(const JVClanClient&) = delete;
    JVClanClient& operator=(const JVClanClient&) = delete;

    void SetListener(JVClanListener& listener) { mListener = &listener; }
    JVClanListener& GetListener() const { return *mListener; }

    bool StartClan(std::string_view product, std::string_view text);
    bool EndClan();
    bool PumpClan(int milliseconds);
    bool RequestClan1803(int value);
    bool RequestClan1840(int value, std::uint8_t flag);
    bool RequestClan1904(std::string_view text);

    bool SendLogin(); // once connected to the service's server
    void OnUnreachable(int error);
    void OnClanReply(JVFieldReader& in, std::uint16_t code);

private:
    bool Send(int code, const JVMessageTree& body);

    JVServicesClient& mServices;
    inline static JVClanListener sNobody;
    JVClanListener* mListener = &sNobody;
    std::string mProduct, mText;
};
