#pragma once

#include "platform/graphics/GLTexture.h"

namespace gfx {

// A target of a quarter of the view's width and height, where large blurry effects cost little. It is then
// blended over the picture, and objects in front of an effect keep their sharp edges. Changes shaders, states
// and texture stages, so the caller must invalidate what caches them.
class GLSoftLayer {
public:
    explicit GLSoftLayer(const GLOwnerRef& owner);

    // Redirects draws to the layer. Returns false when unsupported.
    bool Begin(const GLTexture& color, const GLTexture& depth, const Viewport& view);
    void Lay(); // blends the layer over the view; the picture and the viewport must be set first

private:
    GLOwnerRef mOwner;
    GLuint mProgram, mSmooth, mSharp, mFrame = 0, mDepthFrame = 0, mVertices = 0;
    std::unique_ptr<GLTexture> mColor, mDepth;
    const GLTexture* mBehind = nullptr; // depth buffer of the picture
};

} // namespace gfx
