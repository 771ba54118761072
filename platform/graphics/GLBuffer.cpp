#include "platform/graphics/GLBuffer.h"

#include "platform/graphics/GLDevice.h"

#include <algorithm>

namespace gfx {
namespace {

constexpr std::size_t kFirstRegions = 3, kMostRegions = 24;

} // namespace

GLBuffer::GLBuffer(std::size_t size, bool dynamic, const GLOwnerRef& owner)
    : mOwner(owner), mRegionBytes((size + 63) / 64 * 64) // keeps vertices aligned
{
    bytes = size;
    if (dynamic) {
        AllocateRegions(kFirstRegions);
    } else {
        mSerial = ++owner->lastSerial;
        glCreateBuffers(1, &mId);
        glNamedBufferStorage(mId, GLsizeiptr(size), nullptr, GL_MAP_WRITE_BIT);
    }
}

GLBuffer::~GLBuffer()
{
    if (mOwner->device) {
        mOwner->device->Forget(*this);
        glDeleteBuffers(1, &mId);
    }
}

void* GLBuffer::Lock(std::size_t offset, std::size_t length, LockMode mode)
{
    if (mLocked || offset > bytes || length > bytes - offset || !mOwner->device) {
        return nullptr;
    }
    if (!mMapped) {
        const std::size_t size = length == 0 ? bytes - offset : length;
        void* memory = glMapNamedBufferRange(mId, GLintptr(offset), GLsizeiptr(size),
                                             GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT);
        mLocked = memory;
        return memory;
    }
    // Software rendering has read the vertices by the time the draw call returns.
    if (mOwner->isSoftware) {
        return mMapped + offset;
    }
    if (mode == LockMode::Discard) {
        TakeNextRegion();
    } else if (mode == LockMode::Whole) {
        glFinish(); // earlier draws may still read it
    }
    return mMapped + GetStart() + offset;
}

void GLBuffer::Unlock()
{
    if (mLocked && mOwner->device) {
        glUnmapNamedBuffer(mId);
        mLocked = false;
    }
}

void GLBuffer::AllocateRegions(std::size_t count)
{
    constexpr GLbitfield kMapping = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    glDeleteBuffers(1, &mId); // the driver keeps its memory for draws that still read it
    mLastFrames.assign(count, 0);
    mRegion = 0;
    mSerial = ++mOwner->lastSerial;
    glCreateBuffers(1, &mId);
    const auto all = GLsizeiptr(mRegionBytes * count);
    glNamedBufferStorage(mId, all, nullptr, kMapping);
    mMapped = static_cast<std::uint8_t*>(glMapNamedBufferRange(mId, 0, all, kMapping));
}

// Compares frames instead of asking OpenGL, as even a question can make the driver wait.
void GLBuffer::TakeNextRegion()
{
    mLastFrames[mRegion] = mOwner->frame;
    mRegion = (mRegion + 1) % mLastFrames.size();
    const std::uint32_t lastFrame = mLastFrames[mRegion];
    if (lastFrame > mOwner->drawnFrame) {
        if (mLastFrames.size() == kMostRegions && lastFrame == mOwner->frame) {
            mOwner->device->CountFrame(); // else the replaced buffers would fill the memory
        }
        AllocateRegions(std::min(2 * mLastFrames.size(), kMostRegions));
    }
}

} // namespace gfx
