#pragma once

#include "platform/graphics/GLTexture.h"

namespace gfx {

// Draws a finished picture into the whole window, whatever its size. Changes shaders, states and the first
// texture stage behind the other classes' back.
class GLPresenter {
public:
    GLPresenter();
    void Show(const GLTexture& picture, int width, int height, float gamma) const;

private:
    GLuint mProgram, mSampler, mFrame = 0, mVertices = 0;
};

} // namespace gfx
