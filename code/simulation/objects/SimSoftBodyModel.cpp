// The model of cloth: its bones define the simulated points, and then follow them.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/animation/CharacterLoader.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr float kRaise = 0.1f;

// "yard_<sb>flag02(1)" uses flag.chr.
BFString GetModelName(const BFString& actor)
{
    constexpr std::string_view kTag = "<sb>";
    const std::size_t tag = actor.View().find(kTag);
    const std::string_view name = actor.View().substr(tag == std::string_view::npos ? 0 : tag + kTag.size());
    return BFString(name.substr(0, name.find_first_of("0123456789()"))) + ".chr";
}

void ShowBothSides(BFSkinnedModel& model)
{
    BFRenderer* const renderer = BFRenderer::Get();
    for (std::uint32_t i = 0; renderer && i < model.GetSubMeshCount(); ++i) {
        BFGeometry& part = *model.GetSubMesh(i);
        if (part.GetMaterial()) {
            BFPCMaterialDescEx look;
            part.GetMaterial()->WriteToDesc(look);
            look.mCullMode = BFPCStateWords::kCullNone;
            part.SetMaterial(renderer->FindOrCreateMaterial(look).Get());
        }
    }
}

BFQuaternion TurnFromTo(const BFVector3& from, const BFVector3& to)
{
    return from.IsZero() || to.IsZero()
               ? BFQuaternion()
               : BFQuaternion().SetFromTwoVectors(from.GetNormalized(), to.GetNormalized());
}

} // namespace

SimSoftBody::SimSoftBody() = default;

SimSoftBody::~SimSoftBody()
{
    if (mProxy && mProxy->GetWorld()) {
        mProxy->GetWorld()->Remove(mProxy.Get());
    }
}

void SimSoftBody::InitializeFromMessage(const BFGameMessage& setup)
{
    constexpr BFVector3 kAxis = {1, 0, 0};
    BFString file;
    bool followsWind = false; // unused: no environment wind exists
    float least = 0, most = 0, firstTurn = 0, secondTurn = 0;
    if (!setup.Read(file, mName, mPosition, mOrientation, mSway.mIsOn, followsWind, least, most, firstTurn,
                    secondTurn, mSway.mForcePeriod, mSway.mTurnPeriod, mCollides)) {
        return;
    }
    mSway.mBase = most;
    mSway.mSpan = most - least;
    mSway.mFirst.SetFromAxisAngle(kAxis, firstTurn);
    mSway.mSecond.SetFromAxisAngle(kAxis, secondTurn);
    LoadChrFile();
    CreateMapObject();
    BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(mPosition, false, kRaise);
    if (!room) {
        BFErrorRecord("SimSoftBody::InitializeFromMessage", 525)
            << "Start room not found for actor " << mName << " at position: " << mPosition << '\n';
        return;
    }
    SetRoom(room);
    BuildCloth();
}

bool SimSoftBody::LoadChrFile()
{
    const BFString file = GetModelName(mName);
    BFString rootBone;
    BFMemoryLog::Write("SimSoftBody::LoadChrFile",
                       std::string("SimSoftBody::Load: Memory before ") + file.GetText());
    CharacterLoader loader(1);
    loader.mSharesModels = false; // ShowBothSides changes its material
    mModel = loader.LoadCharacterCHR(file, rootBone);
    if (!mModel) {
        BFString path;
        if (BFFileSystem::Get().FindFile(file, path)) {
            BFErrorRecord("SimSoftBody::LoadChrFile", 699) << "Could not load cloth model: " << path << '\n';
        } else {
            BFErrorRecord("SimSoftBody::LoadChrFile", 742) << "Could not load character: " << file << '\n';
        }
        return false;
    }
    mSkeleton = BFCharacterDataMgr::CreateSkeletonInstance(rootBone);
    if (!mSkeleton || !mModel->SetSkeleton(mSkeleton)) {
        mSkeleton = {};
        BFErrorRecord("SimSoftBody::LoadChrFile", 718)
            << "No associated skeleton found for character " << file << '\n';
        return true;
    }
    mSkeleton->UpdateWorldTree();
    ShowBothSides(*mModel);
    BFMemoryLog::Write("SimSoftBody::LoadChrFile",
                       std::string("SimSoftBody::Load: Memory after  ") + file.GetText());
    return true;
}

