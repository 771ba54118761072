#include "code/shell/player/EquipmentChooser.h"

#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/ProjectileFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/CharacterView.h"
#include "code/shell/player/LoadoutProfile.h"
#include "code/shell/player/LoadoutView.h"
#include "code/shell/player/OwnPlayer.h"
#include "code/shell/player/SquadMemberBar.h"
#include "code/shell/player/ThingFacts.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

struct EquipmentChooser::Category {
    std::uint32_t text;
    WeaponClass weapons;
    std::uint8_t classes; // player classes that may use it
};

namespace {

constexpr std::uint32_t kTitle = 0, kFirstCategory = 1, kCategoryButtons = 6, kList = 7;

} // namespace

void EquipmentChooser::Read(std::istream& in)
{
    EquipmentPage::Read(in);
    if (!dynamic_cast<BFTable*>(GetChild(kList))) {
        in.setstate(std::ios::failbit);
    }
}

void EquipmentChooser::ResetImageSize()
{
    EquipmentPage::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(kList));
}

void EquipmentChooser::Leave()
{
    if (LeaveOnce()) {
        mLoadout = nullptr;
        mSlot = 0;
        mMember = -1;
        mClassFilter = 0;
    }
}

std::span<const EquipmentChooser::Category> EquipmentChooser::GetCategories() const
{
    using enum WeaponClass;
    static constexpr Category kPrimary[] = {
        {TextId(103, 258), Rifle, clsAssault | clsRecon}, {TextId(103, 259), SubmachineGun, clsRecon},
        {TextId(103, 260), LightMachineGun, clsAssault},  {TextId(103, 261), Shotgun, clsDemo},
        {TextId(103, 262), GrenadeLauncher, clsDemo},     {TextId(103, 263), SniperRifle, clsSniper}};
    static constexpr Category kSecondary[] = {
        {TextId(103, 264), Pistol, clsAssault | clsSniper | clsRecon},
        {TextId(103, 265), MachinePistol, clsSniper | clsRecon | clsDemo},
        {TextId(103, 266), Shotgun, clsAssault | clsDemo}};
    static constexpr Category kThings[] = {{TextId(103, 267), None, 0xFF}, {TextId(103, 268), None, 0xFF}};
    switch (mPage) {
    case Page::Things:
        return kThings;
    case Page::Attachments:
        return {};
    default:
        break;
    }
    if (mSlot > 0) {
        return kSecondary;
    }
    const bool hasSniperRifles = OzeStateMgr::Get()->IsMultiplayer() || HasGuns(SniperRifle);
    return std::span(kPrimary).first(std::size(kPrimary) - !hasSniperRifles);
}

void EquipmentChooser::ShowSlot(int member, Loadout& loadout, std::size_t slot, bool showsAttachments)
{
    mMember = member;
    mLoadout = &loadout;
    mSlot = slot;
    mPage = showsAttachments ? Page::Attachments : slot < 2 ? Page::Guns : Page::Things;
    const std::uint32_t title = showsAttachments ? 256 : slot < 2 ? 254 + std::uint32_t(slot) : 257;
    GetChild(kTitle)->SetTextId(TextId(103, title));

    const std::span<const Category> categories = GetCategories();
    mCategory = 0;
    if (mPage == Page::Things) {
        mCategory = GetThing().kind == Loadout::kThrown ? 0 : 1;
    } else if (const GunFile* const gun = GetGun(); gun && mPage == Page::Guns) {
        const auto found = std::ranges::find(categories, gun->mWeaponClass, &Category::weapons);
        mCategory = found == categories.end() ? 0 : std::uint32_t(found - categories.begin());
    }
    ShowCategories();
    Fill();
}

void EquipmentChooser::ShowCategories()
{
    const std::span<const Category> categories = GetCategories();
    for (std::uint32_t i = 0; i < kCategoryButtons; ++i) {
        BFComponent& button = *GetChild(kFirstCategory + i);
        button.SetVisible(i < categories.size());
        if (i < categories.size()) {
            button.SetTextId(categories[i].text);
            button.SetEnabled((mClassFilter == 0 || (categories[i].classes & mClassFilter) != 0) &&
                              (mPage != Page::Guns || HasGuns(categories[i].weapons)));
        }
    }
    SelectCategory(mCategory);
}

