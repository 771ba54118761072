#pragma once

#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/core/records/DataRecord.h"

struct CampaignMission : DataRecord<CampaignMission> {
    static const Form<CampaignMission> kForm;
    void ParseXML(const BFXMLTag& tag);
    void WriteXML(BFXMLTag& tag) const;
    BFString GetFile() const { return mFiles.IsEmpty() ? BFString() : mFiles[0]; } // the file to play

    std::int32_t mMissionNumber = 0;
    BFShortArray<BFString> mFiles;
};

// Lists the game's missions in order.
class CampaignFile final : public BFDataFile, public BFPooledObject<CampaignFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "CampaignFile", 1, 24};
    static constexpr std::uint16_t kClassID = 117;
    static constexpr std::int32_t kLastMission = 16; // mission number; mission 1 follows it

    using Missions = BFShortArray<CampaignMission>;

    CampaignFile() : BFDataFile(1) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override { ResetAllButPath(*this); }

    std::int32_t FindNumber(const BFString& file) const; // mission number of a file in any list; 0: none

    Missions mCampaign, mTraining;
    // Terrorist hunts on the campaign's maps, where the game has them. Both lists hold the same missions.
    Missions mTerroristHuntNormal, mTerroristHuntReversed;

protected:
    const char* GetClassName() const override { return "CampaignFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;

private:
    void FindTerroristHunts();
};
