#include "code/shell/SupplierPage.h"

#include "common/code/ui/BFWidgetMessage.h"

namespace {

constexpr const char* kNames[] = {"Logo_splash", "Logo_splash", "Aldane_A",  "Aldane_B",  "Aldane_C",
                                  "Aldane_D",    "Corrie_A",    "Corrie_B",  "Corrie_C",  "Marr_A",
                                  "Marr_B",      "Marr_C",      "Marr_D",    "Nordvik_A", "Nordvik_B",
                                  "Nordvik_C",   "Quill_A",     "Quill_B",   "Quill_C",   "Quill_D",
                                  "Tessera_A",   "Tessera_B",   "Tessera_C", "Ostrow_A",  "Ostrow_B"};
constexpr int kLast = int(std::size(kNames)) - 1;

} // namespace

void SupplierPage::SetVisible(bool on)
{
    ShellPage::SetVisible(on);
    if (on) {
        mPicture = 0;
        Refresh();
    }
}

void SupplierPage::Refresh()
{
    mPicture = std::clamp(mPicture, 0, kLast);
    GetChild(1)->SetEnabled(mPicture > 0);
    GetChild(2)->SetEnabled(mPicture < kLast);
    GetChild(0)->ChangeTexture("Official_suppliers" + BFString::FormatZeroPadded(mPicture + 1, 2) + "-" +
                                   kNames[mPicture] + ".bfb",
                               true);
    GetChild(0)->SetVisible(true);
}

bool SupplierPage::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPage::HandleMessage(message);
    }
    mPicture += clicked->GetName() == "Next" ? 1 : clicked->GetName() == "Prev" ? -1 : 0;
    Refresh();
    return true;
}
