/*
 * Loads and saves small environment texts through a subclass with one extra element, then checks
 * that a shared object goes back to its pool. The first test reuses one file object, so its second
 * half also shows what a new load resets.
 */
#include "common/code/framework/BFEnvironmentFile.h"

#include "code/data/TestDataFile.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

struct WeatherFile : BFEnvironmentFile {
    void ReadExtraTag(const BFXMLTag& tag) override { mRain = tag.GetValue(); }
    void WriteExtraTags(BFXMLTag& root) const override
    {
        root.AddChild(BFXMLTag::CreateWithValue("Rain", mRain));
    }

    BFString mRain;
};

TEST(BFEnvironmentFile, ElementsEnableTheirFeatures)
{
    const TestFolder folder;
    WeatherFile file;
    ASSERT_TRUE(
        LoadText(file, R"(<EnvironmentFile><MapFileName>Yard.MAP</MapFileName><Night>true</Night><Fog/>
        <HeatHaze HeatHazeStrength="3"/><Rain>heavy</Rain></EnvironmentFile>)"));
    // The text says Yard.MAP, so loading must lower the case.
    EXPECT_EQ(file.mMapFile, "yard.map");
    EXPECT_FALSE(file.mNight);
    EXPECT_TRUE(file.HasFog());
    EXPECT_EQ(file.mFog.mNear, 80);
    EXPECT_TRUE(file.HasHeatHaze());
    // The text asks for 3, which must be held to the upper limit of 1.
    EXPECT_EQ(file.mHeatHaze.mStrength, 1);
    ASSERT_TRUE(file.Save("saved.env"));
    EXPECT_THAT(TestFolder::Read("saved.env"), HasSubstr("\n\t<Rain>heavy</Rain>\n"));

    // Loading again resets the base fields, but mRain belongs to the subclass and survives, hence
    // the Rain element expected below.
    ASSERT_TRUE(LoadText(file, "<EnvironmentFile/>"));
    ASSERT_TRUE(file.Save("saved.env"));
    EXPECT_EQ(TestFolder::Read("saved.env"), R"(<EnvironmentFile>
	<VersionNumber>1.000000</VersionNumber>
	<MapFileName/>
	<FarPlane>100</FarPlane>
	<MaxSpot>75</MaxSpot>
	<HavokShadowColor>0.5</HavokShadowColor>
	<ColorRemap/>
	<Rain>heavy</Rain>
</EnvironmentFile>
)");
}

TEST(BFEnvironmentFile, ReturnsToItsPool)
{
    const void* before = nullptr;
    {
        const BFRef<BFEnvironmentFile> file = BFEnvironmentFile::CreateShared();
        const BFRef<BFEnvironmentFile> second = file;
        // Kept as a bare address for comparison only, as the object is released when both
        // references go.
        before = file.Get();
    }
    EXPECT_EQ(BFEnvironmentFile::CreateShared().Get(), before);
}

} // namespace
