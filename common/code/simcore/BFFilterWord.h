#pragma once

#include <cstdint>

// The filter word of bodies, phantoms and rays. The lower half holds categories: a ray passes through all
// objects that have a category in common with it. The next 5 bits are the layer, which decides which bodies
// collide, and the last 11 the group: objects of one group never collide.
enum BFCategory : std::uint32_t {
    kLetsShotsThrough = 0x1,
    kLetsThrownThingsThrough = 0x2, // also lets the AI's line of sight through
    kLetsLooksThrough = 0x4,
    kWalkableFloor = 0x20,
    kDestructible = 0x100,
    kDebris = 0x200,
    kDoor = 0x400,
    kAlive = 0x800,
    kOpening = 0x1000, // skipped by all rays that don't ask for it
    kProp = 0x2000,
    kLadder = 0x4000,
    kDead = 0x8000
};

enum BFLayer : std::uint32_t {
    kRoomLayer = 1,
    kPeopleOnlyLayer = 2, // walls for people; portal phantoms
    kThrownLayer = 3,
    kProxyLayer = 4, // proxies of walking people
    kLooseLayer = 5,
    kDebrisLayer = 6,
    kDoorLayer = 7,
    kHitLayer = 8, // hitboxes of people
    kOpeningLayer = 9,
    kPropLayer = 10,
    kLadderLayer = 11,
    kDeadLayer = 12,
    kClothLayer = 14,
    kHingedLayer = 15, // loose objects on hinges
    kQueryLayer = 16,
    kBeamLayer = 17,
    kChargeLayer = 18 // planted by people
};

constexpr std::uint32_t MakeFilterWord(BFLayer layer, std::uint32_t categories, std::uint32_t group = 0)
{
    return group << 21 | std::uint32_t(layer) << 16 | categories;
}
constexpr std::uint32_t GetLayer(std::uint32_t filterWord)
{
    return filterWord >> 16 & 31;
}
constexpr std::uint32_t GetFilterGroup(std::uint32_t filterWord)
{
    return filterWord >> 21;
}

// The categories that each kind of ray passes through.
enum BFRayMask : std::uint32_t {
    kUseRay = 0,
    kShotRay = kLetsShotsThrough,
    kShotPastPeopleRay = 0x8881,
    kLookRay = kLetsThrownThingsThrough | kLetsLooksThrough,
    kCoverRay = 7,
    kCrosshairRay = 0x206,
    kPastPeopleRay = 0x8880,
    kThrowRay = 0x8882,
    kAimRay = 0x88C0,
    kWallRay = 0xEFC0, // meets walls only
    kShotWallRay = 0xEFC1,
    kThrowWallRay = 0xEFC2
};

// Numbered properties of bodies and phantoms.
enum BFBodyProperty : std::uint32_t {
    kOwnerProperty = 0, // the BFSimEntity
    kLadderProperty = 2,
    kPartProperty = 3,
    kRoomProperty = 4,
    kPortalProperty = 6,
    kSoundKindProperty = 7,
    kRagdollProperty = 9,
    kCrossesPortalsProperty = 0x1300 // its phantom triggers portals
};
