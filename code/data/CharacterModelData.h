#pragma once

#include "common/code/core/BFMap.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/core/records/DataRecord.h"

class ActorData;
class AttachmentTableFile;

// A possible head or body of a character, with its possible textures and attachments.
struct CharacterModelData : DataRecord<CharacterModelData>, BFPooledObject<CharacterModelData> {
    static constexpr BFPoolSettings kPool = {"FileReaders", "CharacterModelData", 4, 8};
    static const Form<CharacterModelData> kForm;

    struct Candidate : DataRecord<Candidate> {
        static const Form<Candidate> kForm;

        BFString mName;
        std::uint8_t mPercentage = 100;
    };
    using Candidates = BFShortArray<Candidate>;
    struct Attachment : DataRecord<Attachment> {
        static const Form<Attachment> kForm;

        BFString mName;         // name of the attachment point
        Candidates mCandidates; // names in the attachment table
    };

    void ParseXML(const BFXMLTag& tag);
    void WriteChoices(BFXMLTag& tag) const; // everything but the models
    bool IsEmpty() const;

    // Makes the random choices. isTextureCertain: a texture without a drawn candidate gets the first one.
    void ApplyToActorData(ActorData& actor, const AttachmentTableFile& table, bool isTextureCertain) const;

    std::uint8_t mPercentage = 0; // chance of being chosen among its siblings
    BFString mModelName, mFPModelName;
    BFMap<BFString, Candidates> mTextures; // keyed by the texture to replace
    BFShortArray<Attachment> mAttachments;
};
