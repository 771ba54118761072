#include "code/shell/player/UICharacterView.h"

#include "code/data/ActorData.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzePlayerLook.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/ShownAttachment.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <cmath>

namespace {

enum Layer : std::uint8_t { kBodyLayer, kArmsLayer, kLayerCount };
enum Model : std::size_t { kBody, kHead };
enum Bone : std::size_t { kHeadBone = 17, kUpperArmBone = 19, kHandBone = 22 };
enum Motion : std::uint16_t { kHoldsRifle = 1, kStands = 7 };

BFRef<BFLightNode> MakeLight(BFLightNode::Kind kind, const BFColor& colour)
{
    const auto light = BFRef<BFLightNode>::Take(new BFLightNode);
    light->mKind = kind;
    light->mAmbient = light->mDiffuse = light->mSpecular = colour;
    light->mLocalDirection = BFVector3{-1, -1, -1}.GetNormalized();
    light->ComputeWorldTransform();
    return light;
}

} // namespace

UICharacterView::UICharacterView(const ActorData& actor)
    : mLights{MakeLight(BFLightNode::kAmbient, {0.5f, 0.52f, 0.56f, 1}),
              MakeLight(BFLightNode::kDirectional, {1.1f, 1.05f, 0.95f, 1})},
      mRoot(CreateSceneNode()), mHand(CreateSceneNode()), mBody(kLayerCount, kHumanScale)
{
    static constexpr const char* kArms[] = {"l_clavicle", "r_clavicle"};
    for (const BFRef<BFLightNode>& light : mLights) {
        mRoot->AddPassEntry(*light, 0);
    }
    mRoot->AddChild(BFRef<BFXformObject>(mHand.Get()));
    mBody.SetMotionTable(&OzeUIDataMgr::Get()->GetHumanMotions());
    if (!mBody.LoadCharacter(actor.GetSecondModelLODName(0), 0, kBody, &actor.mTextures)) {
        return;
    }
    mBody.LoadCharacter(actor.GetModelLODName(0), 0, kHead, &actor.mTextures);
    for (const Model part : {kBody, kHead}) {
        if (BFSkinnedModel* const model = mBody.GetCharacter(0, part)) {
            mRoot->AddChild(BFRef<BFXformObject>(model));
        }
    }
    mFace.SetModels(mBody.GetLevels(0, kHead));
    for (const ActorData::Morph& morph : actor.mMorphs) {
        mFace.SetChannel(mFace.FindTarget(morph.mTarget.View()), morph.mWeight);
    }
    mGear.Load(actor, mRoot, mBody);
    mBody.SetLayerBones(kArmsLayer, kArms);
    mBody.GetLayer(kArmsLayer).mIsExclusive = true;
    mBody.PlayMotion(kStands, MotionBlendRequest::Build(kBodyLayer, true, true, 0));
    Move();
}

UICharacterView::~UICharacterView() = default;

std::unique_ptr<UICharacterView> UICharacterView::LoadUICharacter(const BFString& modelFile,
                                                                  const BFString& gameFile)
{
    const BFRef<ActorData> actor =
        modelFile.IsEmpty() ? BFRef<ActorData>() : OzeDataMgr::Get()->GenerateActorData(modelFile, gameFile);
    return actor ? std::make_unique<UICharacterView>(*actor) : nullptr;
}

std::unique_ptr<UICharacterView> UICharacterView::LoadCustomCharacter(const OzePlayerLook& look)
{
    if (!look.mIsCustom) {
        return LoadUICharacter(look.mModelSet, look.mGameSet);
    }
    OzePlayerLook corrected = look;
    const BFRef<ActorData> actor = OzeDataMgr::Get()->GenerateMPActorData(corrected);
    return actor ? std::make_unique<UICharacterView>(*actor) : nullptr;
}

void UICharacterView::LoadUIGunModel(const BFString& name, std::uint32_t configuration)
{
    if (mGun) {
        mHand->RemoveChild(*mGun);
        ShowAttachment(*mHand, nullptr);
        mGun = {};
    }
    const BFRef<BFDataFile> file = OzeDataMgr::Get()->GetDataFilePtr(GunFile::kClassID, name);
    if (!file || !mBody.GetSkeleton()) {
        return;
    }
    const auto gun = BFRef<Firearm>::Take(new Firearm);
    gun->SetGun(file, configuration);
    mGun = gun->GetModel();
    if (!mGun) {
        BFErrorRecord("OzeUIMgr::LoadUIGunModel", 1407)
            << "OzeUIMgr: Could not load gun model: " << name << '\n';
        return;
    }
    mHand->AddChild(BFRef<BFXformObject>(mGun.Get()));
    ShowAttachment(*mHand, gun.Get());
    mBody.PlayMotion(kHoldsRifle, MotionBlendRequest::Build(kArmsLayer, true, true, 0));
}

void UICharacterView::FrameCharacter(Target target, float distance)
{
    constexpr float kLowered = 0.25f;
    const SkeletonInstance* const skeleton = mBody.GetSkeleton();
    if (!skeleton) {
        return;
    }
    const std::size_t bone = target == Target::Whole ? 0 : target == Target::Face ? kHeadBone : kUpperArmBone;
    BFVector3 point = skeleton->GetBones()[bone].world.translation;
    if (target == Target::Whole) {
        point.z -= kLowered;
    }
    const BFVector3 side = target == Target::Arm ? BFVector3{0.1f, -1, 0.05f} : BFVector3{1, -0.1f, 0.05f};
    mCamera.SetLookAt(point + kHumanScale * distance * side.GetNormalized(), point, {0, 0, 1});
}

void UICharacterView::Move()
{
    const BFTimer& timer = BFClockMgr::Get()->GetSystemTimer(); // also runs while the game is paused
    mBody.Update(timer.GetFrameTime(), false, nullptr);
    mBody.EvaluatePose();
    mBody.ApplyBoneOverrides();
    mBody.UpdateModelBounds();
    mFace.Update(timer.GetTime());
    mGear.Place(mBody);
    const BonePlace& hand = mBody.GetSkeleton()->GetBones()[kHandBone].world;
    mHand->SetPosition(hand.translation);
    mHand->SetOrientation(hand.rotation);
    mRoot->UpdateTransform();
}

void UICharacterView::DrawCharacterView(const BFArea& place)
{
    constexpr float kHeight = 0.78f; // height of the visible area at a distance of 1
    if (!mBody.GetSkeleton() || place.left < 0 || place.top < 0 || place.right > 1 || place.bottom > 1) {
        return; // the page is still sliding in
    }
    Move();
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const BFArea& view = screen.view;
    mCamera.mViewport = {
        view.left + place.left * screen.GetViewWidth(), view.left + place.right * screen.GetViewWidth(),
        view.top + place.top * screen.GetViewHeight(), view.top + place.bottom * screen.GetViewHeight()};
    const BFRect& port = mCamera.mViewport;
    mCamera.mAspect = (port.maxX - port.minX) / (port.maxY - port.minY);
    mCamera.mFieldOfView = 2 * std::atan(kHeight / 2 * mCamera.mAspect);
    mCamera.mNear = 0.1f;
    mCamera.mFar = 20;
    mCamera.UpdateMatrices();

    BFDisplayMgr& display = *BFDisplayMgr::Get();
    mCamera.Apply();
    display.GetRenderer()->Clear(gfx::ClearDepth, 0);
    mRoot->Draw(mCamera, 0);
    display.GetOverlayCamera().Apply();
    display.GetRenderer()->Begin2DPass();
}