void SimSoftBody::CreateMapObject()
{
    const BFRef<BFGroupNode> node = CreateSceneNode();
    if (mModel) {
        node->AddChild(BFRef<BFXformObject>(mModel.Get()));
    }
    if (mSkeleton) {
        for (const BoneTreeNode& bone : mSkeleton->GetBones()) {
            mBox.AddPoint(bone.world.translation);
        }
    }
    node->SetPosition(mPosition);
    node->SetOrientation(mOrientation);
    node->UpdateTransform();
    mNode = node;
    if (!mActor) {
        mActor = &BFMapScene::Get()->CreateActor();
    }
    mActor->mKind = Actor::Kind::WorldNode;
    mActor->mName = mName;
    mActor->mNode = node;
    InvalidateTransform();
}

BFVector3 SimSoftBody::GetBonePoint(std::size_t bone) const
{
    return mPosition + mOrientation.Rotate(mSkeleton->GetBones()[bone].world.translation);
}

// Strands hang side by side from the root bone. With fewer than three, all bones form a single rope.
std::size_t SimSoftBody::GetStrandLength() const
{
    const std::span<const BoneTreeNode> bones = std::as_const(*mSkeleton).GetBones().subspan(1);
    for (std::size_t i = 1; i < bones.size(); ++i) {
        const auto isSibling = [&](const BoneTreeNode& other) { return other.parent == bones[i].parent; };
        if (std::ranges::any_of(bones.subspan(i + 1), isSibling)) {
            return i;
        }
    }
    return bones.size();
}

void SimSoftBody::BuildCloth()
{
    constexpr std::uint32_t kTouched = 0x304, kUntouched = 0x307;
    if (!mSkeleton || mSkeleton->GetBones().size() < 2) {
        return;
    }
    std::vector<BFVector3> points;
    for (std::size_t bone = 1; bone < mSkeleton->GetBones().size(); ++bone) {
        points.push_back(GetBonePoint(bone));
    }
    mCloth.Build(std::move(points), GetStrandLength());
    std::string_view name = mName.View();
    for (std::size_t open = name.find('('); open != name.npos; open = name.find('(')) {
        name.remove_prefix(open + 1);
        AddPin(name.substr(0, name.find(')')));
    }
    PhysWorld& world = *BFSimScene::Get()->GetWorld();
    mGroup = mGroup == 0 ? world.GetFilter()->NextGroup() : mGroup;
    const std::uint32_t word = MakeFilterWord(kClothLayer, mCollides ? kTouched : kUntouched, mGroup);
    mProxy = BFRef<PhysPhantom>::Take(new PhysPhantom(BFBox{mPosition, mPosition}, word));
    Own(*mProxy);
    PlaceProxy();
    if (!HasFlag(kOutOfWorld)) {
        world.Add(mProxy.Get());
    }
}

void SimSoftBody::AddPin(std::string_view name)
{
    constexpr std::string_view kPrefix = "attachment";
    for (const AttachmentPoint& point : mModel->GetAttachmentPoints()) {
        const std::size_t prefix = point.name.View().find(kPrefix);
        if (prefix != std::string_view::npos && point.name.View().substr(prefix + kPrefix.size()) == name) {
            mCloth.AddPin(GetBonePoint(std::max<std::size_t>(point.bones[0], 1)));
            return;
        }
    }
}

void SimSoftBody::PlaceProxy()
{
    constexpr float kMargin = SoftBodyCloth::kRopeRadius; // bullets that pass so close hit a rope
    BFBox box;
    box.SetFromPoints(mCloth.GetPoints());
    const BFVector3 margin = {kMargin, kMargin, kMargin};
    mProxy->SetBox({box.min - margin, box.max + margin});
}

void SimSoftBody::FitBones()
{
    if (!mSkeleton || mCloth.IsEmpty()) {
        return;
    }
    const std::span<BoneTreeNode> bones = mSkeleton->GetBones();
    std::vector<BonePlace> places(bones.size());
    places[0] = bones[0].bind;
    BFVector3 rest, now; // sums of the directions from the root
    for (std::size_t i = 1; i < bones.size(); ++i) {
        const std::size_t parent = bones[i].parent;
        places[i].translation = mOrientation.Conjugate().Rotate(mCloth.GetPoints()[i - 1] - mPosition);
        const BFVector3 way = places[i].translation - places[parent].translation;
        if (parent == 0) {
            rest += bones[i].bind.translation;
            now += way;
        } else {
            places[parent].rotation = TurnFromTo(bones[i].bind.translation, way);
        }
    }
    places[0].rotation = TurnFromTo(rest, now);
    for (std::size_t i = 1; i < bones.size(); ++i) {
        const BonePlace& parent = places[bones[i].parent];
        if (bones[i].end == i + 1) { // the last bone of a strand turns like its parent
            places[i].rotation = parent.rotation;
        }
        const BFQuaternion back = parent.rotation.Conjugate();
        bones[i].local = {back.Rotate(places[i].translation - parent.translation), back * places[i].rotation};
    }
    bones[0].local = places[0];
    mSkeleton->UpdateWorldTree();
}

