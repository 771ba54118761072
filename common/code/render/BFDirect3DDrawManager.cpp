/*
 * Streams changing vertices and indices through two ring buffers and draws them. Reserve locks a
 * range, the caller fills it, and Unlock moves the ring on before the draw call uses the range.
 * ReserveDynamicBuffers and DrawDynamic therefore belong together, while DrawTriangles and
 * DrawLines run the whole sequence themselves.
 */
#include "common/code/render/BFDirect3DDrawManager.h"

#include "common/code/render/BFDirect3DRenderer.h"

#include <algorithm>

namespace {

// 16-bit indices reach vertices 0 to 65535, which is just this many.
constexpr std::size_t kCapacity = 65536; // vertices or indices

} // namespace

template <class T> std::span<T> BFDirect3DDrawManager::Reserve(Ring& ring, std::size_t count)
{
    if (!ring.buffer) {
        ring.buffer = mRenderer.CreateVertexBuffer(kCapacity * sizeof(T), true);
    }
    if (!ring.buffer || count == 0 || count > kCapacity) {
        return {};
    }
    // Discard gets fresh memory when the range doesn't fit: from 60000, 6000 more would end at
    // 66000. Otherwise, NoOverwrite promises to leave earlier ranges alone, so there is no need to
    // wait for the card.
    const bool wraps = ring.next + count > kCapacity || ring.next == 0;
    ring.first = wraps ? 0 : ring.next;
    ring.count = count;
    void* const memory = ring.buffer->Lock(ring.first * sizeof(T), count * sizeof(T),
                                           wraps ? gfx::LockMode::Discard : gfx::LockMode::NoOverwrite);
    return memory ? std::span(static_cast<T*>(memory), count) : std::span<T>();
}

// The ring moves on only here, so a reservation that is given up leaves its range free.
void BFDirect3DDrawManager::Unlock(Ring& ring)
{
    ring.buffer->Unlock();
    ring.next = ring.first + ring.count;
}

BFDirect3DDrawManager::Buffers BFDirect3DDrawManager::ReserveDynamicBuffers(std::size_t vertexCount,
                                                                            std::size_t indexCount)
{
    Buffers buffers = {Reserve<BFDynamicVertex>(mVertices, vertexCount), {}};
    if (buffers.vertices.empty()) {
        return {};
    }
    buffers.indices = Reserve<std::uint16_t>(mIndices, indexCount);
    if (buffers.indices.empty()) {
        // Nothing will be drawn, so the vertices are unlocked without advancing the ring.
        mVertices.buffer->Unlock();
        return {};
    }
    return buffers;
}

void BFDirect3DDrawManager::DrawDynamic()
{
    Unlock(mVertices);
    Unlock(mIndices);
    mRenderer.SetStreamSource(0, mVertices.buffer.get(), 0, sizeof(BFDynamicVertex));
    mRenderer.SetIndices(mIndices.buffer.get());
    // The indices count from the start of the reserved vertices, so mVertices.first is passed as
    // the offset to add to them.
    mRenderer.GetDevice().DrawIndexed(gfx::Primitive::Triangles, int(mVertices.first), int(mIndices.first),
                                      int(mIndices.count / 3));
}

bool BFDirect3DDrawManager::DrawTriangles(std::span<const BFDynamicVertex> vertices,
                                          std::span<const std::uint16_t> indices)
{
    const Buffers buffers = ReserveDynamicBuffers(vertices.size(), indices.size());
    if (buffers.vertices.empty()) {
        return false;
    }
    std::ranges::copy(vertices, buffers.vertices.begin());
    std::ranges::copy(indices, buffers.indices.begin());
    DrawDynamic();
    return true;
}

bool BFDirect3DDrawManager::DrawLines(std::span<const Line> lines)
{
    // Two vertices per line allow 32768 lines at most. An empty list also returns false.
    const std::span<BFDynamicVertex> vertices = Reserve<BFDynamicVertex>(mVertices, lines.size() * 2);
    if (vertices.empty()) {
        return false;
    }
    auto vertex = vertices.begin();
    for (const Line& line : lines) {
        *vertex++ = {line.head, line.headColor, 0, 0};
        *vertex++ = {line.tail, line.tailColor, 1, 0};
    }
    Unlock(mVertices);
    mRenderer.SetStreamSource(0, mVertices.buffer.get(), 0, sizeof(BFDynamicVertex));
    mRenderer.GetDevice().Draw(gfx::Primitive::Lines, int(mVertices.first), int(lines.size()));
    return true;
}