void EquipmentChooser::SelectCategory(std::uint32_t index)
{
    mCategory = index;
    for (std::uint32_t i = 0; i < kCategoryButtons; ++i) {
        if (BFComponent& button = *GetChild(kFirstCategory + i); button.IsEnabled()) {
            button.SetState(i == index ? BFButton::kSelectedState : BFButton::kNormalState);
        }
    }
}

void EquipmentChooser::Fill()
{
    mList->ClearRows();
    mList->SelectIndex(-1);
    mFiles.clear();
    switch (mPage) {
    case Page::Guns:
        FillGuns(GetCategories()[mCategory].weapons);
        break;
    case Page::Things:
        FillItems(mCategory == 0 ? Loadout::kThrown : Loadout::kHandHeld);
        break;
    case Page::Attachments:
        FillAttachments();
        break;
    }
    mList->SetEnabled(true);
    mList->Refill(false);
    ShowDetails();
}

bool EquipmentChooser::MayCarry(const Loadout::Slot& thing) const
{
    const std::uint8_t player = OzeStateMgr::Get()->IsMultiplayer() ? GetOwnSlot() : kNoPlayerSlot;
    return OzeStateMgr::Get()->MayCarry(thing, mSlot, player, mMember);
}

// Adds a row for an item that the soldier may carry. The row of the current item is selected.
template <class T> void EquipmentChooser::AddThing(const T& file, const Loadout::Slot& thing)
{
    if (!MayCarry(thing)) {
        return;
    }
    const auto key = std::uint32_t(mFiles.size());
    mFiles.push_back(thing.file);
    BFTable::Row& row = mList->AddRow(key);
    row.cells = {GetThingLook(thing).name};
    row.picture = file.mUI.mGunPicture;
    if (GetDataFileKey(GetThing().file) == thing.file) {
        mList->SelectKey(key);
    }
}

std::vector<BFString> EquipmentChooser::GetGuns(WeaponClass weapons)
{
    const OzeDataMgr& data = *OzeDataMgr::Get();
    std::vector<BFString> guns;
    for (const BFString& key : data.GetKeys(GunFile::kClassID)) {
        if (const auto* const gun = data.FindDataFile<GunFile>(key); gun && gun->mWeaponClass == weapons) {
            guns.push_back(key);
        }
    }
    return guns;
}

bool EquipmentChooser::HasGuns(WeaponClass weapons) const
{
    return std::ranges::any_of(GetGuns(weapons),
                               [this](const BFString& gun) { return MayCarry({Loadout::kFirearm, gun}); });
}

void EquipmentChooser::FillGuns(WeaponClass weapons)
{
    mList->SetUserValue(Loadout::kFirearm);
    for (const BFString& key : GetGuns(weapons)) {
        AddThing(*OzeDataMgr::Get()->FindDataFile<GunFile>(key), {Loadout::kFirearm, key});
    }
}

bool EquipmentChooser::IsForbiddenDevice(const BFString& key) const
{
    const OzeDataMgr& data = *OzeDataMgr::Get();
    const auto* const item = data.FindDataFile<HandHeldItemFile>(key);
    const Loadout::Slot& other = mLoadout->mSlots[mSlot == 2 ? 3 : 2];
    const auto* const otherItem =
        other.kind == Loadout::kHandHeld ? data.FindDataFile<HandHeldItemFile>(other.file) : nullptr;
    return item->mItemClass == ItemClass::Ram && otherItem && otherItem->mItemClass == ItemClass::Ram;
}

