#include "code/simulation/SimPlayerView.h"

#include "code/shell/hud/HUDMarkers.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/simcore/BFSimScene.h"

#include <cmath>

namespace {

const BFSceneCamera& GetCamera()
{
    return OzeDisplayMgr::Get()->GetCamera();
}

// Whether nothing but the object itself is in the way.
bool Sees(const BFVector3& point, const OzeSimController& object, const SimHuman& player, std::uint32_t mask)
{
    const BFVector3 eye = GetCamera().mEye;
    const float length = BFVector3::Distance(eye, point);
    BFRayCastResult hit;
    const bool isHit =
        length > 0 && BFSimScene::Get()->CastRay({eye, (point - eye) / length}, hit, length, &player, mask);
    return !isHit || hit.mOwner == &object;
}

BFBox GetBox(const OzeSimController& object) // people have no box of their own
{
    const auto* const human = dynamic_cast<const SimHuman*>(&object);
    return human ? BFBox{{-kHumanRadius, -kHumanRadius, 0}, {kHumanRadius, kHumanRadius, human->GetHeight()}}
                 : object.mBox;
}

BFArea GetScreenArea(const OzeSimController& object)
{
    constexpr float kMost = std::numeric_limits<float>::max();
    BFArea area = {kMost, kMost, -kMost, -kMost};
    const BFSceneCamera& camera = GetCamera();
    for (const BFVector3& corner : GetBox(object).GetCorners()) {
        const BFVector3 point = object.GetPlace().TransformPoint(corner);
        if ((point - camera.mEye).Dot(camera.GetView().forward) <= 0) {
            continue; // behind the camera, where projected points are mirrored
        }
        const SimPlayerView::ScreenPoint place = SimPlayerView::Project(point);
        area = {std::min(area.left, place.x), std::min(area.top, place.y), std::max(area.right, place.x),
                std::max(area.bottom, place.y)};
    }
    return area;
}

// Whether the player can use the object from here, or order the squad to do so.
bool CanUse(const SimHuman& player, const OzeSimController& object)
{
    const HumanUse& use = player.mUse;
    return use.mTarget == object.GetObjectID() &&
           (use.mPrompt != HumanUse::kNothing || BFVector3::Distance(player.GetViewPoint(), use.mPoint) <=
                                                     SimQueries::GetUseRange(player, object));
}

} // namespace

SimPlayerView::ScreenPoint SimPlayerView::Project(const BFVector3& point)
{
    const BFSceneCamera& camera = GetCamera();
    const BFVector3 way = (point - camera.mEye).GetNormalized();
    const BFVector4 place = camera.ProjectToScreen(point);
    const BFRect& screen = camera.mViewport;
    return {place.x, place.y,
            way.Dot(camera.GetView().forward) >= std::cos(camera.mFieldOfView / 2) && place.x > screen.minX &&
                place.x < screen.maxX && place.y > screen.minY && place.y < screen.maxY};
}

// Marks the usable object that the player looks at, and all devices nearby.
void SimPlayerView::UpdateObjectHighlights(const SimHuman& player, std::size_t view)
{
    constexpr float kRange = 10;
    auto& things = gHUDMarkers.at(view).things;
    things.fill({});
    std::size_t count = 0;
    OzeSimulationMgr::Get()->VisitRing([&](const OzeSimController& object) {
        const bool isDevice = object.IsManipulatable() && SimQueries::MayManipulate(player, object);
        const bool isMeant = CanUse(player, object);
        if (count == things.size() || !object.IsUsable() || (!isDevice && !isMeant)) {
            return;
        }
        // On a split screen, the centre of a nearby door is below the view.
        const BFVector3 point = isMeant ? player.mUse.mPoint : object.GetBoundsCentre();
        if (BFVector3::Distance(point, GetCamera().mEye) <= kRange && Project(point).isInside &&
            Sees(point, object, player, kUseRay)) {
            things[count++] = {object.GetObjectID(), GetScreenArea(object), true};
        }
    });
}

void SimPlayerView::UpdateTeamMarkers(const SimHuman& player, std::size_t view)
{
    constexpr float kAboveHead = 0.25f;
    auto& markers = gHUDMarkers.at(view).mates;
    markers.fill({});
    if (SimPeople::IsFreeForAll()) { // in this mode, companies are not sides
        return;
    }
    std::size_t count = 0;
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        const auto* const mate = dynamic_cast<const SimHuman*>(&object);
        if (!mate || mate == &player || mate->IsDead() || mate->mTeam != player.mTeam ||
            count == markers.size()) {
            return;
        }
        HUDMarkers::Mate& marker = markers[count++];
        marker.object = mate->GetObjectID();
        const BFVector3 point = mate->GetViewPoint();
        if (Project(point).isInside && Sees(point, *mate, player, kLookRay)) {
            const ScreenPoint place = Project(point + OzeGameConstants::kUp * kAboveHead);
            marker.x = place.x;
            marker.y = place.y;
            marker.distance = BFVector3::Distance(point, GetCamera().mEye);
            marker.isShown = true;
        }
    });
}

bool SimPlayerView::UpdateDoorIndicator(const SimHuman& player)
{
    constexpr std::uint32_t kDoorHandle = 2;
    const auto* const door =
        dynamic_cast<SimDoor*>(OzeSimulationMgr::Get()->GetSimObjectFromID(player.mUse.mTarget));
    // Includes doors beyond the normal use range, as they can still be opened slowly.
    const bool isMeant = door && (CanUse(player, *door) || SimQueries::FindDoorInFrontNearby(player) == door);
    if (!isMeant || !door->IsUsable()) {
        return false;
    }
    // The handle is between the two locks.
    const ScreenPoint place = Project((door->GetPointWorld(0) + door->GetPointWorld(1)) / 2);
    if (place.isInside) {
        PostToLocalSlot(kMsgScreenMarker, kDoorHandle, std::floor(place.x), std::floor(place.y),
                        door->GetOpenPart(), !door->IsBelowMaxOpenAngle());
    }
    return place.isInside;
}

bool SimPlayerView::IsDoorMarkerOnScreen(const SimDoor& door, DoorMarker marker)
{
    const bool isOutOfUse = door.IsDead() || door.HasFlag(SimDoor::kLocked) ||
                            door.HasFlag(marker == DoorMarker::Open ? SimDoor::kBlocked : SimDoor::kOpen);
    return !isOutOfUse && Project(door.GetPointWorld(0)).isInside;
}

void SimPlayerView::UpdateHumanDetail()
{
    static constexpr std::array<std::array<float, 3>, 3> kDistances = {
        {{7, 8.5f, 10}, {8, 18, 25}, {15, 25, 35}}}; // for each quality setting: where levels 1 to 3 begin
    const int quality = std::clamp(BFGameStateMgr::Get()->GetOptions()->mVideo.mCharacterModelDetail, 0, 2);
    const float zoom = OzeDisplayMgr::Get()->GetCameraZoom();
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        auto* const human = dynamic_cast<SimHuman*>(&object);
        if (human && human->mActor && human->mActor->IsVisibleThisFrame()) {
            const float distance = BFVector3::Distance(human->GetViewPoint(), GetCamera().mEye);
            const auto level = std::ranges::count_if(kDistances[std::size_t(quality)],
                                                     [&](float limit) { return distance > zoom * limit; });
            human->SetLod(std::uint32_t(quality == 0 ? std::max<std::ptrdiff_t>(level, 1) : level));
        }
    });
}
