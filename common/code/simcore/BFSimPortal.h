#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFString.h"

#include <array>
#include <vector>

class BFPortal;
class BFSimEntity;
class BFSimRoom;

// An opening between two rooms, as things move and are heard through it.
class BFSimPortal {
public:
    BFSimPortal(const BFString& name, BFPortal& portal);

    void SetGeometry(const std::array<BFVector3, 4>& corners, const BFVector3& centre);
    BFBox GetBox() const;
    BFSimRoom* GetOtherRoom(const BFSimRoom* room) const { return room == mRooms[0] ? mRooms[1] : mRooms[0]; }
    bool CrossesGround(const BFVector3& from, const BFVector3& to) const; // false for one in a floor
    std::array<BFVector2, 2> GetGroundSegment() const { return mGround; }
    // Whether the way leads through it, no farther than that from its start.
    bool IsCrossedBy(const BFVector3& from, const BFVector3& to, float maxDistance) const;
    bool IsWithin(const BFVector3& point, float radius) const; // of any part of it

    BFString mName;
    BFPortal& mPortal; // as it is drawn
    std::array<BFSimRoom*, 2> mRooms{};
    std::uint32_t mIndex = 0;
    BFVector3 mCentre, mNormal{0, 0, 1};
    std::array<BFVector3, 4> mCorners;
    // From the letters of its name.
    bool mIsDoor = false, mIsWindow = false, mIsOpen = false;
    bool mHasPhantom = true;            // which tells people that they walk through
    std::vector<BFSimEntity*> mObjects; // doors and panes that fill it

private:
    std::array<BFVector2, 2> mGround; // its width on the floor
};
