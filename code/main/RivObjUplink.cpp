#include "code/main/RivObjUplink.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/sound/Announcer.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <utility>

namespace {

enum Text : std::uint32_t { // for the first terminal; see GetText for the second
    kActivated = TextId(103, 371),
    kDisabled = TextId(103, 373),
    kUploaded = TextId(103, 375),
    kLost = TextId(103, 376)
};

std::uint32_t GetText(Text text, std::size_t terminal)
{
    return text + std::uint32_t(terminal) * (text == kDisabled ? 1 : 2);
}

int GetOwner(std::size_t terminal)
{
    return terminal == 0 ? OzeGameInfo::kCorvale : OzeGameInfo::kMercenaries;
}

} // namespace

void RivObjUplink::Station::Take(std::uint8_t slot)
{
    Clear();
    holder = slot;
    upload.Start();
}

void RivObjUplink::Station::Clear()
{
    holder = kNoPlayerSlot;
    upload.Stop();
    hold.Stop();
}

bool RivObjUplink::Initialize(const BFGameMessage& setup)
{
    std::uint32_t id = 0;
    std::uint8_t kind = 0;
    float holdTime = 0;
    auto& [first, second] = mTerminals;
    if (!setup.Read(id, kind, mMainframe.object, mMainframe.upload.needed, first.object, first.upload.needed,
                    second.object, second.upload.needed, holdTime, mMainframePoints, mTerminalPoints)) {
        return false;
    }
    first.hold.needed = second.hold.needed = holdTime;
    return GetObjectFromID(mMainframe.object) && GetObjectFromID(first.object) &&
           GetObjectFromID(second.object);
}

void RivObjUplink::Activate()
{
    Reset();
    for (const std::int32_t object : {mMainframe.object, mTerminals[0].object, mTerminals[1].object}) {
        SendIn(object);
    }
    SendState();
    Tell(kActivated);
}

void RivObjUplink::Reset()
{
    mMainframe.Clear();
    mTerminals[0].Clear();
    mTerminals[1].Clear();
}

bool RivObjUplink::Owns(std::int32_t object) const
{
    return object != -1 &&
           (object == mMainframe.object || object == mTerminals[0].object || object == mTerminals[1].object);
}

bool RivObjUplink::MayManipulate(std::uint8_t slot, std::int32_t object) const
{
    const int team = GetTeam(slot);
    for (std::size_t i = 0; i < mTerminals.size(); ++i) {
        const Station& terminal = mTerminals[i];
        const bool isFree = terminal.holder == kNoPlayerSlot;
        if (object == terminal.object) {
            return team == GetOwner(i) ? isFree : team == GetOwner(1 - i) && !isFree;
        }
        if (object == mMainframe.object && team == GetOwner(i)) {
            return terminal.hold.isRunning && GetTeam(mMainframe.holder) != team;
        }
    }
    return false;
}

void RivObjUplink::Manipulate(std::int32_t object, std::uint8_t slot)
{
    if (object == mMainframe.object) {
        mMainframe.Take(slot);
    }
    for (std::size_t i = 0; i < mTerminals.size(); ++i) {
        if (object != mTerminals[i].object) {
            continue;
        }
        if (GetTeam(slot) == GetOwner(1 - i)) {
            mTerminals[i].Clear();
            Tell(GetText(kDisabled, i));
        } else {
            mTerminals[i].Take(slot);
        }
    }
    SendState();
}

ObjectiveCue RivObjUplink::GetStartCue(std::uint8_t slot) const
{
    const bool isFirst = GetTeam(slot) != OzeGameInfo::kMercenaries;
    const bool isForMainframe = mTerminals[0].hold.isRunning || mTerminals[1].hold.isRunning;
    return isForMainframe ? isFirst ? ObjectiveCue::ComputerAccessed : ObjectiveCue::ComputerHacking
           : isFirst      ? ObjectiveCue::FirstLaptopReached
                          : ObjectiveCue::SecondLaptopReached;
}

