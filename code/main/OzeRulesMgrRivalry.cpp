// The objectives of a Rivalry, which come from the mission. A few are active at a time. When one is
// completed, the next one follows after a pause.
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/sound/Announcer.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

void OzeRulesMgr::RegisterRivalry()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgAddRivalryObjective, &R::HandleAddRivalryObjective},
        {kMsgActivateRivalryObjective, &R::HandleActivateObjective},
        {kMsgRivalryObjectiveDone, &R::HandleObjectiveDone},
        {kMsgObjectiveCaptured, &R::HandleObjectiveCaptured},
        {kMsgUplinkState, &R::HandleUplinkState},
        {kMsgBindRivalryHostage, &R::HandleBindHostage},
        {kMsgHumanKilled, &R::HandleHumanKilled},
    };
    RegisterHandlers(*this, kRows);
}

void OzeRulesMgr::SetObjectiveInterval(float least, float most)
{
    mRivalry.least = least;
    mRivalry.most = most;
}

void OzeRulesMgr::ClearRivalry()
{
    mRivalry.active.clear();
    mRivalry.last = nullptr;
    mRivalry.objectives.clear();
    mRivalry.next = -1;
}

void OzeRulesMgr::UpdateRivalry()
{
    // The game clock shortens long frames, but while one machine stalls, the match goes on for the others.
    const float seconds = BFClockMgr::Get()->GetSystemTimer().GetFrameTime();
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const auto active = mRivalry.active; // a copy, as HandleObjectiveDone changes the list
    for (RivalryObjective* const objective : active) {
        if (objective->Update(seconds)) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgRivalryObjectiveDone, objective->mIndex);
        }
    }
    if (mEndDetected == 0 && mRivalry.next < 0 &&
        int(mRivalry.active.size()) < game.mNumberOfActiveObjectives) {
        mRivalry.next = game.mGameTime + BFRandom::GetShared().GetFloatInRange(mRivalry.least, mRivalry.most);
    }
    if (mRivalry.next >= 0 && game.mGameTime >= mRivalry.next) {
        mRivalry.next = -1;
        ActivateNextObjective();
    }
}

// Prefers an objective of a different kind from the last one.
void OzeRulesMgr::ActivateNextObjective()
{
    std::vector<const RivalryObjective*> others, same;
    for (const auto& candidate : mRivalry.objectives) {
        const auto excludes = [&candidate](const RivalryObjective* active) {
            return active == candidate.get() || active->IsInSameRoom(*candidate) ||
                   (active->GetKind() == candidate->GetKind() && !active->AllowsSeveral());
        };
        if (candidate.get() == mRivalry.last || std::ranges::any_of(mRivalry.active, excludes)) {
            continue;
        }
        const bool isSame = mRivalry.last && mRivalry.last->GetKind() == candidate->GetKind();
        (isSame ? same : others).push_back(candidate.get());
    }
    if (others.empty() && mRivalry.last && mRivalry.last->AllowsSeveral()) {
        others = same;
    }
    if (!others.empty()) {
        const int chosen = BFRandom::GetShared().GetIntInRange(0, int(others.size()) - 1);
        SendMessageToTeamMask1(kPlayersTeam, kMsgActivateRivalryObjective,
                               others[std::size_t(chosen)]->mIndex);
    }
}

RivalryObjective* OzeRulesMgr::FindRivalryObjective(std::uint32_t index) const
{
    return index < mRivalry.objectives.size() ? mRivalry.objectives[index].get() : nullptr;
}

RivalryObjective* OzeRulesMgr::FindActiveObjective(std::int32_t object) const
{
    const auto found = std::ranges::find_if(
        mRivalry.active, [object](const RivalryObjective* objective) { return objective->Owns(object); });
    return found == mRivalry.active.end() ? nullptr : *found;
}

void OzeRulesMgr::ManipulateRivalryObject(std::int32_t object, std::int32_t user, std::uint8_t phase)
{
    RivalryObjective* const objective = FindActiveObjective(object);
    if (!objective) {
        return;
    }
    const std::uint8_t slot = OzeStateMgr::Get()->FindPlayerSlot(user);
    if (slot == kNoPlayerSlot) {
        BFErrorRecord("OzeRulesMgr::ManipulateRivalryObject")
            << "Object with ID: " << user << " manipulated object: " << object << ", but is not a Player!\n";
        return;
    }
    if (phase == kUseStarted) {
        QueueObjectiveCue(objective->GetStartCue(slot));
    }
    // Hostages follow as soon as they are spoken to. Checked again, as another player may have been faster.
    const bool isDone = phase == kUseCompleted ||
                        (phase == kUseStarted && objective->GetKind() == RivalryObjective::kHostage);
    if (isDone && objective->MayManipulate(slot, object)) {
        objective->Manipulate(object, slot);
    }
}

