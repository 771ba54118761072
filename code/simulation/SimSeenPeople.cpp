#include "code/simulation/SimSeenPeople.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

constexpr std::size_t kMostEnemies = 9;
constexpr int kPoints = 6; // tested on each body

} // namespace

void SimSeenPeople::ForgetSeenPeople()
{
    mEnemies = {};
    mCrosshairs = {};
}

void SimSeenPeople::TrackEnemies(const SimHuman& player, std::vector<Enemy>& enemies)
{
    for (Enemy& enemy : enemies) {
        enemy.isInView = false;
    }
    OzeSimulationMgr::Get()->VisitRing([&](const OzeSimController& object) {
        const auto* const human = dynamic_cast<const SimHuman*>(&object);
        if (!human || human->IsDead() || human->mTeam == player.mTeam ||
            !SimPlayerView::Project(human->GetSightPoint(1)).isInside) {
            return;
        }
        const auto known = std::ranges::find(enemies, human->GetObjectID(), &Enemy::id);
        if (known != enemies.end()) {
            known->age += known->age < 0 ? 0 : 1;
            known->isInView = true;
        } else if (enemies.size() < kMostEnemies) {
            enemies.push_back({human->GetObjectID()});
        }
    });
    std::erase_if(enemies, [](const Enemy& enemy) { return !enemy.isInView; });
}

void SimSeenPeople::ExamineEnemies(const SimHuman& player, std::vector<Enemy>& enemies)
{
    const BFVector3 eye = OzeDisplayMgr::Get()->GetCameraPosition();
    std::vector<Enemy*> examined; // all new ones, and the known one that has waited longest
    for (Enemy& enemy : enemies) {
        if (enemy.age < 0) {
            examined.push_back(&enemy);
        }
    }
    if (const auto oldest = std::ranges::max_element(enemies, {}, &Enemy::age);
        oldest != enemies.end() && oldest->age >= 0) {
        examined.push_back(&*oldest);
    }
    std::vector<BFRayBatchEntry> rays;
    for (const Enemy* const enemy : examined) {
        const SimHuman& human = *SimQueries::GetSimHumanFromID(enemy->id);
        for (int point = 0; point < kPoints; ++point) {
            rays.emplace_back().mEnd = human.GetSightPoint(point);
        }
    }
    if (rays.empty()) {
        return;
    }
    BFSimScene::Get()->CastRays(eye, rays, &player, kLookRay);
    std::span<const BFRayBatchEntry> left = rays;
    for (Enemy* const enemy : examined) {
        const SimHuman* const human = SimQueries::GetSimHumanFromID(enemy->id);
        enemy->isVisible = std::ranges::any_of(left.first(kPoints), [human](const BFRayBatchEntry& ray) {
            return ray.mIsHit && ray.mOwner == human;
        });
        enemy->age = 0;
        left = left.subspan(kPoints);
    }
}

void SimSeenPeople::UpdateVisibleHumans(const SimHuman& player, std::size_t view)
{
    TrackEnemies(player, mEnemies.at(view));
    ExamineEnemies(player, mEnemies.at(view));
}

bool SimSeenPeople::SeesEnemies(std::size_t view) const
{
    return std::ranges::any_of(mEnemies.at(view), &Enemy::isVisible);
}

OzeSimController* SimSeenPeople::GetHumanUnderCrosshair(const SimHuman& player)
{
    constexpr unsigned kPeriod = 5; // frames between two rays
    constexpr float kFar = 10000;
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const int view = simulation.DeterminePlayer(&player);
    const SimCamera* const camera = simulation.GetCamera(std::size_t(view));
    if (!camera) {
        return nullptr;
    }
    Crosshair& crosshair = mCrosshairs.at(std::size_t(view));
    if (mFrame++ % kPeriod != 0) {
        return simulation.GetSimObjectFromID(crosshair.human);
    }
    crosshair = {};
    BFRayCastResult hit;
    if (!BFSimScene::Get()->CastRay({camera->GetPosition(), camera->GetLookDirection()}, hit, kFar, &player,
                                    kCrosshairRay)) {
        return nullptr;
    }
    auto* const object = dynamic_cast<OzeSimController*>(hit.mOwner);
    if (const auto* const human = dynamic_cast<const SimHuman*>(object)) {
        const OzeStateMgr& state = *OzeStateMgr::Get();
        const bool isRescued = state.IsMultiplayer() && state.GetGameInfo().mGameType == kRivalry;
        crosshair = {human->GetObjectID(), hit.mDistance,
                     (isRescued && human->IsHostage()) || SimQueries::AreMates(*human, player)};
    }
    return object;
}

void SimSeenPeople::NotifyHumansNearPlayer()
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (!state.IsGameMode1() && state.GetGameInfo().mGameType != kCoOpMission) {
        return;
    }
    std::vector<const SimHuman*> players; // those with their sensors on
    for (const std::size_t view : {0, 1}) {
        const SimCamera* const camera = simulation.GetCamera(view);
        const SimHuman* const player = camera ? camera->GetHuman() : nullptr;
        if (player && player->mVision.mMode == HumanVision::kSpecial) {
            players.push_back(player);
        }
    }
    if (players.empty()) {
        return;
    }
    simulation.VisitRing([&players](const OzeSimController& object) {
        const auto isNear = [&object](const SimHuman* player) { // within a square
            constexpr float kRange = OzeGameConstants::kSensorRange;
            const BFVector3 way = object.GetPosition() - player->GetPosition();
            return &object != player && std::abs(way.x) < kRange && std::abs(way.y) < kRange;
        };
        if (object.GetClassID() == SimHuman::kClassID && !object.IsDead() &&
            std::ranges::any_of(players, isNear)) {
            PostToLocalSlot(kMsgSensorBlip, object.GetObjectID());
        }
    });
}
