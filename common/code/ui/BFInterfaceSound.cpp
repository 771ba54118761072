#include "common/code/ui/BFInterfaceSound.h"

#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFComponent.h"

void PlayInterfaceSound(std::uint32_t kind)
{
    if (SndMgr* const sound = SndMgr::Get(); sound && kind != BFComponent::kSilent) {
        sound->PlayInterfaceSound(int(kind));
    }
}
