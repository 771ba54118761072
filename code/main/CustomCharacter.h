#pragma once

#include "code/main/OzePlayerLook.h"

// A character that a player has made, as it is kept in a ".ccr" file.
struct CustomCharacter {
    BFString mName;
    std::uint8_t mIsCorvale = 0; // which side it is for
    std::int32_t mGender = OzePlayerLook::kMale;
    OzePlayerLook::Features mFeatures = {};
    OzePlayerLook::Options mOptions = {};
};

void ReadCustomCharacter(std::istream& in, CustomCharacter& character); // the stream tells if it is cut short
void WriteCustomCharacter(std::ostream& out, const CustomCharacter& character);
