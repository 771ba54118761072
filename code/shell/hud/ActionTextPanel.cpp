#include "code/shell/hud/ActionTextPanel.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/RoomEntry.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint32_t kNothing = 0; // an id in string table 103

enum Text : std::uint32_t {
    kFreeLock = 56,
    kOpenDoor,
    kMoveDoor,
    kPushDoor,
    kDefuse = 62,
    kUse,
    kGoThere,
    kStackUp = 66,
    kClimb = 73,
    kDisableCamera = 116,
    kRepairCamera,
    kThrowSwitch = 205,
    kFreeHostage = 220,
    kArmIt = 222,
    kDefuseIt,
    kUseAsCorvale,
    kUseAsMercenary,
    kOnlyDoors = 238,
    kFirstOrder = 283, // texts in the order of HumanUse::Kind
};

std::uint32_t GetDoorText(const SimDoor& door)
{
    if (door.HasFlag(SimDynamic::kHangsFree)) {
        return kPushDoor;
    }
    if (door.HasFlag(SimDoor::kOpen) && (!door.HasFlag(SimDoor::kAjar) || door.IsBelowMaxOpenAngle())) {
        return kMoveDoor;
    }
    return door.HasFlag(SimDoor::kBlocked)                                      ? kFreeLock
           : door.HasFlag(SimDoor::kOutOfUse) || door.HasFlag(SimDoor::kLocked) ? kNothing
                                                                                : kOpenDoor;
}

int GetTeam(const SimHuman& human) // 0 outside matches
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.IsMultiplayer()
               ? state.GetGameInfo().GetTeamOfSlot(state.FindPlayerSlot(human.GetObjectID()))
               : 0;
}

std::uint32_t GetOwnText(const SimHuman& human, const OzeSimController* target)
{
    const int team = GetTeam(human);
    const bool isCorvale = team == OzeGameInfo::kCorvale, isMercenary = team == OzeGameInfo::kMercenaries;
    switch (human.mUse.mKind) {
    case HumanUse::kDoor: {
        const auto* const door = dynamic_cast<const SimDoor*>(target);
        return door ? GetDoorText(*door) : kNothing;
    }
    case HumanUse::kLadder:
        return kClimb;
    case HumanUse::kDevice:
        return isCorvale ? kUseAsCorvale : isMercenary ? kUseAsMercenary : kUse;
    case HumanUse::kCharge:
        if (dynamic_cast<const SimExplosive*>(target)) { // placed by a person, not by the mission
            return OzeStateMgr::Get()->IsMultiplayer() ? kDefuseIt : kDefuse;
        }
        return isCorvale ? kDefuseIt : isMercenary ? kArmIt : kDefuse;
    case HumanUse::kComputer: {
        const auto* const camera = dynamic_cast<const SimSecurityCamera*>(target);
        if (camera && camera->GetCameraState() == SimSecurityCamera::kOff) {
            return kRepairCamera;
        }
        return isMercenary && OzeStateMgr::Get()->GetGameInfo().mGameType != OzeGameInfo::kFreeForAll
                   ? kNothing
                   : kDisableCamera;
    }
    case HumanUse::kSwitch:
        return kThrowSwitch;
    case HumanUse::kHostage:
        return kFreeHostage;
    default:
        return kNothing;
    }
}

std::uint32_t GetText(const SimHuman& human)
{
    const HumanUse& use = human.mUse;
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const bool isAlone = !OzeStateMgr::Get()->IsMultiplayer();
    if (isAlone && ai && ai->mOrderFlag && use.mKind != HumanUse::kDoor) {
        return kOnlyDoors;
    }
    if (use.mKind == HumanUse::kNothing) {
        std::uint32_t zone = 0, corner = 0;
        return !isAlone || !use.mHasMoveTarget                                               ? kNothing
               : FindRoomEntryPoint(use.mMoveTarget, human.GetViewDirection(), zone, corner) ? kStackUp
                                                                                             : kGoThere;
    }
    const OzeSimController* const target = OzeSimulationMgr::Get()->GetSimObjectFromID(use.mTarget);
    const float range = target ? SimQueries::GetUseRange(human, *target) : OzeGameConstants::kUseRange;
    if (BFVector3::Distance(human.GetViewPoint(), use.mPoint) <= range) {
        return GetOwnText(human, target);
    }
    return use.mPrompt != HumanUse::kNothing ? kFirstOrder + use.mPrompt - HumanUse::kDoor : kNothing;
}

} // namespace

std::uint32_t ActionTextPanel::GetActionTextId() const
{
    const SimHuman* const human = GetSimHumanForPanel("ActionTextPanel", 95, "StancePanel");
    const HUDStatus& status = GetStatus();
    const bool canAct = human && status.health != 0 && !status.isScoped && !status.LooksElsewhere();
    const std::uint32_t text = canAct ? GetText(*human) : kNothing;
    return text == kNothing ? kNoString : TextId(103, text);
}

void ActionTextPanel::Refresh()
{
    if (const std::uint32_t id = GetActionTextId(); id != kNoString) {
        ShowText(0, BFStrMgr::Get()->GetString(id));
    }
}
