#include "code/shell/player/ThingFacts.h"

#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/ProjectileFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/shell/ShellMenu.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "common/code/ui/BFCellIcon.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint32_t kFactCount = 5, kFirstWord = 1, kFirstFigure = 6; // children of the page

template <class T> const T* Find(const Loadout::Slot& thing)
{
    return static_cast<const T*>(OzeDataMgr::Get()->GetDataFilePtr(T::kClassID, thing.file).Get());
}

template <class T> ThingLook GetLook(const T* file)
{
    if (!file) {
        return {};
    }
    const BFStrMgr& texts = *BFStrMgr::Get();
    return {texts.HasKey(file->mName) ? texts.GetKeyedString(file->mName) : file->mName,
            file->mUI.mGunPicture};
}

BFString GetRating(std::int32_t rating)
{
    constexpr std::uint32_t kFirst = TextId(103, 81), kHighest = TextId(103, 214);
    return BFStrMgr::Get()->GetString(rating >= 3 ? kHighest : kFirst + std::uint32_t(std::max(rating, 0)));
}

void ShowFacts(const ShellMenu& menu, std::uint32_t firstText, const std::vector<BFString>& figures)
{
    ShellPanel* const page = menu.FindPanel(ShellRoot::kEquipmentFacts);
    if (!page || page->GetChildCount() < kFirstFigure + kFactCount) {
        return;
    }
    for (std::uint32_t i = 0; i < kFactCount; ++i) {
        const bool isTold = i < figures.size();
        page->GetChild(kFirstWord + i)->SetVisible(isTold);
        if (isTold) {
            page->GetChild(kFirstWord + i)->SetTextId(firstText + i);
        }
        page->GetChild(kFirstFigure + i)->SetText(isTold ? figures[i] : BFString());
    }
}

void ShowEffect(const ShellMenu& menu, std::int32_t damage, std::int32_t count)
{
    ShowFacts(menu, TextId(103, 109), {GetRating(damage), std::to_string(count)});
}

} // namespace

ThingLook GetThingLook(const Loadout::Slot& thing)
{
    switch (thing.kind) {
    case Loadout::kFirearm:
        return GetLook(Find<GunFile>(thing));
    case Loadout::kThrown:
        return GetLook(Find<ProjectileFile>(thing));
    case Loadout::kHandHeld:
        return GetLook(Find<HandHeldItemFile>(thing));
    default:
        return {};
    }
}

BFString GetAttachmentName(std::int32_t configuration)
{
    return BFStrMgr::Get()->GetString(TextId(103, 269) + std::uint32_t(configuration));
}

const char* GetAttachmentPicture(std::int32_t configuration, std::size_t slot)
{
    const char* const picture =
        BFCellIcon::GetAttachmentPicture(std::uint32_t(configuration) | std::uint32_t(slot) << 8);
    return picture ? picture : "";
}

void ShowThingName(const ShellMenu& menu, const BFString& name)
{
    ShellPanel* const page = menu.FindPanel(ShellRoot::kEquipmentName);
    if (BFComponent* const label = page ? page->GetChild(1) : nullptr) {
        label->SetText(name);
    }
}

void GunDetails(const ShellMenu& menu, const GunFile* gun, std::int32_t configuration)
{
    if (!gun || configuration < 0 || std::size_t(configuration) >= gun->mAttachments.size()) {
        ShowFacts(menu, 0, {});
        return;
    }
    const ItemConstants::ReloadData& rounds = gun->mAttachments[std::size_t(configuration)].mReload;
    const BFString most = rounds.mMaxAmmo > 0 ? BFString(std::to_string(rounds.mMaxAmmo)) : BFString("---");
    ShowFacts(menu, TextId(103, 104),
              {GetRating(gun->mUI.mDamage), GetRating(gun->mUI.mAccuracy), GetRating(gun->mUI.mRecoil),
               GetRating(gun->mUI.mManeuverability), std::to_string(rounds.mClipSize) + "/" + most});
}

void ProjectileDetails(const ShellMenu& menu, const ProjectileFile* projectile)
{
    projectile ? ShowEffect(menu, projectile->mUI.mDamage, projectile->mCount) : ShowFacts(menu, 0, {});
}

void ItemDetails(const ShellMenu& menu, const HandHeldItemFile* item)
{
    item ? ShowEffect(menu, item->mUI.mDamage, item->mCount) : ShowFacts(menu, 0, {});
}

void ShowThing(const ShellMenu& menu, const Loadout::Slot& thing)
{
    ShowThingName(menu, GetThingLook(thing).name);
    switch (thing.kind) {
    case Loadout::kFirearm:
        GunDetails(menu, Find<GunFile>(thing), thing.configuration);
        break;
    case Loadout::kThrown:
        ProjectileDetails(menu, Find<ProjectileFile>(thing));
        break;
    default:
        ItemDetails(menu, Find<HandHeldItemFile>(thing));
    }
}

void ShowAttachment(const ShellMenu& menu, const Loadout::Slot& thing)
{
    constexpr std::uint32_t kFirstName = TextId(103, 301); // longer names than in the lists
    ShowThing(menu, thing);
    ShowThingName(menu, BFStrMgr::Get()->GetString(kFirstName + std::uint32_t(thing.configuration)));
}
