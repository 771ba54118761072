#include "common/code/animation/RagdollTemplate.h"
#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/people/CharacterFile.h"
#include "tools/makedata/people/FirstPerson.h"
#include "tools/makedata/people/Hands.h"
#include "tools/makedata/people/SkinPainter.h"
#include "tools/makedata/people/WornPieces.h"

#include <algorithm>
#include <map>
#include <sstream>

// Makes people's bodies, without heads. Sources describe tubes round bones (Tubes), many of them for hands
// (Hands). These become a mesh for each level of detail (TubeRings, TubeMelter, TubeSmoother), and a texture:
// each of its pixels is mapped to the body (SkinLayout), painted (SkinPainter) and shaded (SkinShadow).

namespace {

struct Group { // a set of clothes and gear
    std::vector<Tube> tubes;
    std::vector<CharacterPoint> points;
};
using Groups = std::map<BFString, Group>; // by name

Group Collect(const BFXMLTag& tag, const Groups& groups)
{
    Group all;
    for (const BFString& name : Split(GetText(tag, "groups"), ';')) {
        const Group& group = Find("group", groups, name);
        all.tubes.insert(all.tubes.end(), group.tubes.begin(), group.tubes.end());
        all.points.insert(all.points.end(), group.points.begin(), group.points.end());
    }
    return all;
}

CharacterPoint ReadPoint(const BFXMLTag& tag)
{
    const int bone = FindBodyBone(GetText(tag, "bone").View());
    const BonePlace& place = GetRestPose()[std::size_t(bone)];
    BFVector3 at, turn; // yaw, pitch and roll
    ByType::Parse(GetText(tag, "at"), at);
    ByType::Parse(GetText(tag, "turn", "0;0;0;"), turn);
    return {GetText(tag, "name"), place.translation + place.rotation.Rotate(at),
            place.rotation * TurnBy(turn.x, turn.y, turn.z), std::uint8_t(bone)};
}

// A person in all levels of detail: "guard", "guard_a", "guard_b" ...; or "player_a", "player_b" ...
bool MakeModel(const BFString& model, const BFString& texture, const Group& worn, const DataFolders& folders)
{
    const bool hasLetter = model.EndsWith("_a");
    const std::string start(model.View().substr(0, model.GetLength() - (hasLetter ? 2 : 0)));
    for (int level = 0; level < kDetailLevels; ++level) {
        const int letter = 'a' + level - (hasLetter ? 0 : 1);
        const std::string name = letter < 'a' ? start : start + '_' + char(letter);
        CharacterSource character = {.name = BFString(name),
                                     .texture = texture,
                                     .rootBone = kBodyJoints[kPelvis].name,
                                     .points = worn.points,
                                     .scale = kStature};
        character.AddTubes(BuildTubes(worn.tubes, level));
        if (!WriteDataFile(folders.to / "character" / (name + ".chr"), MakeCharacter(character))) {
            return false;
        }
    }
    return true;
}

// Fits clothes to a woman, with narrower shoulders, waist and arms, and wider hips.
Group FitToWoman(Group worn)
{
    constexpr struct {
        const char* bone;
        float wide, deep;
        bool isOfTorso = false; // scales the distance from the body's middle, too
    } kShape[] = {
        {"pelvis", 1.05f, 1.02f, true}, {"stomach", 0.84f, 0.88f, true}, {"chest", 0.87f, 0.98f, true},
        {"neck", 0.82f, 0.85f, true},   {"arm", 0.84f, 0.84f},           {"thigh", 1.02f, 0.98f},
        {"calf", 0.9f, 0.9f},           {"foot", 0.9f, 0.92f},           {"hand", 0.88f, 0.9f},
        {"toe", 0.92f, 0.95f},          {"roll", 0.84f, 0.84f}};
    TubePush bust;
    bust.mBone = "chest";
    bust.mAt = {0.105f, 0.07f, 0.095f};
    bust.mSize = {0.08f, 0.075f, 0.085f};
    bust.mBy = {0.032f, 0, 0};
    for (Tube& tube : worn.tubes) {
        if (!tube.mIsPaired) {
            tube.mPushes.Append(bust);
        }
        for (TubeRing& ring : tube.mRings.Items()) {
            for (const auto& [bone, wide, deep, isOfTorso] : kShape) {
                if (ring.mBone.View().find(bone) != std::string_view::npos) {
                    ring.mWide *= wide;
                    ring.mDeep *= deep;
                    ring.mAt.x *= isOfTorso ? deep : 1;
                    ring.mAt.y *= isOfTorso ? wide : 1;
                }
            }
        }
    }
    return worn;
}

// Clothes and their texture layout, shared by skins of the same groups.
struct Outfit {
    Outfit(const BFXMLTag& tag, const Groups& all, const SkinSource& source)
        : groups(GetText(tag, "groups")), worn(Place(Collect(tag, all), GetText(tag, "arms").IsEmpty())),
          whole(BuildTubes(worn.tubes, 0)), layout(whole, source.mSize, source.mHasShadows)
    {
    }
    static Group Place(Group worn, bool isOfOthers)
    {
        if (!isOfOthers) {
            RefineForOwnView(worn.tubes);
        }
        PlacePictures(worn.tubes);
        return worn;
    }
    std::vector<Tube> Select(const BFString& names, const Groups& all) const // tubes of the named groups
    {
        std::vector<Tube> tubes;
        const std::vector<BFString> wanted = Split(names, ';'), own = Split(groups, ';');
        for (const BFString& name : wanted) {
            if (std::ranges::find(own, name) == own.end()) {
                EndForUnknown("group", name.View());
            }
        }
        for (auto next = worn.tubes.begin(); const BFString& name : own) {
            const auto end = next + std::ptrdiff_t(all.at(name).tubes.size());
            if (std::ranges::find(wanted, name) != wanted.end()) {
                tubes.insert(tubes.end(), next, end);
            }
            next = end;
        }
        return tubes;
    }

