#pragma once

#include <epoxy/gl.h>

namespace gfx {

// What passes over a whole picture need.
GLuint LinkPass(const char* vertexText, const char* pixelText); // a program
GLuint MakePassSampler(GLenum filter);                          // that ends at the picture's edges

} // namespace gfx
