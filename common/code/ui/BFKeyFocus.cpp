#include "common/code/ui/BFKeyFocus.h"

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFNumberBox.h"
#include "common/code/ui/BFRowList.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFTable.h"

#include <limits>

namespace {

using Stops = std::vector<BFComponent*>;

bool IsStop(const BFComponent& component)
{
    const auto* const list = dynamic_cast<const BFRowList*>(&component);
    const bool isNumber = dynamic_cast<const BFNumberBox*>(&component);
    return component.IsEnabled() &&
           (list ? !list->IsEmpty() : isNumber || component.Has(BFComponent::kFocusable));
}

bool IsWhole(const BFComponent& component) // a single stop, whatever its children
{
    return dynamic_cast<const BFRowList*>(&component) || dynamic_cast<const BFNumberBox*>(&component);
}

bool IsHead(const BFComponent& component) // a table's column head
{
    return component.Has(BFComponent::kFocusable) && dynamic_cast<const BFTable*>(component.GetParent());
}

BFComponent* GetWhole(BFComponent* component) // the pointer may be on one of its children
{
    if (component && IsHead(*component)) {
        return component;
    }
    BFComponent* whole = component;
    for (; component; component = component->GetParent()) {
        whole = IsWhole(*component) ? component : whole;
    }
    return whole;
}

void FindStops(BFComponent& component, Stops& stops)
{
    if (!component.IsVisible() || component.Has(BFComponent::kIgnoresPointer)) {
        return;
    }
    if (IsStop(component)) {
        stops.push_back(&component);
    }
    BFContainer* const container = component.AsContainer();
    for (std::uint32_t i = 0; container && i < container->GetChildCount(); ++i) {
        BFComponent* const child = container->BFContainer::GetChild(i); // BFScreen::GetChild would load it
        if (child && (!IsWhole(component) || IsHead(*child))) {
            FindStops(*child, stops);
        }
    }
}

Stops FindStops(BFScreen& root)
{
    Stops stops;
    BFContainer* const modal = root.GetModalScreen();
    FindStops(modal ? *modal : static_cast<BFComponent&>(root), stops);
    return stops;
}

// The selected entry of the topmost menu, or its first one.
BFComponent* FindStart(const BFScreen& root, const Stops& stops)
{
    const BFContainer* const menu =
        root.GetOpenScreens().empty() ? nullptr : root.GetOpenScreens().back().Get();
    BFComponent* start = nullptr;
    for (BFComponent* const stop : stops) {
        if (stop->GetParent() == menu) {
            if (stop->GetState() == BFButton::kSelectedState) {
                return stop;
            }
            start = start ? start : stop;
        }
    }
    return start || stops.empty() ? start : stops.front();
}

struct Box {
    explicit Box(const BFComponent& component)
        : left(component.GetPosition().x), top(component.GetPosition().y), right(left + component.GetWidth()),
          bottom(top + component.GetHeight())
    {
    }
    int left, top, right, bottom;
};

constexpr int kOutOfReach = std::numeric_limits<int>::max();

// The cost of moving from one stop to another. The weights were tuned on all menus, so that every stop can be
// reached and leads back.
int GetDistance(const Box& from, const Box& to, int direction, bool isSameScreen)
{
    constexpr int kOverlap = 2;     // pixels that neighbours may share
    constexpr int kElsewhere = 500; // penalty for stops off to the side on another screen
    const bool isAcross = direction == kArrowLeft || direction == kArrowRight;
    const int ahead = direction == kArrowLeft    ? from.left - to.right
                      : direction == kArrowRight ? to.left - from.right
                      : direction == kArrowUp    ? from.top - to.bottom
                                                 : to.top - from.bottom;
    const int aside = isAcross ? std::max({0, to.top - from.bottom, from.top - to.bottom})
                               : std::max({0, to.left - from.right, from.left - to.right});
    const int offset = isAcross ? std::abs(to.top - from.top) : std::abs(to.left - from.left);
    const int far = aside > 0 && !isSameScreen ? kElsewhere : 0;
    return ahead < -kOverlap ? kOutOfReach : 4 * ahead + 12 * aside + offset + far;
}

const BFComponent* GetScreen(const BFComponent& component)
{
    const BFComponent* screen = &component;
    while (screen->GetParent() && screen->GetParent()->GetParent()) {
        screen = screen->GetParent();
    }
    return screen;
}

BFComponent* FindNearest(const BFComponent& from, const Stops& stops, int direction)
{
    BFComponent* nearest = nullptr;
    int least = kOutOfReach;
    for (BFComponent* const stop : stops) {
        const int distance = stop == &from ? kOutOfReach
                                           : GetDistance(Box(from), Box(*stop), direction,
                                                         GetScreen(from) == GetScreen(*stop));
        if (distance < least) {
            nearest = stop;
            least = distance;
        }
    }
    return nearest;
}

bool IsPartOf(const BFComponent* component, const BFComponent& whole)
{
    while (component && component != &whole) {
        component = component->GetParent();
    }
    return component != nullptr;
}

} // namespace

