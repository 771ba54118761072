#pragma once

#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"

#include <array>

// What a player's character looks like: a stock character, or one made on the character screens.
class OzePlayerLook : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 72;
    enum Gender : std::int32_t { kMale, kFemale };
    using Features = std::array<std::uint8_t, 6>; // [2] head, [4] arm patch, [5] outfit
    using Options = std::array<std::uint8_t, 7>;  // [0] hair style, [1] hair colour, [2] eyewear

    static BFString GetStockModel(bool isCorvale, std::uint32_t index); // four per side; index wraps
    void Reset() { *this = OzePlayerLook(); }
    void SetFeatures(std::int32_t gender, const Features& features);
    void SetOptions(const Options& options) { mOptions = options; }
    bool IsPlainCharacter() const; // neither a story character nor a custom woman

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    BFString mModelSet = "r_tavrek_01.cms"; // names of Corvale's models begin with "r"
    BFString mGameSet = "mp_default.cgs";
    std::int32_t mGender = kMale;
    Features mFeatures = {};
    Options mOptions = {};
    std::uint8_t mIsCustom = 0;
    std::uint8_t mSelection = 0; // row in the list of the selection screen
};
