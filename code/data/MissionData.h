#pragma once

#include "code/data/SampleFolder.h"

// For tests that play a mission: links the generated assets into the data folder of a SampleFolder.
struct MissionData {
    MissionData()
    {
        const std::filesystem::path made = GetProgramFolder() + "data";
        for (const char* const folder : {"character", "map", "mission", "model", "motion", "textures"}) {
            std::filesystem::remove_all(std::filesystem::path("data") / folder);
            std::filesystem::create_directory_symlink(made / folder, std::filesystem::path("data") / folder);
        }
        SampleFolder::Scan();
    }
};