    BFString groups;
    Group worn;
    SkinMesh whole;
    SkinLayout layout;
};

// Makes a texture, and the models that use it, if any. Other models may use it in place of their own.
bool MakeSkinFile(const BFXMLTag& tag, const Groups& groups, std::unique_ptr<Outfit>& last,
                  const DataFolders& folders)
{
    SkinSource source;
    source.ParseXML(tag);
    CheckElements<SkinSource>(tag, {"Piece"});
    if (!last || last->groups != GetText(tag, "groups") || last->layout.GetSize() != int(source.mSize)) {
        last.reset(); // frees the previous outfit's memory first
        last = std::make_unique<Outfit>(tag, groups, source);
    }
    const Outfit& outfit = *last;
    if (!WriteDataFile(folders.to / source.mFile.GetText(),
                       MakeTexture(PaintSkin(outfit.layout, source), false, true))) {
        return false;
    }
    for (const BFString& arms : Split(GetText(tag, "arms"), ';')) {
        if (!arms.IsEmpty() && !MakeOwnArms(outfit.whole, source.mFile.GetFileName(), arms, folders)) {
            return false;
        }
    }
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Piece") {
            const std::vector<Tube> tubes = outfit.Select(GetText(child, "groups"), groups);
            if (!MakeWornPiece(child, tubes, source.mFile.GetFileName(), folders)) {
                return false;
            }
        }
    }
    const auto makeModels = [&](const char* names, const Group& group) {
        return std::ranges::all_of(Split(GetText(tag, names), ';'), [&](const BFString& model) {
            return model.IsEmpty() || MakeModel(model, source.mFile.GetFileName(), group, folders);
        });
    };
    return makeModels("models", outfit.worn) && makeModels("women", FitToWoman(outfit.worn));
}

// A body of the ragdoll, joined to its parent.
struct Limb : DataRecord<Limb> {
    static const Form<Limb> kForm;

    BFString mBone, mParent;
    BFVector3 mFrom, mTo; // relative to the bone, like mTwist and mHinge
    float mRadius = 0.1f, mMass = 1;
    BFVector3 mTwist = {0, 0, 1}, mHinge = {0, 1, 0};
    float mSwing = 0.5f, mLeastBend = 0, mMostBend = 0, mTurn = 0.4f;
};
constinit const Form<Limb> Limb::kForm = {
    .fields{
        {"bone", Into<&Limb::mBone>},
        {"parent", Into<&Limb::mParent>},
        {"from", Into<&Limb::mFrom>},
        {"to", Into<&Limb::mTo>},
        {"radius", Into<&Limb::mRadius>},
        {"mass", Into<&Limb::mMass>},
        {"twist", Into<&Limb::mTwist>},
        {"hinge", Into<&Limb::mHinge>},
        {"swing", Into<&Limb::mSwing>},
        {"leastBend", Into<&Limb::mLeastBend>},
        {"mostBend", Into<&Limb::mMostBend>},
        {"turn", Into<&Limb::mTurn>},
    },
    .unknown = kUnknownNames,
};

