/*
 * Keeps the drawing state that nodes and cameras set and passes changes on to the device through
 * the virtual hooks. The renderer constructed last is the one Get returns.
 */
#include "common/code/scene/BFRenderer.h"

namespace {

BFRenderer* gRenderer = nullptr;

} // namespace

BFRenderer::BFRenderer()
{
    gRenderer = this;
}

BFRenderer::~BFRenderer()
{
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
    // The device gets the product, while GetWorldMatrix still returns the matrix without the base.
    // A new base matrix takes effect at the next call.
    OnWorldMatrix(mBaseMatrix ? matrix * *mBaseMatrix : matrix);
}

void BFRenderer::SetAlternateVision(bool on)
{
    // The hook runs on a real change, so repeated calls cost nothing.
    if (on != mAlternateVision) {
        mAlternateVision = on;
        OnAlternateVision();
    }
}

void BFRenderer::AddMemory(int category, std::uint32_t bytes)
{
    // Categories outside the table are ignored here and read as 0 in GetMemory.
    if (category >= 0 && category < int(mMemory.size())) {
        mMemory[std::size_t(category)] += bytes;
    }
}

std::uint32_t BFRenderer::GetMemory(int category) const
{
    return category >= 0 && category < int(mMemory.size()) ? mMemory[std::size_t(category)] : 0;
}
