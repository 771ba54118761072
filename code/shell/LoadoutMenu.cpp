#include "code/shell/LoadoutMenu.h"

#include "code/shell/ShellRoot.h"
#include "code/shell/player/LoadOutListPanel.h"
#include "code/shell/player/LoadoutView.h"
#include "code/shell/player/SquadMemberBar.h"

using enum ShellRoot::Screen;

void LoadoutMenu::ReturnToLinked()
{
    if (const ShellPanel* const list = FindPanel(kLoadoutListPanel); list && list->IsVisible()) {
        CloseLoadoutList();
    } else {
        ShellMenu::ReturnToLinked();
    }
}

void LoadoutMenu::OpenLoadoutList(bool saves)
{
    auto* const list = dynamic_cast<LoadOutListPanel*>(FindPanel(kLoadoutListPanel));
    if (!list) {
        return;
    }
    mHiddenByList.clear();
    for (std::uint16_t screen = kCharacterView; screen < kLoadoutListPanel; ++screen) {
        if (ShellPanel* const panel = FindPanel(screen); panel && panel->IsVisible()) {
            panel->Close();
            mHiddenByList.push_back(screen);
        }
    }
    list->SetSaves(saves);
    ShowPanel(kLoadoutListPanel, false);
}

void LoadoutMenu::CloseLoadoutList()
{
    auto* const view = dynamic_cast<LoadoutView*>(FindPanel(kLoadoutView));
    const int member = view ? view->GetMember() : -1;
    if (ShellPanel* const list = FindPanel(kLoadoutListPanel)) {
        list->Close();
    }
    for (const std::uint16_t screen : std::exchange(mHiddenByList, {})) {
        ShowPanel(screen, false);
    }
    if (auto* const squad = dynamic_cast<SquadMemberBar*>(FindPanel(kSquadPanel)); squad && member >= 0) {
        squad->RefreshMemberSlots(std::size_t(member)); // their load-out may have changed
        squad->SelectMember(std::size_t(member));
    } else if (view && view->GetLoadout()) { // in a match, players only edit their own
        view->ShowLoadout(member, *view->GetLoadout(), true);
    }
}
