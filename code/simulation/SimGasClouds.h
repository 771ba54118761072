#pragma once

#include "code/data/ItemData.h"
#include "common/code/core/BFVector3.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/sound/SndEmitterRef.h"

#include <vector>

class BFGameMessage;
class BFSimRoom;

struct GasCloud { // a sphere of poison gas that grows, then lingers for a while
    BFVector3 position;
    BFSimRoom* room = nullptr;
    VirusBombData gas; // radii at full size
    std::int32_t source = -1, attached = -1;
    float startTime = 0;
    bool isNew = false;      // its sound has yet to start
    BFRef<BFGroupNode> node; // followed by the visual effect

    float GetLength() const { return gas.mSpreadTime + gas.mDissipationTime; } // lifetime in seconds
};

// Manages the gas clouds of a mission and reports exposure to the people inside them.
class SimGasClouds {
public:
    static constexpr std::int32_t kFreeStanding = -1;

    // Takes effect on all machines. If an object is attached, it gives off the gas, and the cloud follows it.
    static void ReleaseGas(const BFVector3& position, const BFSimRoom& room, const VirusBombData& gas,
                           std::int32_t source, std::int32_t attached = kFreeStanding);
    // False if the object has no cloud any more.
    bool MoveAttachedGasCloud(std::int32_t object, const BFVector3& position, BFSimRoom* room);
    bool IsSegmentObstructed(const BFVector3& from, const BFVector3& to) const; // clouds near `from` block it

protected:
    SimGasClouds() = default;
    void RegisterGasHandlers();
    void UpdateGasClouds();
    void ClearGasClouds()
    {
        mClouds.clear();
        mHisses.clear();
    }
    void WriteGasClouds(std::ostream& out) const;
    void ReadGasClouds(std::istream& in);

private:
    void HandleReleaseGas(const BFGameMessage& message);
    static void ShowGas(GasCloud& cloud);

    std::vector<GasCloud> mClouds;
    std::vector<SndEmitterRef> mHisses; // sounds of the gas, which fade out after their clouds are gone
};
