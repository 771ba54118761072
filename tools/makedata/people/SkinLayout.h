#pragma once

#include "tools/makedata/people/Tubes.h"

#include <vector>

// Which place on somebody each pixel of his texture shows, and how much light gets there. Skins of the same
// shape share it.
class SkinLayout {
public:
    struct Pixel {
        const Tube* tube = nullptr; // null: nobody has it
        BFVector3 place, normal;
        float down = 0, round = 0, girth = 0; // on its tube
    };

    // The tubes have to stay where they are. Without shadows they aren't worn together.
    SkinLayout(const SkinMesh& mesh, std::uint32_t size, bool hasShadows = true);

    int GetSize() const { return mSize; } // each way
    const Pixel& Get(std::size_t i) const { return mPixels[i]; }
    bool AreOfOneTube(std::size_t a, std::size_t b) const
    {
        return mPixels[a].tube && mPixels[a].tube == mPixels[b].tube;
    }
    float GetOpen(int x, int y) const; // how much of what is around it sees that place; 1: all

private:
    void PlaceFace(const SkinMesh& mesh, const SkinFace& face);
    Pixel MakePixel(const SkinMesh& mesh, const SkinFace& face, const std::array<float, 3>& shares,
                    float right) const;

    void FindShadows(const SkinMesh& mesh);

    int mSize;
    std::vector<Pixel> mPixels;
    std::vector<float> mOpen; // of blocks
};
