#pragma once

#include "code/shell/ShellPanel.h"
#include "code/shell/multiplayer/LobbyListener.h"

class BFTable;

// Signs in to the online service, with one of eight saved accounts or a new one.
class AccountPanel final : public ShellPanel, public LobbyListener<AccountPanel> {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void UpdateScreenRect() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void OnLobbyEvent(LobbyEvent event, const BFGameMessage& message);

private:
    void FillAccounts();
    void SelectAccount(int account);
    void SetFields(const BFString& name, const BFString& password);
    void AskToSignIn();
    void LogIn();
    void LogInDone();
    void CreateAccount();
    void DeleteAccount();
    void SaveAccount();
    void KeepFields(); // stores name and password in the profile if "remember" is ticked
    const BFString& GetField(std::uint32_t child);
    void Tell(std::uint32_t text);
    std::uint16_t GetMenuId() const;

    BFTable* mList = nullptr; // child component
    int mFailures = 0;        // failed sign-ins in a row
};
