#pragma once

#include "code/data/ItemData.h"
#include "common/code/core/BFVector3.h"

#include <vector>

class BFGameMessage;
class BFSimRoom;

// Clouds of poison. They grow, stay for a while, and tell people in them how bad the air is.
class SimGasClouds {
public:
    static constexpr std::int32_t kFreeStanding = -1;

    // All machines hear of it. The attached object is what the gas comes from.
    static void ReleaseGas(const BFVector3& position, const BFSimRoom& room, const VirusBombData& gas,
                           std::int32_t source, std::int32_t attached = kFreeStanding);

protected:
    SimGasClouds() = default;
    void RegisterGasHandlers();
    void UpdateGasClouds();
    void ClearGasClouds() { mClouds.clear(); }

private:
    struct Cloud {
        BFVector3 position;
        BFSimRoom* room;
        VirusBombData gas; // as large as it gets
        std::int32_t source, attached;
        float startTime;
    };
    void HandleReleaseGas(const BFGameMessage& message);
    static void Expose(const BFSimRoom& room, const Cloud& cloud, float size);

    std::vector<Cloud> mClouds;
};
