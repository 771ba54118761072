#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFString.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"

#include <array>
#include <memory>

class AnimatedDecalEffect;
class BFProjectorNode;
class BFRoom;

// A pattern of light on the walls and floor of a room, such as that of a window. Its mesh is cut out of the
// room once; to rotate the pattern, only the texture coordinates change.
class BFLightDecal {
public:
    enum Projection : std::uint32_t { kPerspective = 0, kParallel = 1, kCube = 2 }; // stored in files

    BFLightDecal();
    ~BFLightDecal();

    bool ReadBin(std::istream& in); // reads part of a map file

    bool Build(const BFRoom& room);                 // false if it falls on nothing
    void Draw(BFCamera& camera, std::uint32_t now); // now in milliseconds, for the rotation
    void AnimateProjection(std::uint32_t now);
    const BFRef<BFPolygonalModelBase>& GetModel() const { return mModel; }

    bool mEnabled = true;
    Projection mProjection = kCube;
    BFVector3 mPosition;
    BFQuaternion mOrientation;
    BFColor mColour;
    float mBrightness = 1;
    float mWidth = 1, mHeight = 1, mRange = 1;
    float mRotationSpeed = 0; // turns a minute; if it is 0 in Build, the pattern never rotates
    BFString mTextureName;

private:
    void PrepareProjector(BFProjectorNode& projector) const;

    BFRef<BFPolygonalModelBase> mModel; // null until built
    std::unique_ptr<AnimatedDecalEffect> mTurn;
};
