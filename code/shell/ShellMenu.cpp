#include "code/shell/ShellMenu.h"

#include "code/main/OzeDataMgr.h"
#include "code/main/OzeInputMgr.h"
#include "code/shell/SaveGamePanel.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LobbyBox.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFListPanel.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"
#include "common/code/ui/OzeUIMgr.h"

namespace {

struct Navigation { // shared, as only one menu closes at a time
    std::uint16_t target = ShellMenu::kNoScreen;
    bool remember = false;
    bool isChanging = false;
} sNavigation;

} // namespace

bool ShellMenu::IsChangingMenus()
{
    return sNavigation.isChanging;
}

// Looks the panels up each time, as the root may unload and reload them.
template <class Action> void ShellMenu::ForEachPanel(Action action) const
{
    for (const std::uint16_t screen : mPanels) {
        if (const BFRef<ShellPanel> panel = FindPanel(screen)) {
            action(*panel);
        }
    }
}

ShellPanel* ShellMenu::FindPanel(std::uint16_t screen) const
{
    const bool isOurs = std::ranges::find(mPanels, screen) != mPanels.end();
    return isOurs ? dynamic_cast<ShellPanel*>(BFScreen::Get()->GetChild(screen)) : nullptr;
}

void ShellMenu::ShowPanel(std::uint16_t screen, bool slides)
{
    if (mIsLeaving) {
        return; // leaving would have to wait for this panel, too
    }
    if (ShellPanel* const panel = FindPanel(screen); panel && !panel->IsVisible()) {
        panel->SetSlidesIn(slides);
        panel->Open();
    }
}

void ShellMenu::DeactivatePanelsExcept(std::int32_t screen)
{
    ForEachPanel([screen](ShellPanel& panel) {
        if (panel.GetId() != screen && panel.IsVisible()) {
            panel.Close();
        }
    });
}

void ShellMenu::SetPanelOwners(ShellMenu* owner)
{
    ForEachPanel([owner](ShellPanel& panel) { panel.SetOwner(owner); });
}

void ShellMenu::SetVisible(bool on)
{
    BFContainer::SetVisible(on);
    if (OzeUIMgr* const ui = OzeUIMgr::Get()) {
        ui->ShowCursor(on);
    }
    if (on) {
        ShellRoot::Get()->ShowRandomBackground();
        SetPanelOwners(this);
        SendLocalNotification(kInputMenu);
        if (BFComponent* const title = FindChildByName("MenuTitle")) {
            title->SetState(BFButton::kSelectedState);
        }
        ForEachPanel([](ShellPanel& panel) { panel.Enter(); });
        ShowPendingReason();
    } else {
        ForEachChild([](BFComponent& child) {
            if (child.IsEnabled()) { // the others keep their disabled look
                child.SetState(BFButton::kNormalState);
            }
        });
        SetPanelOwners(nullptr);
    }
    ShellRoot::Get()->SetStatusText({});
}

void ShellMenu::ShowPendingReason() // why the player is no longer in a multiplayer game
{
    constexpr std::uint16_t kLacksMods = 16, kNoNetwork = 17;
    constexpr std::uint32_t kReasons = TextId(104, 62); // text of reason 0
    if (GetId() < ShellRoot::kMultiplayerMenu || GetId() > ShellRoot::kLanMenu) {
        return;
    }
    ShellRoot& root = *ShellRoot::Get();
    const std::optional<std::uint16_t> reason = root.TakePendingReason();
    if (reason == kLacksMods) {
        ShowMissingMods();
    } else if (reason == kNoNetwork) {
        LobbyBox::TellPortIsTaken(true, GetId());
    } else if (reason) {
        root.ShowMessageBox(BFStrMgr::Get()->GetString(kReasons + *reason), GetId());
    }
}

void ShellMenu::ShowMissingMods()
{
    ShellRoot& root = *ShellRoot::Get();
    if (auto* const box = dynamic_cast<BFListPanel*>(root.GetChild(ShellRoot::kMissingModsBox))) {
        std::vector<BFString> names;
        for (const OzeDataMgr::MissingMod& mod : OzeDataMgr::Get()->GetMissingMods()) {
            names.push_back(mod.mTitle + " " + mod.mVersion);
        }
        box->SetNames(std::move(names));
        root.ShowScreenCentered(box, GetId());
    }
}

void ShellMenu::Close()
{
    BFContainer::Close();
    DeactivatePanelsExcept(-1);
    ForEachPanel([](ShellPanel& panel) { panel.Leave(); });
    mSelected = mPrevious = {};
    mIsLeaving = false;
}

void ShellMenu::GoTo(std::uint16_t screen, bool remember)
{
    sNavigation.target = screen;
    sNavigation.remember = remember;
    mIsLeaving = true;
    ForEachPanel([](ShellPanel& panel) {
        if (panel.IsVisible()) {
            panel.SlideOut();
        }
    });
}

void ShellMenu::Update()
{
    BFContainer::Update();
    if (!mIsLeaving) {
        return;
    }
    bool isPanelVisible = false;
    ForEachPanel([&](const ShellPanel& panel) { isPanelVisible |= panel.IsVisible(); });
    if (!isPanelVisible) {
        FinishLeaving();
    }
}

