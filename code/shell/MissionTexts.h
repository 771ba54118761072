#pragma once

#include "common/code/core/BFString.h"

#include <span>

struct UIMissionData;

// Some texts that follow each other in the table of missions.
struct MissionTextRange {
    std::uint32_t first = 0, last = 0;
};

// Of the campaign's missions by their numbers, 1 to 16. One that does not exist has no texts.
MissionTextRange GetBriefingTexts(int mission);
MissionTextRange GetMapTexts(int mission, int map);
BFString GetMissionLine(const MissionTextRange& texts, std::uint32_t line); // empty behind the last

// Its file. A hunt may have one of its own, as it can begin elsewhere.
BFString GetMissionPicture(int mission);
BFString GetMissionPicture(int mission, const UIMissionData& played);
