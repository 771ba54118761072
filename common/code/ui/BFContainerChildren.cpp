/*
 * Applies operations to a container and hands them on to its children, so that a whole subtree
 * moves, changes state, loads and is drawn together. Geometry, state and resource calls run the
 * BFComponent version first and then visit the children, which recurse if they are containers.
 * Drawing and hit testing go through mDrawOrder instead, a list of indices into mChildren. Drawing
 * runs from its start to its end and hit testing the other way, so the child drawn last gets the
 * pointer first.
 */
#include "common/code/ui/BFContainer.h"

void BFContainer::SetPosition(std::int16_t x, std::int16_t y)
{
    // The children move by the difference, so the old position must be read before the base call
    // replaces it: from (10, 20) to (15, 18) they move by (5, -2).
    const Point old = mPosition;
    BFComponent::SetPosition(x, y);
    ForEachChild([dx = std::int16_t(x - old.x), dy = std::int16_t(y - old.y)](BFComponent& child) {
        child.MoveBy(dx, dy);
    });
}

void BFContainer::MoveBy(std::int16_t dx, std::int16_t dy)
{
    BFComponent::MoveBy(dx, dy);
    ForEachChild([dx, dy](BFComponent& child) { child.MoveBy(dx, dy); });
}

void BFContainer::UpdateAbsolutePosition()
{
    BFComponent::UpdateAbsolutePosition();
    ForEachChild([](BFComponent& child) { child.UpdateAbsolutePosition(); });
}

void BFContainer::SavePosition()
{
    BFComponent::SavePosition();
    ForEachChild([](BFComponent& child) { child.SavePosition(); });
}

void BFContainer::RestoreSavedPosition()
{
    BFComponent::RestoreSavedPosition();
    ForEachChild([](BFComponent& child) { child.RestoreSavedPosition(); });
}

void BFContainer::Align(std::uint16_t areaWidth, std::uint16_t areaHeight)
{
    BFComponent::Align(areaWidth, areaHeight);
    ForEachChild([areaWidth, areaHeight](BFComponent& child) { child.Align(areaWidth, areaHeight); });
}

BFComponent* BFContainer::HitTest(std::int16_t x, std::int16_t y)
{
    if (!IsVisible()) {
        return nullptr;
    }
    // The index is tested before it is decremented, so three children are tried as 2, 1, 0 and an
    // empty list ends at once. The container's own area counts only if no child is hit.
    for (std::size_t i = mDrawOrder.size(); i-- > 0;) {
        BFComponent* const child = mChildren[mDrawOrder[i]].Get();
        if (child && !child->Has(kIgnoresPointer)) {
            if (BFComponent* const hit = child->HitTest(x, y)) {
                return hit;
            }
        }
    }
    return BFComponent::HitTest(x, y);
}

void BFContainer::SetVisible(bool on)
{
    // Runs before the base call changes the visibility, so an override can still see the old one.
    on ? OnShow() : OnHide();
    SetFocusedChild(nullptr);
    BFComponent::SetVisible(on);
}

void BFContainer::SetEnabled(bool on)
{
    BFComponent::SetEnabled(on);
    ForEachChild([on](BFComponent& child) { child.SetEnabled(on); });
}

void BFContainer::SetState(std::uint16_t state)
{
    BFComponent::SetState(state);
    ForEachChild([state](BFComponent& child) { child.SetState(state); });
}

void BFContainer::OnHide()
{
    ForEachChild([](BFComponent& child) { child.OnHide(); });
}

void BFContainer::CreateResources()
{
    // The flag guards the whole subtree: while it is set, the children are not visited either.
    if (!mResourcesCreated) {
        BFComponent::CreateResources();
        ForEachChild([](BFComponent& child) { child.CreateResources(); });
    }
}

void BFContainer::ReleaseResources()
{
    BFComponent::ReleaseResources();
    ForEachChild([](BFComponent& child) { child.ReleaseResources(); });
}

void BFContainer::ResetImageSize()
{
    BFComponent::ResetImageSize();
    ForEachChild([](BFComponent& child) { child.ResetImageSize(); });
    // Cleared directly, because SetFocusedChild may be overridden to put another child in place of
    // null.
    mFocusedChild = {};
}

void BFContainer::RestartAnimation()
{
    BFComponent::RestartAnimation();
    ForEachChild([](BFComponent& child) { child.RestartAnimation(); });
}

void BFContainer::Update()
{
    // A frozen container skips even the screen rectangle, which a hidden one still updates.
    if (Has(kFrozen)) {
        return;
    }
    UpdateScreenRect();
    if (!IsVisible()) {
        return;
    }
    if (!Has(kOverChildren)) {
        Render();
        if (!IsVisible()) { // a fade may have ended and hidden it
            return;
        }
    }
    UpdateChildren();
    if (Has(kOverChildren)) {
        Render();
    }
    if (IsVisible()) {
        RenderOverlay();
    }
}

void BFContainer::UpdateChildren()
{
    for (std::size_t i = 0; i < mDrawOrder.size(); ++i) { // an update may bring a child to the front
        BFComponent* const child = mChildren[mDrawOrder[i]].Get();
        if (child && child->IsVisible()) {
            child->Update();
        }
    }
}