std::vector<ObjectiveMarker> OzeRulesMgr::GetObjectiveMarkers() const
{
    std::vector<ObjectiveMarker> markers;
    for (const RivalryObjective* const objective : mRivalry.active) {
        objective->AddMarkers(markers);
    }
    return markers;
}

// Releases the objectives and the flag that the player holds.
void OzeRulesMgr::TakeFromPlayer(std::uint8_t slot)
{
    for (RivalryObjective* const objective : mRivalry.active) {
        objective->PlayerLeft(slot);
    }
    if (auto* const flag = BFGameObjectMgr::Find<SimCTFObject>(mCapture.active)) {
        flag->DropByCarrier(OzeStateMgr::Get()->GetSlotObjectId(slot));
    }
}

void OzeRulesMgr::HandleAddRivalryObjective(const BFGameMessage& message)
{
    constexpr const char* kName = "OzeRulesMgr::HandleAddRivalryObjective";
    std::uint32_t id = 0;
    std::uint8_t kind = 0;
    if (!message.Read(id, kind)) {
        return;
    }
    std::unique_ptr<RivalryObjective> objective = RivalryObjective::Create(kind);
    if (!objective) {
        BFErrorRecord(kName) << "Invalid Rivalry Objective Type: " << int(kind) << '\n';
    } else if (!objective->Initialize(message)) {
        BFErrorRecord(kName) << "Failed to initialize Rivalry Objective Type: " << int(kind) << '\n';
    } else {
        objective->mIndex = std::uint32_t(mRivalry.objectives.size());
        mRivalry.objectives.push_back(std::move(objective));
    }
}

void OzeRulesMgr::HandleActivateObjective(const BFGameMessage& message)
{
    std::uint32_t index = 0;
    RivalryObjective* const objective = message.Read(index) ? FindRivalryObjective(index) : nullptr;
    if (objective) {
        std::erase(mRivalry.active, objective); // may still be active here, but the host decides
        mRivalry.active.push_back(objective);
        mRivalry.last = objective;
        objective->Activate();
    }
}

void OzeRulesMgr::HandleObjectiveDone(const BFGameMessage& message)
{
    std::uint32_t index = 0;
    RivalryObjective* const objective = message.Read(index) ? FindRivalryObjective(index) : nullptr;
    if (objective) {
        std::erase(mRivalry.active, objective);
        objective->OnDone();
    }
}

void OzeRulesMgr::HandleObjectiveCaptured(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    std::uint32_t index = 0;
    if (message.Read(slot, index)) {
        AnnounceCapture(slot);
    }
}

void OzeRulesMgr::AnnounceCapture(std::uint8_t slot) const
{
    constexpr std::uint32_t kOurs = TextId(104, 91), kTheirs = TextId(104, 92), kUseText = 0xFFFFFFFF;
    constexpr float kSeconds = 5;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsValidPlayerSlot(slot) && BFStrMgr::Get()) {
        const bool isOurs = state.GetGameInfo().GetTeamOfSlot(slot) == OzeGameInfo::kCorvale;
        const BFString& name = state.GetPlayer(slot).mDetails.mName;
        PostToLocalSlot(kMsgShowTimedText, kUseText,
                        BFStrMgr::Get()->FormatWithText(isOurs ? kOurs : kTheirs, name.GetText()), kSeconds);
    }
}

void OzeRulesMgr::HandleUplinkState(const BFGameMessage& message)
{
    std::uint16_t index = 0;
    RivalryObjective* const objective = message.Get(0, index) ? FindRivalryObjective(index) : nullptr;
    if (objective && std::ranges::count(mRivalry.active, objective) != 0) {
        objective->ReceiveState(message);
    }
}

void OzeRulesMgr::HandleBindHostage(const BFGameMessage& message)
{
    std::uint32_t index = 0;
    std::int32_t human = -1;
    RivalryObjective* const objective = message.Read(index, human) ? FindRivalryObjective(index) : nullptr;
    if (objective) {
        objective->BindHostage(human);
    }
}

void OzeRulesMgr::HandleHumanKilled(const BFGameMessage& message)
{
    std::int32_t victim = -1, killer = -1;
    if (!message.Read(victim, killer) || !BFGameStateMgr::Get()->IsMultiplayer()) {
        return;
    }
    for (RivalryObjective* const objective : mRivalry.active) {
        objective->OnKilled(victim, killer);
    }
    if (auto* const flag = BFGameObjectMgr::Find<SimCTFObject>(mCapture.active)) {
        flag->DropByCarrier(victim);
    }
}
