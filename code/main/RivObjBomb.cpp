#include "code/main/RivObjBomb.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/sound/Announcer.h"
#include "code/sound/GameSounds.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/BFStrMgr.h"

bool RivObjBomb::Initialize(const BFGameMessage& setup)
{
    std::uint32_t id = 0;
    std::uint8_t kind = 0;
    return setup.Read(id, kind, mClock.needed, mObject) && GetObjectFromID(mObject);
}

void RivObjBomb::Activate()
{
    constexpr std::uint32_t kActivated = TextId(103, 370);
    Reset();
    SendIn(mObject);
    Tell(kActivated);
}

void RivObjBomb::Reset()
{
    mHolder = kNoPlayerSlot;
    mClock.Stop();
}

bool RivObjBomb::MayManipulate(std::uint8_t slot, std::int32_t) const
{
    return !mClock.isRunning || GetTeam(slot) != GetTeam(mHolder);
}

void RivObjBomb::Manipulate(std::int32_t, std::uint8_t slot)
{
    if (GetTeam(slot) != GetTeam(mHolder)) {
        mClock.Start();
    }
    mHolder = slot;
    if (GetTeam(slot) == OzeGameInfo::kMercenaries) {
        QueueObjectiveCue(ObjectiveCue::BombArmed);
    }
}

ObjectiveCue RivObjBomb::GetStartCue(std::uint8_t slot) const
{
    return GetTeam(slot) == OzeGameInfo::kMercenaries ? ObjectiveCue::BombArming
                                                      : ObjectiveCue::BombDisarming;
}

void RivObjBomb::PlayerLeft(std::uint8_t slot)
{
    if (slot == mHolder) {
        Reset();
    }
}

void RivObjBomb::GoOff() const
{
    SimManipulatableObject* const bomb = Find(mObject);
    if (!bomb || GetTeam(mHolder) != OzeGameInfo::kMercenaries) {
        return;
    }
    if (IsAuthority(kPlayersTeam)) {
        DamageInfo hit;
        hit.mSource = OzeStateMgr::Get()->GetSlotObjectId(mHolder);
        bomb->Explode(false, hit);
    } else { // the host sends everything else
        PlayLargeExplosionSound(bomb->GetBoundsCentre());
    }
}

bool RivObjBomb::Update(float seconds)
{
    if (!mClock.Advance(seconds) || !IsAuthority(kPlayersTeam)) {
        return false;
    }
    Complete();
    return true;
}

void RivObjBomb::Complete()
{
    constexpr std::size_t kBombs = 5;
    mClock.Stop();
    if (SimManipulatableObject* const bomb = Find(mObject)) {
        bomb->MarkUsed();
    }
    AnnounceCapture(mHolder);
    Reward(mHolder, kBombs, 1, "CAPTURED BOMB");
    GoOff();
    QueueObjectiveCue(GetTeam(mHolder) == OzeGameInfo::kMercenaries ? ObjectiveCue::BombDetonated
                                                                    : ObjectiveCue::BombDisarmed);
    SendOut(mObject);
}

void RivObjBomb::OnDone()
{
    if (mClock.isRunning) { // on clients: the host has done this in Update
        Complete();
    }
}

void RivObjBomb::AddMarkers(std::vector<ObjectiveMarker>& markers) const
{
    if (const SimManipulatableObject* const bomb = Find(mObject)) {
        markers.push_back({bomb->GetUsePoint(), ObjectiveMarker::kBomb, mHolder,
                           mClock.isRunning ? mClock.GetProgress() : -1});
    }
}
