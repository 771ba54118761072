#pragma once

#include "platform/graphics/Types.h"

namespace gfx {

class GLDevice;

// State that every object shares with its device. Objects may outlive the device, because caches are
// destroyed late: by then OpenGL has released everything.
struct GLOwner {
    GLDevice* device; // null once it is destroyed
    std::size_t textureBytes = 0;
    std::uint32_t lastSerial = 0; // caches compare serials, because OpenGL reuses its names
    bool isSoftware = false;      // rendering on the CPU
    std::uint32_t frame = 1;      // the one being drawn; software rendering doesn't count
    std::uint32_t drawnFrame = 0; // the last one that the GPU has completed
};
using GLOwnerRef = std::shared_ptr<GLOwner>;

void ForgetGLErrors();
Result GetGLResult(); // covers all calls since ForgetGLErrors

} // namespace gfx
