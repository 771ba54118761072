#pragma once

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFModsMgr.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

// For tests and benchmarks: a new folder with the sample data, as the game expects it.
class SampleFolder {
public:
    SampleFolder()
    {
        const std::filesystem::path made = GetProgramFolder() + "data";
        const std::filesystem::path texts = mProject / "assets/sample";
        std::filesystem::create_directory("data");
        for (const auto& text : std::filesystem::recursive_directory_iterator(texts)) {
            const std::filesystem::path name = text.path().lexically_relative(texts);
            text.is_directory() ? void(std::filesystem::create_directory("data" / name))
                                : std::filesystem::copy(made / name, "data" / name);
        }
        std::filesystem::create_directory_symlink(made / "shell", "data/shell");
        std::filesystem::create_directory("data/audio"); // without the recordings, which are large
        for (const auto& file : std::filesystem::directory_iterator(made / "audio")) {
            if (file.path().extension() == ".xml") {
                std::filesystem::copy(file, "data/audio");
            }
        }
        for (const auto& file : std::filesystem::directory_iterator(made / "effects")) {
            if (const auto place = "data/effects" / file.path().filename(); !std::filesystem::exists(place)) {
                std::filesystem::create_symlink(file, place);
            }
        }
        Scan();
    }

    static void Scan() // call again after adding files
    {
        BFFileSystem::Get().BuildRoots("data/");
        BFModsMgr::Get().ScanMods();
    }

private:
    std::filesystem::path mProject = std::filesystem::current_path();
    TestFolder mFolder; // becomes the current folder
};
