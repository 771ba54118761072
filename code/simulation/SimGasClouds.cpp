#include "code/simulation/SimGasClouds.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/senses/SoundPortal.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/SndEmitter.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <utility>

namespace {

constexpr std::size_t kMostClouds = 8;
constexpr float kDissolveTime = 7000; // milliseconds in which the last, harmless wisps vanish

float GetSize(const GasCloud& cloud) // as a fraction of the full size
{
    const float age = BFClockMgr::Get()->GetTime() - cloud.startTime;
    return age < cloud.gas.mSpreadTime ? age / cloud.gas.mSpreadTime : 1;
}

std::uint8_t GetLevel(const VirusBombData& gas, float distance, float size)
{
    return distance <= gas.mKillRadius * size      ? HumanHarm::kDeadlyGas
           : distance <= gas.mEffectRadius * size  ? HumanHarm::kDazingGas
           : distance <= gas.mWarningRadius * size ? HumanHarm::kThinGas
                                                   : HumanHarm::kNoGas;
}

bool IsOpen(const BFSimPortal& portal)
{
    const Openness openness = GetPortalOpenness(&portal);
    return openness != Openness::ShutGlass && openness != Openness::ShutDoor;
}

// How far the gas has to travel. Into the next room, it takes the shortest way through an opening.
float GetWay(const GasCloud& cloud, const BFSimRoom& room, const BFVector3& point)
{
    if (&room == cloud.room) {
        return BFVector3::Distance(cloud.position, point);
    }
    float way = std::numeric_limits<float>::max();
    for (const BFSimPortal* const portal : cloud.room->mPortals) {
        if (portal->GetOtherRoom(cloud.room) != &room || !IsOpen(*portal)) {
            continue;
        }
        const BFPlane& plane = portal->mPortal.GetPlane();
        const float before = std::abs(plane.GetDistance(cloud.position)),
                    behind = std::abs(plane.GetDistance(point));
        const BFVector3 straight =
            cloud.position + (point - cloud.position) * (before / std::max(before + behind, kBFTolerance));
        const BFVector3 gap = portal->mPortal.NearestPoint(straight);
        way = std::min(way, BFVector3::Distance(cloud.position, gap) + BFVector3::Distance(gap, point));
    }
    return way;
}

// Reports the cloud that affects a person most.
void Expose(const SimHuman& human, std::span<const GasCloud> clouds)
{
    const GasCloud* worst = &clouds.front();
    std::uint8_t level = HumanHarm::kNoGas;
    for (const GasCloud& cloud : clouds) {
        const float way = GetWay(cloud, *human.GetRoom(), human.GetPosition());
        if (const std::uint8_t here = GetLevel(cloud.gas, way, GetSize(cloud)); here > level) {
            worst = &cloud;
            level = here;
        }
    }
    const std::uint8_t current = human.mHarm.mGas;
    if (current < level || (level == HumanHarm::kNoGas && current == HumanHarm::kThinGas)) {
        const VirusBombData& gas = worst->gas;
        const float size = GetSize(*worst);
        SendMessageToTeamMask1(kPlayersTeam, kMsgGasExposure, human.GetObjectID(), worst->source,
                               worst->position, level, gas.mKillRadius * size, gas.mEffectRadius * size,
                               gas.mWarningRadius * size, worst->GetLength());
    }
}

void ExposePeople(std::span<const GasCloud> clouds)
{
    constexpr std::int32_t kNobody = -1;
    std::vector<BFRef<SimHuman>> people; // collected first, as people who die may leave the world
    OzeSimulationMgr::Get()->VisitRing([&people](OzeSimController& object) {
        if (auto* const human = dynamic_cast<SimHuman*>(&object); human && human->GetRoom()) {
            people.emplace_back(human);
        }
    });
    for (const BFRef<SimHuman>& human : people) {
        if (!human->IgnoresDamageFrom(kNobody)) { // immune people would get a message in every frame
            Expose(*human, clouds);
        }
    }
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
    GasCloud cloud;
    std::uint16_t room = 0;
    VirusBombData& gas = cloud.gas;
    if (!message.Read(cloud.position, room, gas.mKillRadius, gas.mEffectRadius, gas.mWarningRadius,
                      gas.mDissipationTime, gas.mSpreadTime, cloud.source, cloud.attached)) {
        return;
    }
    cloud.room = BFSimScene::Get() ? BFSimScene::Get()->GetRoomByID(room) : nullptr;
    cloud.startTime = BFClockMgr::Get()->GetTime();
    cloud.isNew = cloud.attached == kFreeStanding;
    auto* const grenade =
        dynamic_cast<SimProjectile*>(OzeSimulationMgr::Get()->GetSimObjectFromID(cloud.attached));
    if (cloud.room && mClouds.size() < kMostClouds) {
        ShowGas(cloud);
        mClouds.push_back(std::move(cloud));
    }
    if (grenade) { // the grenade stays for as long as its cloud
        grenade->SetDetonated();
    }
}

bool SimGasClouds::MoveAttachedGasCloud(std::int32_t object, const BFVector3& position, BFSimRoom* room)
{
    const auto cloud = std::ranges::find(mClouds, object, &GasCloud::attached);
    if (cloud == mClouds.end()) {
        return false;
    }
    cloud->position = position;
    cloud->node->SetPosition(position);
    cloud->node->UpdateTransform();
    if (room && room != cloud->room) {
        cloud->room = room;
        OzeEffectsMgr::Get()->GetEffects().SetNodeEffectsRoom(*cloud->node, *room->mRoom);
    }
    return true;
}

bool SimGasClouds::IsSegmentObstructed(const BFVector3& from, const BFVector3& to) const
{
    constexpr float kNear = 1, kMargin = 0.5f; // distances from the edge of a cloud
    return std::ranges::any_of(mClouds, [&](const GasCloud& cloud) {
        const float radius = cloud.gas.mEffectRadius;
        return BFVector3::Distance(from, cloud.position) < radius + kNear &&
               PointSegmentDistance({from, to}, cloud.position) < radius + kMargin;
    });
}

void SimGasClouds::ShowGas(GasCloud& cloud)
{
    constexpr float kMilliseconds = 1000, kLongestGrowth = 4;
    cloud.node = CreateSceneNode();
    cloud.node->SetPosition(cloud.position);
    cloud.node->UpdateTransform();
    const float age = BFClockMgr::Get()->GetTime() - cloud.startTime; // 0 except after a load
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    const auto* const look =
        dynamic_cast<const ParticleEffectData*>(effects.FindDefinition("Bioagent_green_cloud"));
    if (!look || ServesOnly()) {
        return;
    }
    ParticleRequest request(*look);
    request.mPlace = {{}, OzeGameConstants::kUp, cloud.node.Get(), cloud.room->mRoom};
    request.mIsLooping = request.mIsPooled = false;
    request.mDelay = -kMilliseconds * age;
    request.mGrow = kMilliseconds * std::min(cloud.gas.mDissipationTime, kLongestGrowth);
    request.mDuration = kMilliseconds * cloud.GetLength() + kDissolveTime; // at most: LetRunOutOn ends it
    effects.CreateEffect(request);
}

void SimGasClouds::UpdateGasClouds()
{
    constexpr std::int32_t kHiss = 0x5F0003;
    constexpr float kHissFades = 2; // seconds
    const float now = BFClockMgr::Get()->GetTime();
    std::erase_if(mClouds, [now](const GasCloud& cloud) {
        const bool isOver = now - cloud.startTime > cloud.GetLength();
        if (isOver) {
            OzeEffectsMgr::Get()->GetEffects().LetRunOutOn(*cloud.node, kDissolveTime);
        }
        return isOver;
    });
    std::erase_if(mHisses, [](const SndEmitterRef& hiss) { return !hiss || !hiss->IsOn(); });
    for (GasCloud& cloud : mClouds) {
        if (std::exchange(cloud.isNew, false)) {
            SndEmitterRef& hiss = mHisses.emplace_back();
            hiss.Play(kHiss, cloud.position);
            if (hiss) {
                hiss->FadeOut(kHissFades, cloud.startTime + cloud.GetLength() - now);
            }
        }
    }
    if (!mClouds.empty()) {
        ExposePeople(mClouds);
    }
}

void SimGasClouds::WriteGasClouds(std::ostream& out) const
{
    constexpr std::uint8_t kActive = 1;
    WriteBytes(out, std::uint16_t(mClouds.size()));
    for (const GasCloud& cloud : mClouds) {
        WriteBytes(out, cloud.source);
        WriteBytes(out, cloud.attached);
        WriteBytes(out, cloud.position);
        WriteBytes(out, cloud.room->GetID());
        WriteBytes(out, cloud.startTime);
        WriteBytes(out, kActive);
        cloud.gas.WriteBin(out);
    }
}

void SimGasClouds::ReadGasClouds(std::istream& in)
{
    ClearGasClouds();
    for (auto count = ReadBytes<std::uint16_t>(in); count > 0 && in; --count) {
        GasCloud cloud;
        std::uint16_t room = 0;
        std::uint8_t isActive = 0;
        ReadBytes(in, cloud.source);
        ReadBytes(in, cloud.attached);
        ReadBytes(in, cloud.position);
        ReadBytes(in, room);
        ReadFinite(in, cloud.startTime);
        ReadBytes(in, isActive);
        cloud.gas.ReadBin(in);
        cloud.room = BFSimScene::Get()->GetRoomByID(room);
        cloud.isNew = true;
        if (in && cloud.room && isActive != 0 && mClouds.size() < kMostClouds) {
            ShowGas(cloud);
            mClouds.push_back(std::move(cloud));
        }
    }
}
