#include "tools/makedata/people/FirstPerson.h"

#include "common/code/animation/Motion.h"
#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/models/Solids.h"
#include "tools/makedata/people/CharacterFile.h"
#include "tools/makedata/people/MotionSet.h"

#include <map>

namespace {

constexpr float kScale = 1.11f; // the game doesn't scale these models when loading them
constexpr int kKeyLength = 2;   // frames
constexpr int kArmBones = 4;
constexpr float kGain = 1.43f; // brightens items, which are lit like the arms only in first person
constexpr float kBlade = 0.7f; // brings the left shoulder forward, or its hand wouldn't reach the fore-end
constexpr BFVector3 kEye = {-0.06f, 0, 0.435f}; // relative to the unseen chest, within the arms' reach

struct Side {
    const char *name, *root, *hand;
    int upperarm;
};
constexpr std::array<Side, 2> kSides = {
    {{"left", "fp_left", "left_hand", kLeftUpperarm}, {"right", "fp_right", "right_hand", kRightUpperarm}}};

// In first person, the view is along -y, with x to the left.
BFQuaternion GetView()
{
    return TurnBy(-kBFPi / 2, 0, 0);
}

std::string MakeArmSkeleton(const Side& side)
{
    std::vector<SkeletonBone> bones = {{side.root, -1, {}}};
    const BodyPose& rest = GetRestPose();
    for (int i = 0; i < kArmBones; ++i) {
        const int bone = side.upperarm + i;
        BonePlace place = i == 0 ? rest[std::size_t(bone)] : GetAgainstParent(rest, bone);
        place.translation *= kScale;
        const bool isHand = i + 1 == kArmBones;
        bones.push_back(
            {isHand ? side.hand : std::string(side.name) + kBodyJoints[std::size_t(bone)].name, i, place});
    }
    return MakeSkeleton(bones);
}

// The places of arms and weapon; see firstperson.xml.
struct Stance : DataRecord<Stance> {
    static const Form<Stance> kForm;

    BFVector3 mWeapon = {0.2f, -0.1f, -0.2f}, mTurn; // relative to the eye; yaw, pitch and roll
    // Where the left palm is, relative to the right wrist: at the lower side of the fore-end.
    BFVector3 mLeft = {0.335f, 0.001f, 0.046f}, mLeftTurn = {-1.11f, 0.14f, -1.38f};
    BFVector3 mMagazine; // offset from its place
};
constinit const Form<Stance> Stance::kForm = {
    .fields{
        {"weapon", Into<&Stance::mWeapon>},
        {"turn", Into<&Stance::mTurn>},
        {"left", Into<&Stance::mLeft>},
        {"leftTurn", Into<&Stance::mLeftTurn>},
        {"magazine", Into<&Stance::mMagazine>},
    },
    .ignored{"name", "like"},
    .unknown = kUnknownAttributes,
};

BFQuaternion Turn(const BFVector3& angles)
{
    return TurnBy(angles.x, angles.y, angles.z);
}

Stance Mix(const Stance& from, const Stance& to, float part)
{
    Stance stance;
    for (const auto value :
         {&Stance::mWeapon, &Stance::mTurn, &Stance::mLeft, &Stance::mLeftTurn, &Stance::mMagazine}) {
        stance.*value = from.*value + part * (to.*value - from.*value);
    }
    return stance;
}

using Places = std::vector<BonePlace>; // each bone's place, relative to its parent

struct ViewPose {
    std::array<Places, 2> arms; // in the order of kSides
    Places item;
};

ViewPose Pose(const Stance& stance)
{
    Posture body;
    body.blade = kBlade;
    const BFQuaternion weapon = Turn(stance.mTurn), left = weapon * Turn(stance.mLeftTurn);
    const BFVector3 grip = kEye + stance.mWeapon;
    body.hands = {{{grip + weapon.Rotate(stance.mLeft) - left.Rotate(kLeftPalm), left, {0.1f, 0.1f, -1}},
                   {grip, weapon, {-0.3f, -0.7f, -0.9f}}}};
    const BodyPose pose = Solve(body);
    const BFVector3 eye = pose[kChest].translation + kEye;
    const BonePlace root = {{}, GetView()};
    ViewPose view;
    for (std::size_t side = 0; side < kSides.size(); ++side) {
        view.arms[side].push_back(root);
        for (int i = 0; i < kArmBones; ++i) {
            const int bone = kSides[side].upperarm + i;
            BonePlace place = i == 0 ? pose[std::size_t(bone)] : GetAgainstParent(pose, bone);
            place.translation = kScale * (place.translation - (i == 0 ? eye : BFVector3()));
            view.arms[side].push_back(place);
        }
    }
    const BonePlace item = root.Then({kScale * stance.mWeapon, weapon});
    view.item = {item, {kScale * stance.mMagazine, {}}};
    return view;
}

struct ActSource : DataRecord<ActSource> {
    static const Form<ActSource> kForm;

