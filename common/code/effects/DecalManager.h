#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/scene/geometry/BFProjectionClipper.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <functional>

class BFRoom;
class BFSimRoom;
class PhysBody;
struct DecalEffectData;

// Marks on what stands: bullet holes, scorched floors, blood. Each is cut out of what it lies on and hangs in
// the scene there, so that it is seen, moves and goes with it.
class DecalManager {
public:
    explicit DecalManager(std::uint32_t mostHoles);
    ~DecalManager();
    DecalManager(const DecalManager&) = delete;

    struct Hit {                    // in the world
        BFVector3 point, direction; // the latter into the surface
        std::uint32_t material = 0; // of the surface
        BFColor light;              // that falls there
        const BFRoom* room = nullptr;
    };
    // Lets the lamps of the room shine on a hole with relief.
    using Lighting = std::function<void(const BFRoom& room, BFXformObject& hole, const BFVector3& point)>;
    Lighting mLighting;

    void AddWorldHole(const BFSimRoom& room, const Hit& hit); // also beyond an opening that is so close
    void AddObjectHole(BFGroupNode& node, std::span<PhysBody* const> bodies, const Hit& hit);
    void AddDefinitionDecal(const BFSimRoom& room, const Hit& hit, const DecalEffectData& definition,
                            const EffectFrames& look);

    void RemoveNodeDecals(BFGroupNode& node); // and of all below it
    void MoveNodeDecals(BFGroupNode& from, BFGroupNode& to);
    void Clear();

private:
    struct Decal {
        BFRef<BFGroupNode> node;
        BFVector3 direction; // in the frame of its parent
    };
    using Triangles = std::vector<BFTriangle>;

    void PrepareHole(const Hit& hit);
    void PlaceProjector(const BFVector3& position, const BFVector3& direction, float angle);
    bool IsHoleThere(const BFGroupNode& parent, const Hit& hit) const;
    void AddHole(BFGroupNode& parent, const Hit& hit, const Triangles& triangles);
    static void Take(Decal& decal); // away from where it hangs
    bool Hang(Decal& decal, BFGroupNode& parent, const Triangles& triangles, BFPCPrimitive* material);

    BFProjectorNode mProjector;
    BFProjectionClipper mClipper{mProjector};
    EffectFrames mHoleLook;
    BFRef<BFPCPrimitive> mReliefLook;       // where there is a card that can draw it; else null
    BFVector2 mCellOrigin, mCellSize{1, 1}; // of the hole in its picture
    std::vector<Decal> mHoles, mMarks;
    std::size_t mNextHole = 0, mNextMark = 0;
};
