#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFString.h"

#include <array>
#include <vector>

class BFPortal;
class BFSimEntity;
class BFSimRoom;

// An opening between two rooms, as the simulation knows it: people, objects and sounds pass through it.
class BFSimPortal {
public:
    BFSimPortal(const BFString& name, BFPortal& portal);

    void SetGeometry(const std::array<BFVector3, 4>& corners, const BFVector3& centre);
    BFBox GetBox() const;
    BFSimRoom* GetOtherRoom(const BFSimRoom* room) const { return room == mRooms[0] ? mRooms[1] : mRooms[0]; }
    bool CrossesGround(const BFVector3& from, const BFVector3& to) const; // false for portals in a floor
    std::array<BFVector2, 2> GetGroundSegment() const { return mGround; }
    // Whether the segment passes through the portal, at most maxDistance from its start.
    bool IsCrossedBy(const BFVector3& from, const BFVector3& to, float maxDistance) const;
    bool IsWithin(const BFVector3& point, float radius) const; // measured to the portal's nearest point

    BFString mName;
    BFPortal& mPortal; // its drawn counterpart
    std::array<BFSimRoom*, 2> mRooms{};
    std::uint32_t mIndex = 0;
    BFVector3 mCentre, mNormal{0, 0, 1};
    std::array<BFVector3, 4> mCorners;
    // Derived from the letters in its name.
    bool mIsDoor = false, mIsWindow = false, mIsOpen = false;
    bool mHasPhantom = true;            // notifies people who walk through it
    std::vector<BFSimEntity*> mObjects; // doors and panes that fill it

private:
    std::array<BFVector2, 2> mGround; // its width on the floor
};
