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

// Decals on rooms and objects: bullet holes, scorch marks, blood. Each is cut out of the surface that it
// covers and attached to the same node, so that it is drawn, moves and disappears with it.
class DecalManager {
public:
    explicit DecalManager(std::uint32_t mostHoles);
    ~DecalManager();
    DecalManager(const DecalManager&) = delete;

    struct Hit {                    // in world space
        BFVector3 point, direction; // the direction leads into the surface
        std::uint32_t material = 0; // surface material at the point
        BFColor light;              // light colour at the point
        const BFRoom* room = nullptr;
    };
    // Lets the room's lamps shine on a hole with relief.
    using Lighting = std::function<void(const BFRoom& room, BFXformObject& hole, const BFVector3& point)>;
    Lighting mLighting;

    void AddWorldHole(const BFSimRoom& room, const Hit& hit); // may reach through a portal into the next room
    void AddObjectHole(BFGroupNode& node, std::span<PhysBody* const> bodies, const Hit& hit);
    void AddDefinitionDecal(const BFSimRoom& room, const Hit& hit, const DecalEffectData& definition,
                            const EffectFrames& look);

    void RemoveNodeDecals(BFGroupNode& node); // including all nodes below it
    void MoveNodeDecals(BFGroupNode& from, BFGroupNode& to);
    void Clear();

private:
    struct Decal {
        BFRef<BFGroupNode> node;
        BFVector3 direction; // relative to its parent
    };
    using Triangles = std::vector<BFTriangle>;

    void PrepareHole(const Hit& hit);
    void PlaceProjector(const BFVector3& position, const BFVector3& direction, float angle);
    bool IsHoleThere(const BFGroupNode& parent, const Hit& hit) const;
    void AddHole(BFGroupNode& parent, const Hit& hit, const Triangles& triangles);
    static void Take(Decal& decal); // detaches it from its parent
    bool Hang(Decal& decal, BFGroupNode& parent, const Triangles& triangles, BFPCPrimitive* material);

    BFProjectorNode mProjector;
    BFProjectionClipper mClipper{mProjector};
    EffectFrames mHoleLook;
    BFRef<BFPCPrimitive> mReliefLook;       // null if the graphics card can't draw it
    BFVector2 mCellOrigin, mCellSize{1, 1}; // the current hole's part of its texture
    std::vector<Decal> mHoles, mMarks;
    std::size_t mNextHole = 0, mNextMark = 0;
};
