#include "platform/graphics/GLBuffer.h"

#include "platform/graphics/GLDevice.h"
#include "platform/graphics/GLFences.h"

#include <algorithm>
#include <utility>

namespace gfx {
namespace {

constexpr std::size_t kFirstRegions = 3;
constexpr std::size_t kMostRegions = 24; // with so many in use, the CPU waits for the GPU

void WaitAndDelete(GLsync fence)
{
    if (fence) {
        glClientWaitSync(fence, GL_SYNC_FLUSH_COMMANDS_BIT, GL_TIMEOUT_IGNORED);
        glDeleteSync(fence);
    }
}

} // namespace

GLBuffer::GLBuffer(std::size_t size, bool dynamic, const GLOwnerRef& owner)
    : mOwner(owner), mSerial(++owner->lastSerial),
      mRegionBytes((size + 63) / 64 * 64) // keeps vertices aligned
{
    bytes = size;
    if (dynamic) {
        AllocateRegions(kFirstRegions);
    } else {
        glCreateBuffers(1, &mId);
        glNamedBufferStorage(mId, GLsizeiptr(size), nullptr, GL_MAP_WRITE_BIT);
    }
}

GLBuffer::~GLBuffer()
{
    if (mOwner->device) {
        mOwner->device->Forget(*this);
        glDeleteBuffers(1, &mId);
        for (const GLsync fence : mInUse) {
            glDeleteSync(fence);
        }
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
    // Software rendering has read the vertices by the time the draw call returns. A fence would make it stop
    // gathering draws and finish them, which costs more than the draws.
    if (mOwner->isSoftware) {
        return mMapped + offset;
    }
    if (mode == LockMode::Discard) {
        TakeNextRegion();
    } else if (mode == LockMode::Whole) {
        WaitAndDelete(glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)); // earlier draws may still read it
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
    std::ranges::for_each(mInUse, glDeleteSync);
    mInUse.assign(count, nullptr);
    mRegion = 0;
    mSerial = ++mOwner->lastSerial;
    glCreateBuffers(1, &mId);
    const auto all = GLsizeiptr(mRegionBytes * count);
    glNamedBufferStorage(mId, all, nullptr, kMapping);
    mMapped = static_cast<std::uint8_t*>(glMapNamedBufferRange(mId, 0, all, kMapping));
}

// Objects that are drawn several times per frame soon need more regions.
void GLBuffer::TakeNextRegion()
{
    mInUse[mRegion] = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    mRegion = (mRegion + 1) % mInUse.size();
    const GLsync fence = std::exchange(mInUse[mRegion], nullptr);
    if (fence && !IsReached(fence) && mInUse.size() < kMostRegions) {
        glDeleteSync(fence);
        AllocateRegions(2 * mInUse.size());
    } else {
        WaitAndDelete(fence);
    }
}

} // namespace gfx
