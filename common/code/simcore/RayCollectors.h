#pragma once

#include "common/code/simcore/BFFilterWord.h"
#include "platform/physics/PhysCollidable.h"
#include "platform/physics/PhysHit.h"

// Finds the nearest hit on bodies, and on phantoms with an owner.
struct BFSceneRayWalker : PhysClosestHit {
    BFSceneRayWalker(std::uint32_t filterWord, std::uint32_t requiredBits, const void* ignored = nullptr)
        : mWord(filterWord), mRequired(requiredBits), mIgnored(ignored)
    {
    }
    bool AcceptObject(const PhysCollidable& object) override
    {
        const std::uint32_t word = object.GetFilterWord();
        const void* const owner = object.GetProperty(kOwnerProperty);
        return (word & mWord) == mRequired && !(mRefusedLayers >> GetLayer(word) & 1) &&
               (!object.IsPhantom() || owner) && (!mIgnored || owner != mIgnored);
    }

    std::uint32_t mWord, mRequired;
    const void* mIgnored;
    std::uint32_t mRefusedLayers = 1u << kPeopleOnlyLayer | 1u << kProxyLayer | 1u << kDebrisLayer;
};

// Sphere casts and searches for portals also hit the proxies of people.
struct BFPortalRayWalker : BFSceneRayWalker {
    BFPortalRayWalker(std::uint32_t filterWord, std::uint32_t requiredBits, const void* ignored = nullptr)
        : BFSceneRayWalker(filterWord, requiredBits, ignored)
    {
        mRefusedLayers &= ~(1u << kProxyLayer);
    }
};
using BFSphereCastCollector = BFPortalRayWalker;

// Only accepts the parts of a body on which people can stand.
struct BFFloorRayCollector : PhysClosestHit {
    bool AcceptLeaf(const PhysCollidable&, int, std::uint32_t word) override { return word & kWalkableFloor; }
};
