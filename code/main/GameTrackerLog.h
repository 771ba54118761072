#pragma once

#include <cstdint>
#include <string_view>

class SimHuman;

// The host's own text log of its matches, a file for each mission, for who runs a server. Without a file the
// events go nowhere.
namespace GameTrackerLog {

void OpenGameTrackerLog(std::string_view prefix); // only on a host that wants one
void WriteStartOfRound();
void WriteEndOfRound(int winner);
void LogCapture(std::uint8_t slot, std::string_view event);
void LogKill(const SimHuman& killer, const SimHuman& victim);
void LogTeamKill(const SimHuman& killer, const SimHuman& victim); // or himself

} // namespace GameTrackerLog
