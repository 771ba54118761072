#include "platform/graphics/GLDeclaration.h"

#include "platform/graphics/GLDevice.h"
#include "platform/graphics/VertexSlots.h"

namespace gfx {

Result GLDeclaration::Create(std::span<const Element> elements, const GLOwnerRef& owner,
                             std::unique_ptr<Declaration>& declaration)
{
    auto made = std::make_unique<GLDeclaration>(owner);
    for (const Element& element : elements) {
        const int slot = VertexSlot(element.semantic, element.index);
        if (slot < 0 || element.stream >= kStreams) {
            return Result::Failed;
        }
        const auto attribute = GLuint(slot);
        glEnableVertexArrayAttrib(made->mId, attribute);
        if (element.type == ElementType::PackedColor) {
            glVertexArrayAttribFormat(made->mId, attribute, GL_BGRA, GL_UNSIGNED_BYTE, true, element.offset);
        } else {
            const int floats = element.type == ElementType::Float2 ? 2 : 3;
            glVertexArrayAttribFormat(made->mId, attribute, floats, GL_FLOAT, false, element.offset);
        }
        glVertexArrayAttribBinding(made->mId, attribute, element.stream);
        made->mReads[element.stream] = true;
    }
    declaration = std::move(made);
    return Result::Ok;
}

GLDeclaration::GLDeclaration(const GLOwnerRef& owner) : mOwner(owner)
{
    glCreateVertexArrays(1, &mId);
}

GLDeclaration::~GLDeclaration()
{
    if (mOwner->device) {
        mOwner->device->Forget(*this);
        glDeleteVertexArrays(1, &mId);
    }
}

bool GLDeclaration::Bind(const std::array<GLStream, kStreams>& streams, const GLBuffer* indices)
{
    glBindVertexArray(mId);
    for (std::size_t i = 0; i < streams.size(); ++i) {
        const auto& [buffer, offset, stride] = streams[i];
        if (!mReads[i]) {
            continue;
        }
        if (!buffer) {
            return false;
        }
        const Bound wanted{buffer->GetSerial(), buffer->GetStart() + offset, stride};
        if (mBound[i] != wanted) {
            glVertexArrayVertexBuffer(mId, GLuint(i), buffer->GetId(), GLintptr(wanted.start),
                                      GLsizei(stride));
            mBound[i] = wanted;
        }
    }
    if (indices && mBoundIndices != indices->GetSerial()) {
        glVertexArrayElementBuffer(mId, indices->GetId());
        mBoundIndices = indices->GetSerial();
    }
    return true;
}

} // namespace gfx
