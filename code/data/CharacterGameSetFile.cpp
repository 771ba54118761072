/*
 * Reads and writes a character's identity, abilities and dossier by means of two tables, and
 * copies what an actor needs into its ActorData. The four reading and writing hooks only hand over
 * to kFile, so a new stored field is added there and not in the hooks.
 */
#include "code/data/CharacterGameSetFile.h"

namespace {

// Any text that doesn't equal TRUE, an empty one included, sets the value to false, even where the
// member's default is true.
struct TrueOrFalse : ByType {
    static void Parse(const BFString& text, bool& value) { value = text == "TRUE"; }
    static BFString Print(bool value) { return value ? "TRUE" : "FALSE"; }
};

constexpr Form<CharacterGameSetFile> kName = {
    .fields{
        {"first", Into<&CharacterGameSetFile::mFirstName>},
        {"last", Into<&CharacterGameSetFile::mLastName>},
    },
};

// The order of the binary list is the layout of the data, so moving an entry would misread
// existing files.
constexpr Form<CharacterGameSetFile> kFile = {
    .elements{
        {"VersionNumber", Into<&CharacterGameSetFile::mVersion, Decimals<6>>},
        {"Type", Into<&CharacterGameSetFile::mSide>},
        {"Name", Within<kName>},
        {"AICGSData", Into<&CharacterGameSetFile::mAIData>},
        {"DamageModel", Into<&CharacterGameSetFile::mDamageModel>},
        {"Dossier", Into<&CharacterGameSetFile::mDossier>, &CharacterGameSetFile::HasDossier},
    },
    .binary{
        Into<&CharacterGameSetFile::mSide>,
        Within<kName>,
        Into<&CharacterGameSetFile::mAIData>,
        Into<&CharacterGameSetFile::mDamageModel>,
        Into<&CharacterGameSetFile::mDossier>,
    },
};

} // namespace

constinit const Form<Dossier> Dossier::kForm = {
    .elements{
        {"Class", Into<&Dossier::mClass>},
        {"Nationality", Into<&Dossier::mNationality>},
        {"Male", Into<&Dossier::mIsMale, TrueOrFalse>},
    },
};

void CharacterGameSetFile::ApplyToActorData(ActorData& actor) const
{
    actor.mSide = mSide;
    // The first name and the dossier aren't passed on.
    actor.mName = mLastName;
    actor.mAIData = mAIData;
    actor.mDamageModel = mDamageModel;
    // Has to follow the copy, which would otherwise overwrite the state set here.
    actor.mDamageModel.ResetCurrent();
}

void CharacterGameSetFile::ParseXML(const BFXMLTag& root)
{
    kFile.ParseXML(*this, root);
}

void CharacterGameSetFile::WriteXML(BFXMLTag& root) const
{
    kFile.WriteXML(*this, root);
}

void CharacterGameSetFile::ReadFields(std::istream& in)
{
    kFile.ReadBin(*this, in);
}

void CharacterGameSetFile::WriteFields(std::ostream& out) const
{
    kFile.WriteBin(*this, out);
}
