#pragma once

#include "code/data/ItemData.h"
#include "common/code/core/BFVector3.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/sound/SndEmitterRef.h"

#include <vector>

class BFGameMessage;
class BFSimRoom;

struct GasCloud { // a sphere of poison that grows, and stays for a while
    BFVector3 position;
    BFSimRoom* room = nullptr;
    VirusBombData gas; // as large as it gets
    std::int32_t source = -1, attached = -1;
    float startTime = 0;
    bool isNew = false; // not heard yet
    SndEmitterRef sound;
    BFRef<BFGroupNode> node; // that its picture follows

    float GetLength() const { return gas.mSpreadTime + gas.mDissipationTime; } // of its life
};

// The clouds of a mission tell people in them how bad the air is.
class SimGasClouds {
public:
    static constexpr std::int32_t kFreeStanding = -1;

    // All machines hear of it. The attached object is what the gas comes from.
    static void ReleaseGas(const BFVector3& position, const BFSimRoom& room, const VirusBombData& gas,
                           std::int32_t source, std::int32_t attached = kFreeStanding);
    // With what it comes from. False when there is no such cloud any more.
    bool MoveAttachedGasCloud(std::int32_t object, const BFVector3& position, BFSimRoom* room);
    bool IsSegmentObstructed(const BFVector3& from,
                             const BFVector3& to) const; // by one that is near its start

protected:
    SimGasClouds() = default;
    void RegisterGasHandlers();
    void UpdateGasClouds();
    void ClearGasClouds() { mClouds.clear(); }
    void WriteGasClouds(std::ostream& out) const;
    void ReadGasClouds(std::istream& in);

private:
    void HandleReleaseGas(const BFGameMessage& message);
    static void ShowGas(GasCloud& cloud);

    std::vector<GasCloud> mClouds;
};
