#include "code/shell/hud/HUDHintBox.h"

#include "code/main/OzeInputMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/BFKeyCapturePanel.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

bool AreHintsWanted()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.GetOptions()->mGame.mDisplayHints &&
           !(state.IsMultiplayer() ? state.GetGameInfo().HasOneTeam() : state.IsGameMode5());
}

// Empty if there is no such action.
BFString GetKeyOf(const BFString& action)
{
    const std::int32_t id = KeyMapping::FindActionId(action);
    std::int32_t key = -1, second = -1;
    const bool isBound = id != -1 && OzeInputMgr::Get()->GetCurrentMapping().FindBinding(id, key, second);
    const BFString name = isBound ? GetNameOfKey(key != -1 ? key : second) : BFString();
    return isBound && name.IsEmpty() ? GetNameOfAction(id) : name; // another action may have taken its keys
}

} // namespace

const BFHandlerRow<HUDHintBox> HUDHintBox::kRows[] = {{kMsgShowHint, &HUDHintBox::OnHint}};

void HUDHintBox::Subscribe()
{
    HUDTextBox::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDHintBox::Unsubscribe()
{
    HUDTextBox::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDHintBox::OnHint(const BFGameMessage& message)
{
    constexpr float kUsualSeconds = 3;
    Notice hint;
    if (!AreHintsWanted() || !ReadNotice(message, hint)) {
        return;
    }
    if (hint.seconds == 0) {
        hint.seconds = kUsualSeconds;
    }
    hint.text = FillInKeyNames(hint.text);
    Show(hint);
}

BFString FillInKeyNames(const BFString& text)
{
    std::string filled;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t start = rest.find('%'), end = rest.find('%', start + 1);
        filled += rest.substr(0, start);
        if (end == std::string_view::npos || start == std::string_view::npos) {
            return filled + std::string(start < rest.size() ? rest.substr(start) : "");
        }
        const BFString name = rest.substr(start + 1, end - start - 1);
        const BFString key = GetKeyOf(name);
        if (name.IsEmpty()) {
            filled += '%';
        } else if (key.IsEmpty()) { // not an action: stays as it is
            filled += '%' + std::string(name);
            rest.remove_prefix(end);
            continue;
        } else {
            filled += '[' + std::string(key) + ']';
        }
        rest.remove_prefix(end + 1);
    }
    return filled;
}
