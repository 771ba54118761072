#include "code/shell/player/CharacterEditPanel.h"

#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/CharacterFiles.h"
#include "code/shell/player/CustomCharacterPanel.h"
#include "code/shell/player/PlayerFiles.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFText.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFSlider.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

// A slider, which counts from 1.
struct CharacterEditPanel::Choice {
    std::uint32_t child;
    bool isOption;     // else a feature
    std::size_t index; // index in OzePlayerLook
    Target target;     // shown while the slider moves
};

const CharacterEditPanel::Choice CharacterEditPanel::kChoices[] = {
    {8, false, 0, Target::Whole}, {10, false, 4, Target::Arm}, {12, false, 5, Target::Whole},
    {15, false, 2, Target::Face}, {17, true, 0, Target::Face}, {19, true, 1, Target::Face},
    {21, true, 2, Target::Face}};

namespace {

enum Child : std::uint32_t { kName = 1, kSide = 4, kGender = 6, kSaveButton = 22 };

} // namespace

void CharacterEditPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    const bool hasSliders = std::ranges::all_of(
        kChoices, [this](const Choice& choice) { return dynamic_cast<BFSlider*>(GetChild(choice.child)); });
    mName = dynamic_cast<BFEditField*>(GetChild(kName));
    if (!hasSliders || !mName || !dynamic_cast<BFDropDown*>(GetChild(kSide)) ||
        !dynamic_cast<BFDropDown*>(GetChild(kGender))) {
        in.setstate(std::ios::failbit);
    }
}

void CharacterEditPanel::Enter()
{
    if (EnterOnce()) {
        return;
    }
    auto& sides = static_cast<BFDropDown&>(*GetChild(kSide));
    sides.SetItemById(0, TextId(103, 149), 1); // keys are the record's values
    sides.SetItemById(1, TextId(103, 150), 0);
    auto& genders = static_cast<BFDropDown&>(*GetChild(kGender));
    genders.SetItemById(0, TextId(103, 79), OzePlayerLook::kMale);
    genders.SetItemById(1, TextId(103, 80), OzePlayerLook::kFemale);
    mCharacter = {};
    mCharacter.mIsCorvale = 1;
    RefreshControls();
}

void CharacterEditPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    mName->SetText(mCharacter.mName);
    mIsChanged = false;
    if (on) {
        RefreshModel(Target::Whole);
    } else {
        mSoldier.reset();
    }
}

void CharacterEditPanel::Update()
{
    ShellPanel::Update();
    const BFComponent* const place = FindChildByName("Model");
    if (mSoldier && place && IsVisible()) {
        mSoldier->DrawCharacterView(place->GetScreenRect());
    }
}

bool CharacterEditPanel::IsChanged() const
{
    return mIsChanged || mName->GetText() != mCharacter.mName;
}

std::uint8_t& CharacterEditPanel::GetValue(const Choice& choice)
{
    return choice.isOption ? mCharacter.mOptions[choice.index] : mCharacter.mFeatures[choice.index];
}

void CharacterEditPanel::RefreshControls()
{
    static_cast<BFDropDown*>(GetChild(kSide))->SelectByKey(mCharacter.mIsCorvale);
    static_cast<BFDropDown*>(GetChild(kGender))->SelectByKey(std::uint32_t(mCharacter.mGender));
    for (const Choice& choice : kChoices) {
        auto& slider = static_cast<BFSlider&>(*GetChild(choice.child));
        slider.SetLimits(
            1, (choice.isOption ? GetOptionChoices : GetFeatureChoices)(choice.index, mCharacter.mGender));
        slider.SetUserValue(GetValue(choice) + 1u);
    }
}

void CharacterEditPanel::RefreshModel(Target target)
{
    mSoldier = UICharacterView::LoadCustomCharacter(GetLook(mCharacter));
    if (mSoldier) {
        mSoldier->FrameCharacter(target, target == Target::Whole ? 4.0f : 1.0f);
    }
}

