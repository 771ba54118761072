/*
 * Holds the settings of one mission environment in memory, with defaults in the member
 * initializers and loading and saving behind the BFDataFile overrides. Fog and HeatHaze are nested
 * records that parse their own element and carry their own enabled flag, which HasFog and
 * HasHeatHaze report. A subclass can carry further elements through ReadExtraTag and
 * WriteExtraTags without touching the shared fields.
 */
#pragma once

#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/core/records/DataRecord.h"

// A mission's environment: its map, sky, fog, heat haze and lighting.
class BFEnvironmentFile : public BFDataFile, public BFPooledObject<BFEnvironmentFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "BFEnvironmentFile", 4, 8};

    struct Fog : DataRecord<Fog> {
        static const Form<Fog> kForm;
        void ParseXML(const BFXMLTag& tag); // also enables the fog

        // Off until the element is parsed, so a file without it has no fog, while an empty element
        // gives fog with the values below.
        bool mEnabled = false;
        std::int32_t mRed = 128, mGreen = 128, mBlue = 128;
        float mNear = 80, mFar = 100, mDensity = 1;
        float mLayerRange = 90, mLayerHeight = 20;
    };
    struct HeatHaze : DataRecord<HeatHaze> {
        static const Form<HeatHaze> kForm;
        void ParseXML(const BFXMLTag& tag); // also enables the haze

        bool mEnabled = false;
        float mLayerRange = 40, mLayerHeight = 6;
        float mStrength = 1; // 0 to 1
    };

    BFEnvironmentFile() : BFDataFile(1) {}
    static BFRef<BFEnvironmentFile> CreateShared()
    {
        return BFRef<BFEnvironmentFile>::Take(new BFEnvironmentFile);
    }

    std::uint16_t GetClassID() const override { return 57; }
    // Assigns a fresh object, so the member initializers are the single source of defaults. Only
    // this class and its bases are assigned: fields added by a subclass keep their values.
    void SetDefaults() { *this = BFEnvironmentFile(); } // also clears the path
    void ResetToDefaults() override { SetDefaults(); }

    bool HasSkyBox() const { return mHasSkyBox; }
    bool HasFog() const { return mFog.mEnabled; }
    bool HasHeatHaze() const { return mHeatHaze.mEnabled; }

    BFString mMapFile;
    // HasSkyBox looks at this flag alone, so a name in mSkyBoxFile does not change its answer.
    bool mHasSkyBox = false;
    BFString mSkyBoxFile;
    float mFarPlane = 100;
    Fog mFog;
    float mSpottingDistance = 75; // how far people can see
    bool mNight = false;
    HeatHaze mHeatHaze;
    float mShadowShade = 0.5f;
    BFString mDefaultColorRemap, mColorRemap; // image files

protected:
    virtual void ReadExtraTag(const BFXMLTag&) {} // called for elements unknown to this class
    // Counterpart of ReadExtraTag: an element a subclass reads there is lost on saving unless it
    // is added here.
    virtual void WriteExtraTags(BFXMLTag&) const {}

    const char* GetClassName() const override { return "BFEnvironmentFile"; }
    const char* GetRootName() const override { return "EnvironmentFile"; }
    bool PutsAttributesOnLines() const override { return false; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;
};
