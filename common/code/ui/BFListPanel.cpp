#include "common/code/ui/BFListPanel.h"

#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

void BFListPanel::SetVisible(bool on)
{
    constexpr std::uint32_t kNameTable = 3; // child index
    BFContainer::SetVisible(on);
    if (auto* const table = on ? dynamic_cast<BFTable*>(GetChild(kNameTable)) : nullptr) {
        table->ClearRows();
        for (std::uint32_t i = 0; i < mNames.size(); ++i) {
            table->AddRow(i).cells = {mNames[i]};
        }
        table->Refill(true);
    }
}

void BFListPanel::UpdateScreenRect()
{
    BFContainer::UpdateScreenRect();
    BFFontMgr::Get()->FlushText(); // so that the panel covers the text of the screens below
}

bool BFListPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    const bool isConfirmed = clicked && clicked->IsVisible() && clicked->GetName().StartsWith("OK");
    if (!isConfirmed && message.GetID() != kMsgUiActivate && message.GetID() != kMsgUiBackKey) {
        return BFContainer::HandleMessage(message);
    }
    BFRootContainer::Get()->CloseChild(*this, true);
    PostToLocalSlot(kMsgUiScreenActivated);
    return true;
}