    BFString mIds;
    std::int32_t mLength = 60;
    bool mLoops = false;
    bool mIsLeft = false; // only the left arm moves
};
constinit const Form<ActSource> ActSource::kForm = {
    .fields{
        {"ids", Into<&ActSource::mIds>},
        {"length", Into<&ActSource::mLength>},
        {"loops", Into<&ActSource::mLoops>},
        {"left", Into<&ActSource::mIsLeft>},
    },
    .unknown = kUnknownAttributes,
};

class SetMaker {
public:
    void Add(const BFXMLTag& tag)
    {
        if (tag.GetName() == "Stance") {
            const BFString like = GetText(tag, "like");
            Stance stance = like.IsEmpty() ? Stance() : Find("stance", mStances, like);
            stance.ParseXML(tag);
            mStances[GetText(tag, "name")] = stance;
            return;
        }
        ActSource source;
        source.ParseXML(tag);
        std::vector<std::pair<float, Stance>> keys;
        for (const BFXMLTag& at : tag.Children()) {
            keys.emplace_back(float(ParseInt(GetText(at, "frame"))),
                              Find("stance", mStances, GetText(at, "stance")));
        }
        std::vector<ViewPose> poses;
        for (int frame = 0; frame < source.mLength + (source.mLoops ? 0 : 1); frame += kKeyLength) {
            poses.push_back(Pose(At(keys, float(frame))));
        }
        AddMotions(mArms[0], source, poses, [](const ViewPose& pose) { return pose.arms[0]; });
        if (!source.mIsLeft) {
            AddMotions(mArms[1], source, poses, [](const ViewPose& pose) { return pose.arms[1]; });
            AddMotions(mItem, source, poses, [](const ViewPose& pose) { return pose.item; });
        }
    }

    bool Write(const std::string& name, const DataFolders& folders) const
    {
        const auto write = [&](const char* part, const MotionSet& motions) {
            return WriteDataFile(folders.to / "motion" / name / (name + "_" + part + ".mrf"),
                                 motions.GetBytes());
        };
        return write("left", mArms[0]) && write("right", mArms[1]) && write("item", mItem);
    }

private:
    static Stance At(const std::vector<std::pair<float, Stance>>& keys, float frame)
    {
        std::size_t i = 0;
        while (i + 2 < keys.size() && frame > keys[i + 1].first) {
            ++i;
        }
        const auto& [start, from] = keys[i];
        const auto& [end, to] = keys[std::min(i + 1, keys.size() - 1)];
        return Mix(from, to, end > start ? GetStep(start, end, frame) : 0);
    }

    template <class Choose>
    static void AddMotions(MotionSet& motions, const ActSource& source, const std::vector<ViewPose>& poses,
                           Choose choose)
    {
        TranslationMotion motion;
        const int end = kKeyLength * (int(poses.size()) - (source.mLoops ? 0 : 1));
        motion.mFrameCount = std::uint16_t(end + 1);
        for (std::size_t i = 0; i < poses.size(); ++i) {
            const bool isEnd = i + 1 == poses.size() && !source.mLoops;
            motion.mKeys.push_back(
                {std::uint16_t(int(i) * kKeyLength), std::uint16_t(isEnd ? 1 : kKeyLength)});
            const Places places = choose(poses[i]);
            for (const BonePlace& place : places) {
                motion.mRotations.push_back(place.rotation);
                motion.mTranslations.push_back(place.translation);
            }
            motion.mChannelWeights.assign(places.size(), 1);
        }
        motions.Add(motion, source.mIds, Bytes(std::uint16_t(0)), 0); // without events
    }

