#pragma once

#include "platform/graphics/GLTexture.h"

namespace gfx {

// The pair of textures that draws go to, and copies and read-backs of such textures.
class GLTargets {
public:
    explicit GLTargets(const GLOwnerRef& owner);
    void Set(GLTexture* color, GLTexture* depth);
    void Bind(); // again, after drawing to the window
    const GLTexture* GetColor() const { return mColor; }
    const GLTexture* GetDepth() const { return mDepth; }
    void Forget(const GLTexture& texture);

    void Copy(GLTexture& from, const Rect* source, GLTexture& to, const Rect* destination, Filter filter);
    Result Read(GLTexture& from, const Rect* part, void* pixels, std::size_t pitch, bool wait);
    // One sample a pixel; null when it already has that, for depth textures and without memory.
    std::unique_ptr<GLTexture> Resolve(const GLTexture& from) const;

private:
    GLOwnerRef mOwner;
    GLuint mFrame = 0;
    GLTexture* mColor = nullptr;
    GLTexture* mDepth = nullptr;
};

} // namespace gfx
