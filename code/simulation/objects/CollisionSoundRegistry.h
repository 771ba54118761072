#pragma once

#include "common/code/core/BFCounted.h"
#include "common/code/framework/BFSingleton.h"

#include <memory>
#include <vector>

class CollisionSoundListener;
class PhysBody;

// Plays sounds of bodies that hit something, slide or roll. A body's kind determines which of these sounds it
// makes, and with which other kinds it stays silent.
class CollisionSoundRegistry : public BFCounted, public BFSingleton<CollisionSoundRegistry> {
public:
    enum Kind : std::uint8_t {
        kSilent,
        kLimb = 2,
        kThing = 4,
        kPiece = 8,
        kLeaf = 16,
        kCorpse = 32,
        kProjectile = 64
    };
    enum Event : std::uint8_t { kImpactEvent = 1, kScrapeEvent, kSlideEvent, kRollEvent };

    ~CollisionSoundRegistry() override;

    static void RegisterBody(PhysBody& body, Kind kind); // lasts until the body leaves the world
    static bool IsEventEnabled(std::uint8_t kind, Event event);
    static std::uint8_t GetExclusionMask(std::uint8_t kind);
    void Update(); // once per frame

private:
    friend class BFSingleton<CollisionSoundRegistry>;
    CollisionSoundRegistry();

    std::vector<std::unique_ptr<CollisionSoundListener>> mListeners;
};
