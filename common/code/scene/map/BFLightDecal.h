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

// Light that falls on the walls and the floor of a room in a pattern, such as that of a window. It is cut out
// of the room once; a pattern that turns moves over these pieces.
class BFLightDecal {
public:
    enum Projection : std::uint32_t { kPerspective = 0, kParallel = 1, kCube = 2 }; // as in files

    BFLightDecal();
    ~BFLightDecal();

    bool ReadBin(std::istream& in); // of a map

    bool Build(const BFRoom& room);                 // false, and nothing to draw, when it falls on nothing
    void Draw(BFCamera& camera, std::uint32_t now); // milliseconds, for those that turn
    void AnimateProjection(std::uint32_t now);
    const BFRef<BFPolygonalModelBase>& GetModel() const { return mModel; }

    bool mEnabled = true;
    Projection mProjection = kCube;
    BFVector3 mPosition;
    BFQuaternion mOrientation;
    BFColor mColour;
    float mBrightness = 1;
    float mWidth = 1, mHeight = 1, mRange = 1;
    float mRotationSpeed = 0; // turns a minute; 0 when it is built: it never turns
    BFString mTextureName;

private:
    void PrepareProjector(BFProjectorNode& projector) const;

    BFRef<BFPolygonalModelBase> mModel; // null until built
    std::unique_ptr<AnimatedDecalEffect> mTurn;
};
