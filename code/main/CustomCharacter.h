#pragma once

#include "code/main/OzePlayerLook.h"

// A character made by the player, stored in a ".ccr" file.
struct CustomCharacter {
    BFString mName;
    std::uint8_t mIsCorvale = 0;
    std::int32_t mGender = OzePlayerLook::kMale;
    OzePlayerLook::Features mFeatures = {};
    OzePlayerLook::Options mOptions = {};
};

void ReadCustomCharacter(std::istream& in, CustomCharacter& character); // in fails if the file is truncated
void WriteCustomCharacter(std::ostream& out, const CustomCharacter& character);
