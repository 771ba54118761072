/*
 * Owns a component's children: reads them from a record, adds and drops them, and tracks which one
 * has the focus, is active or is being edited. Reading recurses, as ReadChild creates a child and
 * lets it read its own children, and a failed stream stops all levels. A child's id is its index
 * in mChildren, and mDrawOrder holds the same indices in drawing order. Slots can be null, so code
 * that walks the children has to test them.
 */
#include "common/code/ui/BFContainer.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/ui/BFComponentFactory.h"
#include "common/code/ui/BFScreen.h"

#include <numeric>

namespace {

constexpr int kDeepest = 64; // limits recursion into damaged files

// Doesn't count the component itself, so the root has 0.
int CountParents(const BFComponent* component)
{
    int count = 0;
    while ((component = component->GetParent())) {
        ++count;
    }
    return count;
}

bool TakesFocus(const BFComponent* child)
{
    return child && child->IsVisible() && child->IsEnabled() && child->Has(BFComponent::kFocusable);
}

} // namespace

BFContainer::~BFContainer()
{
    // Children leave the tree here, while their parent still exists.
    SetChildCount(0);
}

void BFContainer::LeaveTree()
{
    BFComponent::LeaveTree();
    SetChildCount(0);
}

void BFContainer::Initialize()
{
    BFComponent::Initialize();
    SetFlag(kVisible, false);
}

void BFContainer::Read(std::istream& in)
{
    BFComponent::Read(in);
    in.ignore(2); // unused flags
    mBubbleUp = ReadBytes<std::uint8_t>(in) != 0;
    mForwardToLinked = ReadBytes<std::uint8_t>(in) != 0;
    // Creates empty slots up front, so after a failure the remaining children are simply null.
    // While a child is reading its record, its own slot is still null.
    SetChildCount(ReadBytes<std::uint16_t>(in));
    for (std::uint32_t i = 0; i < GetChildCount() && in; ++i) {
        const auto kind = ReadBytes<std::uint8_t>(in);
        in.ignore(1); // on-demand flag, only used by the root
        mChildren[i] = ReadChild(in, kind, std::uint16_t(i));
    }
}

BFRef<BFComponent> BFContainer::ReadChild(std::istream& in, std::uint8_t kind, std::uint16_t id)
{
    if (!in) {
        return {};
    }
    BFRef<BFComponent> child = BFCreateComponent(kind);
    if (!child || CountParents(this) >= kDeepest) {
        BFErrorRecord("BFContainer::Read") << "child " << id << " of [" << mName
                                           << "] is of an unknown kind, " << int(kind) << ", or too deep\n";
        // Failing the stream ends the loop in this container's Read and in that of each container
        // around it.
        in.setstate(std::ios::failbit);
        return {};
    }
    // The parent link must exist before Read, because nested containers follow it to measure their
    // depth.
    child->JoinTree(this, id);
    child->Initialize();
    child->Read(in);
    child->JoinTree(this, id); // again, because Read has overwritten the id
    if (const BFContainer* const parts = child->AsContainer();
        in && parts && parts->GetChildCount() < BFGetFewestChildren(kind)) {
        BFErrorRecord("BFContainer::Read") << "[" << child->GetName() << "] has too few children\n";
        in.setstate(std::ios::failbit);
    }
    return child;
}

// Drops all existing children even when the count grows, and resets the drawing order to 0, 1, 2
// and so on.
void BFContainer::SetChildCount(std::uint32_t count)
{
    for (std::uint32_t i = 0; i < GetChildCount(); ++i) {
        DropChild(i);
    }
    mChildren.resize(count);
    mDrawOrder.resize(count);
    std::iota(mDrawOrder.begin(), mDrawOrder.end(), std::uint16_t(0));
}

void BFContainer::DropChild(std::uint32_t index)
{
    // The slot is emptied before LeaveTree runs, while the local reference keeps the child alive
    // until that call returns.
    if (const BFRef<BFComponent> child = std::exchange(mChildren[index], {})) {
        // These references own the child too; left alone, they would keep it alive and in use
        // after it has left the container.
        for (BFRef<BFComponent>* const chosen : {&mFocusedChild, &mActiveChild, &mEditTarget}) {
            if (*chosen == child) {
                *chosen = {};
            }
        }
        child->LeaveTree();
    }
}

void BFContainer::Unsubscribe()
{
    ForEachChild([](BFComponent& child) { child.Unsubscribe(); });
}

