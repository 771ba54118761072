#include "code/shell/multiplayer/StatusTextPanel.h"

#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTextComponent.h"

namespace {

enum Child : std::uint32_t { kTitle, kMedal, kHolder, kReason };

} // namespace

void StatusTextPanel::SetTextOf(std::uint32_t child, const BFString& text)
{
    if (BFComponent* const label = GetChild(child)) {
        label->SetText(text);
    }
}

void StatusTextPanel::SetState(std::uint16_t state)
{
    constexpr std::uint32_t kFirstHelp = TextId(104, 115);
    if (BFComponent* const medal = GetChild(kMedal)) {
        medal->SetState(state);
    }
    SetTooltipId(kFirstHelp + state);
}

void StatusTextPanel::SetVisible(bool on)
{
    const auto* const holder = dynamic_cast<const BFTextComponent*>(GetChild(kHolder));
    ShellPanel::SetVisible(on && holder && !holder->GetText().IsEmpty());
}

void StatusTextPanel::ShowAward(const BFString& title, const BFString& holder, const BFString& reason)
{
    SetTextOf(kTitle, title);
    SetTextOf(kHolder, holder);
    SetTextOf(kReason, reason);
}

void StatusTextPanel::Leave()
{
    if (LeaveOnce()) {
        ShowAward({}, {}, {});
    }
}
