/*
 * Links the program's data folder to the relative path "data", builds the file roots on it and
 * then loads the human motions for tests.
 */
#pragma once

#include "common/code/animation/MotionLoader.h"
#include "common/code/core/BFFileSystem.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

// Provides the sample data and loads the motions of its people.
class TestPeopleData {
public:
    TestPeopleData()
    {
        std::filesystem::create_directory_symlink(GetProgramFolder() + "data", "data");
        BFFileSystem::Get().BuildRoots("data/");
        EXPECT_TRUE(MotionLoader::LoadMotionSet("motion/", "allmotions_human", mMotions, nullptr));
    }

private:
    // Declared before mMotions, and therefore destroyed after it.
    TestFolder mFolder;

public:
    MotionTable mMotions{700};
};
