#pragma once

#include "common/code/render/BFPCBatch.h"
#include "common/code/render/BFPCMaterial.h"
#include "common/code/scene/nodes/BFLightRegistry.h"
#include "common/code/scene/nodes/BFTransform.h"

class BFDirect3DRenderer;
class BFPCDevice;
class BFProjectorNode;
struct BFPCShadow;

// Draws a batch with a material: what the lights add to it, the surface itself, highlights, and fog over it
// all. Fog is a pass of its own wherever several passes add up, else the shader of the surface has it.
class BFPCDraw {
public:
    BFPCDraw(const BFPCMaterial& material, BFPCBatch& batch, int category);

    // How kinds of materials draw.
    void DrawSurface();
    void DrawLens(); // shows the screen behind it
    void DrawBulletHole();
    void DrawWater();
    // These draw over what the batch has as its own material.
    void DrawTint();
    void DrawMotion();
    void DrawHighlight();
    void DrawAdditive();
    void DrawColorOverlay();
    void DrawShadowPass();

    // Passes that draw the batch for others.
    void DrawDepth(float bias); // into the shadow map
    void DrawGeometry();        // with the pixel shader that is set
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
    bool GatherLights();                     // true when some of them add highlights
    int DrawProjectedLightPasses();          // these answer how many lights were drawn
    int DrawLightTrianglePasses(int passes); // that were drawn before
    void DrawProjectedPicture(const Light& light);
    void DrawLamp(const Light& light);
    void DrawPerPixelLightPasses();
    void PackLight(const Light& light); // behind the ambient light
    void LoadLight(const Light& light);
    void LoadHighlight(const Light& light);
    int BindHighlightTextures(const Light& light); // answers the next free stage
    void BindSpotPicture(int stage, const Light& light);
    BFMatrix GetSpotMatrix(const Light& light) const; // into that picture
    BFPCLightShaders::Object GetObjectKind() const;
    static BFPCLightShaders::Light GetLightKind(const Light& light);
    bool AllowsHighlights() const;

    // BFPCDrawShadows.cpp
    int GetShadowFilterIndex(int offset) const;
    void StartShadow() const; // where its light is, seen from the batch
    void BindShadowMap(int stage);
    void ApplyShadowStates(gfx::Blend source, gfx::Blend destination);
    void DrawLitShadow(int quality);
    void DrawShadowedHighlight(int quality);

    // BFPCDrawEffects.cpp
    BFPCDraw GetOwnDraw() const; // with the batch's own material
    BFColor GetHighlightColour(const BFPCMaterial& own) const;
    // In one colour, with the holes that the texture has.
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
    BFTransform mPlace; // of the batch in the world
};
