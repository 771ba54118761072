// Generates lookup tables for shaders.
#include "common/code/render/BFDirect3DSurface.h"

#include "common/code/core/BFPerlinNoise.h"

#include <algorithm>
#include <cmath>

namespace {

// The outermost texels are exactly at the limits, because lookups beyond them are clamped.
float GetPlace(std::uint32_t i, std::uint32_t count, float from)
{
    return count == 1 ? (from + 1) / 2 : from + (1 - from) * float(i) / float(count - 1);
}

// Calls `function` with x and y between `from` and 1, and with the number of the slice.
template <class Function> void Fill(BFSurface& surface, float from, Function function)
{
    std::vector<std::uint8_t> pixels;
    for (std::uint32_t z = 0; z < surface.GetDepth(); ++z) {
        pixels.clear();
        for (std::uint32_t y = 0; y < surface.GetHeight(); ++y) {
            for (std::uint32_t x = 0; x < surface.GetWidth(); ++x) {
                const float value = function(GetPlace(x, surface.GetWidth(), from),
                                             GetPlace(y, surface.GetHeight(), from), z);
                pixels.insert(pixels.end(), surface.GetBitsPerPixel() / 8,
                              std::uint8_t(std::lround(std::clamp(value, 0.0f, 1.0f) * 255)));
            }
        }
        static_cast<BFDirect3DSurface&>(surface).SetPixels(0, z, pixels);
    }
}

} // namespace

void BFDirect3DSurface::Generate2DAttenMap(BFSurface& surface)
{
    Fill(surface, -1, [](float x, float y, std::uint32_t) { return x * x + y * y; });
}

void BFDirect3DSurface::Generate1DAttenMap(BFSurface& surface)
{
    Fill(surface, -1, [](float x, float, std::uint32_t) { return x * x; });
}

void BFDirect3DSurface::Generate2DFalloffMap(BFSurface& surface)
{
    Fill(surface, -1, [](float x, float y, std::uint32_t) { return 1 - std::hypot(x, y); });
}

void BFDirect3DSurface::Generate2DSquareFalloffMap(BFSurface& surface)
{
    Fill(surface, -1, [](float x, float y, std::uint32_t) { return 1 - std::max(std::abs(x), std::abs(y)); });
}

void BFDirect3DSurface::Generate1DSpecularPowerMap(BFSurface& surface, float power, float scale)
{
    Fill(surface, 0, [=](float x, float, std::uint32_t) { return scale * std::pow(x, power); });
}

void BFDirect3DSurface::Generate1DFresnelMap(BFSurface& surface, float exponent, float bias)
{
    Fill(surface, 0,
         [=](float x, float, std::uint32_t) { return bias + (1 - bias) * std::pow(1 - x, exponent); });
}

void BFDirect3DSurface::Generate3DNoise(BFSurface& volume, int size, float scale, float low, float high,
                                        float contrast)
{
    // Mirrors the noise every `size` pixels, so that the volume tiles without seams.
    const auto fold = [=](float place, std::uint32_t count) {
        const int pixel = int(std::lround(place * float(count - 1))) % (2 * size);
        return (float(std::min(pixel, 2 * size - 1 - pixel)) + 0.5f) * scale;
    };
    Fill(volume, 0, [&](float x, float y, std::uint32_t z) {
        const float noise = BFPerlinNoise::Get().PerlinNoise3D(
            fold(x, volume.GetWidth()), fold(y, volume.GetHeight()),
            fold(float(z) / float(volume.GetDepth() - 1), volume.GetDepth()));
        return low + (high - low) * std::clamp(0.5f + contrast * noise / 2, 0.0f, 1.0f);
    });
}

void BFDirect3DSurface::GenerateHighlight(BFSurface& cube, const BFVector3& direction)
{
    struct Axes {
        BFVector3 forward, right, down;
    };
    static constexpr Axes kFaces[] = {
        {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
        {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
        {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}},
    };
    constexpr float kSharpness = 8;
    const BFVector3 middle = direction.GetNormalized();
    for (std::size_t face = 0; face < 6; ++face) {
        const auto& [forward, right, down] = kFaces[face];
        std::vector<std::uint8_t> pixels;
        for (std::uint32_t y = 0; y < cube.GetHeight(); ++y) {
            for (std::uint32_t x = 0; x < cube.GetWidth(); ++x) {
                const BFVector3 place = forward + GetPlace(x, cube.GetWidth(), -1) * right +
                                        GetPlace(y, cube.GetHeight(), -1) * down;
                const float light = std::max(0.0f, place.GetNormalized().Dot(middle));
                pixels.insert(pixels.end(), 4, std::uint8_t(std::lround(std::pow(light, kSharpness) * 255)));
            }
        }
        static_cast<BFDirect3DSurface&>(cube).SetPixels(0, face, pixels);
    }
}
