#include "common/code/ui/BFEquipIcon.h"

#include "common/code/core/BFFileSystem.h"

bool HasEquipIcon(const BFString& item)
{
    BFString path;
    return BFFileSystem::Get().FindFileInDirectory(item, "equip_icons/", path, false);
}

void ShowEquipIcon(BFComponent& icon, std::size_t slot, const BFString& item)
{
    constexpr std::array kPlaceholders = {"smg_dummy.bfb", "p_dummy.bfb", "eq_dummy.bfb", "eq_dummy.bfb"};
    icon.ChangeTexture(HasEquipIcon(item) ? item : kPlaceholders[slot], true);
}