BFKeyFocus::BFKeyFocus(BFScreen& root) : mRoot(root) {}

BFKeyFocus::~BFKeyFocus() = default;

void BFKeyFocus::Set(BFComponent& component, bool byKeys)
{
    const BFRef<BFComponent> container = component.GetParent();
    mCameByKeys = byKeys;
    container->SetFocusedChild(&component);
    if (const BFRef<BFComponent> old = std::exchange(mContainer, container); old && old != container) {
        old->SetFocusedChild(nullptr);
    }
}

void BFKeyFocus::SetByPointer(BFComponent* hit)
{
    if (hit && hit->GetParent() && hit->GetParent() != &mRoot) {
        Set(*hit, false);
    } else if (const BFRef<BFComponent> old = std::exchange(mContainer, {})) {
        old->SetFocusedChild(nullptr);
    }
}

BFComponent* BFKeyFocus::Get() const
{
    BFComponent* focus = mContainer ? mContainer->GetFocusedChild() : nullptr;
    const BFContainer* const modal = mRoot.GetModalScreen();
    if (modal && !IsPartOf(focus, *modal)) {
        focus = modal->GetFocusedChild();
    }
    return focus && focus->IsEnabled() && focus->IsShown() ? focus : nullptr;
}

bool BFKeyFocus::Move(int direction)
{
    if (const BFRef<BFDropDown> choice = BFDropDown::GetOpen()) { // an open list keeps the arrow keys
        choice->OnArrowKey(direction);
        if (BFComponent* const item = choice->GetFocusedChild()) {
            Set(*item, true);
        }
        return true;
    }
    const BFRef<BFComponent> from = GetWhole(Get());
    BFRef<BFComponent> user = from;
    while (user && !user->OnArrowKey(direction)) {
        user = IsHead(*user) ? nullptr : user->GetParent();
    }
    const Stops stops = FindStops(mRoot);
    BFComponent* const next = user   ? from.Get()
                              : from ? FindNearest(*from, stops, direction)
                                     : FindStart(mRoot, stops);
    if (next && next->GetParent()) { // the key may have closed its screen
        Set(*next, true);
    }
    return next;
}

bool BFKeyFocus::MoveToNextField()
{
    Stops fields = FindStops(mRoot);
    std::erase_if(
        fields, [](const BFComponent* stop) { return stop->GetComponentType() != BFComponent::kTextEntry; });
    if (fields.empty()) {
        return false;
    }
    const auto now = std::ranges::find(fields, mRoot.GetActiveChild());
    Set(now == fields.end() || now + 1 == fields.end() ? *fields.front() : **(now + 1), true);
    return true;
}

void BFKeyFocus::DrawFrame()
{
    constexpr std::uint16_t kColour = 0x2024; // end colour of a highlighted slider
    constexpr float kGap = 2, kWidth = 2;     // pixels
    if (!CameByKeys()) {
        return;
    }
    if (!mFrame) {
        mFrame = std::make_unique<BFComponentModel>();
        mFrame->SetUp(4, {.texture = {}, .blends = true, .testsAlpha = false});
        mFrame->SetQuadCount(4);
    }
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float x = screen.GetPixelWidth(), y = screen.GetPixelHeight();
    const auto& [left, top, right, bottom] = Get()->GetScreenRect();
    const BFArea inner = {left - kGap * x, top - kGap * y, right + kGap * x, bottom + kGap * y};
    const BFArea outer = {inner.left - kWidth * x, inner.top - kWidth * y, inner.right + kWidth * x,
                          inner.bottom + kWidth * y};
    const BFColor colour = BFColorTable::Get().GetColor(kColour);
    mFrame->SetAllColours(colour, colour);
    mFrame->SetPosition(0, {outer.left, outer.top, outer.right, inner.top});
    mFrame->SetPosition(1, {outer.left, inner.bottom, outer.right, outer.bottom});
    mFrame->SetPosition(2, {outer.left, inner.top, inner.left, inner.bottom});
    mFrame->SetPosition(3, {inner.right, inner.top, outer.right, inner.bottom});
    mFrame->Draw();
}
