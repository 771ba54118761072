#pragma once

#include <epoxy/gl.h>

namespace gfx {

// Helpers for full-screen passes.
GLuint LinkPass(const char* vertexText, const char* pixelText); // returns a program
GLuint MakePassSampler(GLenum filter);                          // clamps to the picture's edges

} // namespace gfx
