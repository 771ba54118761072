#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFWidgetMessage.h"
#include "platform/window/Window.h"

namespace {

constexpr float kRepeatDelay = 0.25f, kRepeatInterval = 0.05f; // seconds
constexpr float kDoubleClick = 0.3f;                           // longest time between its clicks

// Keys that move the focus. The first two of each row belong to game pads.
struct DirectionKeys {
    std::array<std::int32_t, 3> keys;
    BFArrow direction;
};
constexpr DirectionKeys kDirectionKeys[] = {
    {{25, 53, kKeyUp}, kArrowUp},
    {{26, 54, kKeyDown}, kArrowDown},
    {{27, 55, kKeyLeft}, kArrowLeft},
    {{28, 56, kKeyRight}, kArrowRight},
};

bool IsInDropDown(const BFComponent* component)
{
    while (component && component->GetComponentType() != BFComponent::kComboBox) {
        component = component->GetParent();
    }
    return component != nullptr;
}

} // namespace

BFRef<BFComponent> BFRootContainer::FindAt(int x, int y)
{
    mPointer = {std::int16_t(x), std::int16_t(y)};
    const BFRef<BFComponent> hit = HitTest(mPointer.x, mPointer.y);
    mFocus.SetByPointer(hit.Get());
    return hit.Get() == this ? BFRef<BFComponent>() : hit;
}

void BFRootContainer::Press(BFComponent* component)
{
    if (const BFRef<BFComponent> old = std::exchange(mPressed, component)) {
        old->SetFlag(kPressed, false);
    }
    if (component) {
        component->SetFlag(kPressed, true);
    }
    mNextClick = component && component->Has(kRepeats) ? kRepeatDelay : 0;
}

// Whether this is the second half of a double click that would press what the first half has just opened. It
// would start a match before anyone has joined, or confirm that an account is to be deleted.
bool BFRootContainer::IsStraySecondClick(int x, int y)
{
    constexpr int kSamePlace = 4; // pixels
    return mClicked && mClickAge < kDoubleClick && std::abs(x - mClickPlace.x) <= kSamePlace &&
           std::abs(y - mClickPlace.y) <= kSamePlace &&
           HitTest(mClickPlace.x, mClickPlace.y) != mClicked.Get();
}

void BFRootContainer::HandlePrimaryDown(const BFGameMessage& message)
{
    std::int32_t x = 0, y = 0;
    if (!message.Read(x, y)) {
        return;
    }
    mIsLateClick = IsStraySecondClick(x, y);
    if (mIsLateClick) {
        return;
    }
    const BFRef<BFComponent> hit = FindAt(x, y);
    if (BFDropDown* const open = BFDropDown::GetOpen(); open && !IsInDropDown(hit.Get())) {
        open->CloseList();
    }
    if (hit && hit->IsEnabled()) {
        Press(hit.Get());
        mGrip = {std::int16_t(x - hit->GetPosition().x), std::int16_t(y - hit->GetPosition().y)};
        if (hit->FollowsPointer()) {
            SetActiveChild(hit.Get());
            hit->OnClick(x, y, true);
        }
    }
}

void BFRootContainer::HandlePrimaryUp(const BFGameMessage& message)
{
    std::int32_t x = 0, y = 0;
    if (!message.Read(x, y) || std::exchange(mIsLateClick, false)) {
        return;
    }
    const BFRef<BFComponent> held = mPressed;
    Press(nullptr);
    const BFRef<BFComponent> hit = FindAt(x, y); // wherever the press began
    const bool wasDragged = held && (held->FollowsPointer() || held->HasStyle(kDraggable) ||
                                     (held->Has(kRepeats) && held != hit)); // an arrow of a scroll bar
    if (hit && hit->IsEnabled() && !wasDragged) {
        mClicked = hit;
        mClickPlace = mPointer;
        mClickAge = 0;
        SetActiveChild(hit.Get());
        hit->OnClick(x, y, true);
    }
}

void BFRootContainer::MovePointer(int x, int y)
{
    const BFRef<BFComponent> hit = FindAt(x, y);
    if (const BFRef<BFComponent> held = mPressed) {
        if (held->HasStyle(kDraggable)) {
            const Point place = held->GetPosition();
            const int toTop = 1 - held->GetRelativePosition().y; // MoveRelativeBy ignores moves past the top
            held->MoveRelativeBy(std::int16_t(x - mGrip.x - place.x),
                                 std::int16_t(std::max(y - mGrip.y - place.y, toTop)));
        }
        if (held->FollowsPointer()) {
            held->OnClick(x, y, true);
        }
        held->SetFlag(kPressed, held == hit && held->IsEnabled());
    }
    SetStatusText(hit ? GetTooltip(*hit) : BFString());
}

void BFRootContainer::HandleWheel(const BFGameMessage& message)
{
    const BFRef<BFComponent> hit = HitTest(mPointer.x, mPointer.y);
    if (const BFRef<BFComponent> list = hit ? hit->GetParent() : nullptr;
        list && list->GetComponentType() == kTable) {
        list->HandleMessage(
            *BFGameMessage::Create(kMsgUiScrollStep, message.GetID() == kMsgUiWheelUp ? -1 : 1));
    }
}

