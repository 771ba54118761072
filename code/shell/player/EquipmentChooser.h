#pragma once

#include "code/shell/player/EquipmentPage.h"
#include "code/simulation/Loadout.h"

class BFTable;
class GunFile;
enum class WeaponClass : std::uint32_t;

// Lists what may go into one slot of a load-out, by category. A click on an item chooses it.
class EquipmentChooser final : public EquipmentPage {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void Leave() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void ShowSlot(int member, Loadout& loadout, std::size_t slot, bool showsAttachments);
    void SetClassFilter(std::uint32_t playerClass) { mClassFilter = playerClass; } // 0: all classes

private:
    enum class Page { Guns, Things, Attachments };
    struct Category;
    std::span<const Category> GetCategories() const;
    void ShowCategories();
    void SelectCategory(std::uint32_t index);
    void Fill();
    static std::vector<BFString> GetGuns(WeaponClass weapons);
    bool HasGuns(WeaponClass weapons) const; // any that the soldier may carry
    bool MayCarry(const Loadout::Slot& thing) const;
    void FillGuns(WeaponClass weapons);
    void FillItems(std::uint16_t kind);
    void FillAttachments();
    template <class T> void AddThing(const T& file, const Loadout::Slot& thing);
    bool IsForbiddenDevice(const BFString& key) const;
    void ShowDetails() const;
    void OnRowClicked();

    Loadout::Slot& GetThing() const { return mLoadout->mSlots[mSlot]; }
    const GunFile* GetGun() const;
    void SetGun(const BFString& file);
    void SetAttachment(std::int32_t configuration);
    void SetThing(std::uint16_t kind, const BFString& file);
    void OnChanged();

    BFTable* mList = nullptr;     // a child
    std::vector<BFString> mFiles; // indexed by row key
    Page mPage = Page::Guns;
    std::uint32_t mCategory = 0; // index within the page
    std::size_t mSlot = 0;
    int mMember = -1;            // index in the squad
    Loadout* mLoadout = nullptr; // not owned
    std::uint32_t mClassFilter = 0;
};
