#pragma once

#include "tools/makedata/people/Tubes.h"

#include <vector>

// Maps each pixel of a texture to its place on the body, with the ambient light there. Skins of the same
// shape share a layout.
class SkinLayout {
public:
    struct Pixel {
        const Tube* tube = nullptr; // null: unused
        BFVector3 place, normal;
        float down = 0, round = 0, girth = 0; // coordinates on the tube
    };

    // Keeps pointers to the tubes. Turn shadows off for tubes that aren't worn together.
    SkinLayout(const SkinMesh& mesh, std::uint32_t size, bool hasShadows = true);

    int GetSize() const { return mSize; } // width and height in pixels
    const Pixel& Get(std::size_t i) const { return mPixels[i]; }
    bool AreOfOneTube(std::size_t a, std::size_t b) const
    {
        return mPixels[a].tube && mPixels[a].tube == mPixels[b].tube;
    }
    float GetOpen(int x, int y) const; // ambient light at a pixel; 1: nothing blocks it

private:
    void PlaceFace(const SkinMesh& mesh, const SkinFace& face);
    Pixel MakePixel(const SkinMesh& mesh, const SkinFace& face, const std::array<float, 3>& shares,
                    float right) const;

    void FindShadows(const SkinMesh& mesh);

    int mSize;
    std::vector<Pixel> mPixels;
    std::vector<float> mOpen; // one for each block of pixels
};
