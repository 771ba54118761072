#pragma once

#include "platform/graphics/Types.h"

namespace gfx {

class GLDevice;

// What every object shares with its device. Objects may outlive the device, as caches are torn down late:
// OpenGL has then released everything already.
struct GLOwner {
    GLDevice* device; // null once it is gone
    std::size_t textureBytes = 0;
    std::uint32_t lastSerial = 0; // OpenGL gives its numbers out again, so caches compare serials
    bool isSoftware = false;      // drawn by the processor
};
using GLOwnerRef = std::shared_ptr<GLOwner>;

void ForgetGLErrors();
Result GetGLResult(); // of the calls since ForgetGLErrors

} // namespace gfx
