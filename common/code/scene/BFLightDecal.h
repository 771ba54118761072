#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFString.h"

#include <array>

// Light that falls on the walls and the floor of a room in a pattern, such as that of a window.
class BFLightDecal {
public:
    enum Projection : std::uint32_t { kPerspective = 0, kParallel = 1, kCube = 2 }; // as in files

    bool ReadBin(std::istream& in); // of a map

    bool mEnabled = true;
    Projection mProjection = kCube;
    BFVector3 mPosition;
    BFQuaternion mOrientation;
    BFColor mColour;
    float mBrightness = 1;
    float mWidth = 1, mHeight = 1, mRange = 1;
    float mRotationSpeed = 0; // turns a minute
    BFString mTextureName;
    std::uint32_t mWord = ~0u; // these two are only kept
    std::array<float, 3> mOther = {1.5707964f, 1, 0};
};
