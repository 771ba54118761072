/*
 * Holds the renderer state that doesn't depend on a device, and registers the current renderer for
 * Get. Most setters store the value first and then call a hook through which the derived class
 * updates its device. The texture functions need the managers that the derived class creates.
 */
#include "common/code/scene/view/BFRenderer.h"

#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"

#include <algorithm>

namespace {

BFRenderer* gRenderer = nullptr;

} // namespace

BFRenderer::BFRenderer()
{
    gRenderer = this;
}

BFRenderer::~BFRenderer()
{
    // Models are released while Get still returns this renderer and its members still exist.
    BFModelManager::Get().ReleaseAllModels();
    gRenderer = nullptr;
}

BFRenderer* BFRenderer::Get()
{
    return gRenderer;
}

void BFRenderer::SetView(const BFView& view)
{
    mView = view;
    OnView(mView);
}

void BFRenderer::SetWorldMatrix(const BFMatrix& matrix)
{
    mWorldMatrix = matrix;
    // The stored matrix stays free of the base matrix; only the device gets the product. A node at
    // 7 with a base translation of 30 is drawn at 37.
    OnWorldMatrix(mBaseMatrix ? matrix * *mBaseMatrix : matrix);
}

void BFRenderer::SetBaseMatrix(const std::optional<BFMatrix>& matrix)
{
    mBaseMatrix = matrix;
    OnBaseMatrix();
}

void BFRenderer::SetClipPlane(const std::optional<BFPlane>& plane)
{
    mClipPlane = plane;
    OnClipPlane();
}

BFRef<BFSurface> BFRenderer::GetMirrorPicture()
{
    return {};
}

void BFRenderer::SetAlternateVision(bool on)
{
    if (on != mAlternateVision) {
        mAlternateVision = on;
        OnAlternateVision();
    }
}

bool BFRenderer::BeginFrame()
{
    ++mFrameNumber;
    mInFrame = true;
    return true;
}

bool BFRenderer::IsPerPixelLightingEnabled(int category) const
{
    const std::uint32_t feature = category == kCharacterCategory ? kCharacterPixelLights : kWorldPixelLights;
    // While a base matrix is set, the reflection option must be on too. After
    // SetRenderOptions(false), features 0x110 allow world lights in a reflection, but 0x10
    // doesn't.
    return (mFeatures & feature) && (!mBaseMatrix || IsReflected(0));
}

std::uint32_t BFRenderer::GetFilterMode(bool hasMipLevels) const
{
    if (mTextureFilterType == 2 && SupportsAnisotropy()) {
        return hasMipLevels ? 8 : 6;
    }
    // Type 2 without anisotropy support ends up here and gets the same result as type 1.
    return !hasMipLevels ? 1 : mTextureFilterType == 0 ? 4 : 5;
}

bool BFRenderer::PrepareTexture(BFSurface* texture, bool binding)
{
    // A missing texture counts as success, as there is nothing to load.
    if (!texture || mTextureMemory->IsResident(*texture)) {
        return true;
    }
    return binding ? mTextureMemory->MakeResident(*texture) : mTextureMemory->EnsureSystemCopy(*texture);
}

void BFRenderer::AddMemory(int category, std::uint32_t bytes)
{
    if (category >= 0 && category < int(mMemory.size())) {
        mMemory[std::size_t(category)] += bytes;
    }
}

void BFRenderer::SubMemory(int category, std::uint32_t bytes)
{
    if (category >= 0 && category < int(mMemory.size())) {
        std::uint32_t& memory = mMemory[std::size_t(category)];
        // Subtracting 150 from 100 gives 0, where plain unsigned arithmetic would wrap around.
        memory -= std::min(memory, bytes);
    }
}

std::uint32_t BFRenderer::GetMemory(int category) const
{
    return category >= 0 && category < int(mMemory.size()) ? mMemory[std::size_t(category)] : 0;
}

BFRef<BFSurface> BFRenderer::GetDefaultAuxTexture()
{
    return {};
}
