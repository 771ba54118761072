#include "common/code/ui/BFScreen.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFInterfaceFile.h"
#include "common/code/ui/BFScreenMetrics.h"

namespace {

BFScreen* sRoot = nullptr;

auto* Find(auto& list, std::size_t index)
{
    return index < list.size() ? &list[index] : nullptr;
}

void AlignToDisplay(BFComponent& component)
{
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    component.Align(std::uint16_t(screen.displayWidth), std::uint16_t(screen.displayHeight));
}

} // namespace

BFScreen* BFScreen::Get()
{
    return sRoot;
}

BFScreen::BFScreen()
{
    if (!sRoot) {
        sRoot = this;
    }
}

BFScreen::~BFScreen()
{
    mOpenScreens.clear();
    SetChildCount(0); // children must go before the members that they share
    if (sRoot == this) {
        BFColorTable::Get().Clear();
        sRoot = nullptr;
    }
}

int BFScreen::Initialize(const BFString& shellFile, bool headerOnly)
{
    Subscribe();
    const BFString name = MakeFilePath(shellFile);
    if (!BFFileSystem::Get().FindFileInDirectory(name, "shell/", mFilePath, true)) {
        BFErrorRecord("BFRootContainer::Initialize", 343) << "could not load " << name << '\n';
        return -1;
    }
    const bool isSound = ReadInterfaceFileOrFallBack(mFilePath, "shell/", "BFRootContainer::Initialize",
                                                     [&](std::istream& in) { ReadShell(in, headerOnly); });
    if (!isSound) {
        SetChildCount(0);
    }
    return isSound ? 0 : -1;
}

void BFScreen::ReadShell(std::istream& in, bool headerOnly)
{
    SetChildCount(0);       // the children use what is replaced below
    BFString().ReadBin(in); // title and number, for information only
    in.ignore(4);
    BFColorTable::Get().Read(in);
    ReadBytes(in, mDesignWidth);
    ReadBytes(in, mDesignHeight);
    mButtonGroups.assign(ReadBytes<std::uint16_t>(in), {});
    mAnimations.assign(ReadBytes<std::uint16_t>(in), {});
    mImages.assign(ReadBytes<std::uint16_t>(in), {});
    for (BFImageRecord& image : mImages) {
        if (in) {
            image.Read(in);
        }
    }
    if (!headerOnly && in) {
        Read(in);
    }
    if (in) { // the children of a damaged file are unusable
        UpdateAbsolutePosition();
        SavePosition();
        ResetImageSize();
    }
}

void BFScreen::Read(std::istream& in)
{
    ReadBytes(in, mId);
    ReadBytes(in, mRelative);
    ReadBytes(in, mWidth);
    ReadBytes(in, mHeight);
    const bool hasName = ReadBytes<std::uint8_t>(in) != 0;
    mName.ReadBin(in);
    if (!hasName) {
        mName.Clear();
    }
    SetChildCount(ReadBytes<std::uint16_t>(in));
    mLinks.assign(GetChildCount(), kNone);
    mChildOffsets.resize(GetChildCount());
    for (std::uint32_t& offset : mChildOffsets) {
        ReadBytes(in, offset);
    }
    // Offsets must ascend, so that a damaged file can't make the same bytes be read again and again.
    const std::streamoff here = in.tellg();
    if (!std::ranges::is_sorted(mChildOffsets) || (!mChildOffsets.empty() && mChildOffsets[0] < here)) {
        in.setstate(std::ios::failbit);
    }
    ReadChildren(in, false);
    ReadChildren(in, true); // on-demand children last, as after a reload
}

void BFScreen::ReadChildren(std::istream& in, bool onDemand)
{
    for (std::uint32_t i = 0; i < GetChildCount() && in; ++i) {
        if (BFRef<BFComponent> child = ReadChildAt(in, i, onDemand)) {
            mChildren[i] = std::move(child);
        }
    }
}

BFRef<BFComponent> BFScreen::ReadChildAt(std::istream& in, std::uint32_t index, bool onDemand)
{
    in.seekg(mChildOffsets[index]);
    const auto kind = ReadBytes<std::uint8_t>(in);
    const bool isOnDemand = ReadBytes<std::uint8_t>(in) != 0;
    if (isOnDemand != onDemand) {
        return {};
    }
    BFRef<BFComponent> child = ReadChild(in, kind, std::uint16_t(index));
    if (child) {
        child->SetLoadedOnDemand(onDemand);
        if (index + 1 < GetChildCount() && in && in.tellg() > std::streamoff(mChildOffsets[index + 1])) {
            in.setstate(std::ios::failbit);
        }
    }
    return child;
}

BFComponent* BFScreen::GetChild(std::uint32_t index)
{
    BFComponent* const child = BFContainer::GetChild(index);
    return child || index >= GetChildCount() ? child : LoadChild(index);
}

BFComponent* BFScreen::LoadChild(std::uint32_t index)
{
    BFRef<BFComponent> child;
    const bool isSound = ReadInterfaceFile(mFilePath, "BFRootContainer::LoadChild",
                                           [&](std::istream& in) { child = ReadChildAt(in, index, true); });
    if (!isSound || !child) {
        return nullptr;
    }
    DropChild(index);
    mChildren[index] = child;
    child->ResetImageSize();
    AlignToDisplay(*child);
    child->UpdateAbsolutePosition();
    child->SavePosition();
    return child.Get();
}

void BFScreen::ResetImageSize()
{
    BFContainer::ResetImageSize();
    FitToDisplay();
}

void BFScreen::FitToDisplay()
{
    AlignToDisplay(*this);
}

void BFScreen::Update()
{
    if (IsVisible()) {
        UpdateLayer(false);
        BFFontMgr::Get()->FlushText();
        UpdateLayer(true);
    }
}

void BFScreen::UpdateLayer(bool isSecond)
{
    for (std::size_t i = 0; i < mDrawOrder.size(); ++i) { // an update may bring a child to the front
        const BFRef<BFComponent> child = mChildren[mDrawOrder[i]];
        if (child && child->IsVisible() && child->Has(kInSecondPass) == isSecond) {
            child->Update();
        }
    }
}

void BFScreen::RestartAnimations()
{
    for (BFAlphaAnimation& animation : mAnimations) {
        animation.Restart();
    }
}

BFAlphaAnimation* BFScreen::GetAnimation(std::size_t index)
{
    return Find(mAnimations, index);
}

const BFImageRecord* BFScreen::GetImage(std::size_t index) const
{
    return Find(mImages, index);
}

BFButtonGroup* BFScreen::GetButtonGroup(std::size_t index)
{
    return Find(mButtonGroups, index);
}
