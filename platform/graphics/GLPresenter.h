#pragma once

#include "platform/graphics/GLTexture.h"

namespace gfx {

// Draws a finished picture, scaled to the window. Changes shaders, states and the first texture stage, so the
// caller must invalidate the classes that cache them.
class GLPresenter {
public:
    GLPresenter();
    void Show(const GLTexture& picture, int width, int height, float gamma) const;

private:
    GLuint mProgram, mSampler, mFrame = 0, mVertices = 0;
};

} // namespace gfx
