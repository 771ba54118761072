#include "code/shell/player/LoadOutListPanel.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/LoadoutMenu.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/LoadoutProfile.h"
#include "code/shell/player/LoadoutView.h"
#include "code/shell/player/OwnPlayer.h"
#include "code/shell/player/PlayerFiles.h"
#include "code/shell/player/ThingFacts.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFEquipIcon.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t {
    kTitle,
    kList,
    kNameTitle = 3,
    kName,
    kFirstPicture, // a picture and name for each slot; guns have a second pair for the attachment
    kFirstItemPicture = 13,
    kOkButton = 17,
    kDeleteButton,
    kCloseButton
};
enum Text : std::uint32_t {
    kLoadTitle = 335,
    kSaveTitle = 337,
    kSaveText,
    kLoadText,
    kItFailed,
    kCannotWrite = 342,
    kCannotDelete,
    kNeedsName,
    kSaveHelp = 358,
    kLoadHelp,
    kReplaceQuestion = 367,
    kReservedName
};

BFString GetText(Text text)
{
    return BFStrMgr::Get()->GetString(TextId(103, text));
}

} // namespace

void LoadOutListPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kCloseButton || !dynamic_cast<BFTable*>(GetChild(kList)) ||
        !dynamic_cast<BFEditField*>(GetChild(kName))) {
        in.setstate(std::ios::failbit);
    }
}

void LoadOutListPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(kList));
}

LoadoutMenu* LoadOutListPanel::GetMenu() const
{
    return dynamic_cast<LoadoutMenu*>(GetOwner());
}

LoadoutView* LoadOutListPanel::FindView() const
{
    return GetOwner() ? dynamic_cast<LoadoutView*>(GetOwner()->FindPanel(ShellRoot::kLoadoutView)) : nullptr;
}

void LoadOutListPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (!on) {
        return;
    }
    mList->SetVisible(!mSaves);
    GetChild(kNameTitle)->SetVisible(mSaves);
    GetChild(kName)->SetVisible(mSaves);
    GetChild(kDeleteButton)->SetVisible(!mSaves);
    GetChild(kTitle)->SetText(GetText(mSaves ? kSaveTitle : kLoadTitle));
    GetChild(kOkButton)->SetText(GetText(mSaves ? kSaveText : kLoadText));
    GetChild(kOkButton)->SetTooltip(GetText(mSaves ? kSaveHelp : kLoadHelp));
    if (!mSaves) {
        FillList();
        return;
    }
    GetChild(kName)->SetText({});
    SetEditTarget(GetChild(kName));
    const LoadoutView* const view = FindView();
    ShowPreview(view ? view->GetLoadout() : nullptr);
}

void LoadOutListPanel::Update()
{
    const bool isReady = mSaves ? !static_cast<BFEditField*>(GetChild(kName))->GetText().IsEmpty()
                                : mList->GetSelectedItem() >= 0;
    for (const Child child : {kOkButton, kDeleteButton}) {
        if (GetChild(child)->IsEnabled() != isReady) {
            GetChild(child)->SetEnabled(isReady);
        }
    }
    ShellPanel::Update();
}

bool LoadOutListPanel::GetLoadout(const BFString& name, LoadoutProfile& profile)
{
    const bool isGood = LoadoutProfile::Read(name, profile);
    if (!isGood) {
        BFErrorRecord("LoadOutListPanel::GetLoadout") << "Could not open file " << name << '\n';
    }
    return isGood;
}

bool LoadOutListPanel::IsListed(const LoadoutProfile& profile)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& game = state.GetGameInfo();
    if (!state.IsMultiplayer() || !profile.mIsForMatches) {
        return state.IsMultiplayer() == (profile.mIsForMatches != 0);
    }
    const bool isOfClass =
        !game.mAllowClasses || std::uint32_t(profile.mClass) == GetOwnDetails().mPlayerClass;
    const bool wasOneTeam = OzeGameInfo::IsOneTeamType(profile.mGameType);
    return isOfClass &&
           (game.HasOneTeam() || (profile.mTeam == game.GetTeamOfSlot(GetOwnSlot()) && !wasOneTeam));
}

void LoadOutListPanel::FillList()
{
    mList->ClearRows();
    std::uint32_t key = 0;
    for (const BFString& name : PlayerFiles::Loadouts().GetNames()) {
        LoadoutProfile profile;
        if (GetLoadout(name, profile) && IsListed(profile)) {
            mList->AddRow(key++).cells = {name};
        }
    }
    mList->SetEnabled(true);
    mList->SelectIndex(mList->IsEmpty() ? -1 : 0);
    mList->Refill(false);
    ShowSelected();
}

BFString LoadOutListPanel::GetSelectedName() const
{
    const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem());
    return row ? row->cells[0] : BFString();
}

void LoadOutListPanel::ShowSelected()
{
    LoadoutProfile profile;
    const BFString name = GetSelectedName();
    ShowPreview(!name.IsEmpty() && GetLoadout(name, profile) ? &profile.mLoadout : nullptr);
}

