#pragma once

#include "tools/makedata/maps/Level.h"

// Computes the static lighting of a level: direct light from the sun and the lamps, and light scattered by
// the sky and the walls. It passes through windows and openings, but not through doors.
class LevelLight {
public:
    explicit LevelLight(const Level& level);

    BFColor GetAt(const LevelRoom& room, const BFVector3& position, const BFVector3& normal) const;

    BFColor GetAround(const LevelRoom& room, const BFVector3& position) const; // scattered light only

    // The direct and the scattered light on a surface. The latter is sampled: each turn looks in other
    // directions, and the average of all kTurns is accurate.
    static constexpr int kTurns = 16;
    BFColor GetStraight(const LevelRoom& room, const BFVector3& position, const BFVector3& normal,
                        bool isByLightning = false) const; // true: only what lightning adds
    BFColor GetScattered(const LevelRoom& room, const BFVector3& position, const BFVector3& normal,
                         int turn) const;

    const BFVector3& GetSun() const { return mSun; } // the direction towards it
    bool HasLightning(const LevelRoom& room) const;

private:
    struct Obstacle { // a block or a thing
        BFBox bounds;
        LevelPlace place;
        std::vector<BFBox> parts; // in the thing's own frame
    };
    struct Gap { // in a wall
        BFBox box;
        const LevelRoom* next; // null: the outside
    };
    struct Space { // a room, with what blocks and admits light
        const LevelRoom* room;
        std::vector<Obstacle> obstacles;
        std::vector<Gap> gaps;
    };
    struct Exit { // where a ray leaves a room
        float distance;
        bool isOutside;
        const LevelRoom* next; // the room beyond an opening, if any
    };

    void AddObstacles(Space& space) const;
    void AddGaps(Space& space) const;
    const Space& GetSpace(const LevelRoom& room) const
    {
        return mSpaces[std::size_t(&room - &mLevel.mRooms[0])];
    }
    static float GetDistance(const Space& space, const BFVector3& from, const BFVector3& way);
    static Exit FindExit(const Space& space, const BFVector3& from, const BFVector3& way);
    bool Reaches(const LevelRoom& room, BFVector3 from, BFVector3 way, bool isSun) const;
    BFColor Look(const LevelRoom& room, const BFVector3& from, const BFVector3& direction) const;
    BFColor GetSky(const BFVector3& direction) const;

    const Level& mLevel;
    std::vector<Space> mSpaces; // in the order of the rooms
    BFVector3 mSun = {0, 0, 1};
};
