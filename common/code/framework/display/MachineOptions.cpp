#include "common/code/framework/display/MachineOptions.h"

#include "common/code/core/BFCPUInfo.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "platform/window/Window.h"

#include <algorithm>

BFBaseOptions::Hardware GetHardware()
{
    const gfx::Caps& caps = BFDisplayMgr::Get()->GetRenderer()->GetCaps();
    BFBaseOptions::Hardware hardware = {.videoMemory = int(caps.videoMemory >> 20),
                                        .clockSpeed = int(BFCPUInfo::Get().GetClockSpeed()),
                                        .pixelShaderVersion = caps.pixelShaderVersion,
                                        .maxAnisotropy = caps.maxAnisotropy};
    const std::vector<win::Monitor> monitors = win::GetMonitors();
    if (caps.hasCard && !monitors.empty()) { // software rendering is too slow for more than the default
        constexpr int kFinest = 1080;        // rows; with many more the HUD would be too small to read
        const int pixels = std::max(monitors[0].height / kFinest, 1); // monitor pixels per picture pixel
        hardware.displayWidth = monitors[0].width / pixels;
        hardware.displayHeight = monitors[0].height / pixels;
    }
    return hardware;
}
