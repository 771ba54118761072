#include "code/script/ScriptMatch.h"

#include "code/data/ZoneEntries.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/script/ScriptReferences.h"
#include "code/simulation/ObjectiveZone.h"

namespace {

std::int32_t GetObjectID(std::int32_t scriptID) // -1 if there is no such object
{
    const OzeSimController* const object = OzeScriptMgr::Get()->FindObject(scriptID);
    return object ? object->GetObjectID() : -1;
}

ObjectiveZone::Shape GetShape(const SetupFileZoneEntry& zone)
{
    switch (zone.mZoneType) {
    case SetupFileZoneEntry::kCircle:
        return ObjectiveZone::kCircle;
    case SetupFileZoneEntry::kBox:
        return ObjectiveZone::kBox;
    default:
        return ObjectiveZone::kRectangle;
    }
}

void SendGoalZone(std::uint8_t side, const SetupFileZoneEntry& zone)
{
    const BFBox box = zone.GetBounds();
    TellAll(kMsgSetTeamGoalZone, side, std::uint8_t(GetShape(zone)), zone.GetCenter(), zone.GetExtent(),
            box.min, box.max);
}

} // namespace

void AssignMPGoalZone(ScriptArguments arguments)
{
    const bool isSwapped = OzeStateMgr::Get()->GetGameInfo().mAreSidesSwapped;
    const bool isFirst = (arguments.GetInt(0) == 0) != isSwapped;
    if (const auto* const zone = FindScriptEntry<SetupFileZoneEntry>(arguments.GetInt(1))) {
        SendGoalZone(isFirst ? OzeGameInfo::kCorvale : OzeGameInfo::kMercenaries, *zone);
    }
}

void AddRivalryBomb(ScriptArguments arguments)
{
    TellAll(kMsgAddRivalryObjective, std::uint32_t(arguments.GetInt(0)),
            std::uint8_t(RivalryObjective::kBomb), arguments.GetFloat(2), GetObjectID(arguments.GetInt(1)),
            std::uint32_t(0));
}

void AddRivalryUplink(ScriptArguments arguments)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(
        kMsgAddRivalryObjective, std::uint32_t(arguments.GetInt(0)), std::uint8_t(RivalryObjective::kUplink));
    for (const std::size_t station : {1, 3, 5}) { // the mainframe and both terminals, each with its time
        message->Add(GetObjectID(arguments.GetInt(station)));
        message->Add(arguments.GetFloat(station + 1));
    }
    message->Add(arguments.GetFloat(7));
    message->Add(std::uint32_t(arguments.GetInt(8)));
    message->Add(std::uint32_t(arguments.GetInt(9)));
    SendMessageToTeamMask1(kPlayersTeam, *message);
}

void AddRivalryHostage(ScriptArguments arguments)
{
    TellAll(kMsgAddRivalryObjective, std::uint32_t(arguments.GetInt(0)),
            std::uint8_t(RivalryObjective::kHostage), arguments.GetInt(1),
            std::uint32_t(arguments.GetInt(2)));
}

void AddCaptureObject(ScriptArguments arguments)
{
    TellAll(kMsgAddCaptureObject, GetObjectID(arguments.GetInt(0)));
}
