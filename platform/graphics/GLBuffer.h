#pragma once

#include "platform/graphics/GLObject.h"

#include <epoxy/gl.h>

#include <vector>

namespace gfx {

// A dynamic buffer stays mapped and has several regions. Discard moves on to the next one, so that the CPU
// needn't wait for the GPU. If the GPU may still read that one, the buffer is replaced with a larger one.
class GLBuffer final : public Buffer {
public:
    GLBuffer(std::size_t size, bool dynamic, const GLOwnerRef& owner);
    ~GLBuffer() override;
    void* Lock(std::size_t offset, std::size_t length, LockMode mode) override;
    void Unlock() override;

    GLuint GetId() const { return mId; }
    std::uint32_t GetSerial() const { return mSerial; }
    std::size_t GetStart() const { return mRegion * mRegionBytes; } // byte offset of the current region

private:
    void AllocateRegions(std::size_t count);
    void TakeNextRegion();

    GLOwnerRef mOwner;
    std::uint32_t mSerial = 0; // changes with mId
    GLuint mId = 0;
    std::uint8_t* mMapped = nullptr; // dynamic buffers only
    bool mLocked = false;            // static buffers only, which are mapped while locked
    std::size_t mRegion = 0, mRegionBytes;
    std::vector<std::uint32_t> mLastFrames; // the last frame to draw from each region; 0: none
};

} // namespace gfx
