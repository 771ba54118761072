#include "code/shell/player/CharacterView.h"

#include "code/data/ActorData.h"
#include "code/data/CharacterGameSetFile.h"
#include "code/data/MissionFile.h"
#include "code/data/WeaponSetFile.h"
#include "code/main/OzeDataMgr.h"

namespace {

enum Child : std::uint32_t { kName, kOutfitTitle = 2, kOutfits, kSwitchSide };

} // namespace

void CharacterView::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kSwitchSide) {
        in.setstate(std::ios::failbit);
    }
}

void CharacterView::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    for (const Child child : {kOutfitTitle, kOutfits, kSwitchSide}) { // for matches, and who has others
        GetChild(child)->SetVisible(false);
    }
    if (!on) {
        mSoldier.reset();
    }
}

void CharacterView::Update()
{
    ShellPanel::Update();
    const BFComponent* const place = FindChildByName("Model");
    if (mSoldier && place && IsVisible()) {
        mSoldier->DrawCharacterView(place->GetScreenRect());
    }
}

void CharacterView::ShowMember(const CorvaleTeamSlot& member)
{
    constexpr float kDistance = 3.1f;
    const OzeDataMgr& data = *OzeDataMgr::Get();
    mSoldier.reset();
    const BFRef<ActorData> actor = member.mModelFile.IsEmpty()
                                       ? BFRef<ActorData>()
                                       : data.GenerateActorData(member.mModelFile, member.mGameFile);
    GetChild(kName)->SetText(actor ? actor->mName : BFString());
    if (!actor) {
        return;
    }
    mSoldier = std::make_unique<UICharacterView>(*actor);
    mSoldier->FrameCharacter(UICharacterView::Target::Whole, kDistance);
    const auto* const weapons = data.FindDataFile<WeaponSetFile>(GetDataFileKey(member.mWeaponFile));
    BFString gun;
    std::uint16_t kind = 0;
    if (weapons && weapons->PickRandomItem(WeaponSetFile::kPrimary, gun, kind)) {
        mSoldier->LoadUIGunModel(gun, 0);
    }
}
