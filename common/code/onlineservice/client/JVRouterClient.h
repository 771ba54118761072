#pragma once

#include "common/code/onlineservice/client/JVListeners.h"
#include "common/code/onlineservice/client/JVSubClient.h"

// Accounts, login and other requests that the router itself answers. They return false without a connection.
class JVRouterClient : public JVSubClient<JVRouterListener> {
public:
    bool Connect(const std::string& host, std::uint16_t port); // also agrees on a session key
    bool Close();

    bool Login(std::string_view user, std::string_view password, std::string_view product, bool flag) const;
    bool LoginWaitModule(std::string_view user) const;
    bool JoinWaitModule() const;
    bool RequestPlayerInfo(std::string_view name) const;
    bool CreateAccount(std::string_view product, std::string_view user, std::string_view password,
                       std::span<const std::string_view, 4> texts) const;

    bool TellEvent(std::uint16_t event);
    void OnRouterLost();
};
