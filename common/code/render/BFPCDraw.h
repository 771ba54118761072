#pragma once

#include "common/code/render/BFPCBatch.h"
#include "common/code/render/BFPCMaterial.h"
#include "common/code/scene/nodes/BFLightRegistry.h"
#include "common/code/scene/nodes/BFTransform.h"

class BFDirect3DRenderer;
class BFPCDevice;
class BFProjectorNode;
struct BFPCShadow;

// Draws a batch with a material: passes for lights, the surface itself, highlights and fog. Fog only has its
// own pass if there are several others; otherwise the surface's shader applies it.
class BFPCDraw {
public:
    BFPCDraw(const BFPCMaterial& material, BFPCBatch& batch, int category);

    // Draw functions of the material kinds.
    void DrawSurface();
    void DrawLens(); // refracts the screen behind it
    void DrawBulletHole();
    void DrawWater();
    // Material overrides. They take culling and other states from the batch's own material.
    void DrawTint();
    void DrawMotion();
    void DrawHighlight();
    void DrawAdditive();
    void DrawColorOverlay();
    void DrawShadowPass();

    // Single passes, also run by material overrides.
    void DrawDepth(float bias); // renders the shadow map
    void DrawGeometry();        // uses the current pixel shader
    void DrawShadowReceive(int quality);
    void DrawShadowReceiveLit(int quality);
    void DrawFog();

private:
    using Light = BFLightRegistry::Entry;

    // BFPCDraw.cpp
    void ApplyCulling(bool reverses = false);
    void ApplyBlending();
    void ApplyAlphaTest();
    void ApplyDepth();
    void ApplyDepthOfSurface();
    void ApplyStates();
    void BindClamped(int stage, BFSurface* texture, bool isSmooth = true);
    void BindTexture(int stage, char letter);
    void BindPrimary(int stage) { BindTexture(stage, 'P'); }
    bool DrawLayer(const BFPCLayer& layer, bool hasFog);
    const BFPCShader& ChooseVertices(const BFPCLayer& layer, bool hasFog);
    const BFPCPixelShader& ChoosePixels(const BFPCLayer& layer) const;
    bool IsSplit() const;
    void Draw(const BFPCShader& vertices, const BFPCPixelShader& pixels);
    void DrawTriangles();

    // BFPCDrawLights.cpp
    bool GatherLights();                     // true if any light adds highlights
    int DrawProjectedLightPasses();          // returns the number of lights drawn
    int DrawLightTrianglePasses(int passes); // `passes`: passes drawn before; returns the number added
    void DrawProjectedPicture(const Light& light);
    void DrawLamp(const Light& light);
    void DrawPerPixelLightPasses();
    void PackLight(const Light& light); // after the ambient light's register
    void LoadLight(const Light& light);
    void LoadHighlight(const Light& light);
    int BindHighlightTextures(const Light& light); // returns the next free stage
    void BindSpotPicture(int stage, const Light& light);
    BFMatrix GetSpotMatrix(const Light& light) const; // object space to the spot's texture
    BFPCLightShaders::Object GetObjectKind() const;
    static BFPCLightShaders::Light GetLightKind(const Light& light);
    bool AllowsHighlights() const;

    // BFPCDrawShadows.cpp
    int GetShadowFilterIndex(int offset) const;
    void StartShadow() const; // transforms the shadow's light to object space
    void BindShadowMap(int stage);
    void ApplyShadowStates(gfx::Blend source, gfx::Blend destination);
    void DrawLitShadow(int quality);
    void DrawShadowedHighlight(int quality);

    // BFPCDrawEffects.cpp
    BFPCDraw GetOwnDraw() const; // uses the batch's own material
    BFColor GetHighlightColour(const BFPCMaterial& own) const;
    // Draws the batch in one colour; `textured` is used if it has a primary texture.
    void DrawShape(const BFColor& color, const BFPCPixelShader& plain, const BFPCPixelShader& textured);
    const BFPCShader& GetPlainVertices();
    BFColor GetSpecularColour() const;

    const BFPCMaterial& mMaterial;
    const BFPCMaterialDescEx& mDesc;
    const BFPCKind& mKind;
    BFPCBatch& mBatch;
    int mCategory;
    BFDirect3DRenderer& mRenderer;
    BFPCDevice& mDevice;
    BFPCShaders& mShaders;
    BFTransform mPlace; // world transform of the batch
};
