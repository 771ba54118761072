// What the player looks at, and whether the player or the squad can use it.
#include "code/ai/OzeAIMgr.h"
#include "code/main/FireTeam.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/UseRay.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <cmath>

namespace {

constexpr int kLookPeriod = 5; // frames

HumanUse::Kind GetUseKind(const SimHuman& human, const OzeSimController& object)
{
    using Thing = SimManipulatableObject;
    switch (object.GetClassID()) {
    case SimHuman::kClassID:
        return object.IsUsable() && !object.IsDead() ? HumanUse::kHostage : HumanUse::kNothing;
    case SimDoor::kClassID:
        return object.IsDead() ? HumanUse::kNothing : HumanUse::kDoor;
    case SimExplosive::kClassID:
        return object.IsUsable() ? HumanUse::kCharge : HumanUse::kNothing;
    default:
        break;
    }
    if (!object.IsManipulatable() || !object.IsUsable() || !SimQueries::MayManipulate(human, object)) {
        return HumanUse::kNothing;
    }
    const std::int32_t kind = object.GetObjectKind();
    return kind == Thing::kSwitch          ? HumanUse::kSwitch
           : kind == Thing::kObjectiveBomb ? HumanUse::kCharge
           : kind == Thing::kCamera        ? HumanUse::kComputer
                                           : HumanUse::kDevice;
}

std::vector<const SimHuman*> GetMates(const SimHuman& human) // living ones who take orders
{
    std::vector<const SimHuman*> mates;
    if (const FireTeam* const team = human.GetFireTeam()) {
        for (const FireTeamMember& member : team->GetMembers()) {
            const auto* const mate = BFGameObjectMgr::Find<SimHuman>(member.objectID);
            if (mate && mate->IsNotPlayerControlled() && !mate->IsDead()) {
                mates.push_back(mate);
            }
        }
    }
    return mates;
}

// What an item of a squad mate can do to a door, or in the room behind it.
std::uint32_t GetDoorOptions(const Item& item, const SimDoor& door)
{
    const bool isWelded = door.HasFlag(SimDoor::kBlocked);
    const bool canBreak = door.GetMaterial() != kThickMetalDoor;
    if (const auto* const gun = dynamic_cast<const Firearm*>(&item)) {
        return gun->GetGun().mWeaponClass == WeaponClass::Shotgun && canBreak && !isWelded ? kShootDoor : 0;
    }
    if (item.GetUsesLeft() == 0) {
        return 0;
    }
    if (const auto* const grenade = dynamic_cast<const ProjectileItem*>(&item)) {
        const ProjectileClass kind = grenade->GetProjectile().mProjectileClass;
        return isWelded                         ? 0
               : kind == ProjectileClass::Flash ? kFlashAndClear
               : kind == ProjectileClass::Frag  ? kFragAndClear
                                                : 0;
    }
    const auto* const tool = dynamic_cast<const HandHeldItem*>(&item);
    if (!tool || !canBreak) {
        return 0;
    }
    return tool->GetItemClass() == ItemClass::BreachingCharge    ? kBlowDoor
           : tool->GetItemClass() == ItemClass::Ram && !isWelded ? kRamDoor
                                                                 : 0;
}

bool MaySendSquad(const HumanUse& use)
{
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const OzeSimController* const target =
        use.mKind == HumanUse::kLadder ? nullptr : BFGameObjectMgr::Find<OzeSimController>(use.mTarget);
    if (ai && target && target->IsManipulatable() && !ai->HasLocalSquadMember(target->GetObjectKind())) {
        return false; // nobody in the squad can do that
    }
    const auto* const door = dynamic_cast<const SimDoor*>(target); // a waiting squad can go to another door
    return ai && !ai->mSquadAIDisabled &&
           (!ai->mOrderFlag || (door && !door->HasFlag(SimDoor::kAwaitsSquad))) &&
           use.mKind != HumanUse::kHostage;
}

float GetOwnRange(const SimHuman& human) // the squad can be sent to things farther away
{
    const OzeSimController* const object = BFGameObjectMgr::Find<OzeSimController>(human.mUse.mTarget);
    return object ? SimQueries::GetUseRange(human, *object) : OzeGameConstants::kUseRange;
}

} // namespace

