#pragma once

#include <deque>
#include <epoxy/gl.h>

namespace gfx {

// Starts what has been drawn so far, without a graphics card. Mesa's llvmpipe gives a fence's memory back as
// soon as all is drawn, when its own thread may still have to unlock that fence: on a busy machine the thread
// then writes to what somebody else has got. So each is held until a later one is reached.
class GLFences {
public:
    GLFences() = default;
    ~GLFences();
    GLFences(const GLFences&) = delete;
    GLFences& operator=(const GLFences&) = delete;
    void Add();

private:
    struct Fence {
        GLsync held, asked; // the same one: OpenGL lets go of it when it answers that it is reached
    };
    void DropOldest();

    std::deque<Fence> mFences; // oldest first
};

} // namespace gfx
