#pragma once

#include <cstdint>
#include <string_view>

class SimHuman;

// The host's text log of its matches, one file per mission. Events are dropped while no file is open.
namespace GameTrackerLog {

void OpenGameTrackerLog(std::string_view prefix); // only on a host that has enabled it
void WriteStartOfRound();
void WriteEndOfRound(int winner);
void LogCapture(std::uint8_t slot, std::string_view event);
void LogKill(const SimHuman& killer, const SimHuman& victim);
void LogTeamKill(const SimHuman& killer, const SimHuman& victim); // also logs suicides

} // namespace GameTrackerLog
