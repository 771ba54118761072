#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/nodes/BFLightNode.h"

#include <array>

class BFBinaryExchange;
class ParticleEffect;
class SimHuman;

// The flames on the bones of a burning person, and the light that they cast on that person.
class FireRecord {
public:
    FireRecord();
    ~FireRecord() { Release(); }
    FireRecord(const FireRecord&) = delete;

    void Bind(const SimHuman& human);
    void Release();
    void IgniteBurnPoint(std::size_t bone, float seconds); // extends a flame that already burns
    void Exchange(BFBinaryExchange& stream);
    void Update(float seconds);
    std::int32_t GetHuman() const { return mHuman; } // -1: free

private:
    struct BurnPoint {
        float timeLeft = 0;
        ParticleEffect* flame = nullptr; // null once it is dying down
    };
    static void LetRunOut(BurnPoint& point);
    void Flicker(float brightness);

    std::int32_t mHuman = -1;
    BFRef<BFXformObject> mNode; // scene node of the burning human
    std::array<BurnPoint, 23> mPoints;
    BFRef<BFLightNode> mLight;
    BFVector3 mLastPosition;
};
