#pragma once

#include "code/data/CharacterModelData.h"
#include "code/data/PooledRecord.h"
#include "common/code/core/records/BFDataFile.h"

// The heads, bodies, textures and attachments from which an actor's looks are chosen at random.
class CharacterModelSetFile final : public BFDataFile, public BFPooledObject<CharacterModelSetFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "CharacterModelSetFile", 4, 8};
    static constexpr std::uint16_t kClassID = 183;

    struct Morph : DataRecord<Morph> { // blends the face between two or three targets
        static const Form<Morph> kForm;

        BFString mMaxTarget, mMidTarget, mMinTarget;
        float mRangeMax = 0, mRangeMin = 0; // range of the random blend; 0: minimum target, 1: maximum target
    };

    CharacterModelSetFile() : BFDataFile(2.1f) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override { ResetAllButPath(*this); }
    void ApplyToActorData(ActorData& actor, const AttachmentTableFile& table) const;

    PooledRecord<CharacterModelData> mHead;
    BFShortArray<Morph> mMorphs; // change the shape of the head
    BFShortArray<PooledRecord<CharacterModelData>> mBodies;

protected:
    const char* GetClassName() const override { return "CharacterModelSetFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;

private:
    void ParseHead(const BFXMLTag& tag);
    void ApplyMorph(const Morph& morph, ActorData& actor) const;
};