void ShellMenu::FinishLeaving()
{
    const Navigation way = sNavigation;
    BFScreen& root = *BFScreen::Get();
    OnLeave(way.target);
    root.CloseChild(*this, true);
    if (way.target != kNoScreen) {
        sNavigation.isChanging = true;
        root.OpenChild(root.GetChild(way.target), way.remember, GetId());
        sNavigation.isChanging = false;
    }
}

void ShellMenu::LeaveNow()
{
    OnLeave(kNoScreen);
    BFScreen::Get()->CloseChild(*this, true);
}

void ShellMenu::ReturnToLinked()
{
    const BFComponent* const menu = BFScreen::Get()->GetBackScreen(GetId());
    if (menu && !mIsLeaving) {
        GoTo(menu->GetId(), false);
    }
}

void ShellMenu::EnableButton(std::uint32_t child, std::uint16_t screen, bool on)
{
    if (BFComponent* const button = GetChild(child)) {
        BFComponent* const next = BFScreen::Get()->GetChild(screen);
        button->SetEnabled(on && next && next->GetChild(0));
    }
}

void ShellMenu::SelectButton(std::uint32_t child)
{
    mPrevious = std::exchange(mSelected, GetChild(child));
    if (mSelected) {
        mSelected->SetState(BFButton::kSelectedState);
    }
}

void ShellMenu::ClearSelection()
{
    if (const BFRef<BFComponent> button = std::exchange(mSelected, {})) {
        button->SetState(BFButton::kNormalState);
    }
}

void ShellMenu::RevertSelection()
{
    if (mSelected) {
        mSelected->SetState(BFButton::kNormalState);
    }
    mSelected = std::exchange(mPrevious, {});
    if (mSelected) {
        mSelected->SetState(BFButton::kSelectedState);
    }
}

// Runs the action at once or, if a page has unsaved changes, when the player agrees to lose them.
void ShellMenu::IfPagesMayClose(const std::function<void(ShellMenu&)>& action)
{
    bool isChanged = false;
    ForEachPanel([&](const ShellPanel& panel) { isChanged |= panel.IsVisible() && panel.IsChanged(); });
    if (isChanged) {
        AskToLoseChanges(GetId(), [self = BFRef<ShellMenu>(this), action] { action(*self); });
    } else {
        action(*this);
    }
}

void ShellMenu::FollowButton(const BFComponent& clicked)
{
    if (clicked.GetName() == "MenuTop") {
        ReturnToLinked();
        return;
    }
    if (clicked.GetComponentType() == kButton) {
        if (mSelected) {
            mSelected->SetState(BFButton::kNormalState);
        }
        SelectButton(clicked.GetId());
    }
    OnButton(clicked.GetId());
}

bool ShellMenu::HandleMessage(const BFGameMessage& message)
{
    if (BFComponent* const clicked = GetClicked(message)) {
        const bool isButton = clicked->GetComponentType() == kButton;
        const bool isOpen = isButton && IsTicked(*clicked); // its page is already open
        if (clicked->GetParent() == this && !mIsLeaving && !isOpen) {
            IfPagesMayClose([button = BFRef(clicked)](ShellMenu& self) { self.FollowButton(*button); });
        }
        return true;
    }
    switch (message.GetID()) {
    case kMsgUiPointerNotice1:
    case kMsgUiPointerNotice2:
        return true;
    case kMsgUiBackKey:
        if (!mIsLeaving) {
            IfPagesMayClose(&ShellMenu::ReturnToLinked);
        }
        return true;
    default:
        return BFContainer::HandleMessage(message);
    }
}

void ShellMenu::SetTextOf(std::string_view child, std::uint32_t text)
{
    if (BFComponent* const label = FindChildByName(child)) {
        label->SetTextId(text);
    }
}

void ShellMenu::ShowSavedGames(bool saves)
{
    if (auto* const games = dynamic_cast<SaveGamePanel*>(FindPanel(ShellRoot::kSaveGamePanel))) {
        games->SetMode(saves ? SaveGamePanel::kSave : SaveGamePanel::kLoad);
    }
    ShowPanel(ShellRoot::kSaveGamePanel, true);
    ShowPanel(ShellRoot::kSavePreviewPanel, true);
}

void ShellMenu::AskToQuit()
{
    constexpr std::uint32_t kQuestion = TextId(104, 104);
    const auto quit = [](BFDialogBox&) { PostToLocalSlot(kMsgQuit, true); };
    RevertSelection();
    ShellRoot::Get()->ShowQuestionBox(
        {.text = BFStrMgr::Get()->GetString(kQuestion), .owner = GetId(), .onYes = quit});
}

// The page below stays open and keeps what the player has typed.
void ShellMenu::ShowModalMessage(const BFString& text)
{
    ShellRoot& root = *ShellRoot::Get();
    if (const BFDialogBox* const box = root.ShowMessageBox(text, GetId())) {
        root.BringToFront(*box); // the box may still show an earlier message
    }
}
