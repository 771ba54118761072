#include "code/shell/multiplayer/AccountPanel.h"

#include "code/data/UserProfile.h"
#include "code/main/OzeDataMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LobbyBox.h"
#include "code/shell/multiplayer/OnlineAccount.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <istream>

namespace {

enum Child : std::uint32_t {
    kAccounts,
    kName = 2,
    kPassword = 4,
    kConfirmation = 6,
    kRemember,
    kSignIn,
    kForget,
    kNewAccount
};

BFString GetText(std::uint32_t text)
{
    return BFStrMgr::Get()->GetString(text);
}

UserProfile& GetProfile()
{
    return OzeDataMgr::Get()->GetUserProfile();
}

void StopAsking()
{
    if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
        client->RequestStop();
    }
}

} // namespace

void AccountPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    const auto isText = [this](Child field) {
        return dynamic_cast<const BFTextComponent*>(GetChild(field)) != nullptr;
    };
    if (GetChildCount() <= kNewAccount || !dynamic_cast<const BFTable*>(GetChild(kAccounts)) ||
        !isText(kName) || !isText(kPassword) || !isText(kConfirmation)) {
        in.setstate(std::ios::failbit);
    }
}

void AccountPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(kAccounts));
}

void AccountPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    Listen(on);
    if (on) {
        mFailures = 0;
        SetTicked(*GetChild(kRemember), true);
        FillAccounts();
        SelectAccount(GetProfile().mCurrentAccount);
    } else {
        SetFields({}, {}); // clears the password
    }
}

void AccountPanel::FillAccounts()
{
    constexpr std::uint32_t kFree = TextId(103, 5);
    mList->ClearRows();
    std::uint32_t number = 0;
    for (const UserAccount& account : GetProfile().GetAccounts()) {
        mList->AddRow(number++).cells = {account.mName.IsEmpty() ? GetText(kFree) : account.mName};
    }
    mList->SetEnabled(true);
    mList->SelectKey(GetProfile().mCurrentAccount);
    mList->Refill(false);
}

void AccountPanel::SelectAccount(int number)
{
    GetProfile().mCurrentAccount = std::uint8_t(number);
    const UserAccount& account = GetProfile().GetAccounts().at(std::size_t(number));
    SetFields(account.mName.IsEmpty() ? BFString("player") : account.mName, account.mPassword);
    SetEditTarget(GetChild(kName));
}

void AccountPanel::SetFields(const BFString& name, const BFString& password)
{
    GetChild(kName)->SetText(name);
    GetChild(kPassword)->SetText(password);
    GetChild(kConfirmation)->SetText({});
}

const BFString& AccountPanel::GetField(std::uint32_t child)
{
    return static_cast<const BFTextComponent*>(GetChild(child))->GetText();
}

void AccountPanel::UpdateScreenRect()
{
    constexpr std::size_t kShortestName = 3;
    ShellPanel::UpdateScreenRect();
    const auto enable = [this](Child button, bool on) {
        if (GetChild(button)->IsEnabled() != on) {
            GetChild(button)->SetEnabled(on);
        }
    };
    const bool isComplete = GetField(kName).View().size() >= kShortestName && !GetField(kPassword).IsEmpty();
    enable(kSignIn, isComplete);
    enable(kNewAccount, isComplete && !GetField(kConfirmation).IsEmpty());
}

bool AccountPanel::HandleMessage(const BFGameMessage& message)
{
    constexpr std::uint32_t kForgetQuestion = TextId(104, 105);
    if (IsTextConfirmed(message)) {
        const bool isNew = BFComponent::FromMessage(message, 1) == GetChild(kConfirmation);
        ClickComponent(isNew ? kNewAccount : kSignIn);
        return true;
    }
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPanel::HandleMessage(message);
    }
    if (clicked->GetParent() == mList) {
        if (const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem())) {
            SelectAccount(int(row->key));
        }
        return true;
    }
    switch (clicked->GetId()) {
    case kSignIn:
        AskToSignIn();
        break;
    case kForget:
        ShellRoot::Get()->ShowQuestionBox(
            {.text = GetText(kForgetQuestion),
             .onYes = [panel = BFRef<AccountPanel>(this)](BFDialogBox&) { panel->DeleteAccount(); }});
        break;
    case kNewAccount:
        CreateAccount();
        break;
    default:
        break;
    }
    return true;
}

