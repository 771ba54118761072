#pragma once

#include "common/code/scene/nodes/BFXformObject.h"

#include <optional>

class BFRoom;

float GetDistanceScale(const BFCamera& camera); // 1 without magnification, less through a scope

struct EffectPlace { // in world space, or relative to a node that the effect follows
    BFVector3 position, direction{0, 0, 1};
    BFXformObject* node = nullptr;
    BFRoom* room = nullptr; // lights the effect, which is only visible while the room is
};

// Base class of visual effects. An effect stands in the world or follows a node; when the node is destroyed,
// it stays where it was.
class BaseEffect : public BFAccumulatedObject {
public:
    enum Flag : std::uint32_t {
        kEnabled = 1,        // halos only: switched on
        kKept = 2,           // belongs to the map, so it isn't cleared with other effects
        kSaved = 4,          // written to saved games
        kActive = 8,         // running, or waiting for the end of its delay
        kIdle = 0x20,        // may be replaced by a newer effect when its pool is exhausted
        kNormalVision = 0x40 // drawn as if no vision device were on
    };

    BaseEffect() = default;
    BaseEffect(const BaseEffect&) = delete;
    ~BaseEffect() override { Follow(nullptr); }

    bool Has(Flag flag) const { return mFlags & flag; }
    void SetFlag(Flag flag, bool on) { mFlags = on ? mFlags | flag : mFlags & ~std::uint32_t(flag); }

    void SetPlace(const EffectPlace& place);
    void Follow(BFXformObject* node); // position and direction are then relative to it; null: to the world
    BFXformObject* GetNode() const { return mNode; }
    void DetachFromNode(BFXformObject& node) override;
    BFTransform GetPlace() const; // in world space; the z axis is the direction
    virtual void SetRoom(BFRoom* room) { mRoom = room; }
    BFRoom* GetRoom() const { return mRoom; }
    bool IsRoomVisible() const;
    bool IsRoomVisible(const BFSphere& bounds) const; // also true if the bounds touch a visible neighbour

    // Milliseconds since the end of the delay; nothing before that. The first call starts the clock.
    std::optional<float> GetAge(float now);
    float GetStartTime() const { return mStartTime; } // negative before the start

    virtual void WriteBin(std::ostream& out) const;
    virtual void ReadBin(std::istream& in);

    BFVector3 mPosition, mDirection{0, 0, 1};
    std::int32_t mType = -1; // index of the resources prepared for its definition

protected:
    virtual bool TurnsWithNode() const { return true; }
    void ResetTime() { mStartTime = -1; }

    float mDelay = 0;
    float mStartTime = -1;

private:
    std::uint32_t mFlags = kIdle;
    BFXformObject* mNode = nullptr;
    BFRoom* mRoom = nullptr;
};
