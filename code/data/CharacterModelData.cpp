/*
 * Reads, writes and applies one model record with its possible textures and attachments. Texture
 * candidates are grouped in a map by the texture they replace, but both file forms repeat the key
 * for each candidate, so AddUnder regroups them on reading. ApplyToActorData makes a separate draw
 * for each texture key and each attachment, which keeps these choices independent. The model names
 * are left to the caller, which copies them to the actor itself.
 */
#include "code/data/CharacterModelData.h"

#include "code/data/ActorData.h"
#include "code/data/AttachmentTableFile.h"
#include "code/data/Chance.h"

namespace {

using Candidate = CharacterModelData::Candidate;
using TextureMap = BFMap<BFString, CharacterModelData::Candidates>;

// Starts a list at the first candidate of a key and extends it afterwards, so entries with the
// same key needn't be adjacent. The order of the candidates matters: draws walk through them from
// the front, and the first can serve as the fallback.
void AddUnder(TextureMap& textures, const BFString& key, const Candidate& candidate)
{
    textures.Insert(key, {}); // does nothing if the key exists
    textures.FindByName(key)->second.Append(candidate);
}

struct TextureCandidates : ByType { // repeats the key for each candidate
    static void ReadBin(std::istream& in, TextureMap& textures)
    {
        textures.Clear();
        // The data holds a 32-bit number of keys, then for each key a 16-bit number of candidates
        // followed by the candidates. Testing the stream ends both loops after a failed read,
        // however large the counts are.
        for (auto keys = ReadBytes<std::uint32_t>(in); keys > 0 && in; --keys) {
            for (auto left = ReadBytes<std::uint16_t>(in); left > 0 && in; --left) {
                BFString key;
                Candidate candidate;
                key.ReadBin(in);
                candidate.mName.ReadBin(in);
                ReadBytes(in, candidate.mPercentage);
                AddUnder(textures, key, candidate);
            }
        }
    }
    static void WriteBin(std::ostream& out, const TextureMap& textures)
    {
        // Written in the type that GetCount returns, which must be 32 bits wide to match ReadBin.
        WriteBytes(out, textures.GetCount());
        for (const auto& [key, candidates] : textures) {
            // The key itself is only written along with a candidate, so a key with an empty list
            // leaves just a 0 here and is gone after reading.
            WriteBytes(out, std::uint16_t(candidates.GetSize()));
            for (const Candidate& candidate : candidates) {
                key.WriteBin(out);
                candidate.mName.WriteBin(out);
                WriteBytes(out, candidate.mPercentage);
            }
        }
    }
};

CharacterModelData::Attachment ParseAttachment(const BFXMLTag& tag)
{
    CharacterModelData::Attachment attachment;
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "AttachmentName") {
            attachment.mName = child.GetValue();
        } else { // named by its percentage
            Candidate candidate;
            // An element named 30 with the value CapA becomes the candidate CapA with a chance of
            // 30 percent.
            ByType::Parse(child.GetName(), candidate.mPercentage);
            candidate.mName = child.GetValue();
            attachment.mCandidates.Append(candidate);
        }
    }
    return attachment;
}

} // namespace

// Here the percentage precedes the name, whereas TextureCandidates stores the name first. The two
// layouts aren't interchangeable.
constinit const Form<CharacterModelData::Candidate> CharacterModelData::Candidate::kForm = {
    .binary{Into<&Candidate::mPercentage>, Into<&Candidate::mName>},
};
constinit const Form<CharacterModelData::Attachment> CharacterModelData::Attachment::kForm = {
    .binary{Into<&Attachment::mName>, Into<&Attachment::mCandidates, Counted<std::uint16_t>>},
};
constinit const Form<CharacterModelData> CharacterModelData::kForm = {
    .binary{
        Into<&CharacterModelData::mPercentage>,
        Into<&CharacterModelData::mModelName>,
        Into<&CharacterModelData::mFPModelName>,
        Into<&CharacterModelData::mTextures, TextureCandidates>,
        Into<&CharacterModelData::mAttachments, CountedUnlessNone<std::uint16_t>>,
    },
};

