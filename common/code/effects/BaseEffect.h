#pragma once

#include "common/code/scene/nodes/BFXformObject.h"

// Something that is seen for a while. It stands in the world or hangs on a node; when the node goes, it stays
// where it was.
class BaseEffect : public BFAccumulatedObject {
public:
    enum Flag : std::uint32_t {
        kKept = 2,    // belongs to the map, and stays when the others are cleared
        kActive = 8,  // runs, or waits for its time
        kIdle = 0x20, // may be taken for something newer when its pool is empty
    };

    BaseEffect() = default;
    BaseEffect(const BaseEffect&) = delete;
    ~BaseEffect() override { Follow(nullptr); }

    bool Has(Flag flag) const { return mFlags & flag; }
    void SetFlag(Flag flag, bool on) { mFlags = on ? mFlags | flag : mFlags & ~std::uint32_t(flag); }

    void Follow(BFXformObject* node); // position and direction are in its frame from now on; or null
    BFXformObject* GetNode() const { return mNode; }
    void DetachFromNode(BFXformObject& node) override;
    BFTransform GetPlace() const; // in the world; the z axis is the direction

    BFVector3 mPosition, mDirection{0, 0, 1};

private:
    std::uint32_t mFlags = kIdle;
    BFXformObject* mNode = nullptr;
};
