// The models of the flag, and its state in saved games.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/PlayerInView.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/ModelTextures.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/view/BFSurface.h"
#include "common/code/simcore/BFSimScene.h"

SimCTFObject::SimCTFObject() = default;

SimCTFObject::~SimCTFObject() = default;

void SimCTFObject::InitializeFromMessage(const BFGameMessage& setup)
{
    SimManipulatableObject::InitializeFromMessage(setup);
    if (mStates.empty()) {
        return;
    }
    mHomePosition = GetPosition();
    mHomeRotation = GetOrientation();
    mHomeRoom = GetRoom();
}

void SimCTFObject::AttachParts()
{
    SetupFlagModel();
    SetupGoalIcon();
}

void SimCTFObject::SetupFlagModel()
{
    BFGroupNode& model = *mNode->AsGroup();
    BFVector3 first, second, back;
    model.GetHelperPointPosition("flag0", first);
    model.GetHelperPointPosition("flag1", second);
    model.GetHelperPointPosition("character_attach", back);
    mCarryDistance = back.Length();
    mFlagNode = mFlagNode ? mFlagNode : LoadThingModel("flag_morph1.pob");
    if (mFlagNode) {
        model.AddChild(BFRef<BFXformObject>(mFlagNode.Get()));
        mFlagNode->SetPosition((first + second) / 2);
        model.UpdateTransform();
    }
}

void SimCTFObject::SetupGoalIcon()
{
    if (!mGoalIcon) {
        mGoalIcon = LoadThingModel("multiplayer_goal_icon.pob");
    }
    if (mGoalIcon) {
        mNode->AsGroup()->AddChild(BFRef<BFXformObject>(mGoalIcon.Get()));
        mNode->UpdateTransform();
    }
}

void SimCTFObject::ShowGoalIcon(bool on)
{
    if (mGoalIcon) {
        mGoalIcon->SetHidden(!on);
    }
}

void SimCTFObject::Activate()
{
    SimManipulatableObject::Activate();
    LoadSkins();
    UpdateSkin();
}

void SimCTFObject::LoadSkins()
{
    if (!mFlagNode || mSkins[kNeutral]) {
        return;
    }
    if (const std::vector<ModelTexture> textures = CollectTextures(*mFlagNode); !textures.empty()) {
        mSkins = {BFRef<BFSurface>(textures[0].texture), LoadTexture("ctf_corvale.bfb"),
                  LoadTexture("ctf_merc.bfb")};
    }
}

void SimCTFObject::UpdateSkin()
{
    const std::int32_t team = mCarrierID < 0 ? -1 : GetCarrierTeam();
    const BFRef<BFSurface>& skin = mSkins[team == kFirstTeam || team == kSecondTeam ? std::size_t(team) : 0];
    const std::vector<ModelTexture> textures =
        mFlagNode && skin ? CollectTextures(*mFlagNode) : std::vector<ModelTexture>();
    if (!textures.empty()) {
        SetTexture(*textures[0].part, *skin);
    }
}

// The flag is hidden from a carrier in first-person view.
void SimCTFObject::UpdateVisuals()
{
    if (const SimHuman* const carrier = GetCarryingHuman()) {
        const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(GetPlayerInView());
        FollowCarrier(*carrier);
        mNode->SetHidden(camera && camera->GetMode() == SimCamera::kEyes && camera->GetHuman() == carrier);
    }
    if (mFlagNode) {
        OzeDisplayMgr::AdvanceNodeAnimations(*mFlagNode, mWaveTime, true);
    }
    SimManipulatableObject::UpdateVisuals();
}

float SimCTFObject::GetMotionLevel() const
{
    return std::min(mWaveSpeed / 2, 1.0f);
}

void SimCTFObject::CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const
{
    if (mCarrierID >= 0 || !mFlagNode) {
        OzeSimController::CollectSceneNodes(nodes);
    } else {
        nodes.push_back(mFlagNode.Get());
    }
}

void SimCTFObject::WriteBin(std::ostream& out) const
{
    SimManipulatableObject::WriteBin(out);
    WriteBytes(out, mHomePosition);
    WriteBytes(out, mHomeRotation);
    WriteBytes(out, mLastTouchCheck);
    WriteBytes(out, mCarrierID);
    WriteBytes(out, mDropped);
    WriteBytes(out, mReturnWarned);
    WriteBytes(out, mDropTime);
    WriteBytes(out, mCarrierItem);
    WriteBytes(out, mWaveTime);
}

void SimCTFObject::ReadBin(std::istream& in)
{
    SimManipulatableObject::ReadBin(in);
    if (!in) {
        return;
    }
    ReadFinite(in, mHomePosition);
    ReadFinite(in, mHomeRotation);
    ReadFinite(in, mLastTouchCheck);
    ReadBytes(in, mCarrierID);
    mDropped = ReadBytes<std::uint8_t>(in);
    mReturnWarned = ReadBytes<std::uint8_t>(in);
    ReadFinite(in, mDropTime);
    ReadBytes(in, mCarrierItem);
    mHomeRoom = BFSimScene::Get()->FindRoomBelow(mHomePosition);
    ReadFinite(in, mWaveTime);
    ShowGoalIcon(mCarrierID < 0);
    SetFlag(kActivates, true); // updates the skin later, as the carrier may not exist yet
}
