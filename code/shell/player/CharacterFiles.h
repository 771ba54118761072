#pragma once

#include "code/main/CustomCharacter.h"

#include <vector>

// The characters that players have made. What a file says beyond the choices that there are counts as the
// first one.
bool LoadCharacterFile(const BFString& name, CustomCharacter& character); // false when it can't be read
bool SaveCharacterFile(const CustomCharacter& character);                 // under its name
std::vector<BFString> GetCharacterNames(bool isCorvale);                  // of one side
OzePlayerLook GetLook(const CustomCharacter& character);

// How many choices there are for the given feature or option; 0 where nobody chooses.
std::uint8_t GetFeatureChoices(std::size_t feature, std::int32_t gender);
std::uint8_t GetOptionChoices(std::size_t option, std::int32_t gender);