void SimHuman::UpdateInteractionTarget()
{
    mUse.mFrame = (mUse.mFrame + 1) % kLookPeriod;
    if (mUse.mFrame != 0 && !mUse.mIsRefreshDue) {
        const OzeSimController* const target = BFGameObjectMgr::Find<OzeSimController>(mUse.mTarget);
        if (mUse.mTarget != -1 && (!target || (mUse.mKind == HumanUse::kDoor && target->IsDead()))) {
            mUse.mKind = HumanUse::kNothing;
            mUse.mTarget = -1;
        }
        return;
    }
    mUse.mIsRefreshDue = false;
    mUse.mKind = HumanUse::kNothing;
    mUse.mTarget = -1;
    mUse.mLadder = nullptr;
    BFRayCastResult hit;
    if (mState.mControls.IsClimbing() || !CastUseRay(*this, OzeGameConstants::kLookRange, hit)) {
        return;
    }
    mUse.mPoint = hit.mPoint;
    if (const OzeSimController* const object = SimExplosive::FindUsedThing(hit.mOwner)) {
        mUse.mKind = GetUseKind(*this, *object);
        mUse.mTarget = mUse.mKind == HumanUse::kNothing ? -1 : object->GetObjectID();
    } else if (hit.mLadder && CanMountLadder(*hit.mLadder)) {
        const BFVector2 middle = hit.mLadder->GetMiddle();
        mUse.mKind = HumanUse::kLadder;
        mUse.mLadder = hit.mLadder;
        mUse.mPoint = {middle.x, middle.y, GetViewPoint().z};
    }
}

bool SimHuman::CanMountLadder(const BFSimLadder& ladder) const
{
    constexpr float kRadius = 0.1f, kAway = 0.3f, kFree = 2;
    constexpr std::uint32_t kPeopleRay = 0xE320;
    const BFVector3 place = GetPosition();
    const float middle = (ladder.mBottom + ladder.mTop) / 2;
    if ((ladder.mPlane.GetDistance(place) > 0) != (place.z < middle)) {
        return false; // behind it at the foot, or in front of it at the top
    }
    const auto isClimbing = [](std::int32_t id) {
        const auto* const other = BFGameObjectMgr::Find<SimHuman>(id);
        return other && other->mState.mControls.IsClimbing();
    };
    if (std::ranges::any_of(mBody.mTouchedPeople, isClimbing)) {
        return false;
    }
    const BFVector2 centre = ladder.GetMiddle();
    BFVector3 from = BFVector3{centre.x, centre.y, place.z} + ladder.mPlane.normal * kAway, to = from;
    if (place.z <= middle) {
        to.z += kFree;
    } else {
        from.z += kEyeHeight;
        to.z -= kFree;
    }
    BFSphereCastResult hit;
    return !BFSimScene::Get()->SphereCast(from, to, kRadius, hit, this, kPeopleRay, 0) ||
           !dynamic_cast<SimHuman*>(hit.mOwner);
}

void SimHuman::UpdateOrderPrompt()
{
    const std::int32_t player = GetPlayerOfSlot(GetControllerSlot());
    if (mUse.mKind == HumanUse::kNothing) {
        if (mUse.mIsPromptShown) {
            ClearOrderPrompt();
        }
        return;
    }
    mUse.mIsPromptShown = true;
    if (OzeStateMgr::Get()->IsMultiplayerOrMode5()) {
        return;
    }
    const bool isFar = BFVector3::Distance(GetViewPoint(), mUse.mPoint) > GetOwnRange(*this);
    const std::uint32_t last = mUse.mPrompt;
    mUse.mPrompt = isFar && MaySendSquad(mUse) && !GetMates(*this).empty() ? mUse.mKind : HumanUse::kNothing;
    mUse.mPromptOptions = 0;
    if (mUse.mPrompt == HumanUse::kNothing) {
        if (last != mUse.mPrompt) {
            PostMessageToTeamMask0(kPlayersTeam, kMsgClearOrderPrompt, player);
        }
        return;
    }
    if (const auto* const door = BFGameObjectMgr::Find<SimDoor>(mUse.mTarget)) {
        mUse.mPromptOptions = GetDoorOrderOptions(*door);
    }
    PostMessageToTeamMask0(kPlayersTeam, kMsgShowOrderPrompt, std::int32_t(mUse.mPrompt), mUse.mPromptOptions,
                           player);
}

