#include "code/simulation/SimSeenPeople.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float kNowhere = std::numeric_limits<float>::max();
constexpr std::size_t kMostEnemies = 9;

BFArea GetScreenArea(const SimHuman& human)
{
    constexpr float kRadius = 0.33f;
    const BFVector3 feet = human.GetPosition();
    const BFBox box = {{feet.x - kRadius, feet.y - kRadius, feet.z},
                       {feet.x + kRadius, feet.y + kRadius, feet.z + human.GetHeight()}};
    BFArea area = {kNowhere, kNowhere, -kNowhere, -kNowhere};
    for (const BFVector3& corner : box.GetCorners()) {
        const SimPlayerView::ScreenPoint place = SimPlayerView::Project(corner);
        area = {std::min(area.left, place.x), std::min(area.top, place.y), std::max(area.right, place.x),
                std::max(area.bottom, place.y)};
    }
    return area;
}

float GetDistanceFromMiddle(const BFVector3& point)
{
    const BFRect& screen = OzeDisplayMgr::Get()->GetCamera().mViewport;
    const SimPlayerView::ScreenPoint place = SimPlayerView::Project(point);
    return std::hypot(0.5f - (place.x - screen.minX) / (screen.maxX - screen.minX),
                      0.5f - (place.y - screen.minY) / (screen.maxY - screen.minY));
}

} // namespace

void SimSeenPeople::ForgetSeenPeople()
{
    mEnemies = {};
    mTargetDistances.fill(kNowhere);
    mCrosshairs = {};
}

void SimSeenPeople::TrackEnemies(const SimHuman& player, std::vector<Enemy>& enemies) const
{
    const BFVector3 eye = OzeDisplayMgr::Get()->GetCameraPosition();
    for (Enemy& enemy : enemies) {
        enemy.isInView = false;
    }
    OzeSimulationMgr::Get()->VisitRing([&](const OzeSimController& object) {
        const auto* const human = dynamic_cast<const SimHuman*>(&object);
        if (!human || human->IsDead() || human->mTeam == player.mTeam ||
            !SimPlayerView::Project(human->GetSightPoint(1)).isInside) {
            return;
        }
        const float distance = BFVector3::Distance(human->GetSightPoint(1), eye);
        const auto known = std::ranges::find(enemies, human->GetObjectID(), &Enemy::id);
        if (known != enemies.end()) {
            known->distance = distance;
            known->age += known->age < 0 ? 0 : 1;
            known->isInView = true;
        } else if (enemies.size() < kMostEnemies) {
            enemies.push_back({human->GetObjectID(), distance});
        }
    });
    std::erase_if(enemies, [](const Enemy& enemy) { return !enemy.isInView; });
}

void SimSeenPeople::ExamineEnemies(const SimHuman& player, std::vector<Enemy>& enemies)
{
    constexpr std::uint32_t kSightRay = kLetsThrownThingsThrough | kLetsLooksThrough;
    const BFVector3 eye = OzeDisplayMgr::Get()->GetCameraPosition();
    std::vector<Enemy*> examined; // the new ones, and of the others the one who has waited longest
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
        for (std::size_t i = 0; i < kPoints; ++i) {
            rays.emplace_back().mEnd = human.GetSightPoint(int(i));
        }
    }
    if (rays.empty()) {
        return;
    }
    BFSimScene::Get()->CastRays(eye, rays, &player, kSightRay);
    for (std::size_t i = 0; i < examined.size(); ++i) {
        Enemy& enemy = *examined[i];
        const SimHuman* const human = SimQueries::GetSimHumanFromID(enemy.id);
        for (std::size_t point = 0; point < kPoints; ++point) {
            const BFRayBatchEntry& ray = rays[i * kPoints + point];
            enemy.points[point] = ray.mIsHit && ray.mOwner == human;
        }
        enemy.isVisible = std::ranges::count(enemy.points, true) > 0;
        enemy.age = 0;
    }
}

void SimSeenPeople::UpdateVisibleHumans(const SimHuman& player, std::size_t view)
{
    std::vector<Enemy>& enemies = mEnemies.at(view);
    TrackEnemies(player, enemies);
    ExamineEnemies(player, enemies);
    mTargetDistances.at(view) = kNowhere;
    for (Enemy& enemy : enemies) {
        if (enemy.isVisible) {
            const SimHuman& human = *SimQueries::GetSimHumanFromID(enemy.id);
            enemy.area = GetScreenArea(human);
            mTargetDistances.at(view) =
                std::min(mTargetDistances.at(view), GetDistanceFromMiddle(human.GetSightPoint(1)));
        }
    }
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
                     (isRescued && human->IsHostage()) || human->mTeam == player.mTeam};
    }
    return object;
}

void SimSeenPeople::NotifyHumansNearPlayer()
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation.GetCamera(0);
    const SimHuman* const player = camera ? camera->GetHuman() : nullptr;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool hasSensor = state.IsGameMode1() || state.GetGameInfo().mGameType == kCoOpMission;
    if (!player || player->mVision.mMode != HumanVision::kSpecial || !hasSensor) {
        return;
    }
    const BFVector3 centre = player->GetPosition();
    simulation.VisitRing([&](const OzeSimController& object) {
        const BFVector3 way = object.GetPosition() - centre;
        if (object.GetClassID() == SimHuman::kClassID && !object.IsDead() && &object != player &&
            std::abs(way.x) < OzeGameConstants::kNearPlayer &&
            std::abs(way.y) < OzeGameConstants::kNearPlayer) {
            PostToLocalSlot(kMsgSensorBlip, object.GetObjectID());
        }
    });
}