void EquipmentChooser::FillItems(std::uint16_t kind)
{
    const OzeDataMgr& data = *OzeDataMgr::Get();
    mList->SetUserValue(kind);
    if (kind == Loadout::kThrown) {
        for (const BFString& key : data.GetKeys(ProjectileFile::kClassID)) {
            AddThing(*data.FindDataFile<ProjectileFile>(key), {kind, key});
        }
        return;
    }
    for (const BFString& key : data.GetKeys(HandHeldItemFile::kClassID)) {
        if (!IsForbiddenDevice(key)) {
            AddThing(*data.FindDataFile<HandHeldItemFile>(key), {kind, key});
        }
    }
}

void EquipmentChooser::FillAttachments()
{
    constexpr std::uint32_t kRowsOfAttachments = std::uint32_t(-1); // tells BFCellIcon what the rows show
    const GunFile* const gun = GetGun();
    mList->SetUserValue(kRowsOfAttachments);
    for (std::int32_t i = 0; gun && i < std::int32_t(gun->mAttachments.size()); ++i) {
        Loadout::Slot thing = GetThing();
        thing.configuration = i;
        if ((i > 0 && gun->mWeaponClass == WeaponClass::SniperRifle) || !MayCarry(thing)) {
            continue;
        }
        const std::uint32_t key = std::uint32_t(i) | std::uint32_t(mSlot) << 8;
        mList->AddRow(key).cells = {GetAttachmentName(i)};
        if (i == GetThing().configuration) {
            mList->SelectKey(key);
        }
    }
}

const GunFile* EquipmentChooser::GetGun() const
{
    const Loadout::Slot& thing = GetThing();
    return thing.kind == Loadout::kFirearm ? OzeDataMgr::Get()->FindDataFile<GunFile>(thing.file) : nullptr;
}

void EquipmentChooser::SetGun(const BFString& file)
{
    if (GetDataFileKey(GetThing().file) != file) {
        SetThing(Loadout::kFirearm, file);
    }
}

void EquipmentChooser::SetAttachment(std::int32_t configuration)
{
    if (GetThing().configuration != configuration) {
        GetThing().configuration = configuration;
        OnChanged();
    }
}

void EquipmentChooser::SetThing(std::uint16_t kind, const BFString& file)
{
    GetThing() = {kind, file};
    OnChanged();
}

void EquipmentChooser::OnChanged()
{
    if (OzeStateMgr::Get()->IsMultiplayer()) {
        SubmitOwnLoadout();
        LoadoutProfile::SaveClassDefault(); // for a later return to this class or game
    }
    const ShellMenu* const menu = GetOwner();
    if (!menu) {
        return;
    }
    using enum ShellRoot::Screen;
    if (auto* const view = dynamic_cast<LoadoutView*>(menu->FindPanel(kLoadoutView))) {
        view->Refresh();
    }
    if (auto* const squad = dynamic_cast<SquadMemberBar*>(menu->FindPanel(kSquadPanel));
        squad && mMember >= 0) {
        squad->RefreshMemberSlots(std::size_t(mMember));
    }
    if (auto* const soldier = dynamic_cast<CharacterView*>(menu->FindPanel(kCharacterView))) {
        soldier->ShowGun();
    }
}

void EquipmentChooser::ShowDetails() const
{
    if (const ShellMenu* const menu = GetOwner()) {
        mPage == Page::Attachments ? ShowAttachment(*menu, GetThing()) : ShowThing(*menu, GetThing());
    }
}

void EquipmentChooser::OnRowClicked()
{
    const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem());
    if (!row || !mLoadout) {
        return;
    }
    if (mPage == Page::Attachments) {
        SetAttachment(std::int32_t(row->key & 0xFF));
    } else if (mPage == Page::Guns) {
        SetGun(mFiles[row->key]);
    } else {
        SetThing(std::uint16_t(mList->GetUserValue()), mFiles[row->key]);
    }
    ShowDetails();
}

bool EquipmentChooser::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return EquipmentPage::HandleMessage(message);
    }
    if (clicked->GetParent() == mList) {
        OnRowClicked();
    } else if (mLoadout && clicked->GetId() >= kFirstCategory &&
               clicked->GetId() < kFirstCategory + GetCategories().size()) {
        SelectCategory(clicked->GetId() - kFirstCategory);
        Fill();
    }
    return true;
}
