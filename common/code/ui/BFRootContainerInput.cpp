#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFRootContainer.h"
#include "platform/window/Window.h"

namespace {

constexpr float kRepeatDelay = 0.25f, kRepeatInterval = 0.05f; // seconds

// Keys that move the focus. The first two of each row are those of game pads.
struct DirectionKeys {
    std::array<std::int32_t, 3> keys;
    std::int32_t direction;
};
constexpr DirectionKeys kDirectionKeys[] = {
    {{25, 53, kKeyUp}, 2}, {{26, 54, kKeyDown}, 3}, {{27, 55, kKeyLeft}, 0}, {{28, 56, kKeyRight}, 1}};

BFRef<BFGameMessage> MakeCommand(std::initializer_list<std::int32_t> values)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgUiCommand);
    for (const std::int32_t value : values) {
        message->AddInt(value);
    }
    return message;
}

bool IsInDropDown(const BFComponent* component)
{
    while (component && component->GetComponentType() != BFComponent::kComboBox) {
        component = component->GetParent();
    }
    return component != nullptr;
}

// Also its screen, which may have closed while the button was held down.
bool IsShown(const BFComponent* component)
{
    while (component && component->IsVisible() && component != BFRootContainer::Get()) {
        component = component->GetParent();
    }
    return component && component->IsVisible();
}

} // namespace

BFRef<BFComponent> BFRootContainer::FindAt(int x, int y)
{
    mPointer = {std::int16_t(x), std::int16_t(y)};
    const BFRef<BFComponent> hit = HitTest(mPointer.x, mPointer.y);
    if (!hit || hit.Get() == this) {
        return {};
    }
    const BFRef<BFComponent> container = hit->GetParent() == this ? nullptr : hit->GetParent();
    if (container) {
        container->SetFocusedChild(hit.Get());
    }
    if (container != mHoverContainer) {
        if (const BFRef<BFComponent> old = std::exchange(mHoverContainer, container)) {
            old->SetFocusedChild(nullptr);
        }
    }
    return hit;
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

void BFRootContainer::HandlePrimaryDown(const BFGameMessage& message)
{
    std::int32_t x = 0, y = 0;
    if (!message.GetInt(0, x) || !message.GetInt(1, y)) {
        return;
    }
    const BFRef<BFComponent> hit = FindAt(x, y);
    if (BFDropDown* const open = BFDropDown::GetOpen(); open && !IsInDropDown(hit.Get())) {
        open->CloseList();
    }
    if (hit && hit->IsEnabled()) {
        Press(hit.Get());
    }
}

void BFRootContainer::HandlePrimaryUp(const BFGameMessage& message)
{
    std::int32_t x = 0, y = 0;
    if (!message.GetInt(0, x) || !message.GetInt(1, y)) {
        return;
    }
    Press(nullptr);
    const BFRef<BFComponent> hit = FindAt(x, y); // wherever the press began
    if (hit && hit->IsEnabled()) {
        SetActiveChild(hit.Get());
        hit->OnClick(x, y, true);
    }
}

void BFRootContainer::MovePointer(int x, int y)
{
    const Point old = mPointer;
    const BFRef<BFComponent> hit = FindAt(x, y);
    if (!hit) {
        return;
    }
    if (mPressed) {
        if (mPressed->HasStyle(kDraggable)) {
            mPressed->MoveRelativeBy(std::int16_t(x - old.x), std::int16_t(y - old.y));
        }
        mPressed->SetFlag(kPressed, mPressed == hit && hit->IsEnabled());
    }
    SetStatusText(GetTooltip(*hit));
}

void BFRootContainer::HandleWheel(const BFGameMessage& message)
{
    if (mHoverContainer && mHoverContainer->GetComponentType() == kTable) {
        const BFRef<BFGameMessage> step = BFGameMessage::Create(kMsgUiScrollStep);
        step->AddInt(message.GetID() == kMsgUiWheelUp ? -1 : 1);
        BFRef(mHoverContainer)->HandleMessage(*step);
    }
}

void BFRootContainer::RepeatClick()
{
    if (mNextClick == 0) {
        return;
    }
    mNextClick -= BFClockMgr::Get()->GetFrameTime();
    if (mNextClick > 0) {
        return;
    }
    mNextClick = 0;
    if (const BFRef<BFComponent> held = mPressed; held && held->IsEnabled() && IsShown(held.Get())) {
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
    if (const BFRef<BFComponent> active = GetActiveChild()) {
        const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
        message->AddInt(event.wParam);
        message->AddBool(event.lParam != 0);
        active->HandleMessage(*message);
    }
}

// Part of the screen on top, when one of its parts asks for keys.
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
    bool isPressed = true;
    message.GetInt(0, key);
    message.GetBool(1, isPressed);
    const auto direction = std::ranges::find_if(
        kDirectionKeys, [key](const DirectionKeys& row) { return std::ranges::count(row.keys, key) > 0; });
    if (direction != std::end(kDirectionKeys)) {
        if (isPressed) {
            target->HandleMessage(*MakeCommand({kNavigate, direction->direction}));
        }
        return;
    }
    switch (key) {
    case kKeyTab:
        if (target->GetComponentType() == kContainer) {
            target->AsContainer()->FocusNextEditable();
        }
        break;
    case kKeyReturn:
        if (const BFRef<BFComponent> focused = target->GetFocusedChild()) {
            focused->Click();
        }
        break;
    case kKeyNumpadMinus:
        target->HandleMessage(*MakeCommand({kStep, 2, 0}));
        break;
    case kKeyNumpadPlus:
        target->HandleMessage(*MakeCommand({kStep, 3, 0}));
        break;
    default:
        target->HandleMessage(message);
    }
}
