#pragma once

#include "common/code/core/BFIntersect.h"
#include "common/code/simcore/BFNameIndex.h"
#include "common/code/simcore/BFRayCastResult.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/simcore/NavMesh.h"
#include "common/code/simcore/RayCollectors.h"
#include "platform/physics/PhysWorld.h"

#include <memory>

class BFGeometryNode;
class BFMeshShape;
class BFSimMAPLoader;
class BFXformObject;

// The loaded map as the simulation knows it: rooms, portals, and the physics world with its fixed bodies.
class BFSimScene {
public:
    static BFSimScene* Get();         // null while no map is loaded
    static BFSimScene& GetInstance(); // created by the first call
    static void DestroyInstance();
    ~BFSimScene();

    // Rooms and portals are created while the drawn map is loaded; Build adds everything else.
    BFSimRoom& CreateRoom(BFRoom& room);
    void CreatePortal(const BFString& name, BFPortal& portal);
    void SetupPortal(const BFString& name, std::uint32_t firstRoom, std::uint32_t secondRoom,
                     std::span<const BFVector3> corners, const BFVector3& centre);
    bool Build(BFSimMAPLoader& loader, const BFString& mapPath); // false: the map is damaged
    void UpdateWorldBox();
    void ReleasePhysics();
    void ClearRoomObjects(); // removes what was added during the game

    const std::vector<std::unique_ptr<BFSimRoom>>& GetRooms() const { return mRooms; }
    const std::vector<std::unique_ptr<BFSimPortal>>& GetPortals() const { return mPortals; }
    BFSimRoom* GetRoom(std::size_t index) const
    {
        return index < mRooms.size() ? mRooms[index].get() : nullptr;
    }
    BFSimRoom* GetRoomByID(std::uint32_t id) const { return GetRoom(std::uint16_t(id)); }
    BFSimRoom* FindRoomByName(const BFString& name) const { return mRoomIndex.Find(name); }
    BFSimPortal* FindPortalByName(const BFString& name) const; // the name may omit the loader's number
    const BFBox& GetWorldBox() const { return mWorldBox; }
    std::uint32_t GetMapIdentity() const { return mMapIdentity; } // the same on all machines with this map
    void SetMapIdentity(std::uint32_t identity) { mMapIdentity = identity; }
    const NavMesh& GetNavMesh() const { return mNavMesh; }

    // Physics. Without a world, or for null, these return false.
    PhysWorld* GetWorld() const { return mWorld.get(); }
    bool AddEntity(PhysBody* body);
    bool RemoveEntity(PhysBody* body);
    bool AddConstraint(PhysConstraint* constraint);
    bool RemoveConstraint(PhysConstraint* constraint);
    static constexpr float kStep = 1 / 60.0f; // seconds that the game passes to StepWorld
    void StepWorld(float seconds);

    // Queries. If nothing is hit, results stay unchanged, except for mIsHit and mLength of ray batches.
    bool FindFloor(const BFVector3& point, BFFloorQueryResult& result) const;
    bool FindFloorOnBody(PhysBody& body, const BFVector3& point, BFFloorQueryResult& result) const;
    bool CastRay(const BFRay& ray, BFRayCastResult& result, float length, const BFSimEntity* ignored,
                 std::uint32_t mask) const;
    bool CastRays(const BFVector3& origin, std::span<BFRayBatchEntry> results, const BFSimEntity* ignored,
                  std::uint32_t mask) const; // each ray to its own mEnd
    bool SphereCast(const BFVector3& from, const BFVector3& to, float radius, BFSphereCastResult& result,
                    const BFSimEntity* ignored, std::uint32_t mask, std::uint32_t required) const;
    BFSimRoom* FindRoomBelow(const BFVector3& point, bool usesFloor = true, float raise = 0.1f) const;
    bool IsSegmentBlocked(const BFVector3& from, const BFVector3& to) const; // only walls block it
    // With a mask, other objects can block the ray. Without one, it only meets portals.
    BFSimPortal* FindPortalHitByRay(const BFRay& ray, float length, std::uint32_t mask, bool usesMask) const;
    BFSimPortal* FindPortalAlongRay(const BFRay& ray, float length, std::uint32_t mask, bool usesMask) const;
    void ForcePortalOverlaps(const BFBox& box, PhysPhantom& phantom); // needed after placing a phantom

    struct Surface { // triangles of one material
        std::uint32_t material;
        std::vector<BFTriangle> triangles;
    };
    // The triangles that a sphere touches. With a room, only those of the room itself count.
    std::vector<Surface> CollectSurfacesInSphere(const BFSimRoom* room, const BFSphere& sphere,
                                                 std::size_t mostMaterials) const;
    std::vector<Surface> CollectSurfacesOfBodies(std::span<PhysBody* const> bodies, const BFSphere& sphere,
                                                 std::size_t mostMaterials) const;

    // Cover, first in the room, then in its neighbours. A threat may be null.
    using FoundCover = BFSimRoom::FoundCover;
    FoundCover FindCoverAgainst(BFSimRoom& room, const BFVector3& seeker, const BFVector3& threat,
                                float radius, float minDistance) const;
    FoundCover FindNearestCover(const BFVector3& point, BFSimRoom& room, const BFVector3* threat,
                                float radius) const;
    std::vector<FoundCover> CollectCover(const BFVector3& point, BFSimRoom& room, const BFVector3* threat,
                                         float radius, std::size_t limit) const;
    int ScoreCover(const BFVector3& point, BFSimRoom& room, std::span<const BFVector3> threats, float radius,
                   BFCoverList& best) const; // returns how many points entered the list
    bool HasCoverFor(const BFVector3& point, BFSimRoom& room, const BFVector3& threat, float radius,
                     BFCoverList& best) const;

private:
    BFSimScene();

    bool ReadSHTFile(const BFString& path); // the cache; false when the scene has to be built
    bool ReadSHT(std::istream& in);
    void WriteSHTFile(const BFString& path) const;
    void WriteSHT(std::ostream& out) const;
    void BuildNavMesh();
    void InitializeHavokWorld();
    void AddRoomGeometry();
    void AddPortalGeometry(BFSimPortal& portal, BFMeshShape& mesh);
    void CreateObjectBodies(BFXformObject& node, BFSimRoom* room);
    void AddObjectShapes(BFGeometryNode& node, BFSimRoom* room);
    void FillFloorResult(const PhysHit& hit, BFFloorQueryResult& result) const;
    void FillRayResult(const PhysHit& hit, BFRayCastResult& result) const;
    BFSimPortal* GetPortalOf(const PhysHit& hit) const;

    std::vector<std::unique_ptr<BFSimRoom>> mRooms;
    std::vector<std::unique_ptr<BFSimPortal>> mPortals;
    BFNameIndex<BFSimRoom> mRoomIndex{300};
    BFNameIndex<BFSimPortal> mPortalIndex{500};
    BFBox mWorldBox;
    std::uint32_t mMapIdentity = 0;
    NavMesh mNavMesh;
    std::unique_ptr<PhysWorld> mWorld;
};
