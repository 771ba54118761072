#include "common/code/render/material/BFMaterialProperties.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

BFMaterialProperties MakeWater()
{
    BFMaterialProperties material;
    material.mColours[2] = {0.1f, 0.2f, 0.3f, 0.4f};
    material.mSpecularPower = 7;
    material.mType = BFMaterialProperties::kWater;
    material.mPercent = {20, 30};
    material.mHighlight = {0x11223344, 0.5f, {1, 2, 3}};
    material.mExtra.assign(12, 9);
    return material;
}

} // namespace

TEST(BFMaterialProperties, SurvivesARecordRoundTrip)
{
    const BFMaterialProperties water = MakeWater();
    std::stringstream stream;
    WriteMaterialRecord(stream, water);
    const std::string bytes = stream.str();
    ASSERT_EQ(bytes.size(), 113u);
    EXPECT_EQ(bytes[80], 20); // the percentages come before the type
    EXPECT_EQ(bytes[82], 4);
    EXPECT_EQ(bytes.substr(86, 7), "\x01\x02\x44\x33\x22\x11\x03");

    BFMaterialProperties read;
    read.mExtra.assign(50, 1);
    EXPECT_TRUE(ReadMaterialRecord(stream, read));
    EXPECT_TRUE(read.Equals(water));

    std::istringstream cut(bytes.substr(0, bytes.size() - 1)); // announces more bytes than there are
    EXPECT_FALSE(ReadMaterialRecord(cut, read));
    EXPECT_TRUE(read.mExtra.empty());
}

TEST(BFMaterialProperties, EqualsToleratesTinyScalarDifferences)
{
    const struct {
        const char* name;
        void (*change)(BFMaterialProperties& material);
        bool equal;
    } kCases[] = {
        {"tiny scalar", [](BFMaterialProperties& m) { m.mMirrorBlend += 5e-7f; }, true},
        {"scalar", [](BFMaterialProperties& m) { m.mMirrorBlend += 1e-5f; }, false},
        {"not a number", [](BFMaterialProperties& m) { m.mHighlight.strength = NAN; }, false},
        {"tiny alpha", [](BFMaterialProperties& m) { m.mColours[3].alpha = 1e-7f; }, false},
        {"percentage", [](BFMaterialProperties& m) { m.mPercent[1] = 31; }, false},
        {"extra", [](BFMaterialProperties& m) { m.mExtra[11] = 8; }, false},
    };
    for (const auto& c : kCases) {
        BFMaterialProperties changed = MakeWater();
        c.change(changed);
        EXPECT_EQ(changed.Equals(MakeWater()), c.equal) << c.name;
    }
}
