#pragma once

#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <span>

// How a person handles a message. Controls are ignored in replays, after death and while a script leads the
// person.
struct HumanMessageRow {
    std::uint16_t id;
    void (*handle)(SimHuman& human, const BFGameMessage& message);
    bool isControl = false;
};

bool IsPressed(const BFGameMessage& key);
// Moves a person back who is too close to a door to open it or to place a charge on it.
void StepBackFromDoor(SimHuman& human, bool placesCharge);

// One table for each group of functions. Several may handle the same message, in the order of GetTables().
std::span<const HumanMessageRow> GetHumanInputMessages();
std::span<const HumanMessageRow> GetHumanMovementMessages();
std::span<const HumanMessageRow> GetHumanItemMessages();
std::span<const HumanMessageRow> GetHumanActionMessages();
std::span<const HumanMessageRow> GetHumanUseMessages();
std::span<const HumanMessageRow> GetHumanClimbMessages();
std::span<const HumanMessageRow> GetHumanReplicationMessages();
std::span<const HumanMessageRow> GetHumanReuseMessages();
std::span<const HumanMessageRow> GetHumanViewMessages();
std::span<const HumanMessageRow> GetHumanVisionMessages();
std::span<const HumanMessageRow> GetHumanHarmMessages();
std::span<const HumanMessageRow> GetHumanCoverMessages();
std::span<const HumanMessageRow> GetHumanSoundMessages();
std::span<const HumanMessageRow> GetHumanVoiceMessages();
std::span<const HumanMessageRow> GetHumanMotionMessages(); // handled after items and actions

template <class... Values> void SimHuman::Tell(std::uint16_t id, const Values&... values)
{
    PostToLocalSlot(id, GetObjectID(), values...);
}

template <class... Values> void SimHuman::Request(std::uint16_t id, const Values&... values)
{
    PostMessageToTeamMask0(kPlayersTeam, id, GetObjectID(), values...);
}