void BFRootContainer::RepeatClick()
{
    if (mNextClick == 0) {
        return;
    }
    BFClockMgr& clock = *BFClockMgr::Get();
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    mNextClick -= (state && state->IsHeld() ? clock.GetSystemTimer() : clock.GetGameTimer()).GetFrameTime();
    if (mNextClick > 0) {
        return;
    }
    mNextClick = 0;
    if (const BFRef<BFComponent> held = mPressed; held && held->IsEnabled() && held->IsShown()) {
        mNextClick = kRepeatInterval;
        held->OnClick(held->GetPosition().x, held->GetPosition().y, true);
    }
}

void BFRootContainer::HandleWindowMessage(const win::Event& event)
{
    std::uint16_t id;
    switch (event.message) {
    case win::WM_KEYDOWN:
    case win::WM_SYSKEYDOWN:
        id = kMsgUiKeyDown;
        break;
    case win::WM_KEYUP:
    case win::WM_SYSKEYUP:
        id = kMsgUiKey;
        break;
    case win::WM_CHAR:
        id = kMsgUiCharacter;
        break;
    default:
        return;
    }
    if (id == kMsgUiKeyDown) {
        mHasEndedTyping = false;
    }
    const BFRef<BFComponent> active = GetActiveChild();
    if (active && active->IsShown()) {
        active->HandleMessage(*BFGameMessage::Create(id, event.wParam, event.lParam != 0));
        mHasEndedTyping |= !active->IsShown() || GetActiveChild() != active.Get();
    }
}

// The topmost screen, or its first child that takes keys.
BFComponent* BFRootContainer::FindInputTarget()
{
    for (auto index = mDrawOrder.rbegin(); index != mDrawOrder.rend(); ++index) {
        BFComponent* const screen = mChildren[*index].Get();
        if (!screen || !screen->IsVisible()) {
            continue;
        }
        if (BFContainer* const container = screen->AsContainer()) {
            for (std::uint32_t i = 0; i < container->GetChildCount(); ++i) {
                if (BFComponent* const child = container->GetChild(i); child && child->Has(kTakesKeys)) {
                    return child;
                }
            }
        }
        return screen;
    }
    return nullptr;
}

void BFRootContainer::HandleKey(const BFGameMessage& message)
{
    const BFRef<BFComponent> target = FindInputTarget();
    if (!target) {
        return;
    }
    std::int32_t key = 0;
    std::optional<bool> isPressed;
    if (!message.Read(key, isPressed)) {
        return;
    }
    const auto found = std::ranges::find_if(
        kDirectionKeys, [key](const DirectionKeys& row) { return std::ranges::count(row.keys, key) > 0; });
    if (found != std::end(kDirectionKeys)) {
        const auto navigate = BFGameMessage::Create(kMsgUiCommand, std::int32_t(kNavigate), found->direction);
        const bool isDone =
            !isPressed.value_or(true) || (target->Has(kTakesKeys) && target->HandleMessage(*navigate));
        if (!isDone && mFocus.Move(found->direction)) {
            TypeIntoFocus();
        }
        return;
    }
    switch (key) {
    case kKeyTab:
        if (mFocus.MoveToNextField()) {
            TypeIntoFocus();
        }
        break;
    case kKeyReturn:
        HandleActivate(message);
        break;
    case kKeyNumpadMinus:
        target->HandleMessage(*BFGameMessage::Create(kMsgUiCommand, std::int32_t(kStep), 2, 0));
        break;
    case kKeyNumpadPlus:
        target->HandleMessage(*BFGameMessage::Create(kMsgUiCommand, std::int32_t(kStep), 3, 0));
        break;
    default:
        target->HandleMessage(message);
    }
}

void BFRootContainer::TypeIntoFocus()
{
    BFComponent* const focus = mFocus.Get();
    if (focus && focus->GetComponentType() == kTextEntry) {
        focus->GetParent()->AsContainer()->SetEditTarget(focus);
    } else {
        SetActiveChild(focus);
    }
}

void BFRootContainer::HandleActivate(const BFGameMessage& message)
{
    if (std::exchange(mHasEndedTyping, false)) {
        return; // releasing the key would click the button that opened the box
    }
    const BFRef<BFComponent> focus = mFocus.Get();
    const bool isChosen = focus && (mFocus.CameByKeys() || GetModalScreen());
    if (!isChosen && HandleForTopScreen(message)) {
        return; // e.g. a menu that opens its chat, wherever the pointer is
    }
    if (focus) {
        SetActiveChild(focus.Get());
        if (!focus->FollowsPointer()) {
            focus->Click();
        }
    }
}

bool BFRootContainer::CloseTopmost()
{
    if (BFDropDown* const choice = BFDropDown::GetOpen()) {
        choice->CloseList();
        return true;
    }
    const BFRef<BFContainer> dialog = GetModalScreen();
    if (dialog) {
        dialog->HandleMessage(*BFGameMessage::Create(kMsgUiBackKey));
    }
    return dialog != nullptr;
}
