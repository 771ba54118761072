/*
 * Turns a kind byte into a new component by indexing a table with one slot for each of the 256
 * byte values. The table is built on first use from the engine's rows in kKinds;
 * BFAddComponentKinds then fills further slots. BFCreateComponent and BFGetFewestChildren read the
 * same slots, so a kind has to be added before a record that uses it is read.
 */
#include "common/code/ui/BFComponentFactory.h"

#include "common/code/ui/BFArmedPanel.h"
#include "common/code/ui/BFArrowBarButton.h"
#include "common/code/ui/BFBarButton.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFCellIcon.h"
#include "common/code/ui/BFDialogBox.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFEquipButton.h"
#include "common/code/ui/BFFramedLabel.h"
#include "common/code/ui/BFIconButton.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFLetterbox.h"
#include "common/code/ui/BFListPanel.h"
#include "common/code/ui/BFMovieSequence.h"
#include "common/code/ui/BFPagedList.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFScreenFader.h"
#include "common/code/ui/BFScrollBar.h"
#include "common/code/ui/BFSlider.h"
#include "common/code/ui/BFSlotButton.h"
#include "common/code/ui/BFSpinBox.h"
#include "common/code/ui/BFStaticPanel.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFTeamColourButton.h"
#include "common/code/ui/HUDConsolePanel.h"

#include <array>
#include <cassert>

namespace {

// Row order doesn't matter, only the number does. Numbers left out, such as 20 to 22, stay empty
// and create nothing. These rows leave fewestChildren at 0, so the child count check in
// BFContainer::ReadChild can't fail for them.
constexpr BFComponentKind kKinds[] = {
    {0, &BFNewComponent<BFComponent>},
    {1, &BFNewComponent<BFContainer>},
    {2, &BFNewComponent<BFScreen>},
    {3, &BFNewComponent<BFButton>},
    {4, &BFNewComponent<BFLabel>},
    {5, &BFNewComponent<BFEditField>},
    {6, &BFNewComponent<BFPagedList>},
    {7, &BFNewComponent<BFDropDown>},
    {8, &BFNewComponent<BFTable>},
    {9, &BFNewComponent<BFScrollBar>},
    {10, &BFNewComponent<BFArrowBarButton>},
    {11, &BFNewComponent<BFSlotButton>},
    {12, &BFNewComponent<BFEquipButton>},
    {13, &BFNewComponent<BFBarButton>},
    {14, &BFNewComponent<BFTeamColourButton>},
    {15, &BFNewComponent<BFIconButton>},
    {16, &BFNewComponent<BFFramedLabel>},
    {17, &BFNewComponent<BFCellIcon>},
    {18, &BFNewComponent<BFSlider>},
    {19, &BFNewComponent<BFSpinBox>},
    {23, &BFNewComponent<BFArmedPanel>},
    {24, &BFNewComponent<BFStaticPanel>},
    {28, &BFNewComponent<HUDConsolePanel>},
    {29, &BFNewComponent<BFScreenFader>},
    {31, &BFNewComponent<BFLetterbox>},
    {32, &BFNewComponent<BFDialogBox>},
    {33, &BFNewComponent<BFListPanel>},
    {36, &BFNewComponent<BFMovieSequence>},
};

using Kinds = std::array<BFComponentKind, 256>; // by number

Kinds& GetKinds()
{
    // Being local to the function, the table is complete as soon as anyone asks for it, even
    // during static initialization of another source file.
    static Kinds kinds = [] {
        Kinds made{};
        for (const BFComponentKind& kind : kKinds) {
            // The row for 23 is the 21st in the list but lands in slot 23, which is what lets
            // lookups index directly instead of searching.
            made[kind.number] = kind;
        }
        return made;
    }();
    return kinds;
}

} // namespace

void BFAddComponentKinds(std::span<const BFComponentKind> kinds)
{
    for (const BFComponentKind& kind : kinds) {
        // The engine's rows are already in the table here, so a clash with them is caught as well
        // as one within the given rows. With asserts compiled out, the later row replaces the
        // earlier one.
        assert(!GetKinds()[kind.number].create && "two kinds of components have the same number");
        GetKinds()[kind.number] = kind;
    }
}

BFRef<BFComponent> BFCreateComponent(std::uint8_t kind)
{
    // A byte can't exceed 255, so the index needs no range check. An empty slot has a null create,
    // which becomes a null reference for the caller to test.
    const BFComponentKind& found = GetKinds()[kind];
    return found.create ? found.create() : BFRef<BFComponent>();
}

std::uint32_t BFGetFewestChildren(std::uint8_t kind)
{
    return GetKinds()[kind].fewestChildren;
}
