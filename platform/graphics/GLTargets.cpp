#include "platform/graphics/GLTargets.h"

#include "common/code/core/BFErrorRecord.h"
#include "platform/graphics/GLDevice.h"

#include <cassert>
#include <cstring>

namespace gfx {
namespace {

void Attach(GLuint frame, const GLTexture* color, const GLTexture* depth)
{
    const bool stencil = depth && depth->desc.format == Format::D24S8;
    glNamedFramebufferTexture(frame, GL_COLOR_ATTACHMENT0, color ? color->GetId() : 0, 0);
    glNamedFramebufferTexture(frame, GL_DEPTH_ATTACHMENT, depth ? depth->GetId() : 0, 0);
    glNamedFramebufferTexture(frame, GL_STENCIL_ATTACHMENT, stencil ? depth->GetId() : 0, 0);
    glNamedFramebufferDrawBuffer(frame, color ? GL_COLOR_ATTACHMENT0 : GL_NONE);
}

// A framebuffer for copies from or to one texture.
class Frame {
public:
    explicit Frame(const GLTexture& texture)
    {
        glCreateFramebuffers(1, &mId);
        Attach(mId, texture.IsDepth() ? nullptr : &texture, texture.IsDepth() ? &texture : nullptr);
    }
    ~Frame() { glDeleteFramebuffers(1, &mId); }
    Frame(const Frame&) = delete;
    Frame& operator=(const Frame&) = delete;
    GLuint GetId() const { return mId; }

private:
    GLuint mId = 0;
};

Rect GetPart(const GLTexture& texture, const Rect* part)
{
    return part ? *part : Rect{0, 0, texture.desc.width, texture.desc.height};
}

bool HaveEqualSizes(const Rect& a, const Rect& b)
{
    return a.right - a.left == b.right - b.left && a.bottom - a.top == b.bottom - b.top;
}

void CopyPart(const GLTexture& from, const Rect& source, const GLTexture& to, const Rect& destination,
              Filter filter)
{
    const Frame fromFrame(from);
    const Frame toFrame(to);
    glBlitNamedFramebuffer(fromFrame.GetId(), toFrame.GetId(), source.left, source.top, source.right,
                           source.bottom, destination.left, destination.top, destination.right,
                           destination.bottom, GL_COLOR_BUFFER_BIT,
                           filter >= Linear ? GL_LINEAR : GL_NEAREST);
}

} // namespace

GLTargets::GLTargets(const GLOwnerRef& owner) : mOwner(owner)
{
    glCreateFramebuffers(1, &mFrame);
}

void GLTargets::Set(GLTexture* color, GLTexture* depth)
{
    assert(color || depth);
    if (mColor && mColor != color) {
        mColor->MarkDrawn();
    }
    mColor = color;
    mDepth = depth;
    Attach(mFrame, color, depth);
    Bind();
    if (glCheckNamedFramebufferStatus(mFrame, GL_DRAW_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        BFErrorRecord("GLTargets::Set") << "these textures cannot be drawn to, or not together\n";
    }
}

void GLTargets::Bind()
{
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, mFrame);
}

void GLTargets::Forget(const GLTexture& texture) // OpenGL detaches it automatically
{
    mColor = mColor == &texture ? nullptr : mColor;
    mDepth = mDepth == &texture ? nullptr : mDepth;
}

void GLTargets::Copy(GLTexture& from, const Rect* source, GLTexture& to, const Rect* destination,
                     Filter filter)
{
    if (mOwner->isSoftware) {
        glFinish(); // else these drivers sometimes include later draws in the copy
    }
    const Rect fromPart = GetPart(from, source);
    const Rect toPart = GetPart(to, destination);
    if (from.desc.samples > 0 && !HaveEqualSizes(fromPart, toPart)) { // OpenGL only resolves at equal size
        if (const std::unique_ptr<GLTexture> resolved = Resolve(from)) {
            CopyPart(*resolved, fromPart, to, toPart, filter);
        }
    } else {
        CopyPart(from, fromPart, to, toPart, filter);
    }
    to.MarkDrawn();
}

std::unique_ptr<GLTexture> GLTargets::Resolve(const GLTexture& from) const
{
    std::unique_ptr<GLTexture> resolved;
    if (from.desc.samples == 0 || from.IsDepth()) {
        return resolved;
    }
    TextureDesc desc = from.desc;
    desc.samples = 0;
    // Short-lived, so it needn't fit into the budget.
    if (GLTexture::Create(desc, std::size_t(-1), mOwner, resolved) == Result::Ok) {
        const Rect all = GetPart(from, nullptr);
        CopyPart(from, all, *resolved, all, Point);
        mOwner->device->SendDraws();
    }
    return resolved;
}

Result GLTargets::Read(GLTexture& from, const Rect* part, void* pixels, std::size_t pitch, bool wait)
{
    if (!wait) {
        if (&from == mColor && !from.IsMarked()) {
            from.MarkDrawn();
        }
        if (from.IsStillDrawing()) {
            return Result::StillDrawing;
        }
    }
    if (from.desc.samples > 0) {
        const std::unique_ptr<GLTexture> resolved = Resolve(from);
        return resolved ? Read(*resolved, part, pixels, pitch, true) : Result::Failed;
    }
    const Rect area = GetPart(from, part);
    const int width = area.right - area.left;
    const int height = area.bottom - area.top;
    const bool inside = area.left >= 0 && area.top >= 0 && width > 0 && height > 0 &&
                        area.right <= from.desc.width && area.bottom <= from.desc.height;
    const GLFormat& format = GetGLFormat(from.desc.format);
    const Frame frame(from);
    if (!inside || !from.IsKeptAsWritten() ||
        glCheckNamedFramebufferStatus(frame.GetId(), GL_READ_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        return Result::Failed;
    }
    const std::size_t row = std::size_t(width) * format.bits / 8;
    std::vector<std::uint8_t> packed(pitch == row ? 0 : row * std::size_t(height));
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame.GetId());
    glReadPixels(area.left, area.top, width, height, format.order, format.type,
                 packed.empty() ? pixels : packed.data());
    for (std::size_t at = 0; at < packed.size(); at += row) {
        std::memcpy(static_cast<std::uint8_t*>(pixels) + at / row * pitch, packed.data() + at, row);
    }
    return Result::Ok;
}

} // namespace gfx
