#pragma once

#include "platform/graphics/GLTexture.h"

namespace gfx {

// Manages the current colour and depth targets, and copies or reads back textures.
class GLTargets {
public:
    explicit GLTargets(const GLOwnerRef& owner);
    void Set(GLTexture* color, GLTexture* depth);
    void Bind(); // needed after drawing elsewhere
    const GLTexture* GetColor() const { return mColor; }
    const GLTexture* GetDepth() const { return mDepth; }
    void Forget(const GLTexture& texture);

    void Copy(GLTexture& from, const Rect* source, GLTexture& to, const Rect* destination, Filter filter);
    Result Read(GLTexture& from, const Rect* part, void* pixels, std::size_t pitch, bool wait);
    // Returns a copy with one sample per pixel. Null for depth, without multisampling, or without memory.
    std::unique_ptr<GLTexture> Resolve(const GLTexture& from) const;

private:
    GLOwnerRef mOwner;
    GLuint mFrame = 0;
    GLTexture* mColor = nullptr;
    GLTexture* mDepth = nullptr;
};

} // namespace gfx
