#pragma once

#include "code/simulation/AccuracyData.h"
#include "code/simulation/DamageModel.h"
#include "common/code/core/BFMap.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/core/records/BFDataFile.h"

enum class ActorSide : std::uint32_t { Corvale, Terrorist, Mercenary, Mob, Hostage };
template <>
inline constexpr Vocabulary kVocabulary<ActorSide> = {
    {"Corvale", "Terrorist", "Mercenary", "Mob", "Hostage"}, Vocabulary::kKeep, true};

// A person as the simulation creates one: the result of random choices from a character model set, and a
// character game set. It has no file of its own, and is sent to other machines in binary form.
class ActorData final : public BFDataFile, public BFPooledObject<ActorData> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "ActorData", 1, 24};
    static constexpr std::uint16_t kClassID = 146;

    struct Attachment : DataRecord<Attachment> {
        static const Form<Attachment> kForm;

        BFString mName, mFile; // the attachment point on the body and its model
    };
    struct Morph : DataRecord<Morph> { // a morph target of the face
        static const Form<Morph> kForm;

        BFString mTarget;
        float mWeight = 0;
    };

    ActorData() : BFDataFile(1.1f) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override { ResetAllButPath(*this); }
    bool Load(const BFString&) override { return false; }
    bool Save(const BFString&) const override { return false; }

    bool HasAttachment(std::string_view name, std::uint32_t& index) const;
    // These do nothing if the name or key is taken.
    void AddAttachment(const BFString& name, const BFString& file);
    void AddTexture(const BFString& key, const BFString& value) { mTextures.Insert(key, value); }

    // Model files of the head and, with "Second", of the body. Higher levels have less detail.
    BFString GetModelLODName(int level) const;
    BFString GetSecondModelLODName(int level) const;
    int GetModelLODCount() const; // 0 if even the first file is missing
    int GetSecondModelLODCount() const;

    BFString mName;
    BFString mHeadModel, mBodyModel, mBodyFPModel;
    ActorSide mSide = ActorSide::Corvale;
    BFMap<BFString, BFString> mTextures; // keyed by the texture to replace
    BFShortArray<Attachment> mAttachments;
    BFShortArray<Morph> mMorphs;
    AICharacterData mAIData;
    DamageModel mDamageModel;
    std::uint8_t mReserved = 0; // unused, but part of the binary form

protected:
    const char* GetClassName() const override { return "ActorData"; }
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;
};
