#pragma once

#include "common/code/simcore/BFSimCoverPoint.h"
#include "common/code/simcore/BFSimLadder.h"
#include "common/code/simcore/BFSimPortal.h"

#include <algorithm>
#include <istream>

class BFRoom;
class BFSimEntity;

// A room as the simulation knows it: its portals, its objects, its floor and its cover points.
class BFSimRoom {
public:
    explicit BFSimRoom(BFRoom& room);

    const BFString& GetName() const;
    std::uint16_t GetID() const { return mIndex; }
    bool HasId(std::int32_t id) const { return std::ranges::count(mIds, id) > 0; }
    bool IsPointInBox(const BFVector3& point) const;
    void ReadMapRoom(std::istream& in, std::uint32_t version);
    void ReadNavFloor(std::istream& in);
    void ReadSHT(std::istream& in); // part of the scene's cache
    void WriteSHT(std::ostream& out) const;
    void SetOutdoor(bool on);

    const std::vector<BFSimEntity*>& GetObjects() const { return mObjects; }
    void AddObject(BFSimEntity& object) { mObjects.push_back(&object); }
    void RemoveObject(BFSimEntity& object) { std::erase(mObjects, &object); }

    // Searches return the first match, in the order of the map, or null.
    void AttachPortal(BFSimPortal& portal);
    bool FindPortalCrossing(const BFVector3& from, const BFVector3& to) const;
    BFSimPortal* FindFirstPortalCrossing(const BFVector3& from, const BFVector3& to, float maxDistance) const;
    BFSimPortal* FindPortalNear(const BFVector3& point, float radius) const;
    BFSimPortal* FindPortalAround(const BFVector3& point, float radius) const; // compares centres; last match
    BFSimLadder* FindLadderNear(const BFVector3& point, float radius, float height);

    // Cover. Occupied points are skipped; a threat may be null.
    void ClearCoverPoints() { mCoverPoints.clear(); }
    void AddCoverPoint(const BFSimCoverPoint& point) { mCoverPoints.push_back(point); }
    BFSimCoverPoint* GetCoverPoint(std::size_t index);
    BFSimCoverPoint* FindCoverPointAt(const BFVector3& point);
    BFSimCoverPoint* FindClosestCover(const BFVector3& point); // only considers cover at the same height
    BFSimCoverPoint* FindNearestCover(const BFVector3& point, const BFVector3* threat, float radius);
    // Finds cover near the seeker and the line to the threat, but at least minDistance away from either.
    BFSimCoverPoint* FindCoverAgainst(const BFVector3& seeker, const BFVector3& threat, float radius,
                                      float minDistance);
    struct FoundCover {
        BFSimRoom* room;
        BFSimCoverPoint* point;
    };
    void CollectCover(const BFVector3& point, const BFVector3* threat, float radius, std::size_t limit,
                      std::vector<FoundCover>& found);
    std::vector<BFSimCoverPoint*> CollectCoverInRange(const BFVector3& point, float radius, float height,
                                                      std::size_t limit);
    int ScoreCover(const BFVector3& point, std::span<const BFVector3> threats, float radius,
                   BFCoverList& best);

    BFRoom* mRoom; // its drawn counterpart
    std::uint16_t mIndex = 0;
    bool mIsOutdoor = false;
    BFBox mBox;
    // Set by the mission.
    bool mIsCold = false, mIsHot = false;
    std::int16_t mRoofHeight = 0;
    BFString mRainModel;
    std::vector<std::int32_t> mIds; // ids of the mission's corner zones with a corner in this room
    std::vector<BFSimPortal*> mPortals;
    std::vector<BFSimRoom*> mNeighbours; // without duplicates
    std::vector<BFSimLadder> mLadders;
    std::vector<BFVector3> mFloorVertices; // used by the navigation mesh
    std::vector<std::uint16_t> mFloorIndices;

private:
    bool IsUsable(const BFSimCoverPoint& point, const BFVector3* threat) const;

    std::vector<BFSimEntity*> mObjects;
    std::vector<BFSimCoverPoint> mCoverPoints;
};
