#include "code/shell/player/CharacterFiles.h"

#include "code/shell/player/PlayerFiles.h"

#include <sstream>

namespace {

struct Choices {
    std::uint8_t male, female;
};
// Indexed like the features and options of OzePlayerLook.
constexpr Choices kFeatures[] = {{11, 11}, {}, {26, 18}, {}, {11, 11}, {11, 11}};
constexpr Choices kOptions[] = {{7, 4}, {9, 9}, {6, 6}};

template <std::size_t N>
std::uint8_t GetChoices(const Choices (&choices)[N], std::size_t index, std::int32_t gender)
{
    return index >= N                         ? std::uint8_t(0)
           : gender == OzePlayerLook::kFemale ? choices[index].female
                                              : choices[index].male;
}

} // namespace

std::uint8_t GetFeatureChoices(std::size_t feature, std::int32_t gender)
{
    return GetChoices(kFeatures, feature, gender);
}

std::uint8_t GetOptionChoices(std::size_t option, std::int32_t gender)
{
    return GetChoices(kOptions, option, gender);
}

bool LoadCharacterFile(const BFString& name, CustomCharacter& character)
{
    std::istringstream in(PlayerFiles::Characters().Load(name));
    CustomCharacter read;
    ReadCustomCharacter(in, read);
    if (!in) {
        return false;
    }
    read.mGender = read.mGender == OzePlayerLook::kFemale ? OzePlayerLook::kFemale : OzePlayerLook::kMale;
    const auto correct = [&](auto& values, auto getChoices) {
        for (std::size_t i = 0; i < values.size(); ++i) {
            const std::uint8_t choices = getChoices(i, read.mGender);
            values[i] = choices > 0 && values[i] >= choices ? std::uint8_t(0) : values[i];
        }
    };
    correct(read.mFeatures, &GetFeatureChoices);
    correct(read.mOptions, &GetOptionChoices);
    character = read;
    return true;
}

bool SaveCharacterFile(const CustomCharacter& character)
{
    std::ostringstream out;
    WriteCustomCharacter(out, character);
    return PlayerFiles::Characters().Save(character.mName, out.view());
}

std::vector<BFString> GetCharacterNames(bool isCorvale)
{
    std::vector<BFString> names = PlayerFiles::Characters().GetNames();
    std::erase_if(names, [isCorvale](const BFString& name) {
        CustomCharacter character;
        return !LoadCharacterFile(name, character) || (character.mIsCorvale != 0) != isCorvale;
    });
    return names;
}

OzePlayerLook GetLook(const CustomCharacter& character)
{
    OzePlayerLook look;
    look.mModelSet = character.mIsCorvale ? "r_custom" : "e_custom";
    look.SetFeatures(character.mGender, character.mFeatures);
    look.SetOptions(character.mOptions);
    look.mIsCustom = 1;
    return look;
}
