/*
 * Picks the display for a driver name; the keyboard's is refused unless the requested size is
 * exactly that of its picture.
 */
#include "platform/peripherals/KeyboardDisplay.h"

#include "platform/peripherals/DaemonDisplay.h"

std::unique_ptr<KeyboardDisplay> KeyboardDisplay::Open(std::string_view driver, const std::string&, int width,
                                                       int height)
{
    if (driver == "memory") {
        return std::make_unique<MemoryDisplay>();
    }
    if (driver == "keyboard" && width == DisplayPicture::kWidth && height == DisplayPicture::kHeight) {
        // The constructor has already called the daemon, whose greeting may still be outstanding.
        auto display = std::make_unique<DaemonDisplay>();
        return display->HasDaemon() ? std::move(display) : nullptr;
    }
    return nullptr;
}
