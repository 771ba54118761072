/*
 * Chooses an actor's looks from a head, its morphs and a weighted list of bodies, and reads and
 * writes these. Parsing fills the members; ApplyToActorData then copies the model names and lets
 * each used CharacterModelData draw its own textures and attachments. mVersion steers both the
 * parsing of the head and the blending of morphs, so in XML the VersionNumber has to precede the
 * Head. A body is drawn at each application, but the head of an old file just once, during
 * parsing.
 */
#include "code/data/CharacterModelSetFile.h"

#include "code/data/ActorData.h"
#include "code/data/Chance.h"

namespace {

using Models = BFShortArray<PooledRecord<CharacterModelData>>;

Models ParseModels(const BFXMLTag& tag) // each element is named by its percentage
{
    Models models;
    for (const BFXMLTag& child : tag.Children()) {
        PooledRecord<CharacterModelData> model;
        // Create has to come first, as it supplies the record that ParseXML then fills.
        ByType::Parse(child.GetName(), model.Create().mPercentage);
        model->ParseXML(child);
        models.Append(std::move(model));
    }
    return models;
}

// Draws beyond the sum of the percentages go to the first model: with two models of 40 each, 1 to
// 40 picks the first, 41 to 80 the second and 81 to 100 the first again. The result refers into
// the list, which must outlive its use.
const PooledRecord<CharacterModelData>& PickModel(const Models& models) // must not be empty
{
    const auto picked = FindByDraw(models, &CharacterModelData::mPercentage, DrawPercent());
    return picked != models.end() ? *picked : models[0];
}

} // namespace

// ParseHead matches attributes to these fields by position, so the order of this table is part of
// the XML format.
constinit const Form<CharacterModelSetFile::Morph> CharacterModelSetFile::Morph::kForm = {
    .fields{
        {"maxTarget", Into<&Morph::mMaxTarget>},
        {"midTarget", Into<&Morph::mMidTarget>},
        {"minTarget", Into<&Morph::mMinTarget>},
        {"rangeMax", Into<&Morph::mRangeMax, Decimals<6>>},
        {"rangeMin", Into<&Morph::mRangeMin, Decimals<6>>},
    },
};

void CharacterModelSetFile::ApplyToActorData(ActorData& actor, const AttachmentTableFile& table) const
{
    if (mHead) {
        actor.mHeadModel = mHead->mModelName;
        for (const Morph& morph : mMorphs) {
            ApplyMorph(morph, actor);
        }
        // A head texture may stay unreplaced when the draw hits no candidate; for the body below,
        // the first candidate is then used.
        mHead->ApplyToActorData(actor, table, false);
    }
    if (!mBodies.IsEmpty()) {
        const CharacterModelData& body = *PickModel(mBodies);
        actor.mBodyModel = body.mModelName;
        actor.mBodyFPModel = body.mFPModelName;
        body.ApplyToActorData(actor, table, true);
    }
}

void CharacterModelSetFile::ApplyMorph(const Morph& morph, ActorData& actor) const
{
    // The weights of the two targets add up to 1. If both have the same name, the second entry is
    // left out.
    const auto blend = [&](const BFString& main, const BFString& other, float weight) {
        actor.mMorphs.Append(ActorData::Morph{{}, main, weight});
        if (other != main) {
            actor.mMorphs.Append(ActorData::Morph{{}, other, 1 - weight});
        }
    };
    const float place = GetRandom(morph.mRangeMin, morph.mRangeMax);
    // Up to version 2, a place of 0.75 gives the maximum target 0.75 and the minimum 0.25. Later
    // versions split the range at the middle target: 0.75 gives maximum and middle 0.5 each, 0.25
    // gives middle and minimum 0.5 each, and at 0.5 the middle target has the full weight.
    if (mVersion <= 2) {
        blend(morph.mMaxTarget, morph.mMinTarget, place);
    } else if (place >= 0.5f) {
        blend(morph.mMaxTarget, morph.mMidTarget, (place - 0.5f) * 2);
    } else {
        blend(morph.mMidTarget, morph.mMinTarget, place * 2);
    }
}