void CharacterEditPanel::LoadRecord(const CustomCharacter& character)
{
    mCharacter = character;
    mFile = character.mName;
    mCharacter.mFeatures[0] = 0;
    mName->SetText(mCharacter.mName);
    mIsChanged = false;
    RefreshControls();
    RefreshModel(Target::Whole);
}

void CharacterEditPanel::NewCharacter()
{
    constexpr std::uint32_t kNewName = TextId(103, 345);
    CustomCharacter character;
    character.mName = BFStrMgr::Get()->GetString(kNewName);
    character.mIsCorvale = 1;
    LoadRecord(character);
    mFile.Clear();
    mName->Suggest(character.mName);
    SetEditTarget(mName);
}

void CharacterEditPanel::SaveChanges()
{
    constexpr std::uint32_t kReplaceQuestion = TextId(103, 367);
    BFString name = mName->GetText();
    name.TrimSpaces();
    if (name.IsEmpty()) {
        return;
    }
    if (EqualsAnyCase(name, mFile) || !PlayerFiles::Characters().Exists(name)) {
        Save(name);
        return;
    }
    const auto save = [self = BFRef<CharacterEditPanel>(this), name](BFDialogBox&) { self->Save(name); };
    ShellRoot::Get()->ShowQuestionBox(
        {.text = BFStrMgr::Get()->GetString(kReplaceQuestion), .owner = GetId(), .onYes = save});
}

void CharacterEditPanel::Save(const BFString& name)
{
    mCharacter.mName = name;
    if (!SaveCharacterFile(mCharacter)) {
        BFErrorRecord("CharacterEditPanel::Save")
            << "Could not open file " << PlayerFiles::Characters().GetPath(name) << '\n';
        TellFileFailure(FileFailure::CannotWrite, name + ".ccr", GetId());
        return;
    }
    mFile = name;
    mName->SetText(name); // without the blanks that the player may have typed
    mIsChanged = false;
    auto* const list = dynamic_cast<CustomCharacterPanel*>(
        GetOwner() ? GetOwner()->FindPanel(ShellRoot::kCustomCharacterPanel) : nullptr);
    if (list) {
        list->FillList(name);
    }
}

void CharacterEditPanel::OnListChanged(std::uint32_t child)
{
    const std::uint32_t key = static_cast<BFDropDown*>(GetChild(child))->GetSelectedKey();
    if (child == kSide) {
        mCharacter.mIsCorvale = std::uint8_t(key);
    } else if (child == kGender) {
        mCharacter.mGender = std::int32_t(key);
        mCharacter.mOptions[0] = mCharacter.mOptions[1] = 0; // hair
        if (mCharacter.mFeatures[2] >= GetFeatureChoices(2, mCharacter.mGender)) {
            mCharacter.mFeatures[2] = 0;
        }
    }
    mIsChanged = true;
    RefreshControls();
    RefreshModel(Target::Whole);
}

void CharacterEditPanel::OnSliderMoved(std::uint32_t child)
{
    const auto choice = std::ranges::find(kChoices, child, &Choice::child);
    if (choice != std::end(kChoices)) {
        GetValue(*choice) = std::uint8_t(GetChild(child)->GetUserValue() - 1);
        mIsChanged = true;
        RefreshModel(choice->target);
    }
}

bool CharacterEditPanel::HandleMessage(const BFGameMessage& message)
{
    std::uint16_t child = 0;
    if (message.GetID() == kMsgUiSelectionChanged && message.Get(0, child)) {
        OnListChanged(child);
        return true;
    }
    if (message.GetID() == kMsgUiValueChanged && message.Get(0, child)) {
        OnSliderMoved(child);
        return true;
    }
    const BFComponent* const clicked = GetClicked(message);
    if (!IsTextConfirmed(message) && (!clicked || clicked->GetId() != kSaveButton)) {
        return ShellPanel::HandleMessage(message);
    }
    SaveChanges();
    return true;
}
