#include "common/code/ui/BFRootContainer.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/framework/display/BFScreenRegion.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint32_t kShellTexts = 116; // string table that stays loaded while the root exists

} // namespace

const BFHandlerRow<BFRootContainer> BFRootContainer::kRows[] = {
    {kMsgUiPrimaryDown, &BFRootContainer::HandlePrimaryDown},
    {kMsgUiPrimaryUp, &BFRootContainer::HandlePrimaryUp},
    {kMsgUiWheelUp, &BFRootContainer::HandleWheel},
    {kMsgUiWheelDown, &BFRootContainer::HandleWheel},
    {kMsgUiKey, &BFRootContainer::HandleKey},
    {kMsgUiKeyRouting, &BFRootContainer::HandleKey},
    {kMsgUiActivate, &BFRootContainer::HandleActivate},
    {kMsgUiBack, &BFRootContainer::HandleBack},
    {kMsgShowScreen, &BFRootContainer::HandleScreenMessage},
    {kMsgUiCommand, &BFRootContainer::HandleScreenMessage},
    {kMsgUiScreenActivated, &BFRootContainer::HandleScreenMessage},
    {kMsgCloseAllScreens, &BFRootContainer::HandleCloseAll},
};

BFRootContainer::BFRootContainer()
{
    BFStrMgr::Get()->LoadTable(kShellTexts);
}

BFRootContainer::~BFRootContainer()
{
    Unsubscribe();
    BFStrMgr::Get()->UnloadTable(kShellTexts);
}

void BFRootContainer::Subscribe()
{
    RegisterHandlers(*this, kRows);
}

void BFRootContainer::Unsubscribe()
{
    BFScreen::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void BFRootContainer::FitToDisplay()
{
    BFScreen::FitToDisplay();
    if (BFDisplayMgr::Get()) {
        BFScreenRegion::SetFullScreen();
    }
}

void BFRootContainer::Update()
{
    RepeatClick();
    mClickAge += BFClockMgr::Get()->GetSystemTimer().GetFrameTime();
    BFScreen::Update();
    const BFRef<BFComponent> focus = mFocus.CameByKeys() || GetModalScreen() ? nullptr : mFocus.Get();
    if (focus && HitTest(mPointer.x, mPointer.y) != focus.Get()) { // it has moved away from the pointer
        FindAt(mPointer.x, mPointer.y);
    }
    mFocus.DrawFrame();
}

const BFString& BFRootContainer::GetTooltip(const BFComponent& component)
{
    const BFComponent* const parent = component.GetParent();
    return component.GetTooltip().IsEmpty() && parent ? parent->GetTooltip() : component.GetTooltip();
}

void BFRootContainer::SetStatusText(const BFString& text)
{
    if (BFComponent* const line = GetChild(kStatusLine)) {
        if (BFComponent* const label = line->GetChild(1)) {
            label->SetText(text);
        }
    }
}

BFDialogBox* BFRootContainer::FindBox(Child box)
{
    return dynamic_cast<BFDialogBox*>(GetChild(box));
}

BFDialogBox* BFRootContainer::ShowQuestionBox(const Question& question, Child box)
{
    BFDialogBox* const dialog = FindBox(box);
    if (!dialog) {
        return nullptr;
    }
    const bool hasOwner = question.owner != kNone || GetOpenScreens().empty();
    BringToFront(*dialog);
    OpenChild(dialog, true, hasOwner ? question.owner : GetOpenScreens().front()->GetId());
    dialog->SetText(question.text);
    dialog->SetActions(question.onYes, question.onNo);
    dialog->SetCanGoBack(question.canGoBack);
    dialog->SetMainButton(question.focus);
    return dialog;
}

BFDialogBox* BFRootContainer::ShowMessageBox(const BFString& text, std::uint16_t owner,
                                             BFDialogBox::Action onClose, Child box)
{
    BFDialogBox* const dialog = FindBox(box);
    if (!dialog) {
        return nullptr;
    }
    ShowScreenCentered(dialog, owner);
    dialog->SetText(text);
    dialog->SetActions(std::move(onClose), {});
    dialog->SetCanGoBack(box == kMessageBox);
    dialog->SetMainButton("OK");
    return dialog;
}

BFDialogBox* BFRootContainer::ShowTextEntryBox(std::uint16_t owner, std::int16_t maximumLength,
                                               BFDialogBox::TextAction onText, BFDialogBox::Action onCancel)
{
    BFDialogBox* const dialog = FindBox(kTextEntryBox);
    if (!dialog) {
        return nullptr;
    }
    if (auto* const edit = dynamic_cast<BFEditField*>(dialog->FindChildByName("Edit"))) {
        edit->SetMaximumLength(maximumLength);
    }
    ShowScreenCentered(dialog, owner);
    dialog->SetActions({}, std::move(onCancel), std::move(onText));
    dialog->SetCanGoBack(false);
    return dialog;
}

BFDialogBox* BFRootContainer::ShowWaitBox(const BFString& text, std::uint16_t owner,
                                          BFDialogBox::Action onCancel)
{
    BFDialogBox* const dialog = FindBox(kWaitBox);
    if (dialog) {
        ShowScreenCentered(dialog, owner);
        dialog->SetText(text);
        dialog->SetCanGoBack(false);
        if (BFComponent* const cancel = dialog->FindChildByName("Cancel")) {
            cancel->SetVisible(bool(onCancel));
        }
        dialog->SetActions({}, std::move(onCancel));
    }
    return dialog;
}

void BFRootContainer::CloseBox(BFContainer* box)
{
    if (!box) {
        return;
    }
    CloseChild(*box, true);
    for (const BFRef<BFContainer>& screen : GetOpenScreens()) {
        if (screen->IsVisible() && screen->Has(kModal)) {
            BringToFront(*screen);
        }
    }
}

BFContainer* BFRootContainer::GetTopPopup() const
{
    const std::vector<BFRef<BFContainer>>& open = GetOpenScreens();
    return open.empty() || open.back()->GetId() == kHud ? nullptr : open.back().Get();
}

BFContainer* BFRootContainer::FindScreen(std::uint32_t index)
{
    BFComponent* const child = GetChild(index);
    return child ? child->AsContainer() : nullptr;
}

BFComponent* BFRootContainer::FindVisible(std::uint32_t child)
{
    BFComponent* const found = GetChild(child);
    return found && found->IsVisible() ? found : nullptr;
}

bool BFRootContainer::HandleForTopScreen(const BFGameMessage& message)
{
    return !GetOpenScreens().empty() && BFRef(GetOpenScreens().back())->HandleMessage(message);
}
