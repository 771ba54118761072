#include "code/main/OzePlayerLook.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>

BFString OzePlayerLook::GetStockModel(bool isCorvale, std::uint32_t index)
{
    return (isCorvale ? "r_tavrek_" : "e_merc_") + BFString::FormatZeroPadded(int(index % 4) + 1, 2) + ".cms";
}

void OzePlayerLook::SetFeatures(std::int32_t gender, const Features& features)
{
    mGender = gender;
    mFeatures = features;
}

bool OzePlayerLook::IsPlainCharacter() const
{
    static constexpr const char* kStoryCharacters[] = {"r_osgar",     "r_mirrad",  "r_hadrel",
                                                       "e_tamberlay", "e_varkosz", "e_quellin"};
    if (mIsCustom) {
        return mGender != kFemale;
    }
    return std::ranges::none_of(kStoryCharacters,
                                [&](const char* name) { return mModelSet.StartsWith(name); });
}

void OzePlayerLook::ReadBin(std::istream& in)
{
    Reset();
    mModelSet.ReadBin(in);
    mGameSet.ReadBin(in);
    ReadBytes(in, mIsCustom);
    ReadBytes(in, mSelection);
    mGender = ReadBytes<std::uint8_t>(in);
    ReadBytes(in, mFeatures);
    ReadBytes(in, mOptions);
}

void OzePlayerLook::WriteBin(std::ostream& out) const
{
    mModelSet.WriteBin(out);
    mGameSet.WriteBin(out);
    WriteBytes(out, mIsCustom);
    WriteBytes(out, mSelection);
    WriteBytes(out, std::uint8_t(mGender));
    WriteBytes(out, mFeatures);
    WriteBytes(out, mOptions);
}
