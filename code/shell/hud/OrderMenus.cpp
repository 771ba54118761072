#include "code/shell/hud/OrderMenus.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/HumanSquadLeader.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/shell/hud/HUDStatus.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFScreenRegion.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

enum Text : std::uint32_t { // ids in string table 2
    kCloseIt = 40,
    kOpenIt,
    kByHand,
    kByShotgun,
    kByRam,
    kByCharge,
    kCoverLadder = 50
};

std::uint32_t GetThingText(std::uint32_t kind) // same texts as for the player's own actions
{
    constexpr std::uint32_t kDefuse = 62, kUse = 63, kDisableCamera = 116, kThrowSwitch = 205;
    return kind == HumanUse::kLadder     ? TextId(2, kCoverLadder)
           : kind == HumanUse::kCharge   ? TextId(103, kDefuse)
           : kind == HumanUse::kComputer ? TextId(103, kDisableCamera)
           : kind == HumanUse::kSwitch   ? TextId(103, kThrowSwitch)
                                         : TextId(103, kUse);
}

// Finds another menu of the same player.
template <class T> T* FindMenu(const HUDPopupMenu& sibling, BFHudContainer::Child menu)
{
    const std::uint32_t child = BFHudContainer::GetMenuChild(menu, sibling.GetView());
    return sibling.GetParent() ? dynamic_cast<T*>(sibling.GetParent()->GetChild(child)) : nullptr;
}

// Keeps the pointer inside the menus, so that no click misses them.
void ConfinePointer(const HUDPopupMenu& first, const HUDPopupMenu& last)
{
    if (first.GetView() != 0) {
        return;
    }
    const BFComponent::Point start = first.GetPosition(), end = last.GetPosition();
    BFScreenRegion::Set(start.x, start.y, end.x + last.GetWidth() - 1, end.y + last.GetHeight() - 1);
}

constexpr std::array<std::uint8_t, 4> kGrenades = {2, 3, 8, 5}; // sent for frag, flash, smoke, phosphorus

const SimHuman* GetPlayer(const HUDPopupMenu& menu)
{
    return HUDStatus::Get(menu.GetView()).human;
}

} // namespace

bool HUDOrderMenu::TakePrompt(std::uint32_t kind, std::uint32_t options)
{
    constexpr std::uint32_t kPossible = kShutDoor | kOpenDoor | kStormByHand;
    if (kind == HumanUse::kNothing || kind > HumanUse::kSwitch ||
        (kind == HumanUse::kDoor && (options & kPossible) == 0)) {
        return false;
    }
    mKind = kind;
    mOptions = options;
    return true;
}

void HUDOrderMenu::OnOpen()
{
    mKind == HumanUse::kDoor ? OfferForDoor() : OfferOnly(GetThingText(mKind));
    TakePointer();
    ConfinePointer(*this, *this);
}

void HUDOrderMenu::OfferForDoor()
{
    if ((mOptions & (kShutDoor | kOpenDoor)) != 0) {
        OfferOnly(TextId(2, (mOptions & kShutDoor) != 0 ? kCloseIt : kOpenIt));
        return;
    }
    Offer(0, TextId(2, kByHand));
    Offer(1, TextId(2, kByShotgun), mOptions & kShootDoor);
    Offer(2, TextId(2, kByRam), mOptions & kRamDoor);
    Offer(3, TextId(2, kByCharge), mOptions & kBlowDoor);
}

bool HUDOrderMenu::Choose(std::uint32_t choice)
{
    const SimHuman* const player = GetPlayer(*this);
    if (!player) {
        return true;
    }
    if (mKind == HumanUse::kDoor) {
        return ChooseForDoor(*player, choice);
    }
    if (mKind == HumanUse::kLadder) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgOrderTakeCover,
                               static_cast<void*>(const_cast<BFSimLadder*>(player->mUse.mLadder)));
    } else {
        PostMessageToTeamMask0(kPlayersTeam, kMsgOrderUseObject, player->mUse.mTarget);
    }
    return true;
}

