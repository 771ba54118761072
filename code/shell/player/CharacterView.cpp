#include "code/shell/player/CharacterView.h"

#include "code/data/CharacterGameSetFile.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/player/OwnPlayer.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t { kName, kOutfitTitle = 2, kOutfits, kSwitchSide };

bool IsMatch()
{
    return OzeStateMgr::Get()->IsMultiplayer();
}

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
    const bool isFreeForAll = OzeStateMgr::Get()->GetGameInfo().mGameType == kFreeForAll;
    GetChild(kOutfitTitle)->SetVisible(!IsMatch());
    GetChild(kOutfits)->SetVisible(!IsMatch());
    GetChild(kSwitchSide)->SetVisible(IsMatch() && isFreeForAll);
    if (!on) {
        mSoldier.reset();
    } else if (IsMatch()) {
        ShowLocalPlayer();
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

void CharacterView::ShowMember(std::size_t member)
{
    mMember = member;
    const BFString& file = OzeSimulationMgr::Get()->GetSquadMember(member).mGameFile;
    const auto* const person =
        file.IsEmpty() ? nullptr : OzeDataMgr::Get()->FindDataFile<CharacterGameSetFile>(file);
    GetChild(kName)->SetText(person ? person->mLastName : BFString());
    FillOutfits();
    ShowModel();
}

void CharacterView::ShowLocalPlayer()
{
    GetChild(kName)->SetText(GetOwnDetails().mDisplayName);
    ShowModel();
}

void CharacterView::ShowModel()
{
    constexpr float kDistance = 3.1f;
    const SimInventories::SquadMember& member = OzeSimulationMgr::Get()->GetSquadMember(mMember);
    mSoldier = IsMatch() ? UICharacterView::LoadCustomCharacter(GetOwnDetails().mLook)
                         : UICharacterView::LoadUICharacter(member.mModelFile, member.mGameFile);
    if (mSoldier) {
        mSoldier->FrameCharacter(UICharacterView::Target::Whole, kDistance);
        ShowGun();
    }
}

void CharacterView::ShowGun()
{
    const Loadout& loadout =
        IsMatch() ? GetOwnDetails().mLoadout : OzeSimulationMgr::Get()->GetSquadLoadout(mMember);
    if (mSoldier) {
        mSoldier->LoadUIGunModel(loadout.mSlots[0].file, std::uint32_t(loadout.mSlots[0].configuration));
    }
}

// The files of a member's outfits only differ in their last number: "r_tavrek_01.cms".
void CharacterView::FillOutfits()
{
    constexpr std::uint32_t kFirstText = TextId(103, 312), kMost = 4;
    auto* const list = dynamic_cast<BFDropDown*>(GetChild(kOutfits));
    if (!list) {
        return;
    }
    const BFString own = GetDataFileKey(OzeSimulationMgr::Get()->GetSquadMember(mMember).mModelFile);
    const std::string base(own.View().substr(0, own.View().rfind('_')));
    mOutfits.clear();
    list->ClearItems();
    for (std::uint32_t number = 1; number <= kMost; ++number) {
        const BFString file = base + "_" + BFString::FormatZeroPadded(int(number), 2).GetText() + ".cms";
        if (OzeDataMgr::Get()->GetDataFilePtr(CharacterModelSetFile::kClassID, file)) {
            const auto key = std::uint32_t(mOutfits.size());
            mOutfits.push_back(file);
            list->SetItemById(key, kFirstText + number - 1, key);
            if (file == own) {
                list->Select(key);
            }
        }
    }
}

void CharacterView::TakeOutfit()
{
    const auto* const list = dynamic_cast<const BFDropDown*>(GetChild(kOutfits));
    if (list && list->GetSelectedKey() < mOutfits.size()) {
        OzeSimulationMgr::Get()->GetSquadMember(mMember).mModelFile = mOutfits[list->GetSelectedKey()];
        ShowModel();
    }
}

bool CharacterView::HandleMessage(const BFGameMessage& message)
{
    if (std::uint16_t child = 0;
        message.GetID() == kMsgUiSelectionChanged && message.Get(0, child) && child == kOutfits) {
        TakeOutfit();
        return true;
    }
    if (const BFComponent* const clicked = GetClicked(message); clicked && clicked == GetChild(kSwitchSide)) {
        SwitchOwnTeam();
        return true;
    }
    return ShellPanel::HandleMessage(message);
}
