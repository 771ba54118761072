#include "code/shell/options/OptionsMenu.h"
#include "code/shell/options/OptionsTabAudio.h"
#include "code/shell/options/OptionsTabControls.h"
#include "code/shell/options/OptionsTabGame.h"
#include "code/shell/options/OptionsTabMultiplayer.h"
#include "code/shell/options/OptionsTabVideo.h"
#include "common/code/ui/BFComponentFactory.h"

namespace {

constexpr BFComponentKind kKinds[] = {
    {53, &BFNewComponent<OptionsMenu>},           {54, &BFNewComponent<OptionsTabVideo>, 32},
    {55, &BFNewComponent<OptionsTabAudio>, 17},   {56, &BFNewComponent<OptionsTabGame>, 9},
    {57, &BFNewComponent<OptionsTabControls>, 8}, {58, &BFNewComponent<OptionsTabMultiplayer>, 13},
};

[[maybe_unused]] const bool sIsAdded = (BFAddComponentKinds(kKinds), true);

} // namespace
