/*
 * Declares the stored form of one character: side, names, AI data, damage model and an optional
 * dossier. The dossier's class and nationality are enums, each paired with a vocabulary that
 * supplies its words. Once loaded, the file serves as a template from which ApplyToActorData fills
 * an actor.
 */
#pragma once

#include "code/data/ActorData.h"
#include "code/data/PooledRecord.h"

// Specialities in the dossiers of squad members.
enum class DossierClass : std::uint32_t {
    Command,
    Assault,
    Recon,
    Demolitions,
    Electronics,
    Sniper,
    Recruit,
};
// A word's index is the value of its enumerator: "recon" has index 2, as has Recon. A new
// enumerator therefore needs its word at the same place.
template <>
inline constexpr Vocabulary kVocabulary<DossierClass> = {
    {"command", "assault", "recon", "demolitions", "electronics", "sniper", "recruit"}, 0};

enum class Nationality : std::uint32_t {
    American,
    British,
    French,
    Egyptian,
    SouthKorean,
    Israeli,
    Canadian,
    Swedish,
    // A value with a word of its own. A dossier that names no nationality stays American, the
    // default.
    None,
};
template <>
inline constexpr Vocabulary kVocabulary<Nationality> = {
    {"american", "british", "french", "egyptian", "south_korean", "israeli", "canadian", "swedish", "none"},
    0};

struct Dossier : DataRecord<Dossier>, BFPooledObject<Dossier> {
    static constexpr BFPoolSettings kPool = {"FileReaders", "Dossier", 1, 4};
    static const Form<Dossier> kForm;

    DossierClass mClass = DossierClass::Command;
    Nationality mNationality = Nationality::American;
    bool mIsMale = true;
};

// A character's identity and abilities. The looks are in a CharacterModelSetFile.
class CharacterGameSetFile final : public BFDataFile, public BFPooledObject<CharacterGameSetFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "CharacterGameSetFile", 4, 8};
    static constexpr std::uint16_t kClassID = 184;

    CharacterGameSetFile() : BFDataFile(1) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override { ResetAllButPath(*this); }
    void ApplyToActorData(ActorData& actor) const;
    // kFile attaches this to the Dossier element as its condition.
    bool HasDossier() const { return bool(mDossier); }

    ActorSide mSide = ActorSide::Corvale;
    BFString mFirstName, mLastName;
    AICharacterData mAIData;
    DamageModel mDamageModel;
    // May hold no record, so check HasDossier before using it.
    PooledRecord<Dossier> mDossier;

protected:
    const char* GetClassName() const override { return "CharacterGameSetFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;
};
