#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector4.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFRootContainer.h"

void BFRootContainer::RefreshHUDThemeColors()
{
    const auto toARGB = [](const BFVector4& colour) {
        return BFColor{colour.x, colour.y, colour.z, colour.w}.ToARGB();
    };
    const BFBaseOptions& options = *BFGameStateMgr::Get()->GetOptions();
    PostToLocalSlot(kMsgHudBackgroundColour, toARGB(options.GetHudThemeBackground()));
    PostToLocalSlot(kMsgHudForegroundColour, toARGB(options.GetHudThemeForeground()));
}
