#include "common/code/render/BFPCLightShaders.h"

BFPCLightShaders::BFPCLightShaders(BFPCShaderFactory& factory, bool hardwareShadows)
{
    const std::string device = hardwareShadows ? "HARDWARE_SHADOWS " : "";
    const auto vertex = [&](const char* file, const char* entry, const std::string& macros) {
        return factory.CreateVertexShaderFromCode(file, entry, macros);
    };
    const auto pixel = [&](const char* file, const char* entry, const std::string& macros) {
        return factory.CreatePixelShaderFromCode(file, entry, macros);
    };
    const auto qualities = [&](const char* file, const char* entry, const std::string& macros) {
        return Qualities{pixel(file, entry, device + macros + " SHADOW_SAMPLES=1"),
                         pixel(file, entry, device + macros + " SHADOW_SAMPLES=4"),
                         pixel(file, entry, device + macros + " SHADOW_SAMPLES=9")};
    };

    vsDepth = vertex("Depth.hlsl", "vsDepth", device);
    vsDepthSkinned = vertex("Depth.hlsl", "vsDepth", device + "SKINNED");
    vsDepthUV1 = vertex("Depth.hlsl", "vsDepthUV1", device);
    psDepth = pixel("Depth.hlsl", "psDepth", device);
    psDepthAlpha = pixel("Depth.hlsl", "psDepthAlpha", device);

    static constexpr const char* kReceive[] = {"vsShadowDirectional", "vsShadowPoint", "vsShadowSpot"};
    static constexpr const char* kReceiveLit[] = {"vsShadowLitDirectional", "vsShadowLitPoint",
                                                  "vsShadowLitSpot"};
    static constexpr const char* kShadows[] = {"psShadowDirectional", "psShadowPoint", "psShadowSpot"};
    for (int light = 0; light < kLightCount; ++light) {
        vsShadowReceive[light] = vertex("ShadowVertices.hlsl", kReceive[light], "");
        vsShadowReceiveSkinned[light] = vertex("ShadowVertices.hlsl", kReceive[light], "SKINNED");
        vsShadowReceiveLit[light] = vertex("ShadowVertices.hlsl", kReceiveLit[light], "");
        vsShadowReceiveLitSkinned[light] = vertex("ShadowVertices.hlsl", kReceiveLit[light], "SKINNED");
        psShadow[light] = qualities("ShadowPixels.hlsl", kShadows[light], "SHADOW_STAGE=0");
    }
    psShadowTextured = qualities("ShadowPixels.hlsl", "psShadowTextured", "SHADOW_STAGE=1");

    static constexpr std::string_view kLights[] = {"", "POINT ", "SPOT "};
    static constexpr std::string_view kObjects[] = {"", "LIT ", "LIT SKINNED "};
    static constexpr struct {
        std::string_view macros;
        int objects; // how many of kObjects can have this surface
    } kSurfaces[] = {{"", 3}, {"DARKMAP ", 1}, {"NORMAL_MAP ", 2}, {"NORMAL_MAP DARKMAP ", 2}};
    const auto pixelLight = [&](auto... macros) {
        return vertex("LightVertices.hlsl", "vsPixelLight", (std::string() += ... += macros));
    };
    for (int light = 0; light < kLightCount; ++light) {
        const std::string_view picture = light == kSpot ? "PROJECTED " : "";
        for (int surface = 0; surface < kSurfaceCount; ++surface) {
            const auto& [macros, objects] = kSurfaces[surface];
            psPixelLight[surface][light] =
                pixel("LightPixels.hlsl", "psPixelLight", std::string(kLights[light]) += macros);
            for (int object = 0; object < objects; ++object) {
                vsPixelLight[surface][object][light] =
                    pixelLight(kLights[light], picture, macros, kObjects[object]);
            }
        }
        for (int object = 0; object < kObjectCount; ++object) {
            vsPixelLightShadow[object][light] = pixelLight(kLights[light], "PROJECTED ", kObjects[object]);
        }
        const char* stage = light == kSpot ? "SHADOW_STAGE=3" : "SHADOW_STAGE=2"; // spots use stage 2
        psPixelLightShadow[light] =
            qualities("LightPixels.hlsl", "psPixelLight", std::string(kLights[light]) += stage);
    }
}
