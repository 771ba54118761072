#pragma once

#include "code/shell/ShellPage.h"
#include "code/shell/multiplayer/LobbyListener.h"
#include "common/code/core/BFAddress.h"

class BFTable;
template <class T> struct BFHandlerRow;

// The list of games that the player can join.
class ServerListPanel final : public ShellPage, public LobbyListener<ServerListPanel> {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void Unsubscribe() override;
    void Enter() override;
    void Leave() override;
    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void OnLobbyEvent(LobbyEvent event, const BFGameMessage& message);

private:
    void Refresh(); // searches for games again
    void Rebuild();
    void ShowHostInfo();
    const BFAddress* GetSelectedHost() const; // null if none is selected
    bool CanJoin();
    void Join(const BFString& password);
    void EndJoining();
    std::uint16_t GetMenuId() const;
    void HandleHostUpdate(const BFGameMessage& message);

    static const BFHandlerRow<ServerListPanel> kRows[1];

    BFTable* mList = nullptr;      // child component
    std::vector<BFAddress> mHosts; // indexed by row key
    BFAddress mTarget;             // the host that is being joined
    bool mIsChanged = false;       // since the last frame
    bool mIsJoining = false;
};
