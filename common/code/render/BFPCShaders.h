#pragma once

#include "common/code/render/BFPCShaderVariantMap.h"

#include <array>

// The shaders of all materials, named after their functions in shaders/. Those files describe the textures
// and constants. On surfaces with a light map, set 0 of the texture coordinates belongs to the light map and
// set 1 to the primary texture: shaders ending in UV1 are for passes that only read the latter.
class BFPCShaders {
public:
    explicit BFPCShaders(BFPCShaderFactory& factory);

private:
    BFPCShaderFactory& mFactory;

    BFPCShader Vertex(const char* file, const char* entry, const char* macros = "")
    {
        return mFactory.CreateVertexShaderFromCode(file, entry, macros);
    }
    BFPCVertexShader Fogged(const char* file, const char* entry)
    {
        return {Vertex(file, entry), Vertex(file, entry, "FOG_ON")};
    }
    BFPCPixelShader Pixel(const char* file, const char* entry, const char* macros = "")
    {
        return mFactory.CreatePixelShaderFromCode(file, entry, macros);
    }

public:
    // Vertices with colours and up to three sets of texture coordinates.
    const BFPCVertexShader vsDiffuse = Fogged("Diffuse.hlsl", "vsDiffuse");
    const BFPCShader vsDiffuseUV1 = Vertex("Diffuse.hlsl", "vsDiffuseUV1");
    const BFPCShader vsScreenPassThrough = Vertex("Diffuse.hlsl", "vsScreenPassThrough");

    const BFPCPixelShader psTexture = Pixel("Texture.hlsl", "psTexture");
    const BFPCPixelShader psTextureModulate = Pixel("Texture.hlsl", "psTextureModulate");
    const BFPCPixelShader psTextureModulate2x = Pixel("Texture.hlsl", "psTextureModulate2x");
    const BFPCPixelShader psTextureFactor = Pixel("Texture.hlsl", "psTextureFactor");
    const BFPCPixelShader psTwoMaps2x = Pixel("Texture.hlsl", "psTwoMaps2x");
    const BFPCPixelShader psColour = Pixel("Texture.hlsl", "psColour");
    const BFPCPixelShader psColour2x = Pixel("Texture.hlsl", "psColour2x");
    const BFPCPixelShader psFactor = Pixel("Texture.hlsl", "psFactor");
    const BFPCPixelShader psFlat = Pixel("Texture.hlsl", "psFlat");
    const BFPCPixelShader psCutOut = Pixel("Texture.hlsl", "psCutOut");
    const BFPCPixelShader psPrimaryBlend = Pixel("Blend.hlsl", "psPrimaryBlend");
    const BFPCPixelShader psFrost = Pixel("Blend.hlsl", "psFrost");

    // Separate fog pass.
    const BFPCShader vsFogOverlay = Vertex("Fog.hlsl", "vsFogOverlay");
    const BFPCShader vsFogOverlayUV1 = Vertex("Fog.hlsl", "vsFogOverlayUV1");
    const BFPCShader vsFogOverlaySkinned = Vertex("Fog.hlsl", "vsFogOverlay", "SKINNED");
    const BFPCPixelShader psFogAlphaTest = Pixel("Fog.hlsl", "psFogAlphaTest");

    // Sphere-mapped reflections.
    const BFPCVertexShader vsSphereEnv = Fogged("SphereEnv.hlsl", "vsSphereEnv");
    const BFPCVertexShader vsPrimarySphereEnv = Fogged("SphereEnv.hlsl", "vsPrimarySphereEnv");
    const BFPCVertexShader vsSpecMaskSphereEnv = Fogged("SphereEnv.hlsl", "vsSpecMaskSphereEnv");
    const BFPCVertexShader vsDarkmapSphereEnv = Fogged("SphereEnv.hlsl", "vsDarkmapSphereEnv");
    const BFPCVertexShader vsDarkmapSpecMaskSphereEnv =
        Fogged("SphereEnv.hlsl", "vsDarkmapSpecMaskSphereEnv");
    const BFPCPixelShader psSpecEnv = Pixel("SphereEnvPixels.hlsl", "psSpecEnv");
    const BFPCPixelShader psPrimarySphereEnv = Pixel("SphereEnvPixels.hlsl", "psPrimarySphereEnv");
    const BFPCPixelShader psPrimarySphereEnvLit = Pixel("SphereEnvPixels.hlsl", "psPrimarySphereEnvLit");
    const BFPCPixelShader psSpecMaskSphereEnv = Pixel("SphereEnvPixels.hlsl", "psSpecMaskSphereEnv");
    const BFPCPixelShader psDarkmapSphereEnv = Pixel("SphereEnvPixels.hlsl", "psDarkmapSphereEnv");
    const BFPCPixelShader psDarkmapSpecMaskSphereEnv =
        Pixel("SphereEnvPixels.hlsl", "psDarkmapSpecMaskSphereEnv");
    const BFPCPixelShader psFluid = Pixel("SphereEnvPixels.hlsl", "psFluid");