void SimSoftBody::UpdateVisuals()
{
    constexpr float kLargest = 19.9f;
    if (!mSkeleton || !mModel) {
        return;
    }
    BFSphere bounds = mSkeleton->GetBounds();
    bounds.radius = std::min(bounds.radius, kLargest);
    mModel->SetBounds(bounds);
    mNode->SetPosition(mPosition);
    mNode->UpdateTransform();
    InvalidateTransform();
    mLight.Update(*mNode->AsGroup(), mActor->GetRoom(), mActor->IsVisibleThisFrame());
}

void SimSoftBody::Reseat(const BFVector3& point)
{
    if (!mSkeleton) {
        return;
    }
    mPosition = point;
    for (BoneTreeNode& bone : mSkeleton->GetBones()) {
        bone.local = bone.bind;
    }
    mSkeleton->UpdateWorldTree();
    for (std::size_t i = 0; i < mCloth.GetFreeCount(); ++i) {
        mCloth.SetPoint(i, GetBonePoint(i + 1));
    }
    mCloth.HoldTogether();
}

void SimSoftBody::EnterWorld()
{
    OzeSimController::EnterWorld();
    if (mProxy && !mProxy->GetWorld()) {
        BFSimScene::Get()->GetWorld()->Add(mProxy.Get());
    }
}

void SimSoftBody::LeaveWorld()
{
    OzeSimController::LeaveWorld();
    mSlides.clear();
    if (mProxy && mProxy->GetWorld()) {
        mProxy->GetWorld()->Remove(mProxy.Get());
    }
}

// A cloth created by a saved game only has its name and points.
void SimSoftBody::ReconnectModel()
{
    if (!mCloth.IsEmpty() && mSavedPoints.empty()) {
        return;
    }
    if (mCloth.IsEmpty()) {
        LoadChrFile();
        CreateMapObject();
        BFSimRoom* const room =
            GetRoom() ? GetRoom() : BFSimScene::Get()->FindRoomBelow(mPosition, false, kRaise);
        if (!room) {
            BFErrorRecord("SimSoftBody::ReconnectModel", 3348)
                << "Start room not found for actor " << mName << " at position: " << mPosition << '\n';
            return;
        }
        SetRoom(nullptr);
        SetRoom(room); // again, for its new actor
        BuildCloth();
    }
    const std::size_t count = std::min(mSavedPoints.size(), mCloth.GetPoints().size());
    for (std::size_t i = 0; i < count; ++i) {
        mCloth.SetPoint(i, mSavedPoints[i]);
    }
    if (count > 0 && !mIsFurled) {
        mUnfurlDelay = SoftBodyCloth::kStep; // less gravity than before would make the rope jump up
    }
    mSavedPoints.clear();
    mNode->SetHidden(mIsFurled);
    FitBones();
}

void SimSoftBody::WriteBin(std::ostream& out) const
{
    OzeSimController::WriteBin(out);
    WriteBytes(out, std::uint32_t(mCloth.GetPoints().size()));
    for (const BFVector3& point : mCloth.GetPoints()) {
        WriteBytes(out, point);
    }
    WriteBytes(out, mIsFurled);
    WriteBytes(out, GetRoomID());
}

void SimSoftBody::ReadBin(std::istream& in)
{
    OzeSimController::ReadBin(in);
    if (!in) {
        return;
    }
    mSavedPoints.resize(ReadCount(in, sizeof(BFVector3)));
    for (BFVector3& point : mSavedPoints) {
        ReadFinite(in, point);
    }
    mIsFurled = ReadBytes<std::uint8_t>(in);
    if (BFSimRoom* const room = BFSimScene::Get()->GetRoom(ReadBytes<std::uint16_t>(in))) {
        SetRoom(room);
    }
    if (mCloth.IsEmpty() && !mSavedPoints.empty()) { // the first point serves as the position
        mPosition = mSavedPoints.front();
    } else {
        ReconnectModel();
    }
    if (HasFlag(kOutOfWorld) || !GetRoom()) {
        OzeSimulationMgr::Get()->UnlinkSimObject(*this);
    }
}
