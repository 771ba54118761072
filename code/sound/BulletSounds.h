#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFGameMessage;

// What the player hears of bullets: what they strike, where they bounce off, and how close they pass. The
// authority is told all that; other machines find it out by the way that a shot has gone.
class BulletSounds {
public:
    BulletSounds();
    ~BulletSounds();
    BulletSounds(const BulletSounds&) = delete;
    BulletSounds& operator=(const BulletSounds&) = delete;

    struct Flight {
        BFVector3 origin, direction, end;
        BFVector3 normal; // of what it has struck
        std::uint32_t material;
        bool isOwn, isOfMap; // the player's; it has struck the map
    };
    static void Play(const Flight& flight);

private:
    void HandleBulletImpactMessage(const BFGameMessage& message); // on a thing or a person
    void HandleBulletPathMessage(const BFGameMessage& message);   // to the map
    void HandleShotNotice(const BFGameMessage& message);
};
