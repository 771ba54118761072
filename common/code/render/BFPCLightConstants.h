#pragma once

#include "common/code/core/BFMatrix3.h"
#include "common/code/render/BFPCDevice.h"

// Vertex shaders read lights from register 11 on: the ambient light, then a record of two or three registers
// for every other light. These functions write one record and return its number of registers.
constexpr int kFirstLightRegister = 11;
int PackDirectionalLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light);
int PackPointLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light);
int PackSpotLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light);

// Writes the lights that affect an object, as far as they fit into `budget` registers. Call
// BFLightRegistry::TransformToModelSpace first. Returns the key of the matching shader in a
// BFPCShaderVariantMap. `strength` compensates for halved vertex colours.
std::uint32_t PackDynamicLights(BFPCDevice& device, BFLightRegistry& lights, int budget, float strength = 1);

// These transform from object space to the texture that a light projects, for registers 0 to 3.
BFMatrix BuildSpotLightMatrix(const BFVector3& position, const BFVector3& direction, float coneAngle,
                              float range);
// The light shines along the x axis; y points left and z up.
BFMatrix BuildProjectorLightMatrix(const BFVector3& position, const BFMatrix3& axes, float width,
                                   float height, float range);
