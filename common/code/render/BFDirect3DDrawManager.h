#pragma once

#include "common/code/core/BFVector3.h"
#include "platform/graphics/Types.h"

class BFDirect3DRenderer;

struct BFDynamicVertex {
    BFVector3 position;
    std::uint32_t color; // ARGB
    float u, v;
};

// Draws geometry that is rebuilt every frame. The caller sets shaders, states and vertex format.
class BFDirect3DDrawManager {
public:
    struct Buffers {
        std::span<BFDynamicVertex> vertices;
        std::span<std::uint16_t> indices; // three per triangle, relative to the start of `vertices`
    };
    struct Line {
        BFVector3 head, tail;
        std::uint32_t headColor, tailColor;
    };

    explicit BFDirect3DDrawManager(BFDirect3DRenderer& renderer) : mRenderer(renderer) {}

    // Returns memory to fill in before DrawDynamic; empty if a buffer can't hold that much.
    Buffers ReserveDynamicBuffers(std::size_t vertexCount, std::size_t indexCount);
    void DrawDynamic();

    bool DrawTriangles(std::span<const BFDynamicVertex> vertices, std::span<const std::uint16_t> indices);
    bool DrawLines(std::span<const Line> lines);

private:
    // A ring buffer: new data never overwrites what the graphics card may still be reading.
    struct Ring {
        std::unique_ptr<gfx::Buffer> buffer;
        std::size_t next = 0, first = 0, count = 0; // in items; first and count: the reserved range
    };
    template <class T> std::span<T> Reserve(Ring& ring, std::size_t count);
    static void Unlock(Ring& ring);

    BFDirect3DRenderer& mRenderer;
    Ring mVertices, mIndices;
};
