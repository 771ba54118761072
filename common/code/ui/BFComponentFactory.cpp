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

namespace {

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

using Creators = std::array<BFRef<BFComponent> (*)(), 131>;

Creators& GetCreators()
{
    static Creators creators = [] {
        Creators made{};
        for (const auto& [number, create] : kKinds) {
            made[number] = create;
        }
        return made;
    }();
    return creators;
}

} // namespace

void BFAddComponentKinds(std::span<const BFComponentKind> kinds)
{
    for (const auto& [number, create] : kinds) {
        GetCreators()[number] = create;
    }
}

BFRef<BFComponent> BFCreateComponent(std::uint8_t kind)
{
    const Creators& creators = GetCreators();
    return kind < creators.size() && creators[kind] ? creators[kind]() : BFRef<BFComponent>();
}
