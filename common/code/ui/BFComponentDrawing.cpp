/*
 * Turns a component into textured quads. CreateResources makes the model if the flags ask for a
 * quad, and without a model the drawing steps do nothing. In each frame Update first computes the
 * screen rect, from which BuildGeometry then places the quads, and draws the overlay last, over
 * them. Colours come from the component's own id or from its list by frame or state.
 */
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFComponent.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFImageRecord.h"
#include "common/code/ui/BFScreenMetrics.h"

namespace {

bool IsColour(const BFColor& colour) // transparent black stands for none
{
    return colour.ToARGB() != 0;
}

} // namespace

void BFComponent::CreateResources()
{
    // A model that already exists is kept and only set up again.
    if (!mModel && (Has(kHasQuad) || HasStyle(kHasQuadToo))) {
        mModel = std::make_unique<BFComponentModel>();
    }
    if (mModel) {
        SetTexture(mImageName.IsEmpty() ? kWhiteTexture : mImageName);
        BuildGeometry();
    }
    mResourcesCreated = true;
}

void BFComponent::ReleaseResources()
{
    mModel.reset();
    mResourcesCreated = false;
}

void BFComponent::ResetImageSize()
{
    if (mImageWidth == 0) {
        mImageWidth = mImageHeight = 32;
    }
}

std::uint32_t BFComponent::GetFrameCount() const
{
    return mImage ? std::uint32_t(mImage->frames.size()) : 1;
}

void BFComponent::SetTexture(const BFString& file)
{
    SetUpModel(GetFrameCount(), file);
}

void BFComponent::SetUpModel(std::uint32_t quads, const BFString& texture)
{
    if (!mModel) {
        return;
    }
    mModel->SetUp(quads, {texture, Has(kBlends), Has(kTestsAlpha)});
    // A size from the record or the image takes precedence; ChangeTexture, in contrast, always
    // adopts the new texture's size.
    if (mImageWidth == 0) {
        mImageWidth = mModel->GetTextureWidth();
        mImageHeight = mModel->GetTextureHeight();
    }
}

void BFComponent::ChangeTexture(const BFString& file, bool load)
{
    if (file == mImageName) {
        return;
    }
    mImageName = file;
    // Otherwise only the name changes, and CreateResources uses it when it next sets up the model.
    if (load && mModel) {
        mModel->ChangeTexture(file);
        mImageWidth = mModel->GetTextureWidth();
        mImageHeight = mModel->GetTextureHeight();
    }
}

void BFComponent::Update()
{
    UpdateScreenRect();
    Render();
    RenderOverlay();
}

void BFComponent::Render()
{
    if (mModel) {
        BuildGeometry();
    }
    if (mModel) { // the end of a fade may have closed it
        mModel->Draw();
    }
}

void BFComponent::RestartAnimation()
{
    if (mAnimation) {
        mAnimation->Restart();
    }
}

BFColor BFComponent::GetColor() const
{
    // The test for an empty list also prevents endless recursion, since GetListColor calls back
    // here when the list is empty.
    if (HasStyle(kColourByState) && !mFrameColorIds.empty()) {
        return GetListColor(mState);
    }
    return mColorId == kNone ? kNoColour : BFColorTable::Get().GetColor(mColorId);
}

BFColor BFComponent::GetListColor(std::size_t index) const
{
    // An index past the end uses the last colour: with three ids, state 4 gets the third.
    return mFrameColorIds.empty()
               ? GetColor()
               : BFColorTable::Get().GetColor(mFrameColorIds[std::min(index, mFrameColorIds.size() - 1)]);
}

void BFComponent::WriteQuad(std::uint32_t quad, const BFArea& screen, const BFArea& texture,
                            const BFColor& colour, const BFColor& second)
{
    if (!mModel) {
        return;
    }
    constexpr std::uint16_t kSmallest = 1;
    // Half a texel: 0.5 / 64 = 0.0078125 for a width of 64. All edges move the same way, so the
    // area keeps its size. The lower bound of 1 avoids a division by zero while the image size is
    // unknown.
    const float du = 0.5f / std::max(mImageWidth, kSmallest), dv = 0.5f / std::max(mImageHeight, kSmallest);
    mModel->SetTextureArea(quad,
                           {texture.left + du, texture.top + dv, texture.right + du, texture.bottom + dv});
    mModel->SetPosition(quad, screen);
    if (IsColour(colour)) {
        mModel->SetColours(quad, colour, IsColour(second) ? second : colour);
    }
}

void BFComponent::BuildGeometry()
{
    if (!mModel) {
        return;
    }
    if (!mImage) {
        WriteQuad(0, mScreenRect, {0, 0, 1, 1}, GetColor());
        mModel->SetQuadCount(1);
        return;
    }
    float fade = 1;
    if (mAnimation && mAnimation->IsRunning() && !mHoldAnimation) {
        // Evaluate can end the animation, and with it the model may go, so mModel mustn't be used
        // before the check below.
        fade = mAnimation->Evaluate();
        if (!mAnimation->IsRunning()) {
            return; // the animation has just ended; the previous quads stay for this frame
        }
    }
    const std::vector<BFImageFrame>& frames = mImage->frames;
    std::size_t first = 0, end = frames.size();
    if (HasStyle(kFrameByState) && !frames.empty()) {
        // A state without a frame of its own falls back to frame 0: with four frames, state 5
        // draws the first.
        first = mState < end ? mState : 0;
        end = first + 1;
    }
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    // Frame places are in pixels, the screen rect in fractions of the view: in a view 640 wide, a
    // left of 64 adds 0.1.
    const float x = 1 / screen.GetViewWidth(), y = 1 / screen.GetViewHeight();
    std::uint32_t quads = 0;
    for (std::size_t i = first; i < end; ++i) {
        if (!frames[i].IsVisibleIn(mState)) {
            continue;
        }
        const BFArea& place = frames[i].place;
        BFColor colour = GetDrawColor(); // already faded by classes that fade as a whole
        if (HasStyle(kColourByFrame)) {
            colour = GetListColor(i);
            colour.alpha *= fade;
        }
        // Quads are numbered without gaps: if only frames 0 and 2 are visible, they fill quads 0
        // and 1. GetFrameCount reserves one for each frame, so the count can't exceed the reserve.
        WriteQuad(quads++,
                  {mScreenRect.left + place.left * x, mScreenRect.top + place.top * y,
                   mScreenRect.left + place.right * x, mScreenRect.top + place.bottom * y},
                  frames[i].texture, colour);
    }
    // Keeps quads left from an earlier frame with more visible pieces from being drawn.
    mModel->SetQuadCount(quads);
}