std::uint16_t AccountPanel::GetMenuId() const
{
    return GetOwner() ? GetOwner()->GetId() : kNone;
}

void AccountPanel::Tell(std::uint32_t text)
{
    LobbyBox::Tell(GetText(text), GetMenuId());
}

// The player has to accept the service's rules first.
void AccountPanel::AskToSignIn()
{
    constexpr std::uint32_t kRules = TextId(115, 0);
    ShellRoot::Get()->ShowQuestionBox(
        {.text = GetText(kRules),
         .onYes = [panel = BFRef<AccountPanel>(this)](BFDialogBox&) { panel->LogIn(); }});
}

void AccountPanel::LogIn()
{
    constexpr std::uint32_t kNoPassword = TextId(104, 83), kNoName = TextId(104, 84),
                            kSigningIn = TextId(104, 50);
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    if (GetField(kName).IsEmpty() || GetField(kPassword).IsEmpty()) {
        Tell(GetAccountName().IsEmpty() ? kNoName : kNoPassword);
    } else if (client &&
               client->StartSignIn(GetField(kName).GetText(), GetField(kPassword).GetText(), false)) {
        LobbyBox::Wait(kSigningIn, GetMenuId(), StopAsking);
    }
}

void AccountPanel::CreateAccount()
{
    constexpr std::uint32_t kCreating = TextId(104, 37);
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    if (client && client->StartSignIn(GetField(kName).GetText(), GetField(kPassword).GetText(), true,
                                      GetField(kConfirmation).GetText())) {
        LobbyBox::Wait(kCreating, GetMenuId(), StopAsking);
    }
}

void AccountPanel::OnLobbyEvent(LobbyEvent event, const BFGameMessage& message)
{
    constexpr int kMostFailures = 5;
    constexpr std::uint32_t kAccountReady = TextId(104, 85);
    if (event != kLobbySignedIn && event != kLobbyAccountCreated) {
        return;
    }
    if (!IsLobbyEventDone(message)) {
        std::uint16_t menu = GetMenuId();
        if (event == kLobbySignedIn && ++mFailures >= kMostFailures) {
            menu = ShellRoot::kMainMenu;
            PostToLocalSlot(kMsgReturnToShell, menu);
        }
        LobbyBox::Tell(GetLobbyError(message), menu);
    } else if (event == kLobbySignedIn) {
        LogInDone();
    } else {
        LobbyBox::Tell(GetText(kAccountReady), GetMenuId());
        SaveAccount(); // last, as it may report a failure to save
    }
}

void AccountPanel::LogInDone()
{
    mFailures = 0;
    LobbyBox::Close();
    KeepFields();
    OzeDataMgr::Get()->SaveUserProfile();
    if (ShellMenu* const menu = GetOwner()) {
        menu->GoTo(ShellRoot::kOnlineMenu, true);
    }
}

void AccountPanel::KeepFields()
{
    UserProfile& profile = GetProfile();
    const auto& accounts = profile.GetAccounts();
    const auto known = std::ranges::find(accounts, GetField(kName), &UserAccount::mName);
    const int place = known != accounts.end() ? int(known - accounts.begin()) : profile.FindFreeAccount();
    if (place >= 0 && IsTicked(*GetChild(kRemember))) {
        profile.SetAccountName(std::uint32_t(place), GetField(kName).View());
        profile.SetAccountPassword(std::uint32_t(place), GetField(kPassword).View());
        profile.mCurrentAccount = std::uint8_t(place);
    }
}

void AccountPanel::SaveAccount()
{
    KeepFields();
    OzeDataMgr::Get()->SaveUserProfile();
    FillAccounts();
}

void AccountPanel::DeleteAccount()
{
    UserProfile& profile = GetProfile();
    profile.SetAccountName(profile.mCurrentAccount, {});
    profile.SetAccountPassword(profile.mCurrentAccount, {});
    OzeDataMgr::Get()->SaveUserProfile();
    FillAccounts();
    SelectAccount(profile.mCurrentAccount);
}
