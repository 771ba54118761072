#include "platform/graphics/GLObject.h"

#include <epoxy/gl.h>

namespace gfx {

void ForgetGLErrors()
{
    while (glGetError() != GL_NO_ERROR) {
    }
}

Result GetGLResult()
{
    switch (glGetError()) {
    case GL_NO_ERROR:
        return Result::Ok;
    case GL_OUT_OF_MEMORY:
        return Result::OutOfVideoMemory;
    default:
        return Result::Failed;
    }
}

} // namespace gfx
