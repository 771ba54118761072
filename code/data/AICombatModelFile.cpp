#include "code/data/AICombatModelFile.h"

static constexpr Form<AICombatModelFile> kFile = {
    .elements{{"AITeamAccuracyData", Into<&AICombatModelFile::mAccuracy>}},
};

bool AICombatModelFile::Load(const BFString& path)
{
    mLoadPath = path;
    return BFDataFile::Load(path);
}

void AICombatModelFile::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& child : root.Children()) {
        if (!kFile.ParseElement(*this, child)) {
            BFErrorRecord("AICombatModelFile::Load")
                << " AICombatModelFile(" << mLoadPath << "): Invalid XML tag: " << child.GetName() << '\n';
        }
    }
}

void AICombatModelFile::WriteXML(BFXMLTag& root) const
{
    kFile.WriteXML(*this, root);
}
