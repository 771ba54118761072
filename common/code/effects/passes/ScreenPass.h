#pragma once

#include "common/code/core/BFVector4.h"
#include "common/code/render/BFDirect3DDrawManager.h"
#include "common/code/render/BFPCShader.h"

#include <initializer_list>
#include <span>

class BFDirect3DRenderer;
class BFSurface;

// Draws a shader pass over the whole viewport.
class ScreenPass {
public:
    struct Texture {
        BFSurface* surface;
        std::uint32_t filter = gfx::Point;
    };
    struct Step {
        const BFPCPixelShader& pixels; // from PostProcess.hlsl
        std::initializer_list<Texture> textures{};
        std::initializer_list<BFVector4> constants{}; // pixel shader constants, from register 0 on
        bool adds = false;                            // blends additively
        float shift = 0.5f;                           // in texels of the first texture
    };

    explicit ScreenPass(BFDirect3DRenderer& renderer) : mRenderer(renderer) {}

    bool Initialize(); // false: the device refuses the shader
    void Draw(const Step& step) const;
    // Draws a mesh instead. Its positions run from -1 at the left and bottom to 1.
    void DrawMesh(const Step& step, std::span<const BFDynamicVertex> corners,
                  std::span<const std::uint16_t> triangles) const;

private:
    BFDirect3DRenderer& mRenderer;
    BFPCShader mVertices;
};
