#include "common/code/framework/display/MachineOptions.h"

#include "common/code/core/BFCPUInfo.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"

BFBaseOptions::Hardware GetHardware()
{
    const gfx::Caps& caps = BFDisplayMgr::Get()->GetRenderer()->GetCaps();
    return {.videoMemory = int(caps.videoMemory >> 20),
            .clockSpeed = int(BFCPUInfo::Get().GetClockSpeed()),
            .pixelShaderVersion = caps.pixelShaderVersion,
            .maxAnisotropy = caps.maxAnisotropy};
}
