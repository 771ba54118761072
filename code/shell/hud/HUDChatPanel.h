#pragma once

#include "code/shell/hud/HUDPanel.h"

class BFEditField;

// What the players of a match say to each other: the last lines, which go after a while, and one for typing.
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
    enum Mode : std::uint8_t { kToAll = 1, kToTeam, kToPlayer }; // as OzeNetworkMgr::ChatKind
    static const BFHandlerRow<HUDChatPanel> kRows[15];

    // Lines
    void OnChatMessage(const BFGameMessage& message);
    bool ReadSender(const BFGameMessage& message, BFString& line); // false: it is not for this player
    void AddLine(const BFString& text);
    void Scroll();
    void HandleResetMission(const BFGameMessage& message);
    void LogLine(const BFGameMessage& message); // of the ready room

    // Typing, in HUDChatPanelEntry.cpp
    BFEditField* GetEntry();
    bool MaySpeak() const;
    void OpenEntry(Mode mode, const BFString& addressee);
    void TakeKeys();
    bool EndTyping(); // false: he didn't
    void CloseEntry();
    void ShowEntry();
    void HandleCharacter(std::int32_t code);
    void Send();
    std::uint8_t TakeAddressee(BFString& text) const; // "name: text"
    void TellOfNobody(const BFString& text);          // who is called so
    void HandleOpen(const BFGameMessage& message);
    void HandleClose(const BFGameMessage& message);
    void HandleDeath(const BFGameMessage& message);
    void HandleContext(const BFGameMessage& message);
    void HandleMacro(const BFGameMessage& message);

    float mLineTime = 0; // seconds that the player may still read the oldest one; 0: there are none
    bool mIsTyping = false;
    bool mMustMend = false; // the line can't be sent as it is, so the enter key leaves it open
    Mode mMode = kToAll, mLastMode = kToAll;
    BFString mAddressee, mLastAddressee, mLastSender; // names, as others take the slots of who leaves
};
