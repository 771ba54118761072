#pragma once

#include "code/shell/hud/HUDPanel.h"

class BFEditField;

// The chat of a match: its last lines, which disappear after a while, and an entry for typing.
class HUDChatPanel : public HUDPanel {
public:
    HUDChatPanel();
    void Subscribe() override;
    void Unsubscribe() override;
    bool HandleMessage(const BFGameMessage& message) override;
    bool IsWanted() const override;
    void SetVisible(bool on) override;

protected:
    void Refresh() override;
    void DrawPieces() override;

private:
    enum Mode : std::uint8_t { kToAll = 1, kToTeam, kToPlayer }; // same values as OzeNetworkMgr::ChatKind
    static const BFHandlerRow<HUDChatPanel> kRows[15];

    // Lines
    void OnChatMessage(const BFGameMessage& message);
    bool ReadSender(const BFGameMessage& message, std::uint8_t own, BFString& line); // false if for others
    void AddLine(const BFString& text);
    void Scroll();
    void HandleResetMission(const BFGameMessage& message);
    void LogLine(const BFGameMessage& message); // handles the ready room's chat

    // Typing, in HUDChatPanelEntry.cpp
    BFEditField* GetEntry();
    bool MaySpeak() const;
    void OpenEntry(Mode mode, const BFString& addressee);
    void TakeKeys();
    bool EndTyping(); // false if the player wasn't typing
    void CloseEntry();
    void ShowEntry();
    void HandleCharacter(std::int32_t code);
    void Send();
    std::uint8_t TakeAddressee(BFString& text) const; // removes "name: " from the text
    void TellOfNobody(const BFString& text);          // reports that no player has the name
    void HandleOpen(const BFGameMessage& message);
    void HandleClose(const BFGameMessage& message);
    void HandleDeath(const BFGameMessage& message);
    void HandleContext(const BFGameMessage& message);
    void HandleMacro(const BFGameMessage& message);

    float mLineTime = 0; // seconds until the oldest line disappears; 0: there are none
    bool mIsTyping = false;
    bool mMustMend = false; // the line can't be sent as it is, so the enter key keeps it open
    Mode mMode = kToAll, mLastMode = kToAll;
    BFString mAddressee, mLastAddressee, mLastSender; // names, since slots are reused when players leave
};