void LoadOutListPanel::ShowPreview(const Loadout* loadout)
{
    for (std::uint32_t child = kFirstPicture; child < kOkButton; ++child) {
        GetChild(child)->SetVisible(loadout);
    }
    for (std::uint32_t slot = 0; loadout && slot < loadout->mSlots.size(); ++slot) {
        const Loadout::Slot& thing = loadout->mSlots[slot];
        const ThingLook look = GetThingLook(thing);
        const std::uint32_t picture =
            slot < 2 ? kFirstPicture + 4 * slot : kFirstItemPicture + 2 * (slot - 2);
        ShowEquipIcon(*GetChild(picture), slot, look.picture);
        GetChild(picture + 1)->SetText(look.name);
        if (slot < 2) {
            ShowEquipIcon(*GetChild(picture + 2), slot, GetAttachmentPicture(thing.configuration, slot));
            GetChild(picture + 3)->SetText(GetAttachmentName(thing.configuration));
        }
    }
}

void LoadOutListPanel::CloseList() const
{
    if (const BFRef<LoadoutMenu> menu = GetMenu()) {
        menu->CloseLoadoutList();
    }
}

void LoadOutListPanel::TellFailure(std::uint32_t what, const BFString& name) const
{
    if (LoadoutMenu* const menu = GetMenu()) {
        menu->ShowModalMessage(GetText(kItFailed) + " " + GetText(Text(what)) + " " + name);
    }
}

void LoadOutListPanel::Save()
{
    BFString name = static_cast<BFEditField*>(GetChild(kName))->GetText();
    name.TrimSpaces();
    ShellRoot& root = *ShellRoot::Get();
    if (name.IsEmpty()) {
        TellFailure(kNeedsName, {});
    } else if (LoadoutProfile::IsReservedName(name)) {
        root.ShowMessageBox(GetText(kReservedName), GetId());
    } else if (PlayerFiles::Loadouts().Exists(name)) {
        const auto save = [self = BFRef<LoadOutListPanel>(this), name](BFDialogBox&) {
            self->DoSaveProfile(name);
        };
        root.ShowQuestionBox({.text = GetText(kReplaceQuestion), .owner = GetId(), .onYes = save});
    } else {
        DoSaveProfile(name);
    }
}

void LoadOutListPanel::DoSaveProfile(const BFString& name)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const LoadoutView* const view = FindView();
    const Loadout* const loadout = view ? view->GetLoadout() : nullptr;
    const bool isMatch = state.IsMultiplayer();
    const std::int32_t team = isMatch ? state.GetGameInfo().GetTeamOfSlot(GetOwnSlot()) : -1;
    const bool hasClasses = isMatch && state.GetGameInfo().mAllowClasses;
    const auto playerClass = std::int32_t(hasClasses ? GetOwnDetails().mPlayerClass : 0);
    if (loadout && LoadoutProfile::Write(name, *loadout, team, playerClass)) {
        CloseList();
        return;
    }
    BFErrorRecord("LoadOutListPanel::DoSaveProfile") << "Could not open file " << name << ".load\n";
    TellFailure(kCannotWrite, name + ".load");
}

bool LoadOutListPanel::ApplySelected()
{
    LoadoutProfile profile;
    const BFString name = GetSelectedName();
    const LoadoutView* const view = FindView();
    if (name.IsEmpty() || !view || !view->GetLoadout() || !GetLoadout(name, profile)) {
        return false;
    }
    *view->GetLoadout() = profile.mLoadout;
    if (OzeStateMgr::Get()->IsMultiplayer()) {
        SubmitOwnLoadout();
        LoadoutProfile::SaveClassDefault();
    }
    return true;
}

void LoadOutListPanel::DeleteProfile()
{
    const BFString name = GetSelectedName();
    if (name.IsEmpty()) {
        return;
    }
    if (LoadoutProfile::Delete(name) || !PlayerFiles::Loadouts().Exists(name)) {
        FillList();
        mList->ClearSelection(); // or a double click would also delete the first of the others
        ShowSelected();
        return;
    }
    BFErrorRecord("LoadOutListPanel::DeleteProfile") << "Could not delete file " << name << '\n';
    TellFailure(kCannotDelete, name);
}

bool LoadOutListPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (IsTextConfirmed(message)) {
        Save();
        return true;
    }
    if (!clicked) {
        return ShellPanel::HandleMessage(message);
    }
    if (clicked->GetParent() == mList) {
        ShowSelected();
        return true;
    }
    switch (clicked->GetId()) {
    case kOkButton:
        if (mSaves) {
            Save();
        } else if (ApplySelected()) {
            CloseList();
        }
        break;
    case kDeleteButton:
        DeleteProfile();
        break;
    case kCloseButton:
        CloseList();
        break;
    default:
        break;
    }
    return true;
}
