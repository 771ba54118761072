#pragma once

#include "tools/makedata/maps/Level.h"

// The light in a level: what comes from the sun and the lamps, and from the sky and the walls that they shine
// on. It goes through windows and openings, but not through doors.
class LevelLight {
public:
    explicit LevelLight(const Level& level);

    BFColor GetAt(const LevelRoom& room, const BFVector3& position, const BFVector3& normal) const;

    BFColor GetAround(const LevelRoom& room, const BFVector3& position) const; // scattered, from all sides

    // The two parts of the light on a surface, straight and scattered. The latter comes from everywhere; each
    // turn looks into other directions, and all of them together see enough.
    static constexpr int kTurns = 16;
    BFColor GetStraight(const LevelRoom& room, const BFVector3& position, const BFVector3& normal,
                        bool isByLightning = false) const; // then only what that adds
    BFColor GetScattered(const LevelRoom& room, const BFVector3& position, const BFVector3& normal,
                         int turn) const;

    const BFVector3& GetSun() const { return mSun; } // the direction to it
    bool HasLightning(const LevelRoom& room) const;

private:
    struct Obstacle { // a block or a thing
        BFBox bounds;
        LevelPlace place;
        std::vector<BFBox> parts; // in its own frame
    };
    struct Gap { // in a wall
        BFBox box;
        const LevelRoom* next; // null: the outside
    };
    struct Space { // a room, and what counts for light there
        const LevelRoom* room;
        std::vector<Obstacle> obstacles;
        std::vector<Gap> gaps;
    };
    struct Exit { // where a ray leaves a room
        float distance;
        bool isOutside;
        const LevelRoom* next; // through an opening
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
    std::vector<Space> mSpaces; // as the rooms
    BFVector3 mSun = {0, 0, 1};
};
