#include "common/code/ui/HUDConsolePanel.h"

#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "platform/window/Window.h"

namespace {

constexpr std::uint32_t kInput = 1, kNewestLine = 6; // child indices
constexpr int kLineCount = 5;
constexpr std::size_t kMostHistory = 25;

enum VirtualKey {
    kReturn = 13,
    kEscape = 27,
    kPageUp = 33,
    kPageDown = 34,
    kUp = 38,
    kDown = 40,
    kToggleKey = 192 // left of 1; which character it types depends on the layout
};

// Values below 0 wrap around to the end; values beyond the end stop there.
int Wrap(int value, int last)
{
    return value < 0 || value > last ? last : value;
}

int CountLines()
{
    int count = 0;
    while (BFConsole::Get().GetLine(count)) {
        ++count;
    }
    return count;
}

} // namespace

BFEditField* HUDConsolePanel::GetInput()
{
    return dynamic_cast<BFEditField*>(GetChild(kInput));
}

void HUDConsolePanel::SetVisible(bool on)
{
    const bool wasVisible = IsVisible();
    BFContainer::SetVisible(on);
    if (BFEditField* const input = GetInput()) {
        input->SetText({});
        BFScreen::Get()->SetActiveChild(on ? this : nullptr); // all keys come here, not only characters
        SetActiveChild(on ? input : nullptr);
    }
    mIsOpening = mIsToggling = on;
    if (on) {
        win::DropDeadKey(); // otherwise it would swallow the first letter
        SetSize(std::uint16_t(BFScreenMetrics::Get().displayWidth), GetHeight());
    } else if (wasVisible) {
        win::DropDeadKey();
        RequestClose(); // gives the keys back to the game, however it was hidden
    }
}

void HUDConsolePanel::RequestClose()
{
    PostToLocalSlot(kMsgToggleConsole, false);
}

bool HUDConsolePanel::HandleMessage(const BFGameMessage& message)
{
    std::int32_t code = 0;
    message.GetInt(0, code);
    switch (message.GetID()) {
    case kMsgUiKeyDown:
        mIsToggling = code == kToggleKey;
        if (mIsToggling && !mIsOpening) {
            RequestClose();
        }
        return true;
    case kMsgUiKey:
        mIsOpening = false;
        HandleKey(code);
        return true;
    case kMsgUiCharacter:
        return mIsToggling || (GetInput() && GetInput()->HandleMessage(message));
    default:
        return BFContainer::HandleMessage(message);
    }
}

void HUDConsolePanel::HandleKey(std::int32_t virtualKey)
{
    switch (virtualKey) {
    case kReturn:
        return Execute();
    case kEscape:
        return RequestClose();
    case kPageUp:
        return Scroll(kLineCount);
    case kPageDown:
        return Scroll(-kLineCount);
    case kUp:
        return Browse(1);
    case kDown:
        return Browse(-1);
    default:
        break;
    }
}

void HUDConsolePanel::Scroll(int lines)
{
    const bool isNearEnd = mScrolled > 0 && mScrolled + lines < 0; // stops at 0 before wrapping around
    mScrolled = isNearEnd ? 0 : Wrap(mScrolled + lines, std::max(CountLines() - 1, 0));
}

void HUDConsolePanel::Browse(int lines)
{
    mBrowsed = Wrap(mBrowsed + lines, int(mHistory.size()));
    if (BFEditField* const input = GetInput()) {
        input->SetText(mBrowsed == 0 ? BFString() : mHistory[mHistory.size() - std::size_t(mBrowsed)]);
    }
}

void HUDConsolePanel::Execute()
{
    BFEditField* const input = GetInput();
    const BFString line = input ? input->GetText() : BFString();
    if (line.IsEmpty()) {
        return;
    }
    BFConsole& console = BFConsole::Get();
    input->SetText({});
    mBrowsed = mScrolled = 0; // scrolls to the output
    if (mHistory.size() >= kMostHistory) {
        mHistory.clear();
        console.Printf("Command History Reset");
    }
    mHistory.push_back(line);
    console.SetAccessLevel(BFGameStateMgr::Get()->IsMultiplayer() ? 1 : 0);
    console.Execute(true, "%s", line.GetText());
}

void HUDConsolePanel::UpdateScreenRect()
{
    ShowOutput();
    BFContainer::UpdateScreenRect();
    BFFontMgr::Get()->FlushText(); // so that the console covers the text of the HUD
}

void HUDConsolePanel::ShowOutput()
{
    for (int i = 0; i < kLineCount; ++i) {
        const char* const line = BFConsole::Get().GetLine(mScrolled + i);
        if (BFComponent* const label = GetChild(kNewestLine - std::uint32_t(i))) {
            label->SetText(BFString("> ") + (line ? line : ""));
        }
    }
}