    std::map<BFString, Stance> mStances;
    std::array<MotionSet, 2> mArms;
    MotionSet mItem;
};

// Adds an attachment at a point of the gun.
bool Attach(const BFXMLTag& tag, const BFXMLTag& models, ModelSource& gun)
{
    const BFString file = GetText(tag, "attachment");
    if (file.IsEmpty()) {
        return true;
    }
    const BFXMLTag* const model = FindModel(models, file);
    const auto point = std::ranges::find(gun.points, GetText(tag, "at"), &NamedPoint::name);
    if (!model || point == gun.points.end()) {
        return false;
    }
    for (Mesh& mesh : ReadModel(*model, gun.name, &models, true).meshes) {
        for (Mesh::Vertex& vertex : mesh.vertices) {
            vertex.position += point->position;
        }
        gun.meshes.push_back(std::move(mesh));
    }
    return true;
}

// Makes the item in the same shape as its model in the world. What is in the magazine's box moves separately.
bool MakeItem(const BFXMLTag& tag, const BFXMLTag& models, const DataFolders& folders)
{
    const BFString file = GetText(tag, "model");
    const BFXMLTag* const model = FindModel(models, file);
    if (!model) {
        return false;
    }
    BFBox magazine;
    ByType::Parse(GetText(tag, "magazineFrom"), magazine.min);
    ByType::Parse(GetText(tag, "magazineTo"), magazine.max);
    ModelSource source = ReadModel(*model, file.GetBaseName(), &models, true);
    if (!Attach(tag, models, source)) {
        return false;
    }
    Shade(source);
    CharacterSource item = {.texture = source.meshes.front().texture, .rootBone = "fp_item"};
    for (const Mesh& mesh : source.meshes) {
        const std::size_t first = item.vertices.size();
        for (const Mesh::Vertex& vertex : mesh.vertices) {
            const int bone = magazine.Contains(vertex.position) ? 1 : 0;
            item.vertices.push_back({std::uint16_t(item.corners.size()), vertex.normal, vertex.texture,
                                     (kGain * vertex.colour).ToARGB()});
            item.corners.push_back({vertex.position, vertex.normal, {bone, bone}, 1});
        }
        for (Mesh::Face face : mesh.faces) {
            for (std::uint16_t& corner : face) {
                corner = std::uint16_t(corner + first);
            }
            item.faces.push_back(face);
        }
    }
    for (const NamedPoint& point : source.points) {
        BFString name = point.name + "_attachment";
        name.MakeLower();
        item.points.push_back({name, point.position, {}, 0});
    }
    for (const char* const ending : {"", "_a"}) { // "_a" aims through the sight
        const std::string name = GetText(tag, "name").GetText() + std::string(ending);
        item.name = BFString(name);
        if (!WriteDataFile(folders.to / "character" / (name + ".chr"), MakeCharacter(item))) {
            return false;
        }
    }
    return true;
}

} // namespace

void RefineForOwnView(std::vector<Tube>& tubes)
{
    constexpr float kSleeve = 0.022f, kHand = 0.016f; // distance between rings, in metres
    for (Tube& tube : tubes) {
        tube.mSides = tube.mSides * 4 / 3;
        tube.mFine = tube.mFine > 0 ? kSleeve : kHand;
    }
}

bool MakeOwnArms(const SkinMesh& mesh, const BFString& texture, const BFString& name,
                 const DataFolders& folders)
{
    for (const Side& side : kSides) {
        SkinMesh arm;
        std::vector<int> numbers(mesh.corners.size(), -1);
        const auto getBone = [&side](int bone) { return bone - side.upperarm + 1; };
        for (std::size_t i = 0; i < mesh.corners.size(); ++i) {
            SkinCorner corner = mesh.corners[i];
            const bool isOfArm = getBone(corner.bones[0]) > 0 && getBone(corner.bones[0]) <= kArmBones;
            if (!isOfArm) {
                continue;
            }
            numbers[i] = int(arm.corners.size());
            for (int& bone : corner.bones) {
                bone = std::clamp(getBone(bone), 1, kArmBones); // the shoulder has no bone here
            }
            arm.corners.push_back(corner);
        }
        for (SkinFace face : mesh.faces) {
            for (int& corner : face.corners) {
                corner = numbers[std::size_t(corner)];
            }
            if (std::ranges::find(face.corners, -1) == face.corners.end()) {
                arm.faces.push_back(face);
            }
        }
        const std::string file = std::string(name.GetText()) + side.name + "arm";
        const BonePlace& hand = GetRestPose()[std::size_t(side.upperarm + kArmBones - 1)];
        CharacterSource character = {.name = BFString(file),
                                     .texture = texture,
                                     .rootBone = side.root,
                                     .points = {{BFString(std::string(side.name) + "handpalm_attachment"),
                                                 hand.translation, hand.rotation, kArmBones}},
                                     .scale = kScale};
        character.AddTubes(arm);
        if (!WriteDataFile(folders.to / "character" / (file + ".chr"), MakeCharacter(character)) ||
            !WriteDataFile(folders.to / "character" / (std::string(side.root) + ".skl"),
                           MakeArmSkeleton(side))) {
            return false;
        }
    }
    return true;
}

bool MakeFirstPerson(const DataFolders& folders)
{
    BFXMLDocument document, models;
    const BFXMLTag* const source =
        ParseSource(folders.from / "sample-src/firstperson.xml", "FirstPerson", document);
    const BFXMLTag* const things = ParseSource(folders.from / "sample-src/models.xml", "Models", models);
    const std::vector<SkeletonBone> bones = {{"fp_item", -1, {}}, {"magazine", 0, {}}};
    if (!source || !things || !WriteDataFile(folders.to / "character/fp_item.skl", MakeSkeleton(bones))) {
        return false;
    }
    for (const BFXMLTag& tag : source->Children()) {
        if (tag.GetName() == "Item") {
            if (!MakeItem(tag, *things, folders)) {
                return false;
            }
            continue;
        }
        SetMaker set;
        for (const BFXMLTag& child : tag.Children()) {
            set.Add(child);
        }
        if (!set.Write(GetText(tag, "name").GetText(), folders)) {
            return false;
        }
    }
    return true;
}
