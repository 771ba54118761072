#pragma once

#include "code/simulation/objects/TestThings.h"
#include "common/code/animation/BFCharacterDataMgr.h"

// For tests: the sample's bodies and heads, without which people can't enter the world. Needs TestThings.
class TestCharacters {
public:
    TestCharacters()
    {
        std::filesystem::create_directory_symlink(GetProgramFolder() + "data/character", "data/character");
        SampleFolder::Scan();
        BFCharacterDataMgr::RegisterSkeletonFile("data/character/character.skl", 1);
    }
    ~TestCharacters()
    {
        BFCharacterDataMgr::ClearCharacters();
        BFCharacterDataMgr::ClearSkeletons();
    }
    TestCharacters(const TestCharacters&) = delete;
    TestCharacters& operator=(const TestCharacters&) = delete;
};
