/*
 * Reads a component's record from the shell file and handles its place in the tree, its flags and
 * its styles. Read takes the fields in file order and looks up the animation and image in the open
 * BFScreen, which must therefore know them already. LeaveTree drops these borrowed pointers again.
 * Clicks travel upwards, as a message handed straight to the parent.
 */
#include "common/code/ui/BFComponent.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFImageRecord.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

BFString ReadText(std::istream& in, std::uint32_t& id) // uses the string tables, or the record itself
{
    BFString text;
    ReadBytes(in, id);
    if (id != BFComponent::kNoString) {
        text = BFStrMgr::Get()->GetString(id);
    } else {
        // The text is in the stream only in this case; reading it in the other would shift all
        // later fields.
        text.ReadBin(in);
    }
    return text;
}

template <class T> void ReadList(std::istream& in, std::vector<T>& list)
{
    list.resize(ReadBytes<std::uint16_t>(in));
    ReadItems(in, std::span(list));
}

} // namespace

BFComponent::BFComponent() = default;
BFComponent::~BFComponent() = default;

BFComponent* BFComponent::FromMessage(const BFGameMessage& message, std::size_t index)
{
    BFStreamable* const object = message.GetObject(index);
    // The class id is what makes the cast valid. A derived class that returned an id of its own
    // would come back as null.
    return object && object->GetClassID() == kClassID ? static_cast<BFComponent*>(object) : nullptr;
}

void BFComponent::Read(std::istream& in)
{
    // The fields carry no tags, so the order of these reads is the file format.
    ReadBytes(in, mFlags);
    ReadBytes(in, mState);
    ReadBytes(in, mStyle);
    ReadBytes(in, mId);
    ReadBytes(in, mUserValue);
    ReadBytes(in, mRelative);
    ReadBytes(in, mAnchor);
    ReadBytes(in, mWidth);
    ReadBytes(in, mHeight);
    ReadBytes(in, mColorId);
    ReadBytes(in, mAuxValue);
    ReadBytes(in, mTint);
    std::uint32_t imageNameId = kNoString;
    mImageName = ReadText(in, imageNameId);
    mTooltip = ReadText(in, mTooltipId);
    ReadList(in, mExtraRects);
    ReadList(in, mFrameColorIds);
    mName.ReadBin(in);
    ReadAnimation(in);
    ReadImage(in);
    mHoldAnimation = ReadBytes<std::uint8_t>(in) != 0;
    ReadBytes(in, mClickSound);
}

void BFComponent::ReadAnimation(std::istream& in)
{
    mAnimation = nullptr;
    const auto index = ReadBytes<std::uint16_t>(in);
    if (!in || index == kNone) {
        return;
    }
    mAnimation = BFScreen::Get()->GetAnimation(index);
    // Declarators are evaluated from left to right, so the delay is read first. As arguments of
    // SetTimes, the two reads would have no fixed order.
    const auto delay = ReadBytes<float>(in), duration = ReadBytes<float>(in);
    const auto kind = ReadBytes<std::uint16_t>(in);
    if (mAnimation) { // each component that shares it sets it; the last one wins
        mAnimation->SetTimes(delay, duration);
        mAnimation->SetKind(kind);
    } else {
        in.setstate(std::ios::failbit);
    }
}

void BFComponent::ReadImage(std::istream& in)
{
    mImage = nullptr;
    const auto index = ReadBytes<std::uint16_t>(in);
    if (!in) {
        return;
    }
    // Without an image the record gives the texture size itself.
    if (index == kNone) {
        ReadBytes(in, mImageWidth);
        ReadBytes(in, mImageHeight);
        return;
    }
    mImage = BFScreen::Get()->GetImage(index);
    if (!mImage) {
        in.setstate(std::ios::failbit);
        return;
    }
    mImageWidth = mImage->width;
    mImageHeight = mImage->height;
    if (mImageWidth == 0) {
        // Without a model this only stores the name; SetUpModel later replaces a width that is
        // still 0 by the texture's.
        ChangeTexture(kWhiteTexture, true);
    }
}

void BFComponent::JoinTree(BFComponent* parent, std::uint16_t id)
{
    mParent = parent;
    mId = id;
}

void BFComponent::LeaveTree()
{
    Unsubscribe();
    if (mAnimation) {
        // Must come before the pointer is cleared: the animation is shared and may outlast this
        // component.
        mAnimation->Forget(*this);
    }
    mAnimation = nullptr;
    mImage = nullptr;
    mParent = nullptr;
}

void BFComponent::SetFlag(std::uint16_t mask, bool on)
{
    if (on) {
        mFlags |= mask;
        return;
    }
    mFlags &= std::uint16_t(~mask);
    if (mask == kEnabled) {
        // A disabled component can't stay highlighted. The call is virtual, so a class that
        // overrides SetFlag, such as BFButton, sees this change too.
        SetFlag(kHighlighted, false);
    }
}

bool BFComponent::IsShown() const
{
    const BFComponent* component = this;
    while (component->IsVisible() && component->GetParent()) {
        component = component->GetParent();
    }
    // The climb ends at a hidden component or at one without a parent; a visible but detached
    // subtree fails the second test.
    return component->IsVisible() && component == BFScreen::Get();
}

void BFComponent::SetHighlighted(bool on)
{
    if (!on || IsEnabled()) {
        SetFlag(kHighlighted, on);
    }
}

void BFComponent::SetEnabled(bool on)
{
    SetFlag(kEnabled, on);
}

void BFComponent::SetStyle(std::uint32_t bits, bool on)
{
    constexpr std::uint32_t kAcross = kCentred, kDown = kMiddle;
    if (!on) {
        mStyle &= ~bits;
        return;
    }
    // Alignments are numbers, not independent bits, so the old one is cleared first: kCentred (3)
    // | kRight (2) would stay 3. Zero resets both axes, and bits above kMiddle are simply added.
    if (bits == 0) {
        mStyle &= ~(kAcross | kDown);
    } else if (bits <= kAcross) {
        mStyle &= ~kAcross;
    } else if (bits <= kDown) {
        mStyle &= ~kDown;
    }
    mStyle |= bits;
}

void BFComponent::SetTextAlignment(int kind)
{
    constexpr std::array<std::uint32_t, 4> kAlignments = {0, kRight, 1, kCentred};
    if (kind >= -1 && kind <= 2) {
        // Kind 2 takes entry 3, kCentred. A kind outside -1 to 2 changes nothing.
        mStyle = (mStyle & ~std::uint32_t(kCentred)) | kAlignments[std::size_t(kind + 1)];
    }
}

void BFComponent::SetTooltipId(std::uint32_t id)
{
    mTooltipId = id;
    // With kNoString the present text stays.
    if (id != kNoString) {
        mTooltip = BFStrMgr::Get()->GetString(id);
    }
}

void BFComponent::SendClick()
{
    if (mParent) {
        // Not queued: the parent has handled the click when this returns.
        mParent->HandleMessage(*BFGameMessage::Create(kMsgUiClicked, BFRef<BFStreamable>(this), false));
    }
}

void BFComponent::HideAfterFade()
{
    if (HasStyle(kEmptyWhenHidden)) {
        SetText({});
    }
    // Sets the flag directly because SetVisible may start a fade in a BFButton.
    SetFlag(kVisible, false);
}
