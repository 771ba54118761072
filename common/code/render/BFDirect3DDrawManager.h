#pragma once

#include "common/code/core/BFVector3.h"
#include "platform/graphics/Types.h"

class BFDirect3DRenderer;

struct BFDynamicVertex {
    BFVector3 position;
    std::uint32_t color; // ARGB
    float u, v;
};

// Draws what is made anew for every frame, with the shaders, states and vertex format that the caller has
// set.
class BFDirect3DDrawManager {
public:
    struct Buffers {
        std::span<BFDynamicVertex> vertices;
        std::span<std::uint16_t> indices; // of triangles; 0 is the first of these vertices
    };
    struct Line {
        BFVector3 head, tail;
        std::uint32_t headColor, tailColor;
    };

    explicit BFDirect3DDrawManager(BFDirect3DRenderer& renderer) : mRenderer(renderer) {}

    // Room to write into, for DrawDynamic to draw. Empty when it would be more than a buffer holds.
    Buffers ReserveDynamicBuffers(std::size_t vertexCount, std::size_t indexCount);
    void DrawDynamic();

    bool DrawTriangles(std::span<const BFDynamicVertex> vertices, std::span<const std::uint16_t> indices);
    bool DrawLines(std::span<const Line> lines);

private:
    // A buffer that is filled from its start again and again, while the card still draws the last round.
    struct Ring {
        std::unique_ptr<gfx::Buffer> buffer;
        std::size_t next = 0, first = 0, count = 0; // items; the last two: of what is reserved
    };
    template <class T> std::span<T> Reserve(Ring& ring, std::size_t count);
    static void Unlock(Ring& ring);

    BFDirect3DRenderer& mRenderer;
    Ring mVertices, mIndices;
};
