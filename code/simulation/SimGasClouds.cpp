#include "code/simulation/SimGasClouds.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

std::uint8_t GetLevel(const VirusBombData& gas, float distance, float size)
{
    return distance <= gas.mKillRadius * size      ? HumanHarm::kDeadlyGas
           : distance <= gas.mEffectRadius * size  ? HumanHarm::kDazingGas
           : distance <= gas.mWarningRadius * size ? HumanHarm::kThinGas
                                                   : HumanHarm::kNoGas;
}

} // namespace

void SimGasClouds::RegisterGasHandlers()
{
    static constexpr BFHandlerRow<SimGasClouds> kRows[] = {
        {kMsgReleaseGas, &SimGasClouds::HandleReleaseGas},
    };
    RegisterHandlers(*this, kRows);
}

void SimGasClouds::ReleaseGas(const BFVector3& position, const BFSimRoom& room, const VirusBombData& gas,
                              std::int32_t source, std::int32_t attached)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgReleaseGas, position, room.GetID(), gas.mKillRadius,
                           gas.mEffectRadius, gas.mWarningRadius, gas.mDissipationTime, gas.mSpreadTime,
                           source, attached);
}

void SimGasClouds::HandleReleaseGas(const BFGameMessage& message)
{
    constexpr std::size_t kMostClouds = 8;
    Cloud cloud = {};
    std::uint16_t room = 0;
    VirusBombData& gas = cloud.gas;
    if (!message.Read(cloud.position, room, gas.mKillRadius, gas.mEffectRadius, gas.mWarningRadius,
                      gas.mDissipationTime, gas.mSpreadTime, cloud.source, cloud.attached)) {
        return;
    }
    cloud.room = BFSimScene::Get() ? BFSimScene::Get()->GetRoomByID(room) : nullptr;
    cloud.startTime = BFClockMgr::Get()->GetTime();
    if (cloud.room && mClouds.size() < kMostClouds) {
        mClouds.push_back(cloud);
    }
}

void SimGasClouds::UpdateGasClouds()
{
    const float now = BFClockMgr::Get()->GetTime();
    std::erase_if(mClouds, [now](const Cloud& cloud) {
        return now - cloud.startTime > cloud.gas.mSpreadTime + cloud.gas.mDissipationTime;
    });
    for (const Cloud& cloud : mClouds) {
        const float age = now - cloud.startTime;
        const float size = age < cloud.gas.mSpreadTime ? age / cloud.gas.mSpreadTime : 1;
        const float reach = cloud.gas.mWarningRadius * size;
        Expose(*cloud.room, cloud, size);
        for (const BFSimPortal* const portal : cloud.room->mPortals) {
            const BFSimRoom* const beyond = portal->GetOtherRoom(cloud.room);
            const BFVector3 nearest = portal->mPortal.NearestPoint(cloud.position);
            if (beyond && BFVector3::DistanceSquared(nearest, cloud.position) < reach * reach) {
                Expose(*beyond, cloud, size);
            }
        }
    }
}

void SimGasClouds::Expose(const BFSimRoom& room, const Cloud& cloud, float size)
{
    std::vector<BFRef<SimHuman>> people; // who dies may leave the room
    for (BFSimEntity* const entity : room.GetObjects()) {
        if (auto* const human = dynamic_cast<SimHuman*>(entity)) {
            people.emplace_back(human);
        }
    }
    const VirusBombData& gas = cloud.gas;
    for (const BFRef<SimHuman>& human : people) {
        const float distance = BFVector3::Distance(human->GetPosition(), cloud.position);
        const std::uint8_t level = GetLevel(gas, distance, size);
        const std::uint32_t current = human->mHarm.mGas;
        if (current < level || (level == HumanHarm::kNoGas && current == HumanHarm::kThinGas)) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgGasExposure, human->GetObjectID(), cloud.source,
                                   cloud.position, level, gas.mKillRadius * size, gas.mEffectRadius * size,
                                   gas.mWarningRadius * size, gas.mSpreadTime + gas.mDissipationTime);
        }
    }
}
