#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFGameMessage;

// Sounds of impacts, ricochets and near misses. The authority is told what each bullet has hit; other
// machines find out by a raycast.
class BulletSounds {
public:
    BulletSounds();
    ~BulletSounds();
    BulletSounds(const BulletSounds&) = delete;
    BulletSounds& operator=(const BulletSounds&) = delete;

    struct Flight {
        BFVector3 origin, direction, end;
        BFVector3 normal; // faces away from the surface hit
        std::uint32_t material;
        bool isOwn, isOfMap; // fired by the player; hit the map itself
    };
    static void Play(const Flight& flight);

private:
    void HandleBulletImpactMessage(const BFGameMessage& message); // hit an object or person
    void HandleBulletPathMessage(const BFGameMessage& message);   // hit the map
    void HandleShotNotice(const BFGameMessage& message);
};
