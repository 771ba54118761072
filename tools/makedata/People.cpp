#include "common/code/animation/RagdollTemplate.h"
#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/CharacterFile.h"
#include "tools/makedata/FirstPerson.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/SkinPainter.h"

#include <algorithm>
#include <map>
#include <sstream>

namespace {

struct Group { // of what somebody wears
    std::vector<Tube> tubes;
    std::vector<CharacterPoint> points;
};
using Groups = std::map<std::string, Group>; // by name

Group Collect(const BFXMLTag& tag, const Groups& groups)
{
    Group all;
    for (const BFString& name : Split(GetText(tag, "groups"), ';')) {
        if (const auto group = groups.find(name.GetText()); group != groups.end()) {
            all.tubes.insert(all.tubes.end(), group->second.tubes.begin(), group->second.tubes.end());
            all.points.insert(all.points.end(), group->second.points.begin(), group->second.points.end());
        }
    }
    return all;
}

CharacterPoint ReadPoint(const BFXMLTag& tag)
{
    const int bone = std::max(FindBodyBone(GetText(tag, "bone").View()), 0);
    const BonePlace& place = GetRestPose()[std::size_t(bone)];
    BFVector3 at;
    ByType::Parse(GetText(tag, "at"), at);
    return {GetText(tag, "name"), place.translation + place.rotation.Rotate(at), place.rotation,
            std::uint8_t(bone)};
}

// One person in all his levels of detail.
bool MakeModel(const BFString& model, const BFString& texture, const Group& worn, const DataFolders& folders)
{
    for (int level = 0; level < kDetailLevels; ++level) {
        const std::string ending = level == 0 ? "" : std::string("_") + char('a' + level - 1);
        const std::string name = model.GetText() + ending;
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

// The same clothes on a woman: with narrower shoulders, waist and arms, and wider hips.
Group FitToWoman(Group worn)
{
    constexpr struct {
        const char* bone;
        float wide, deep;
    } kShape[] = {{"pelvis", 1.05f, 1.02f}, {"stomach", 0.84f, 0.88f}, {"chest", 0.87f, 0.98f},
                  {"neck", 0.82f, 0.85f},   {"arm", 0.84f, 0.84f},     {"thigh", 1.02f, 0.98f},
                  {"calf", 0.9f, 0.9f},     {"foot", 0.9f, 0.92f},     {"hand", 0.88f, 0.9f},
                  {"toe", 0.92f, 0.95f},    {"roll", 0.84f, 0.84f}};
    for (Tube& tube : worn.tubes) {
        for (TubeRing& ring : tube.mRings.Items()) {
            for (const auto& [bone, wide, deep] : kShape) {
                if (ring.mBone.View().find(bone) != std::string_view::npos) {
                    ring.mWide *= wide;
                    ring.mDeep *= deep;
                }
            }
        }
    }
    return worn;
}

// A texture; also the models that wear it, if it names any. Others may take it in place of their own.
bool MakeSkinFile(const BFXMLTag& tag, const Groups& groups, const DataFolders& folders)
{
    SkinSource source;
    source.ParseXML(tag);
    Group worn = Collect(tag, groups);
    PlacePictures(worn.tubes);
    const SkinMesh whole = BuildTubes(worn.tubes, 0);
    if (!WriteDataFile(folders.to / source.mFile.GetText(),
                       MakeTexture(PaintSkin(whole, source), false, true))) {
        return false;
    }
    for (const BFString& arms : Split(GetText(tag, "arms"), ';')) {
        if (!arms.IsEmpty() && !MakeOwnArms(whole, source.mFile.GetFileName(), arms, folders)) {
            return false;
        }
    }
    const auto makeModels = [&](const char* names, const Group& group) {
        return std::ranges::all_of(Split(GetText(tag, names), ';'), [&](const BFString& model) {
            return model.IsEmpty() || MakeModel(model, source.mFile.GetFileName(), group, folders);
        });
    };
    return makeModels("models", worn) && makeModels("women", FitToWoman(worn));
}

// What a fallen person consists of. A limb hangs on the one that is named as its parent.
struct Limb : DataRecord<Limb> {
    static const Form<Limb> kForm;

    BFString mBone, mParent;
    BFVector3 mFrom, mTo; // in the frame of the bone, like the rest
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
};

std::string MakeRagdoll(const BFXMLTag& tag)
{
    // Knees and elbows bend less once he lies there than while he falls, so that no shin stays upright. Were
    // the others as stiff, he could stay on his knees.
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
        } else {
            group.tubes.emplace_back().ParseXML(child);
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
    for (const BFXMLTag& tag : people->Children()) {
        bool isMade = true;
        if (tag.GetName() == "Skin") {
            isMade = MakeSkinFile(tag, groups, folders);
        } else if (tag.GetName() == "Ragdoll") {
            isMade = WriteDataFile(folders.to / "character/ragdoll.rbf", MakeRagdoll(tag));
        } else {
            ReadGroup(tag, groups[GetText(tag, "name").GetText()]);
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
    Groups groups; // of all files: the later ones know what the earlier ones say
    return WriteDataFile(folders.to / "character/character.skl", MakeBodySkeleton()) &&
           std::ranges::all_of(std::array{"hands.xml", "body.xml"},
                               [&](const char* file) { return ReadPeople(file, groups, folders); });
}
