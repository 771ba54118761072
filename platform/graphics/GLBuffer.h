#pragma once

#include "platform/graphics/GLObject.h"

#include <epoxy/gl.h>

#include <array>

namespace gfx {

// A dynamic buffer is mapped once, in three regions: Discard moves on to the next, so nobody waits for the
// card.
class GLBuffer final : public Buffer {
public:
    GLBuffer(std::size_t size, bool dynamic, const GLOwnerRef& owner);
    ~GLBuffer() override;
    void* Lock(std::size_t offset, std::size_t length, LockMode mode) override;
    void Unlock() override;

    GLuint GetId() const { return mId; }
    std::uint32_t GetSerial() const { return mSerial; }
    std::size_t GetStart() const { return mRegion * mRegionBytes; } // of the region in use

private:
    void TakeNextRegion();

    GLOwnerRef mOwner;
    const std::uint32_t mSerial;
    GLuint mId = 0;
    std::uint8_t* mMapped = nullptr; // dynamic only
    bool mLocked = false;            // the others are mapped while locked
    std::size_t mRegion = 0, mRegionBytes;
    std::array<GLsync, 3> mInUse{}; // passed once the card has read the region
};

} // namespace gfx
