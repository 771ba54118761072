#include "platform/graphics/GLContext.h"

#include "common/code/core/BFErrorRecord.h"

#include <SDL2/SDL.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <algorithm>

namespace gfx {
namespace {

// The device uses functions of OpenGL 4.5. Some drivers stop at 4.3 but have them as extensions, such as
// nouveau, Debian's default driver for NVIDIA cards.
constexpr int kMajor = 4;
constexpr int kMinor = 3;
constexpr const char* kExtensions[] = {"GL_ARB_buffer_storage",      "GL_ARB_clip_control",
                                       "GL_ARB_direct_state_access", "GL_ARB_multi_bind",
                                       "GL_ARB_texture_barrier",     "GL_ARB_texture_mirror_clamp_to_edge"};

bool HasFunctions()
{
    return epoxy_gl_version() >= 45 || std::ranges::all_of(kExtensions, epoxy_has_gl_extension);
}

class WindowContext final : public GLContext {
public:
    explicit WindowContext(SDL_Window* window) : mWindow(window)
    {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, kMajor);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, kMinor);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        mContext = window ? SDL_GL_CreateContext(window) : nullptr;
        if (!mContext) {
            BFErrorRecord("GLContext::Open") << "no OpenGL in the window: " << SDL_GetError() << '\n';
        }
    }
    ~WindowContext() override
    {
        if (mContext) {
            SDL_GL_DeleteContext(mContext);
        }
    }
    bool IsOpen() const { return mContext; }
    bool GetWindowSize(int& width, int& height) const override
    {
        SDL_GL_GetDrawableSize(mWindow, &width, &height);
        return true;
    }
    void SetVSync(bool on) override { SDL_GL_SetSwapInterval(on ? 1 : 0); }
    void Swap() override { SDL_GL_SwapWindow(mWindow); }

private:
    SDL_Window* mWindow;
    SDL_GLContext mContext = nullptr;
};

class OffscreenContext final : public GLContext {
public:
    explicit OffscreenContext(SDL_Window*)
    {
        const auto getDisplay =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        mDisplay = getDisplay ? getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr)
                              : EGL_NO_DISPLAY;
        // The display is shared by the process and stays open for the next device.
        if (mDisplay != EGL_NO_DISPLAY && eglInitialize(mDisplay, nullptr, nullptr) &&
            eglBindAPI(EGL_OPENGL_API)) {
            const EGLint attributes[] = {EGL_CONTEXT_MAJOR_VERSION, kMajor, EGL_CONTEXT_MINOR_VERSION, kMinor,
                                         EGL_NONE};
            mContext = eglCreateContext(mDisplay, nullptr, EGL_NO_CONTEXT, attributes);
        }
        mOpen =
            mContext != EGL_NO_CONTEXT && eglMakeCurrent(mDisplay, EGL_NO_SURFACE, EGL_NO_SURFACE, mContext);
        if (!mOpen) {
            BFErrorRecord("GLContext::Open") << "no OpenGL offscreen, EGL error " << eglGetError() << '\n';
        }
    }
    ~OffscreenContext() override
    {
        if (mContext != EGL_NO_CONTEXT) {
            eglMakeCurrent(mDisplay, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
            eglDestroyContext(mDisplay, mContext);
        }
    }
    bool IsOpen() const { return mOpen; }
    bool GetWindowSize(int&, int&) const override { return false; }
    void SetVSync(bool) override {}
    void Swap() override { glFlush(); }

private:
    EGLDisplay mDisplay = EGL_NO_DISPLAY;
    EGLContext mContext = EGL_NO_CONTEXT;
    bool mOpen = false;
};

template <class T> std::unique_ptr<GLContext> OpenAs(SDL_Window* window)
{
    auto context = std::make_unique<T>(window);
    if (!context->IsOpen()) {
        return nullptr;
    }
    if (!HasFunctions()) {
        BFErrorRecord("GLContext::Open")
            << "the driver only supports OpenGL " << glGetString(GL_VERSION) << '\n';
        return nullptr;
    }
    return context;
}

struct Driver {
    std::string_view name;
    std::unique_ptr<GLContext> (*open)(SDL_Window* window);
};
constexpr Driver kDrivers[] = {
    {"window", &OpenAs<WindowContext>},
    {"offscreen", &OpenAs<OffscreenContext>},
};

} // namespace

std::unique_ptr<GLContext> GLContext::Open(std::string_view driver, SDL_Window* window)
{
    const auto found = std::ranges::find(kDrivers, driver, &Driver::name);
    if (found == std::end(kDrivers)) {
        BFErrorRecord("GLContext::Open") << "there is no graphics driver " << driver << '\n';
        return nullptr;
    }
    return found->open(window);
}

} // namespace gfx
