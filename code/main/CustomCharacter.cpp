#include "code/main/CustomCharacter.h"

#include "common/code/core/BFBinaryStream.h"

namespace {

// Indices in the order of the file. Feature 0 comes before the gender, in four bytes.
constexpr std::size_t kFeatureOrder[] = {3, 1, 4, 5, 2};
constexpr std::size_t kOptionOrder[] = {4, 0, 6, 3, 2, 1, 5};

} // namespace

void ReadCustomCharacter(std::istream& in, CustomCharacter& character)
{
    character.mName.ReadBin(in);
    ReadBytes(in, character.mIsCorvale);
    character.mFeatures[0] = std::uint8_t(ReadBytes<std::uint32_t>(in));
    ReadBytes(in, character.mGender);
    for (const std::size_t i : kFeatureOrder) {
        ReadBytes(in, character.mFeatures[i]);
    }
    for (const std::size_t i : kOptionOrder) {
        ReadBytes(in, character.mOptions[i]);
    }
}

void WriteCustomCharacter(std::ostream& out, const CustomCharacter& character)
{
    character.mName.WriteBin(out);
    WriteBytes(out, character.mIsCorvale);
    WriteBytes(out, std::uint32_t(character.mFeatures[0]));
    WriteBytes(out, character.mGender);
    for (const std::size_t i : kFeatureOrder) {
        WriteBytes(out, character.mFeatures[i]);
    }
    for (const std::size_t i : kOptionOrder) {
        WriteBytes(out, character.mOptions[i]);
    }
}