bool HUDOrderMenu::ChooseForDoor(const SimHuman& player, std::uint32_t choice)
{
    constexpr std::array kOpenings = {0, 2, 3, 1}; // codes in orders
    if ((mOptions & kShutDoor) != 0) {
        // If the door has been closed while the menu was open, the order would open it again.
        if ((player.mUse.mPromptOptions & kShutDoor) != 0) {
            PostMessageToTeamMask0(kPlayersTeam, kMsgOrderMemberUseDoor, player.GetObjectID());
        }
        return true;
    }
    if ((mOptions & kOpenDoor) != 0) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgOrderMemberOpenDoor, player.GetObjectID());
        return true;
    }
    auto* const next = FindMenu<HUDClearRoomMenu>(*this, BFHudContainer::kClearRoomMenu);
    if (!next) {
        return true;
    }
    MarkChosen(choice);
    next->OpenFor(kOpenings[choice], mOptions);
    ConfinePointer(*this, *next);
    return false;
}

void HUDClearRoomMenu::OpenFor(std::int32_t opening, std::uint32_t options)
{
    mOpening = opening;
    mOptions = options;
    SetVisible(true);
}

void HUDClearRoomMenu::OnOpen()
{
    for (std::uint32_t choice = 0; choice < kChoices; ++choice) {
        Offer(choice, (mOptions & kClearRoom << choice) != 0);
    }
    TakePointer();
}

bool HUDClearRoomMenu::Choose(std::uint32_t choice)
{
    if (const SimHuman* const player = GetPlayer(*this)) {
        PostMessageToTeamMask0(kPlayersTeam, std::uint16_t(kMsgOrderClearRoom + choice), mOpening,
                               player->GetObjectID());
    }
    return true;
}

void HUDPlaceMenu::OnOpen()
{
    enum Choice { kGo, kSuppress, kThrow, kNothing };
    const SimHuman* const player = GetPlayer(*this);
    const HumanAI* const agent =
        player && OzeAIMgr::Get() ? OzeAIMgr::Get()->GetHumanAIForSimHuman(player) : nullptr;
    mPoint = !player                       ? BFVector3()
             : player->mUse.mHasMoveTarget ? player->mUse.mMoveTarget
                                           : player->GetPosition();
    Offer(kGo, agent);
    Offer(kSuppress, agent && agent->mFireTeam &&
                         agent->mFireTeam->IsRoomUnoccupied(mPoint, player->FindRoomAt(mPoint), *agent));
    Offer(kThrow, agent);
    Offer(kNothing, false);
    TakePointer();
    ConfinePointer(*this, *this);
}

bool HUDPlaceMenu::Choose(std::uint32_t choice)
{
    if (choice < 2) {
        PostMessageToTeamMask0(kPlayersTeam, choice == 0 ? kMsgOrderMoveTo : kMsgOrderSuppress, mPoint);
        return true;
    }
    auto* const next = FindMenu<HUDGrenadeMenu>(*this, BFHudContainer::kGrenadeMenu);
    if (next) {
        MarkChosen(choice);
        next->OpenFor(mPoint);
        ConfinePointer(*this, *next);
    }
    return !next;
}

void HUDGrenadeMenu::OpenFor(const BFVector3& point)
{
    mPoint = point;
    SetVisible(true);
}

void HUDGrenadeMenu::OnOpen()
{
    const SimHuman* const player = GetPlayer(*this);
    const SquadLeader* const leader = player ? HumanSquadLeader::Find(player->GetObjectID()) : nullptr;
    for (std::uint32_t choice = 0; choice < kChoices; ++choice) {
        Offer(choice, leader && leader->CanThrow(kGrenades[choice]));
    }
    TakePointer();
}

bool HUDGrenadeMenu::Choose(std::uint32_t choice)
{
    if (const SimHuman* const player = GetPlayer(*this)) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgOrderGrenade, mPoint, kGrenades[choice],
                               player->GetObjectID());
    }
    return true;
}
