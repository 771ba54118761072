#pragma once

#include "code/shell/ShellPage.h"
#include "code/shell/multiplayer/LobbyListener.h"
#include "common/code/core/BFAddress.h"

#include <vector>

class BFTable;

// The player's friends and the games they are playing, which the player can join.
class FriendsPanel final : public ShellPage, public LobbyListener<FriendsPanel> {
public:
    ~FriendsPanel() override;
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void OnLobbyEvent(LobbyEvent event, const BFGameMessage& message);

private:
    struct Friend {
        BFString name;
        std::int32_t status = 0;
        bool isJoinable = false; // the friend's host answers queries
        BFString game;           // name of the game; empty if the friend isn't in one
        BFAddress host;
    };
    void ListenToHosts(bool on);
    void RefreshFriends();
    void ShowFriends();
    BFString GetStatusText(const Friend& mate) const;
    Friend* FindFriend(const BFString& name);
    Friend* GetSelected();

    void AddFriend();
    void RemoveFriend();
    void JoinFriend();
    void Join(const BFString& password);
    void HandleHostInfo(const BFGameMessage& message);
    void OnFriendChanged(const BFGameMessage& message);
    void OnFriendGame(const BFGameMessage& message);
    void OnFriendLocation(const BFGameMessage& message);
    void OnJoined(const BFGameMessage& message);

    BFTable* mList = nullptr; // child component
    std::vector<Friend> mFriends;
    BFAddress mTarget; // the host that is being joined
    bool mIsJoining = false, mHearsHosts = false;
};

void AskToAddFriend(const BFString& name);            // if confirmed, the online service asks that player
void TellFriendRefused(const BFGameMessage& message); // does nothing if the request succeeded
