#include "code/shell/BFKeyCapturePanel.h"

#include "code/data/KeyMapping.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFInputDeviceMgr.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <cctype>

namespace {

constexpr std::uint32_t kUnnamedText = TextId(103, 121), kActionText = TextId(103, 322),
                        kIsTakenText = TextId(103, 365), kPressKeyText = TextId(103, 366);

} // namespace

BFString GetNameOfAction(std::int32_t action, const char* suffix)
{
    BFString name;
    return KeyMapping::GetActionName(action, name) ? BFStrMgr::Get()->GetKeyedString(name + suffix)
                                                   : BFStrMgr::Get()->GetString(kUnnamedText);
}

BFString GetNameOfKey(std::int32_t key)
{
    constexpr std::string_view kPrefix = "key_"; // starts the names of all keys
    BFString name;
    if (!KeyMapping::GetKeyName(key, name)) {
        return {};
    }
    const bool hasText = BFStrMgr::Get()->HasKey(name);
    const BFString own = hasText ? BFStrMgr::Get()->GetKeyedString(name) : name.From(kPrefix.size());
    const bool isLetter = own.View().size() == 1 && !std::isdigit(own.GetText()[0]); // includes punctuation
    const BFString label = isLetter ? BFInputDeviceMgr::Instance().GetKeyName(key) : BFString();
    return label.IsEmpty() ? own : label; // the key's name follows the player's keyboard layout
}

const BFHandlerRow<BFKeyCapturePanel> BFKeyCapturePanel::kRows[] = {
    {kMsgCaptureKey, &BFKeyCapturePanel::HandleKey}};

void BFKeyCapturePanel::Ask(BFKeyBindings& bindings, std::int32_t action)
{
    mBindings = &bindings;
    SetUserValue(std::uint32_t(action));
}

void BFKeyCapturePanel::Read(std::istream& in)
{
    in.ignore(4); // menu panel records begin with a flag that is unused here
    BFContainer::Read(in);
}

void BFKeyCapturePanel::ShowAnswers(bool on)
{
    for (const char* const name : {"Yes", "No"}) {
        if (BFComponent* const answer = FindChildByName(name)) {
            answer->SetVisible(on);
        }
    }
}

void BFKeyCapturePanel::SetVisible(bool on)
{
    BFContainer::SetVisible(on);
    if (!on) {
        UnregisterHandlers(*this, kRows);
        SendLocalNotification(kInputMenu);
        return;
    }
    RegisterHandlers(*this, kRows);
    ShowAnswers(false);
    const BFString action = GetNameOfAction(std::int32_t(GetUserValue()));
    ShowText(0, BFStrMgr::Get()->FormatWithText(kActionText, action.GetText()));
    ShowText(1, BFStrMgr::Get()->GetString(kPressKeyText));
    SendLocalNotification(kInputKeyCapture);
    mOpeningTime = BFClockMgr::Get()->GetSystemTimer().GetTime();
}

void BFKeyCapturePanel::UpdateScreenRect()
{
    BFContainer::UpdateScreenRect();
    BFFontMgr::Get()->FlushText(); // draws the text of the page below before this panel covers it
}

void BFKeyCapturePanel::ShowText(std::uint32_t child, const BFString& text)
{
    if (BFComponent* const label = GetChild(child)) {
        label->SetText(text);
    }
}

void BFKeyCapturePanel::Unsubscribe()
{
    UnregisterHandlers(*this, kRows);
    BFContainer::Unsubscribe();
}

void BFKeyCapturePanel::HandleKey(const BFGameMessage& message)
{
    if (!mBindings || !message.Read(mKey)) {
        return;
    }
    constexpr float kDoubleClick = 0.5f; // seconds between the releases of a slow one
    const float age = BFClockMgr::Get()->GetSystemTimer().GetTime() - mOpeningTime;
    if (mKey == kKeyLeftMouse && age < kDoubleClick) { // a double click opened the panel
        return;
    }
    if (mBindings->IsKeyFree(std::int32_t(GetUserValue()), mKey)) {
        CloseAndAssign();
        return;
    }
    SendLocalNotification(kInputMenu); // lets the player click an answer
    BFString others;
    for (const std::int32_t other : mBindings->FindOtherActions(std::int32_t(GetUserValue()), mKey)) {
        others += (others.IsEmpty() ? "" : "\", \"") + GetNameOfAction(other);
    }
    ShowText(1, BFStrMgr::Get()->FormatWithText(kIsTakenText, others.GetText()));
    ShowAnswers(true);
}

void BFKeyCapturePanel::CloseAndAssign()
{
    BFScreen::Get()->CloseChild(*this, true);
    mBindings->AssignKey(std::int32_t(GetUserValue()), mKey);
}

bool BFKeyCapturePanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (clicked && clicked->IsVisible()) {
        if (clicked->GetName() == "Yes") {
            CloseAndAssign();
            return true;
        }
        if (clicked->GetName() == "No") {
            BFScreen::Get()->CloseChild(*this, true);
            return true;
        }
    }
    std::int32_t key = 0;
    const bool isEscape = message.GetID() == kMsgUiKey && message.Get(0, key) && key == kKeyEscape;
    if (isEscape || message.GetID() == kMsgUiBackKey) { // escape sends kMsgUiBackKey once answers are shown
        BFScreen::Get()->CloseChild(*this, true);
        return true;
    }
    return BFContainer::HandleMessage(message);
}
