#include "code/data/UserProfile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/TestGame.h"
#include "code/online/LobbyEvents.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <gmock/gmock.h>

namespace {

TEST(AccountPanel, SavesOneAccountPerNameWithTheLatestPassword)
{
    const SampleFolder folder;
    const TestGame game;
    BFComponent& panel = *ShellRoot::Get()->GetChild(ShellRoot::kAccountPanel);
    const struct {
        LobbyEvent event;
        const char *name, *password;
    } kCases[] = {{kLobbySignedIn, "Ann", "old"},
                  {kLobbySignedIn, "Ben", "his"},
                  {kLobbySignedIn, "Ann", "new"},
                  {kLobbyAccountCreated, "Ben", "newer"}};
    for (const auto& c : kCases) {
        panel.SetVisible(true);
        panel.AsContainer()->GetChild(2)->SetText(c.name);
        panel.AsContainer()->GetChild(4)->SetText(c.password);
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(c.event), true);
        panel.SetVisible(false);
    }
    std::vector<std::string> rows;
    for (const UserAccount& account : OzeDataMgr::Get()->GetUserProfile().GetAccounts()) {
        if (!account.mName.IsEmpty()) {
            rows.push_back(account.mName.GetText() + std::string(" ") + account.mPassword.GetText());
        }
    }
    EXPECT_THAT(rows, testing::ElementsAre("Ann new", "Ben newer"));
}

} // namespace
