#pragma once

#include "code/online/OzeLadderEntry.h"
#include "code/shell/ShellPage.h"
#include "code/shell/multiplayer/LobbyListener.h"

#include <vector>

class BFTable;

// The ladder of all players or of the player's friends, a page at a time.
class LadderPanel final : public ShellPage, public LobbyListener<LadderPanel> {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void OnLobbyEvent(LobbyEvent event, const BFGameMessage& message);

private:
    enum Type { kTop, kFriendsByName, kFindMe, kFriends, kFindMeAmongFriends };
    enum Page { kSamePage, kPreviousPage, kNextPage };

    void OpenLadder();
    void Query(int first, Type type, Page page);
    void QueryFriends();
    void SendFriendNames();
    void SetBusy(bool on);
    void ReadRows();
    void ShowRows(int selected);
    void ShowRecord();

    BFTable* mList = nullptr; // child component
    std::vector<OzeLadderEntry> mRows;
    std::vector<std::string> mFriendNames;
    bool mHasFriendNames = false;
    bool mIsGlobal = true, mIsBusy = false;
    bool mShowsEverybody = true; // false: friends or the player's own position
    int mGroup = 0;              // group of game types
    int mFirst = 0;              // rank of the first row
    std::uint32_t mRequest = 0;
    Type mType = kTop;
};