    // Mirrors and lenses that show a screen texture.
    const BFPCShader vsScreenMap = Vertex("ScreenMap.hlsl", "vsScreenMap");
    const BFPCVertexShader vsPrimaryScreenMap = Fogged("ScreenMap.hlsl", "vsPrimaryScreenMap");
    const BFPCVertexShader vsDarkmapScreenMap = Fogged("ScreenMap.hlsl", "vsDarkmapScreenMap");
    const BFPCPixelShader psScreenMap = Pixel("ScreenMap.hlsl", "psScreenMap");
    const BFPCPixelShader psPrimaryScreenMap = Pixel("ScreenMap.hlsl", "psPrimaryScreenMap");
    const BFPCPixelShader psDarkmapScreenMap = Pixel("ScreenMap.hlsl", "psDarkmapScreenMap");
    const BFPCPixelShader psDistortion = Pixel("Distortion.hlsl", "psDistortion");
    const BFPCPixelShader psPrimaryDistortion = Pixel("Distortion.hlsl", "psPrimaryDistortion");
    const BFPCPixelShader psDarkmapDistortion = Pixel("Distortion.hlsl", "psDarkmapDistortion");
    const BFPCShader vsWaterDrops = Vertex("Distortion.hlsl", "vsWaterDrops");
    const BFPCPixelShader psWaterDrops = Pixel("Distortion.hlsl", "psWaterDrops");
    const BFPCShader vsHeatHaze = Vertex("Distortion.hlsl", "vsHeatHaze");
    const BFPCPixelShader psHeatHaze = Pixel("Distortion.hlsl", "psHeatHaze");

    // Separate light passes. CUBE: the light projects a cube map.
    const BFPCShader vsProjector = Vertex("Projector.hlsl", "vsProjector");
    const BFPCShader vsProjectorUV1 = Vertex("Projector.hlsl", "vsProjectorUV1");
    const BFPCPixelShader psProjector = Pixel("Projector.hlsl", "psProjector");
    const BFPCPixelShader psProjectorTextured = Pixel("Projector.hlsl", "psProjectorTextured");
    const BFPCPixelShader psProjectorCube = Pixel("Projector.hlsl", "psProjector", "CUBE");
    const BFPCPixelShader psProjectorCubeTextured = Pixel("Projector.hlsl", "psProjectorTextured", "CUBE");
    const BFPCShader vsAttenLight = Vertex("Projector.hlsl", "vsAttenLight");
    const BFPCShader vsAttenLightUV1 = Vertex("Projector.hlsl", "vsAttenLightUV1");
    const BFPCPixelShader psAttenLight = Pixel("Projector.hlsl", "psAttenLight");
    const BFPCPixelShader psAttenLightTextured = Pixel("Projector.hlsl", "psAttenLightTextured");

    // Special materials.
    const BFPCVertexShader vsSafetyGlass = Fogged("Glass.hlsl", "vsSafetyGlass");
    const BFPCPixelShader psSafetyGlass = Pixel("Glass.hlsl", "psSafetyGlass");
    // Used with vsDarkmapSphereEnv.
    const BFPCPixelShader psSafetyGlassSpec = Pixel("Glass.hlsl", "psSafetyGlassSpec");
    const BFPCShader vsMotion = Vertex("Motion.hlsl", "vsMotion");
    const BFPCShader vsMotionSkinned = Vertex("Motion.hlsl", "vsMotion", "SKINNED");
    const BFPCShader vsMotionGlass = Vertex("Motion.hlsl", "vsMotionGlass");
    const BFPCPixelShader psMotion = Pixel("Motion.hlsl", "psMotion");
    const BFPCVertexShader vsBulletHole = Fogged("BulletHole.hlsl", "vsBulletHole");
    const std::array<BFPCPixelShader, 4> psBulletHole = {
        // indexed by the number of lights
        Pixel("BulletHole.hlsl", "psBulletHole", "LIGHTS=0"),
        Pixel("BulletHole.hlsl", "psBulletHole", "LIGHTS=1"),
        Pixel("BulletHole.hlsl", "psBulletHole", "LIGHTS=2"),
        Pixel("BulletHole.hlsl", "psBulletHole", "LIGHTS=3")};
    const BFPCVertexShader vsWater = Fogged("Water.hlsl", "vsWater");
    const BFPCPixelShader psWater = Pixel("Water.hlsl", "psWater");
    const BFPCVertexShader vsSimpleWater = Fogged("SimpleWater.hlsl", "vsSimpleWater");
    const BFPCPixelShader psSimpleWater = Pixel("SimpleWater.hlsl", "psSimpleWater");

    // Vertex shaders from the data tree, for objects lit by the scene's lights: untextured, textured,
    // textured with reflections (without and with a mask), skinned people, and safety glass.
    BFPCShaderVariantMap vsDiffuseDynLit{mFactory, "vsDiffuseDynLit.hlsl", "main"};
    BFPCShaderVariantMap vsDiffusePmDynLit{mFactory, "vsDiffusePmDynLit.hlsl", "main"};
    BFPCShaderVariantMap vsDiffusePmSEmDynLit{mFactory, "vsDiffusePmSEmDynLit.hlsl", "main"};
    BFPCShaderVariantMap vsDiffusePmSmSEmDynLit{mFactory, "vsDiffusePmSmSEmDynLit.hlsl", "main"};
    BFPCShaderVariantMap vsSkin2DTex1{mFactory, "SkinFragments.hlsl", "Skin2DTex1"};
    BFPCShaderVariantMap vsSafetyGlassDynLit{mFactory, "vsSafetyGlassDynLit.hlsl", "main"};
};
