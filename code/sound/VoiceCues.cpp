#include "code/sound/VoiceCues.h"

#include <algorithm>
#include <iterator>

MissionVoices GetMissionVoices(std::string_view missionFile)
{
    const auto row = std::ranges::find(kMissionVoices, missionFile.substr(0, 3), &MissionVoices::mission);
    return row == std::end(kMissionVoices) ? MissionVoices() : *row;
}
