#pragma once

#include "common/code/core/BFMatrix3.h"
#include "common/code/render/BFPCDevice.h"

// Vertex shaders read lights from register 11 on: the ambient light, then one record of two or three
// registers for each other light. These functions write one record and answer how many registers it takes.
constexpr int kFirstLightRegister = 11;
int PackDirectionalLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light);
int PackPointLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light);
int PackSpotLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light);

// All lights that shine on an object and fit into so many registers; see
// BFLightRegistry::TransformToModelSpace. Answers which they are, to choose the shader by:
// BFPCShaderVariantMap. The strength makes up for the colours of the object, where they are darker than
// meant.
std::uint32_t PackDynamicLights(BFPCDevice& device, BFLightRegistry& lights, int budget, float strength = 1);

// Lead from the space of the object into the picture that a light throws, for the registers 0 to 3.
BFMatrix BuildSpotLightMatrix(const BFVector3& position, const BFVector3& direction, float coneAngle,
                              float range);
// The axes are those of the light: it shines along x, y goes to its left and z up.
BFMatrix BuildProjectorLightMatrix(const BFVector3& position, const BFMatrix3& axes, float width,
                                   float height, float range);
