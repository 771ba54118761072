#include "code/shell/player/CharacterEditPanel.h"
#include "code/shell/player/CharacterSelectionPanel.h"
#include "code/shell/player/CharacterView.h"
#include "code/shell/player/ClassListPanel.h"
#include "code/shell/player/CustomCharacterPanel.h"
#include "code/shell/player/EquipmentChooser.h"
#include "code/shell/player/LoadOutListPanel.h"
#include "code/shell/player/LoadoutActionBar.h"
#include "code/shell/player/LoadoutView.h"
#include "code/shell/player/SquadMemberBar.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {69, &BFNewComponent<ClassListPanel>},       {70, &BFNewComponent<CharacterView>},
    {71, &BFNewComponent<SquadMemberBar>},       {72, &BFNewComponent<LoadoutView>},
    {75, &BFNewComponent<EquipmentChooser>},     {126, &BFNewComponent<CharacterSelectionPanel>},
    {127, &BFNewComponent<CharacterEditPanel>},  {128, &BFNewComponent<CustomCharacterPanel>},
    {129, &BFNewComponent<LoadoutActionBar>, 2}, {130, &BFNewComponent<LoadOutListPanel>},
};

[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