void BFContainer::Open()
{
    CreateResources();
    FocusNextEditable();
    SetVisible(true);
}

void BFContainer::Close()
{
    SetVisible(false);
    // Deselects the active child, which merely clearing the reference wouldn't do. The focused
    // child and the edit target below are cleared without any notification.
    SetActiveChild(nullptr);
    ReleaseResources();
    ForEachChild([](BFComponent& child) {
        child.SetFlag(kHighlighted, false);
        child.SetFlag(kPressed, false);
    });
    mFocusedChild = mEditTarget = {};
}

BFComponent* BFContainer::GetChild(std::uint32_t index)
{
    return index < GetChildCount() ? mChildren[index].Get() : nullptr;
}

BFComponent* BFContainer::FindChildByName(std::string_view name) const
{
    for (const BFRef<BFComponent>& child : mChildren) {
        if (child && child->GetName() == name) {
            return child.Get();
        }
    }
    return nullptr;
}

// The child must not be null. It is appended to the drawing order as well, so it starts on top.
std::uint32_t BFContainer::AddChild(BFRef<BFComponent> child)
{
    const std::uint32_t index = GetChildCount();
    child->JoinTree(this, std::uint16_t(index));
    mChildren.push_back(std::move(child));
    mDrawOrder.push_back(std::uint16_t(index));
    return index;
}

void BFContainer::BringToFront(const BFComponent& child)
{
    const auto place = std::ranges::find(mDrawOrder, child.GetId());
    if (place != mDrawOrder.end()) {
        // Bringing 1 to the front of 0, 1, 2, 3 gives 0, 2, 3, 1: the others keep their order.
        std::rotate(place, place + 1, mDrawOrder.end());
    }
}

void BFContainer::ClickComponent(std::uint32_t index)
{
    if (BFComponent* const child = GetChild(index)) {
        child->Click();
    } else {
        BFErrorRecord("BFContainer::ClickComponent", 776) << "failed on [" << index << "]\n";
    }
}

void BFContainer::SetFocusedChild(BFComponent* child)
{
    if (child == mFocusedChild.Get()) {
        return;
    }
    // A local reference keeps the old child alive during its handler, even if the handler drops it
    // from the container. The same goes for the new one below.
    if (const BFRef<BFComponent> old = mFocusedChild) {
        old->OnFocusChanged(false);
    }
    const bool takesIt = child && child != this && child->IsEnabled();
    mFocusedChild = takesIt ? child : nullptr;
    if (const BFRef<BFComponent> now = mFocusedChild) {
        now->OnFocusChanged(true);
    }
}

bool BFContainer::FindFirstFocusable(std::uint32_t& index) const
{
    const auto found = std::ranges::find_if(mChildren, TakesFocus, &BFRef<BFComponent>::Get);
    // The index is also 0 when nothing was found, so callers must check the return value.
    index = found == mChildren.end() ? 0 : std::uint32_t(found - mChildren.begin());
    return found != mChildren.end();
}

void BFContainer::SetActiveChild(BFComponent* child)
{
    // The member is updated before either child is told, so a handler that asks for the active
    // child already gets the new one.
    const BFRef<BFComponent> old = std::exchange(mActiveChild, child);
    if (old && old.Get() != child) {
        old->SetSelected(false);
    }
    if (child) {
        child->SetSelected(true);
    }
}

void BFContainer::SetEditTarget(BFComponent* child)
{
    mEditTarget = child;
    // Only null or a text entry changes who receives typed characters, here and on the root
    // screen. With other kinds of children, the active child stays.
    if (!child || child->GetComponentType() == kTextEntry) {
        SetActiveChild(child);
        if (BFScreen* const root = BFScreen::Get(); root != this) {
            root->SetActiveChild(child);
        }
    }
}

bool BFContainer::FocusFrom(std::uint32_t index)
{
    for (; index < GetChildCount(); ++index) {
        if (TakesFocus(mChildren[index].Get())) {
            SetEditTarget(mChildren[index].Get());
            return true;
        }
    }
    return false;
}

void BFContainer::FocusNextEditable()
{
    if (!mEditTarget) {
        // The target's id doubles as its index, so the search resumes just behind it. With
        // focusable children 0 and 2 and target 2, the search from 3 fails, the target is cleared
        // and 0 is chosen. If no child can take the focus, the target stays null.
        FocusFrom(0);
    } else if (!FocusFrom(mEditTarget->GetId() + 1u)) {
        SetEditTarget(nullptr);
        FocusFrom(0);
    }
}
