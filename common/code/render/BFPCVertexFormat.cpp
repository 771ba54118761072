#include "common/code/render/BFPCVertexFormat.h"

#include <array>

namespace {

using enum gfx::Semantic;
using enum gfx::ElementType;

struct Part {
    gfx::Semantic semantic;
    gfx::ElementType type;
    std::uint8_t index = 0;
};
constexpr Part P{Position, Float3}, N{Normal, Float3}, C{Color, PackedColor}, T0{TexCoord, Float2},
    T1{TexCoord, Float2, 1}, T2{TexCoord, Float2, 2}, T3{TexCoord, Float2, 3}, BI{BlendIndices, PackedColor},
    BW{BlendWeight, Float3}, TA{Tangent, Float3}, BN{Binormal, Float3};

const std::array<std::vector<Part>, 2> kFormats[kVertexFormatCount] = {
    {{{P, C, T0}}},
    {{{P, C, T0, T1}}},
    {{{P, C, T0, T1, T2}}},
    {{{P, C, T0, T1, T2, T3}}},
    {{{P, N, C, T0}}},
    {{{P, N, C, T0, T1}}},
    {{{P, N, C, T0, T1, T2}}},
    {{{P, N, C, T0, T1, T2, T3}}},
    {{{P, N, BI, BW, C, T0}}},
    {{{N, BI, BW, C, T0}, {P}}}, // for positions skinned on the CPU
    {{{P, C}}},
    {{{P, C, T0}, {TA, BN}}},
    {{{P, C, T0, T1}, {TA, BN}}},
    {{{P, N, C, T0}, {TA, BN}}},
    {{{P, N, C, T0, T1}, {TA, BN}}},
    {{{P, N, BI, BW, C, T0}, {TA, BN}}},
};

} // namespace

int GetElementSize(gfx::ElementType type)
{
    constexpr int kSizes[] = {8, 12, 4}; // in the order of the types
    return kSizes[int(type)];
}

std::vector<gfx::Element> GetVertexElements(int format)
{
    std::vector<gfx::Element> elements;
    for (std::uint8_t stream = 0; stream < 2; ++stream) {
        int offset = 0;
        for (const Part& part : kFormats[format][stream]) {
            elements.push_back({stream, std::uint16_t(offset), part.type, part.semantic, part.index});
            offset += GetElementSize(part.type);
        }
    }
    return elements;
}

int GetVertexSize(int format, int stream)
{
    int size = 0;
    for (const Part& part : kFormats[format][std::size_t(stream)]) {
        size += GetElementSize(part.type);
    }
    return size;
}