void RivObjUplink::UpdateTerminal(std::size_t index, float seconds)
{
    Station& terminal = mTerminals[index];
    if (terminal.upload.Advance(seconds)) {
        terminal.upload.Stop();
        terminal.hold.Start();
        QueueObjectiveCue(index == 0 ? ObjectiveCue::FirstLaptopAccessed
                                     : ObjectiveCue::SecondLaptopAccessed);
        Tell(GetText(kUploaded, index));
    } else if (terminal.hold.Advance(seconds) && IsAuthority(kPlayersTeam) &&
               GetTeam(mMainframe.holder) != GetOwner(index)) { // other machines learn it from SendState
        terminal.Clear();
        SendState();
        Tell(GetText(kLost, index));
    }
}

bool RivObjUplink::Update(float seconds)
{
    UpdateTerminal(0, seconds);
    UpdateTerminal(1, seconds);
    if (!mMainframe.upload.Advance(seconds) || !IsAuthority(kPlayersTeam)) {
        return false;
    }
    Complete();
    return true;
}

void RivObjUplink::OnDone()
{
    if (mMainframe.upload.isRunning) { // on clients: the host has done this in Update
        Complete();
    }
}

void RivObjUplink::Complete()
{
    constexpr std::size_t kSystems = 6; // the counter of captured systems
    const std::uint8_t winner = mMainframe.holder;
    const Station& credited = mTerminals[GetTeam(winner) == OzeGameInfo::kCorvale ? 0 : 1];
    const std::uint8_t helper = credited.holder == kNoPlayerSlot ? winner : credited.holder;
    AnnounceCapture(winner);
    QueueObjectiveCue(GetTeam(winner) == OzeGameInfo::kCorvale ? ObjectiveCue::ComputerSecured
                                                               : ObjectiveCue::ComputerHacked);
    Reward(winner, kSystems, mMainframePoints, "CAPTURED MAINFRAME");
    Reward(helper, kSystems, mTerminalPoints, "CAPTURED SATCOM");
    for (const std::int32_t id : {mMainframe.object, mTerminals[0].object, mTerminals[1].object}) {
        if (SimManipulatableObject* const object = Find(id)) {
            object->MarkUsed(); // used objects leave the world automatically
        }
    }
    Reset();
}

void RivObjUplink::PlayerLeft(std::uint8_t slot)
{
    if (slot == mMainframe.holder) {
        mMainframe.Clear();
    }
    for (std::size_t i = 0; i < mTerminals.size(); ++i) {
        if (slot == mTerminals[i].holder) {
            mTerminals[i].Clear();
            Tell(GetText(kLost, i));
        }
    }
}

void RivObjUplink::SendState() const
{
    SendMessageToTeamMask3(kPlayersTeam, kMsgUplinkState, std::uint16_t(mIndex),
                           std::uint32_t(mTerminals[0].holder), std::uint32_t(mTerminals[1].holder),
                           std::uint32_t(mMainframe.holder));
}

void RivObjUplink::ReceiveState(const BFGameMessage& message)
{
    std::uint16_t index = 0;
    std::array<std::uint32_t, 3> holders = {};
    if (!message.Read(index, holders[0], holders[1], holders[2])) {
        return;
    }
    Station* const stations[] = {&mTerminals[0], &mTerminals[1], &mMainframe};
    for (std::size_t i = 0; i < holders.size(); ++i) {
        const auto holder = holders[i] < kPlayerSlotCount ? std::uint8_t(holders[i]) : kNoPlayerSlot;
        if (stations[i]->holder == holder) {
            continue;
        }
        if (holder == kNoPlayerSlot) {
            stations[i]->Clear();
        } else {
            stations[i]->Take(holder);
        }
    }
}

void RivObjUplink::AddMarkers(std::vector<ObjectiveMarker>& markers) const
{
    const auto add = [&markers](const Station& station, ObjectiveMarker::Piece piece) {
        if (const SimManipulatableObject* const object = Find(station.object)) {
            const float progress = station.upload.isRunning ? station.upload.GetProgress()
                                   : station.hold.isRunning ? 1 - station.hold.GetProgress()
                                                            : -1;
            markers.push_back({object->GetUsePoint(), piece, station.holder, progress});
        }
    };
    add(mTerminals[0], ObjectiveMarker::kTerminal);
    add(mTerminals[1], ObjectiveMarker::kTerminal);
    add(mMainframe, ObjectiveMarker::kMainframe);
}
