#pragma once

#include "common/code/core/BFMap.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/core/records/DataRecord.h"

class ActorData;
class AttachmentTableFile;

// One head or body that a character may have, with the textures and attachments that it may wear.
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

        BFString mName;         // of the point on the body
        Candidates mCandidates; // names of the attachment table
    };

    void ParseXML(const BFXMLTag& tag);
    void WriteChoices(BFXMLTag& tag) const; // everything but the models
    bool IsEmpty() const;

    // Rolls the dice. A texture that none of them picks stays as it is, or becomes the first candidate.
    void ApplyToActorData(ActorData& actor, const AttachmentTableFile& table, bool isTextureCertain) const;

    std::uint8_t mPercentage = 0; // among its siblings
    BFString mModelName, mFPModelName;
    BFMap<BFString, Candidates> mTextures; // by the texture that they replace
    BFShortArray<Attachment> mAttachments;
};
