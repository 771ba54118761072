#pragma once

#include "common/code/scene/nodes/BFXformObject.h"

#include <optional>

class BFRoom;

float GetDistanceScale(const BFCamera& camera); // 1 for the bare eye; things look nearer where it is less

struct EffectPlace { // in the world, or in the frame of a node that the effect follows
    BFVector3 position, direction{0, 0, 1};
    BFXformObject* node = nullptr;
    BFRoom* room = nullptr; // whose light falls on it; what stays there isn't seen while the room isn't
};

// Something that is seen for a while. It stands in the world or hangs on a node; when the node goes, it stays
// where it was.
class BaseEffect : public BFAccumulatedObject {
public:
    enum Flag : std::uint32_t {
        kEnabled = 1,        // else a halo is off
        kKept = 2,           // belongs to the map, and stays when the others are cleared
        kSaved = 4,          // in saved games
        kActive = 8,         // runs, or waits for its time
        kIdle = 0x20,        // may be taken for something newer when its pool is empty
        kNormalVision = 0x40 // drawn as if no vision device were on
    };

    BaseEffect() = default;
    BaseEffect(const BaseEffect&) = delete;
    ~BaseEffect() override { Follow(nullptr); }

    bool Has(Flag flag) const { return mFlags & flag; }
    void SetFlag(Flag flag, bool on) { mFlags = on ? mFlags | flag : mFlags & ~std::uint32_t(flag); }

    void SetPlace(const EffectPlace& place);
    void Follow(BFXformObject* node); // position and direction are in its frame from now on; or null
    BFXformObject* GetNode() const { return mNode; }
    void DetachFromNode(BFXformObject& node) override;
    // In the world; the z axis is the direction.
    BFTransform GetPlace(bool turnsWithNode = true) const;
    virtual void SetRoom(BFRoom* room) { mRoom = room; }
    BFRoom* GetRoom() const { return mRoom; }
    bool IsRoomVisible() const;
    bool IsRoomVisible(const BFSphere& bounds) const; // or the next one, if it reaches there

    // Milliseconds since the delay was over; nothing before. The first question starts the clock.
    std::optional<float> GetAge(float now);
    float GetStartTime() const { return mStartTime; } // below 0 before

    virtual void WriteBin(std::ostream& out) const;
    virtual void ReadBin(std::istream& in);

    BFVector3 mPosition, mDirection{0, 0, 1};
    std::int32_t mType = -1; // what the manager has prepared for its definition

protected:
    void ResetTime() { mStartTime = -1; }

    float mDelay = 0;
    float mStartTime = -1;

private:
    std::uint32_t mFlags = kIdle;
    BFXformObject* mNode = nullptr;
    BFRoom* mRoom = nullptr;
};
