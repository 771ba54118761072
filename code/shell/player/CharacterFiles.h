#pragma once

#include "code/main/CustomCharacter.h"

#include <vector>

// The characters that players have made. Choices in a file that don't exist are replaced with the first one.
bool LoadCharacterFile(const BFString& name, CustomCharacter& character); // false when it can't be read
bool SaveCharacterFile(const CustomCharacter& character);                 // named after the character
std::vector<BFString> GetCharacterNames(bool isCorvale);                  // lists the characters of one side
OzePlayerLook GetLook(const CustomCharacter& character);

// The number of choices for a feature or option; 0 if it can't be chosen.
std::uint8_t GetFeatureChoices(std::size_t feature, std::int32_t gender);
std::uint8_t GetOptionChoices(std::size_t option, std::int32_t gender);