std::string MakeRagdoll(const BFXMLTag& tag)
{
    // Once a person lies on the ground, knees and elbows bend less than during the fall, so that no shin
    // stays upright. If the other joints were as stiff, the person could stay on their knees.
    constexpr float kHinge = 0.2f, kStiffness = 0.6f;
    RagdollTemplate ragdoll;
    for (const BFXMLTag& child : tag.Children()) {
        Limb limb;
        limb.ParseXML(child);
        const auto& bodies = ragdoll.bodies;
        const auto parent = std::ranges::find(bodies, limb.mParent, &RagdollTemplate::Body::bone);
        if (parent != bodies.end()) {
            RagdollTemplate::Joint joint = {int(bodies.size()), int(parent - bodies.begin()), limb.mTwist,
                                            limb.mHinge};
            joint.loose = {limb.mSwing, limb.mLeastBend, limb.mMostBend, -limb.mTurn, limb.mTurn};
            const float stiffness = limb.mSwing < kHinge ? kStiffness : 1;
            std::ranges::transform(joint.loose, joint.stiff.begin(),
                                   [stiffness](float limit) { return stiffness * limit; });
            ragdoll.joints.push_back(joint);
        }
        ragdoll.bodies.push_back({limb.mBone, limb.mFrom, limb.mTo, limb.mRadius, limb.mMass});
    }
    ragdoll.Scale(kStature);
    std::ostringstream bytes;
    ragdoll.WriteBin(bytes);
    return std::move(bytes).str();
}

std::string MakeBodySkeleton()
{
    std::vector<SkeletonBone> bones;
    for (int bone = 0; bone < kBodyBoneCount; ++bone) {
        const BodyJoint& joint = kBodyJoints[std::size_t(bone)];
        BonePlace place = GetAgainstParent(GetRestPose(), bone);
        place.translation *= kStature;
        bones.push_back({joint.name, joint.parent, place});
    }
    return MakeSkeleton(bones);
}

void ReadGroup(const BFXMLTag& tag, Group& group)
{
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Point") {
            group.points.push_back(ReadPoint(child));
        } else if (child.GetName() == "Hand") {
            std::ranges::move(MakeHand(child), std::back_inserter(group.tubes));
        } else if (child.GetName() == "Tube") {
            group.tubes.emplace_back().ParseXML(child);
        } else {
            EndForUnknown("element", child.GetName().View());
        }
    }
}

bool ReadPeople(const char* file, Groups& groups, const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const people = ParseSource(folders.from / "sample-src" / file, "People", document);
    if (!people) {
        return false;
    }
    std::unique_ptr<Outfit> last;
    for (const BFXMLTag& tag : people->Children()) {
        bool isMade = true;
        if (tag.GetName() == "Skin") {
            isMade = MakeSkinFile(tag, groups, last, folders);
        } else if (tag.GetName() == "Ragdoll") {
            isMade = WriteDataFile(folders.to / "character/ragdoll.rbf", MakeRagdoll(tag));
        } else if (tag.GetName() == "Group") {
            ReadGroup(tag, groups[GetText(tag, "name")]);
        } else {
            EndForUnknown("element", tag.GetName().View());
        }
        if (!isMade) {
            return false;
        }
    }
    return true;
}

} // namespace

bool MakePeople(const DataFolders& folders)
{
    Groups groups; // shared by all files: later ones use groups of earlier ones
    return WriteDataFile(folders.to / "character/character.skl", MakeBodySkeleton()) &&
           std::ranges::all_of(std::array{"hands.xml", "body.xml", "arms.xml", "worn.xml"},
                               [&](const char* file) { return ReadPeople(file, groups, folders); });
}
