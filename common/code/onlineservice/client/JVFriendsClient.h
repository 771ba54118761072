#pragma once

#include "common/code/onlineservice/client/JVListeners.h"
#include "common/code/onlineservice/client/JVSubClient.h"

// Friends, ignored people, and messages between players. Requests return false without a connection.
class JVFriendsClient : public JVSubClient<JVFriendsListener> {
public:
    bool Login(int status, int mode) const;
    bool Disconnect() const;
    bool AddFriend(std::string_view name, std::string_view text, int value) const;
    bool RemoveFriend(std::string_view name) const;
    bool RequestFriendList() const;
    bool SendPeerMessage(std::string_view name, std::span<const std::byte> data) const;
    bool ChangeStatus(int status, int mode) const;

    bool TellEvent(std::uint16_t event);
};
