#include "code/data/CampaignFile.h"

#include "common/code/core/BFFileSystem.h"

static constexpr Form<CampaignFile> kLists = {
    .binary{
        Into<&CampaignFile::mCampaign, Counted<std::uint16_t>>,
        Into<&CampaignFile::mTraining, Counted<std::uint16_t>>,
    },
};
constinit const Form<CampaignMission> CampaignMission::kForm = {
    .binary{
        Into<&CampaignMission::mFiles, Counted<std::uint16_t>>,
        Into<&CampaignMission::mMissionNumber>,
    },
};

void CampaignMission::ParseXML(const BFXMLTag& tag)
{
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        if (attribute.mName == "missionNumber") {
            ByType::Parse(attribute.mValue, mMissionNumber);
        } else if (attribute.mName == "filename") { // may appear several times
            mFiles.Append(attribute.mValue);
        }
    }
}

void CampaignMission::WriteXML(BFXMLTag& tag) const
{
    tag.AddAttributeInt("missionNumber", mMissionNumber);
    for (const BFString& file : mFiles) {
        tag.AddAttribute("filename", file);
    }
}

void CampaignFile::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& child : root.Children()) {
        CampaignMission mission;
        mission.ParseXML(child);
        if (child.GetName() == "Campaign") {
            mCampaign.Append(mission);
        } else if (child.GetName() == "Training") {
            mTraining.Append(mission);
        }
    }
    FindTerroristHunts();
}

void CampaignFile::FindTerroristHunts()
{
    for (const CampaignMission& mission : mCampaign) {
        const auto hasHunt = [](const BFString& file) {
            return BFFileSystem::Get().Exists(file.GetBaseName() + "_th_nor.mis");
        };
        const auto file = std::ranges::find_if(mission.mFiles, hasHunt);
        if (file != mission.mFiles.end()) {
            CampaignMission hunt;
            hunt.mMissionNumber = mission.mMissionNumber;
            hunt.mFiles.Append(file->GetBaseName() + "_th_nor.mis");
            mTerroristHuntNormal.Append(hunt);
            hunt.mFiles[0] = file->GetBaseName() + "_th_rev.mis";
            mTerroristHuntReversed.Append(hunt);
        }
    }
}

std::int32_t CampaignFile::FindNumber(const BFString& file) const
{
    for (const Missions* const list :
         {&mCampaign, &mTraining, &mTerroristHuntNormal, &mTerroristHuntReversed}) {
        const auto mission = std::ranges::find(*list, file, &CampaignMission::GetFile);
        if (mission != list->end()) {
            return mission->mMissionNumber;
        }
    }
    return 0;
}

void CampaignFile::WriteXML(BFXMLTag& root) const
{
    for (const CampaignMission& mission : mCampaign) {
        mission.WriteXML(root.AddChild(BFXMLTag::Create("Campaign")));
    }
    for (const CampaignMission& mission : mTraining) {
        mission.WriteXML(root.AddChild(BFXMLTag::Create("Training")));
    }
}

void CampaignFile::ReadFields(std::istream& in)
{
    mTerroristHuntNormal.SetSize(0); // not in the stream
    mTerroristHuntReversed.SetSize(0);
    kLists.ReadBin(*this, in);
}

void CampaignFile::WriteFields(std::ostream& out) const
{
    kLists.WriteBin(*this, out);
}
