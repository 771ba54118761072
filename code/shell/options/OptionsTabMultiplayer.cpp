/*
 * Edits the player name and chat macros, and submits a changed name during a LAN game. Setup locks
 * the name field while an account is signed in, and the field's enabled state then decides whether
 * GetLinks includes the name. Update notices typing by comparing the texts with mOldTexts, which
 * is taken when the tab is shown and after each Apply.
 */
#include "code/shell/options/OptionsTabMultiplayer.h"

#include "code/network/OzeNetworkMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/player/OwnPlayer.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFTextComponent.h"

namespace {

constexpr std::uint32_t kFields[] = {3, 5, 7, 9, 11}, kDefaultsButton = 12;

} // namespace

std::vector<OptionsTab::Link> OptionsTabMultiplayer::GetLinks(BFBaseOptions& options) const
{
    BFMultiplayerOptions& player = options.mMultiplayer;
    std::vector<Link> links;
    if (HasOwnName()) {
        links.push_back({kFields[0], &player.mPlayerName});
    }
    // Macro i belongs to field i + 1, as the name comes first; kFields has room for four macros.
    for (std::size_t i = 0; i < player.mChatMacros.size(); ++i) {
        links.push_back({kFields[i + 1], &player.mChatMacros[i]});
    }
    return links;
}

bool OptionsTabMultiplayer::HasOwnName() const
{
    return mChildren[kFields[0]]->IsEnabled();
}

void OptionsTabMultiplayer::Setup()
{
    const OzeLobbyClient* const lobby = OzeLobbyClient::Get();
    const bool isSignedIn = lobby && lobby->IsSignedIn();
    // Has to precede the base class's Setup, whose links depend on whether this field is enabled.
    GetChild(kFields[0])->SetEnabled(!isSignedIn);
    if (isSignedIn) {
        GetChild(kFields[0])->SetText(lobby->GetUserName());
    }
    OptionsTab::Setup();
}

OptionsTabMultiplayer::Texts OptionsTabMultiplayer::GetTexts() const
{
    Texts texts;
    for (std::size_t i = 0; i < texts.size(); ++i) {
        texts[i] = dynamic_cast<const BFTextComponent&>(*mChildren[kFields[i]]).GetText();
    }
    // Only the name is trimmed, so one made of spaces counts as empty in Update.
    texts[0].TrimSpaces();
    return texts;
}

void OptionsTabMultiplayer::SetVisible(bool on)
{
    OptionsTab::SetVisible(on);
    if (on) {
        mOldTexts = GetTexts();
    }
}

void OptionsTabMultiplayer::Update()
{
    OptionsTab::Update();
    const Texts texts = GetTexts();
    // An empty name is reported even when unchanged, which keeps the button disabled; closing the
    // menu still applies it.
    if (IsVisible() && (texts[0].IsEmpty() || texts != mOldTexts)) {
        EnableApply(!texts[0].IsEmpty());
    }
}

void OptionsTabMultiplayer::Apply()
{
    OptionsTab::Apply();
    BFString& name = GetOptions().mMultiplayer.mPlayerName;
    name.TrimSpaces();
    // Reached with an empty name when the menu is closed; the default name takes its place.
    if (name.IsEmpty()) {
        name = BFMultiplayerOptions().mPlayerName;
    }
    if (HasOwnName()) {
        GetChild(kFields[0])->SetText(name);
    }
    mOldTexts = GetTexts();
    const OzeNetworkMgr* const network = OzeNetworkMgr::Get();
    const bool isNameFree = network && network->IsLanGame(); // online, the account's name is used
    if (BFGameStateMgr::Get()->IsMultiplayer() && isNameFree) {
        OzePlayerDetails& player = GetOwnDetails();
        // Details are submitted only when the name differs, not on each Apply.
        if (player.mName != name) {
            player.mName = player.mDisplayName = name;
            SubmitOwnDetails();
        }
    }
}

void OptionsTabMultiplayer::RestoreDefaults()
{
    const BFMultiplayerOptions defaults;
    GetOptions().mMultiplayer.mPlayerName = defaults.mPlayerName;
    GetOptions().mMultiplayer.mChatMacros = defaults.mChatMacros;
    Setup();
}

void OptionsTabMultiplayer::OnButton(const BFComponent& clicked)
{
    if (clicked.GetId() == kDefaultsButton) {
        RestoreDefaults();
    } else {
        EnableApply();
    }
}
