#pragma once

#include <memory>
#include <string_view>

struct SDL_Window;

namespace gfx {

// The OpenGL context and, unless offscreen, the window that shows finished pictures.
class GLContext {
public:
    static std::unique_ptr<GLContext> Open(std::string_view driver, SDL_Window* window); // null on failure
    virtual ~GLContext() = default;
    virtual bool GetWindowSize(int& width, int& height) const = 0; // in pixels; false without a window
    virtual void SetVSync(bool on) = 0;
    virtual void Swap() = 0;
};

} // namespace gfx
