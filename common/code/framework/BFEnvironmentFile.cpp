#include "common/code/framework/BFEnvironmentFile.h"

namespace {

struct Share : ByType {
    static void Parse(const BFString& text, float& value)
    {
        value = std::clamp(ParseFloat(text), 0.0f, 1.0f);
    }
};

constexpr Form<BFEnvironmentFile> kColorRemap = {
    .fields{
        {"RemapDefault", Into<&BFEnvironmentFile::mDefaultColorRemap, FilePath>, ""},
        {"RemapBitmap", Into<&BFEnvironmentFile::mColorRemap, FilePath>, ""},
    },
};

constexpr Form<BFEnvironmentFile> kFile = {
    .elements{
        {"VersionNumber", Into<&BFEnvironmentFile::mVersion, Decimals<6>>},
        {"MapFileName", Into<&BFEnvironmentFile::mMapFile, FilePath>},
        {"SkyboxFileName", Into<&BFEnvironmentFile::mSkyBoxFile, FilePath>, &BFEnvironmentFile::HasSkyBox},
        {"FarPlane", Into<&BFEnvironmentFile::mFarPlane>},
        {"MaxSpot", Into<&BFEnvironmentFile::mSpottingDistance>},
        {"Night", Into<&BFEnvironmentFile::mNight>, "0"},
        {"HavokShadowColor", Into<&BFEnvironmentFile::mShadowShade>},
        {"Fog", Into<&BFEnvironmentFile::mFog>, &BFEnvironmentFile::HasFog},
        {"HeatHaze", Into<&BFEnvironmentFile::mHeatHaze>, &BFEnvironmentFile::HasHeatHaze},
        {"ColorRemap", Within<kColorRemap>},
    },
    .binary{
        Into<&BFEnvironmentFile::mMapFile>,
        Into<&BFEnvironmentFile::mHasSkyBox>,
        Into<&BFEnvironmentFile::mSkyBoxFile>,
        Into<&BFEnvironmentFile::mFarPlane>,
        Into<&BFEnvironmentFile::mFog>,
        Into<&BFEnvironmentFile::mSpottingDistance>,
        Into<&BFEnvironmentFile::mNight>,
        Into<&BFEnvironmentFile::mHeatHaze>,
        Into<&BFEnvironmentFile::mShadowShade>,
        Within<kColorRemap>,
    },
};

} // namespace

constinit const Form<BFEnvironmentFile::Fog> BFEnvironmentFile::Fog::kForm = {
    .fields{
        {"Near", Into<&Fog::mNear>},
        {"Far", Into<&Fog::mFar>},
        {"PS2Density", Into<&Fog::mDensity>},
        {"Red", Into<&Fog::mRed>},
        {"Green", Into<&Fog::mGreen>},
        {"Blue", Into<&Fog::mBlue>},
        {"LayerRange", Into<&Fog::mLayerRange>},
        {"LayerHeight", Into<&Fog::mLayerHeight>},
    },
    .binary{
        Into<&Fog::mEnabled>,
        Into<&Fog::mRed>,
        Into<&Fog::mGreen>,
        Into<&Fog::mBlue>,
        Into<&Fog::mNear>,
        Into<&Fog::mFar>,
        Into<&Fog::mDensity>,
        Into<&Fog::mLayerRange>,
        Into<&Fog::mLayerHeight>,
    },
};
constinit const Form<BFEnvironmentFile::HeatHaze> BFEnvironmentFile::HeatHaze::kForm = {
    .fields{
        {"HeatHazeLayerRange", Into<&HeatHaze::mLayerRange>},
        {"HeatHazeLayerHeight", Into<&HeatHaze::mLayerHeight>},
        {"HeatHazeStrength", Into<&HeatHaze::mStrength, Share>},
    },
    .binary{
        Into<&HeatHaze::mEnabled>,
        Into<&HeatHaze::mLayerRange>,
        Into<&HeatHaze::mLayerHeight>,
        Into<&HeatHaze::mStrength>,
    },
};

void BFEnvironmentFile::Fog::ParseXML(const BFXMLTag& tag)
{
    mEnabled = true;
    DataRecord::ParseXML(tag);
}

void BFEnvironmentFile::HeatHaze::ParseXML(const BFXMLTag& tag)
{
    mEnabled = true;
    DataRecord::ParseXML(tag);
}

void BFEnvironmentFile::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& child : root.Children()) {
        if (!kFile.ParseElement(*this, child)) {
            ReadExtraTag(child);
        }
        mHasSkyBox |= child.GetName() == "SkyboxFileName";
    }
}

void BFEnvironmentFile::WriteXML(BFXMLTag& root) const
{
    kFile.WriteXML(*this, root);
    WriteExtraTags(root);
}

void BFEnvironmentFile::ReadFields(std::istream& in)
{
    kFile.ReadBin(*this, in);
}

void BFEnvironmentFile::WriteFields(std::ostream& out) const
{
    kFile.WriteBin(*this, out);
}
