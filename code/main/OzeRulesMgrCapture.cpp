// Retrieval: one flag at a time is in the world, and carrying it home scores a point. Also the goal zones to
// which players carry flags or lead hostages.
#include "code/main/GameTrackerLog.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

void OzeRulesMgr::RegisterCapture()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgSetTeamGoalZone, &R::HandleSetGoalZone},
        {kMsgAddCaptureObject, &R::HandleAddCTFObject},
        {kMsgActivateCaptureObject, &R::HandleActivateCTFObject},
        {kMsgFlagCaptured, &R::HandleFlagCaptured},
    };
    RegisterHandlers(*this, kRows);
}

// Only looks and sends messages; the capture state changes in the handlers of those messages.
// Without an active flag it draws one from the registered flags, otherwise it checks whether the
// flag has been carried into the goal zone of its carrier's own side.
void OzeRulesMgr::UpdateCapture()
{
    const auto* const flag = BFGameObjectMgr::Find<SimCTFObject>(mCapture.active);
    // HandleFlagCaptured sets mCapture.active to -1, so the lookup then finds nothing and a new
    // flag is drawn. The flag just captured stays in the list and may be drawn again.
    if (!flag) {
        if (!mCapture.flags.empty()) {
            // With three flags the range is 0 to 2. The test for an empty list keeps the upper end
            // from becoming -1.
            const int chosen = BFRandom::GetShared().GetIntInRange(0, int(mCapture.flags.size()) - 1);
            SendMessageToTeamMask1(kPlayersTeam, kMsgActivateCaptureObject,
                                   mCapture.flags[std::size_t(chosen)]);
        }
        return;
    }
    const int team = flag->GetCarrierTeam();
    // The comparison comes before the cast, as a team of -1 would otherwise turn into side 255.
    if ((team == OzeGameInfo::kCorvale || team == OzeGameInfo::kMercenaries) &&
        GetGoalZone(std::uint8_t(team)).Contains(flag->GetPosition())) {
        const std::uint8_t slot = OzeStateMgr::Get()->FindPlayerSlot(flag->GetCarrier());
        GameTrackerLog::LogCapture(slot, "CAPTURED FLAG");
        SendMessageToTeamMask1(kPlayersTeam, kMsgFlagCaptured, slot, std::uint8_t(team));
    }
}

void OzeRulesMgr::HandleAddCTFObject(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (!message.Read(id)) {
        return;
    }
    if (BFGameObjectMgr::Find<SimCTFObject>(id)) {
        // A flag waits outside the world from the moment it is registered until
        // HandleActivateCTFObject brings it in.
        PostToLocalSlot(kMsgLeaveWorld, id);
        mCapture.flags.push_back(id);
    } else {
        BFErrorRecord("OzeRulesMgr::HandleAddCTFObject")
            << "Failed to find SimCTFObject with ID: " << id << '\n';
    }
}

void OzeRulesMgr::HandleActivateCTFObject(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (!message.Read(id)) {
        return;
    }
    if (std::ranges::count(mCapture.flags, id) == 0) {
        BFErrorRecord("OzeRulesMgr::HandleActivateCTFObject")
            << "Tried to activate unknown CTF object: " << id << '\n';
        return;
    }
    // The flag left the world when it was registered or last captured, so it has to enter again
    // before it is returned.
    mCapture.active = id;
    PostToLocalSlot(kMsgEnterWorld, id);
    PostToLocalSlot(kMsgReturnCaptureObject, id, false);
}

void OzeRulesMgr::HandleFlagCaptured(const BFGameMessage& message)
{
    constexpr std::size_t kFlags = 9;
    std::uint8_t slot = 0, team = 0;
    if (!message.Read(slot, team)) {
        return;
    }
    CountPoints(slot, kFlags, 1);
    AnnounceCapture(slot);
    // This message needs the flag's id, so the id is cleared only afterwards. Clearing it makes
    // UpdateCapture draw the next flag.
    PostToLocalSlot(kMsgLeaveWorld, mCapture.active);
    mCapture.active = -1;
}

void OzeRulesMgr::HandleSetGoalZone(const BFGameMessage& message)
{
    std::uint8_t side = 0, shape = 0;
    ObjectiveZone zone;
    // Everything is read into a local zone first, so a message that can't be read leaves the
    // side's earlier zone as it was.
    if (!message.Read(side, shape, zone.mCentre, zone.mRadius, zone.mBox.min, zone.mBox.max)) {
        return;
    }
    // The side must fit the array before it serves as an index, and the shape must be a known
    // value before it is cast to the enum.
    if (side < mGoalZones.size() && shape <= ObjectiveZone::kBox) {
        zone.mShape = ObjectiveZone::Shape(shape);
        mGoalZones[side] = zone;
    } else {
        message.Refuse();
    }
}

// Called by the mission's script once it has set up its goals.
void OzeRulesMgr::CreateGoalMarkers()
{
    const std::int32_t type = OzeStateMgr::Get()->GetGameInfo().mGameType;
    if (type != OzeGameInfo::kRivalry && type != OzeGameInfo::kRetrieval) {
        return;
    }
    CreateGoalMarker(OzeGameInfo::kCorvale);
    CreateGoalMarker(OzeGameInfo::kMercenaries);
    if (type == OzeGameInfo::kRetrieval) {
        return;
    }
    mRivalry.next = 0; // the first objective comes at once
    UnitPlace hostages;
    // If the hostages' team could be created, its place is sent to the players, and
    // HandleTeamPosition files it under the hostages' side.
    if (OzeSimulationMgr::Get()->CreatePlayerControlledTeam(hostages, true)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetTeamPosition, std::uint8_t(kHostagesSide),
                               hostages.mCompany, hostages.mPlatoon, hostages.mFireTeam);
    }
}

// The side's goal zone must be set before this call, as the marker is put at its centre. A side
// other than kCorvale gets the name and model of the mercenaries.
void OzeRulesMgr::CreateGoalMarker(std::uint8_t side) const
{
    const bool isCorvale = side == OzeGameInfo::kCorvale;
    const BFVector3& centre = GetGoalZone(side).mCentre;
    const BFRef<BFGameMessage> setup =
        BFGameMessage::Create(kMsgMissionObjectSetup, isCorvale ? "sideCorvale goal" : "sideMercenary goal",
                              std::int32_t(0), isCorvale ? "ctf_blue_base.pob" : "ctf_red_base.pob", centre,
                              BFQuaternion(), 0.0f, std::uint32_t(0), 0.0f, centre);
    SendMessageToTeamMask1(kPlayersTeam, kMsgCreateGameObject, SimManipulatableObject::kClassID,
                           BFGameObjectMgr::Instance()->AllocateObjectIndex(), std::int8_t(kHostMachine),
                           BFGameObject::kNoSlot, BFRef<BFStreamable>(setup));
}
