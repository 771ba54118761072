#include "platform/graphics/GLFences.h"

namespace gfx {

GLsync MakeFence()
{
    return glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

bool IsReached(GLsync fence)
{
    GLint status = GL_UNSIGNALED;
    glGetSynciv(fence, GL_SYNC_STATUS, 1, nullptr, &status);
    return status == GL_SIGNALED;
}

GLFences::~GLFences()
{
    if (!mFences.empty()) {
        glFinish(); // the context is destroyed next, and only waits for fences that still exist
    }
    while (!mFences.empty()) {
        DropOldest();
    }
}

void GLFences::Add()
{
    const GLsync held = MakeFence();
    mFences.push_back({held, MakeFence()});
    while (mFences.size() > 1 && IsReached(mFences[1].asked)) {
        DropOldest();
    }
}

void GLFences::DropOldest()
{
    glDeleteSync(mFences.front().held);
    glDeleteSync(mFences.front().asked);
    mFences.pop_front();
}

} // namespace gfx
