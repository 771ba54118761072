#pragma once

#include "common/code/core/BFString.h"

#include <span>

class BFComponent;
struct UIMissionData;

// A range of entries in the missions' string table. It is empty if `first` is 0.
struct MissionTextRange {
    std::uint32_t first = 0, last = 0;
};

// Campaign missions are numbered from 1 to 16. The range is empty if the mission or map doesn't exist
// or, in a mod, has no texts.
MissionTextRange GetBriefingTexts(int mission);
MissionTextRange GetMapTexts(int mission, int map);
BFString GetMissionLine(const MissionTextRange& texts, std::uint32_t line); // empty past the last one

// Return the picture's file name. A hunt may have its own picture, as it can start elsewhere on the map.
BFString GetMissionPicture(int mission);
BFString GetMissionPicture(int mission, const UIMissionData& played);
void SetPicture(BFComponent& place, const BFString& file); // hides it if the file is missing, as in some mods
