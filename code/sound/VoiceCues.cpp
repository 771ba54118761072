#include "code/sound/VoiceCues.h"

#include <algorithm>
#include <iterator>

MissionVoices GetMissionVoices(std::string_view missionFile)
{
    const auto row = std::ranges::find(kMissionVoices, missionFile.substr(0, 3), &MissionVoices::mission);
    return row == std::end(kMissionVoices) ? MissionVoices() : *row;
}

std::int32_t FindVoiceCue(std::string_view name)
{
    const auto mate = std::ranges::find(kVoiceCues, name);
    const auto enemy = std::ranges::find(kEnemyCries, name);
    return mate != kVoiceCues.end()     ? std::int32_t(mate - kVoiceCues.begin())
           : enemy != kEnemyCries.end() ? std::int32_t(enemy - kEnemyCries.begin())
                                        : -1;
}