void CharacterModelSetFile::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& child : root.Children()) {
        if (child.GetName() == "VersionNumber") {
            mVersion = ParseFloat(child.GetValue());
        } else if (child.GetName() == "Head") {
            ParseHead(child);
        } else if (child.GetName() == "Body") {
            for (PooledRecord<CharacterModelData>& body : ParseModels(child)) {
                mBodies.Append(std::move(body));
            }
        }
    }
}

void CharacterModelSetFile::ParseHead(const BFXMLTag& tag)
{
    if (mVersion < 2) { // old files have several heads; one is chosen for all users
        const Models heads = ParseModels(tag);
        if (!heads.IsEmpty()) {
            mHead = PickModel(heads);
        }
        // Morph elements aren't looked for in these versions.
        return;
    }
    mHead.Create().mPercentage = 100;
    mHead->ParseXML(tag);
    // The call above skips Morph elements, because the morphs are kept in this file object and not
    // in the head's record.
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() != "Morph") {
            continue;
        }
        Morph morph;
        std::uint32_t place = 0; // attributes are identified by position; version 2 lacks midTarget
        for (const Field<Morph>& field : Morph::kForm.fields) {
            // place advances only for a field that is read. In version 2 the second attribute thus
            // goes to minTarget and the third to rangeMax; in later versions the second is
            // midTarget.
            if (mVersion > 2 || std::string_view(field.name) != "midTarget") {
                field.read(morph, child.Attributes().Get(place++).mValue);
            }
        }
        mMorphs.Append(morph);
    }
}

void CharacterModelSetFile::WriteXML(BFXMLTag& root) const
{
    // Must stay above 2 and ahead of the Head. Below 2, ParseHead would take the children of Head
    // for whole heads; at 2 it would expect no midTarget.
    root.AddChild(BFXMLTag::CreateWithValue("VersionNumber", PrintDecimals(2.1f, 6)));
    if (mHead) {
        BFXMLTag& head = root.AddChild(BFXMLTag::Create("Head"));
        head.AddChild(BFXMLTag::CreateWithValue("ModelName", mHead->mModelName));
        for (const Morph& morph : mMorphs) {
            morph.WriteXML(head.AddChild(BFXMLTag::Create("Morph")));
        }
        mHead->WriteChoices(head);
    }
    if (!mBodies.IsEmpty()) {
        BFXMLTag& bodies = root.AddChild(BFXMLTag::Create("Body"));
        for (const PooledRecord<CharacterModelData>& body : mBodies) {
            BFXMLTag& tag = bodies.AddChild(BFXMLTag::Create(ByType::Print(body->mPercentage)));
            tag.AddChild(BFXMLTag::CreateWithValue("ModelName", body->mModelName));
            tag.AddChild(BFXMLTag::CreateWithValue("FPModelName", body->mFPModelName));
            body->WriteChoices(tag);
        }
    }
}

// The binary form always has a head: an empty one stands for none.
void CharacterModelSetFile::ReadFields(std::istream& in)
{
    mHead.Create().ReadBin(in);
    // Also true for the default record that WriteFields puts out when there is no head.
    if (mHead->IsEmpty()) {
        mHead.Clear();
    }
    Counted<std::uint16_t>::ReadBin(in, mMorphs);
    // The loop only appends, so bodies from an earlier read have to go first. ParseXML, in
    // contrast, adds to the bodies already present.
    mBodies.SetSize(0);
    for (auto left = ReadBytes<std::uint16_t>(in); left > 0 && in; --left) {
        PooledRecord<CharacterModelData> body;
        body.Create().ReadBin(in);
        mBodies.Append(std::move(body));
    }
}

void CharacterModelSetFile::WriteFields(std::ostream& out) const
{
    (mHead ? *mHead : CharacterModelData()).WriteBin(out);
    Counted<std::uint16_t>::WriteBin(out, mMorphs);
    // ReadFields expects exactly 16 bits here.
    WriteBytes(out, std::uint16_t(mBodies.GetSize()));
    for (const PooledRecord<CharacterModelData>& body : mBodies) {
        body->WriteBin(out);
    }
}
