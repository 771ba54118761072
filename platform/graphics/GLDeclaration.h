#pragma once

#include "platform/graphics/GLBuffer.h"

namespace gfx {

struct GLStream {
    const GLBuffer* buffer = nullptr;
    std::size_t offset = 0, stride = 0;
};

class GLDeclaration final : public Declaration {
public:
    static Result Create(std::span<const Element> elements, const GLOwnerRef& owner,
                         std::unique_ptr<Declaration>& declaration);
    explicit GLDeclaration(const GLOwnerRef& owner);
    ~GLDeclaration() override;

    // Binds the declaration and these buffers. False when a stream that it reads has no buffer.
    bool Bind(const std::array<GLStream, kStreams>& streams, const GLBuffer* indices);

private:
    struct Bound {
        std::uint32_t serial = 0;
        std::size_t start = 0, stride = 0;
        bool operator==(const Bound&) const = default;
    };
    GLOwnerRef mOwner;
    GLuint mId = 0;
    std::array<bool, kStreams> mReads{};
    std::array<Bound, kStreams> mBound{};
    std::uint32_t mBoundIndices = 0;
};

} // namespace gfx