// Leaves mPercentage alone: it comes from the name of the enclosing element, so the caller has to
// set it.
void CharacterModelData::ParseXML(const BFXMLTag& tag)
{
    for (const BFXMLTag& child : tag.Children()) {
        const BFString& name = child.GetName();
        if (name == "ModelName") {
            mModelName = child.GetValue();
        } else if (name == "FPModelName") {
            mFPModelName = child.GetValue();
        } else if (name == "TextureReplaceEntry") {
            const BFArray<BFXMLAttribute>& values = child.Attributes(); // identified by position
            Candidate candidate;
            candidate.mName = values.Get(1).mValue;
            // Without a third attribute the candidate keeps its default of 100, which takes every
            // draw that reaches it.
            if (values.GetSize() > 2) {
                ByType::Parse(values[2].mValue, candidate.mPercentage);
            }
            AddUnder(mTextures, values.Get(0).mValue, candidate);
        } else if (name == "AttachmentEntry") {
            const Attachment attachment = ParseAttachment(child);
            // A point without candidates offers nothing to draw and is dropped.
            if (!attachment.mCandidates.IsEmpty()) {
                mAttachments.Append(attachment);
            }
        }
    }
}

void CharacterModelData::WriteChoices(BFXMLTag& tag) const
{
    for (const auto& [key, candidates] : mTextures) {
        for (const Candidate& candidate : candidates) {
            BFXMLTag& entry = tag.AddChild(BFXMLTag::Create("TextureReplaceEntry"));
            // ParseXML tells these attributes apart by position, so their order must stay key,
            // value, percentage.
            entry.AddAttribute("key", key);
            entry.AddAttribute("value", candidate.mName);
            entry.AddAttributeInt("percentage", candidate.mPercentage);
        }
    }
    for (const Attachment& attachment : mAttachments) {
        BFXMLTag& entry = tag.AddChild(BFXMLTag::Create("AttachmentEntry"));
        entry.AddChild(BFXMLTag::CreateWithValue("AttachmentName", attachment.mName));
        for (const Candidate& candidate : attachment.mCandidates) {
            entry.AddChild(BFXMLTag::CreateWithValue(ByType::Print(candidate.mPercentage), candidate.mName));
        }
    }
}

// Ignores mPercentage and mFPModelName. CharacterModelSetFile relies on this to recognise the
// blank record that stands for a missing head in binary data.
bool CharacterModelData::IsEmpty() const
{
    return mModelName.IsEmpty() && mTextures.IsEmpty() && mAttachments.IsEmpty();
}

void CharacterModelData::ApplyToActorData(ActorData& actor, const AttachmentTableFile& table,
                                          bool isTextureCertain) const
{
    for (const auto& [key, candidates] : mTextures) {
        // With candidates of 30 and 50 percent, a draw of 60 leaves 30 after the first and hits
        // the second; a draw of 90 leaves 10 after both and hits none.
        auto picked = FindByDraw(candidates, &Candidate::mPercentage, DrawPercent());
        if (picked == candidates.end() && isTextureCertain) {
            // For an empty list this is also the end, so the next test still skips it.
            picked = candidates.begin();
        }
        if (picked != candidates.end()) {
            actor.AddTexture(key, picked->mName);
        }
    }
    for (const Attachment& attachment : mAttachments) {
        const Candidates& candidates = attachment.mCandidates;
        std::uint32_t index = 0;
        // A successful FindEntry also sets index, which is captured by reference. As the search
        // stops at the first known name, index then belongs to that name.
        const auto isKnown = [&](const Candidate& c) { return table.FindEntry(c.mName, index); };
        const auto picked = FindByDraw(candidates, &Candidate::mPercentage, DrawPercent());
        // The search runs forwards from the drawn candidate and doesn't wrap around: if the second
        // of three is drawn but unknown, the third is tried, whatever its percentage, and the
        // first is not. If the draw hit nothing, the range is empty and nothing is attached.
        if (std::find_if(picked, candidates.end(), isKnown) != candidates.end()) { // skips unknown names
            actor.AddAttachment(attachment.mName, table.mEntries[index].mFile);
        }
    }
}