void SimHuman::ClearOrderPrompt()
{
    const std::int32_t player = GetPlayerOfSlot(GetControllerSlot());
    PostMessageToTeamMask0(kPlayersTeam, kMsgClearOrderPrompt, player);
    mUse.mIsPromptShown = false;
    mUse.mPrompt = HumanUse::kNothing;
    mUse.mPromptOptions = 0;
    mUse.mIsRefreshDue = true;
}

bool SimHuman::IsInFrontOfDoor(const SimDoor& door) const
{
    return door.GetOrientation().Rotate(OzeGameConstants::kForward).Dot(GetPosition() - door.GetPosition()) >
           0;
}

std::uint32_t SimHuman::GetDoorOrderOptions(const SimDoor& door) const
{
    const bool isLocked = door.HasFlag(SimDoor::kLocked), isWelded = door.HasFlag(SimDoor::kBlocked);
    const std::uint32_t options =
        (door.HasFlag(SimDynamic::kHangsFree) ? kDoorHangsFree : 0) | (isLocked ? kDoorIsLocked : 0) |
        (door.HasFlag(SimDoor::kOutOfUse) ? kDoorIsOutOfUse : 0) | (isWelded ? kDoorIsWelded : 0);
    if (door.HasFlag(SimDoor::kOpen) && !door.IsBelowMaxOpenAngle()) {
        return options | kShutDoor;
    }
    if (IsInFrontOfDoor(door)) {
        return options | kOpenDoor | kUseDoor;
    }
    if (door.HasFlag(SimDoor::kOpen) || (isLocked && !isWelded)) {
        return options;
    }
    std::uint32_t ways = kUseDoor | kStormByHand | kClearRoom | kSearchRoom;
    for (const SimHuman* const mate : GetMates(*this)) {
        for (std::size_t slot = 0; slot < Inventory::kSlotCount; ++slot) {
            if (const Item* const item = mate->mInventory.Get(slot)) {
                ways |= GetDoorOptions(*item, door);
            }
        }
    }
    return options | ways;
}

void SimHuman::UpdateMoveOrderTarget()
{
    constexpr float kFar = 10000, kFromWall = 0.4f, kRaise = 0.15f, kMostHeight = 5;
    if (!MaySendSquad(mUse) || OzeAIMgr::Get()->mOrderFlag) {
        mUse.mHasMoveTarget = false;
        return;
    }
    if (mUse.mFrame + 1 != kLookPeriod) { // not in the same frame as the other raycast
        return;
    }
    const BFSimScene& scene = *BFSimScene::Get();
    BFRayCastResult hit;
    mUse.mHasMoveTarget = false;
    if (GetMates(*this).empty() || !scene.CastRay({GetViewPoint(), GetViewDirection()}, hit, kFar, this,
                                                  std::uint32_t(kAimRay) | kDebris)) {
        return;
    }
    mUse.mMoveTarget = hit.mPoint;
    if (mView.mIsScoped) {
        mUse.mHasMoveTarget = true;
        return;
    }
    const NavMesh& mesh = scene.GetNavMesh();
    const std::int32_t room = hit.mRoom ? hit.mRoom->GetID() : -1;
    BFVector3 place = hit.mPoint;
    const bool isReachable =
        hit.mRoom && (mesh.FindNodeContaining(place, room) != kNoNavNode ||
                      mesh.FindNearestNodes(room, place + hit.mNormal * kFromWall, &place) != kNoNavNode);
    BFFloorQueryResult floor;
    if (isReachable && scene.FindFloor(place + OzeGameConstants::kUp * kRaise, floor)) {
        mUse.mMoveTarget = {place.x, place.y, floor.mHeight};
        mUse.mHasMoveTarget = std::abs(floor.mHeight - GetPosition().z) <= kMostHeight;
    }
}
