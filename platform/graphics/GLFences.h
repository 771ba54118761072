#pragma once

#include <deque>
#include <epoxy/gl.h>

namespace gfx {

GLsync MakeFence(); // reached once all earlier commands are complete
bool IsReached(GLsync fence);

// Starts gathered draws when rendering in software. Mesa's llvmpipe frees a fence as soon as its draws are
// complete, although its own thread may still have to unlock it: on a busy machine that thread then writes to
// freed memory. So each fence is held until a later one is signalled.
class GLFences {
public:
    GLFences() = default;
    ~GLFences();
    GLFences(const GLFences&) = delete;
    GLFences& operator=(const GLFences&) = delete;
    void Add();

private:
    struct Fence {
        GLsync held, asked; // the same fence twice: OpenGL releases it when a query finds it signalled
    };
    void DropOldest();

    std::deque<Fence> mFences; // oldest first
};

} // namespace gfx
