#include "code/simulation/SimPlayerEyes.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/PlayerInView.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/ForceSource.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

SimCamera* GetCamera() // null on a dedicated server
{
    return OzeSimulationMgr::Get()->GetCamera(GetPlayerInView());
}

} // namespace

BFVector3 SimPlayerEyes::GetPlayerViewPosition()
{
    const SimCamera* const camera = GetCamera();
    if (!camera) {
        return {};
    }
    if (camera->GetMode() > SimCamera::kShoulder) {
        return camera->GetPosition();
    }
    const SimHuman* const human = camera->GetHuman();
    return human ? human->GetViewPoint() : BFVector3();
}

bool SimPlayerEyes::IsPlayerCameraFirstPerson()
{
    const SimCamera* const camera = GetCamera();
    return camera && camera->GetMode() == SimCamera::kEyes;
}

bool SimPlayerEyes::GetPlayerCameraViewFlag()
{
    const SimCamera* const camera = GetCamera();
    const SimHuman* const human = camera ? camera->GetHuman() : nullptr;
    return human && camera->GetMode() <= SimCamera::kShoulder && human->mVision.mMode == HumanVision::kNight;
}

bool SimPlayerEyes::IsPlayerIndoorRoomClear()
{
    const SimCamera* const camera = GetCamera();
    const SimHuman* const human = camera ? camera->GetHuman() : nullptr;
    return human && human->GetRoom() && !human->GetRoom()->mIsOutdoor;
}

void SimPlayerEyes::SetPlayerCameraMode(bool isFirstPerson)
{
    if (SimCamera* const camera = GetCamera()) {
        camera->SetViewMode(isFirstPerson ? SimCamera::kEyes : SimCamera::kShoulder);
    }
}

bool SimPlayerEyes::IsPlayerFirstPerson(std::size_t player)
{
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player);
    return camera && camera->GetMode() == SimCamera::kEyes;
}

SimHuman* SimPlayerEyes::GetPlayerCameraObject(std::size_t player)
{
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player);
    return camera ? camera->GetHuman() : nullptr;
}

void SimPlayerEyes::ShakeCameraNear(const BFVector3& point, float radius, float amplitude, float length,
                                    float period)
{
    for (const std::size_t player : {0, 1}) {
        SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player);
        if (camera && BFVector3::DistanceSquared(camera->GetPosition(), point) <= radius * radius) {
            camera->StartShake(amplitude, length, period);
        }
    }
}

bool SimPlayerEyes::GetWindAtCamera(std::size_t player, BFVector3& direction, float& strength)
{
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player);
    ForceSource::Force wind;
    if (!camera || !ForceSource::FindForce(camera->GetPosition(), wind)) {
        return false;
    }
    direction = wind.direction;
    strength = wind.strength;
    return true;
}

float SimPlayerEyes::GetOcclusion(const BFVector3& direction, const BFVector3& start, const BFSimRoom* room,
                                  std::uint32_t mask, const BFSimEntity* ignored)
{
    constexpr float kFar = 10000;
    BFRayCastResult hit;
    const BFVector3 from = room ? start : GetPlayerViewPosition();
    return BFSimScene::Get()->CastRay({from, direction}, hit, kFar, ignored, mask | kCrosshairRay) ? 1 : 0;
}

void SimPlayerEyes::ServeParticles()
{
    ParticleColliderForce::SetRayTest(
        [](const BFVector3& from, const BFVector3& to) -> std::optional<ParticleColliderForce::Hit> {
            const BFVector3 way = to - from;
            BFRayCastResult hit;
            if (way.IsZero() || !BFSimScene::Get() ||
                !BFSimScene::Get()->CastRay({from, way.GetNormalized()}, hit, way.Length(), nullptr,
                                            kThrowRay)) { // particles pass fences
                return {};
            }
            return ParticleColliderForce::Hit{hit.mPoint, hit.mNormal};
        });
}
