// Collision shapes, which stop people at walls and detect the doors and openings that they touch.
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/HumanTarget.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::uint32_t kPersonRayCategories = 7; // rays cast by people pass through these shapes

struct DoorCollector : PhysHitCollector {
    explicit DoorCollector(std::vector<std::int32_t>& found) : doors(found) {}
    bool AcceptObject(const PhysCollidable& object) override
    {
        return GetLayer(object.GetFilterWord()) == kDoorLayer;
    }
    void AddHit(const PhysHit& hit) override
    {
        const auto* const door = dynamic_cast<OzeSimController*>(BFSimEntity::GetOwner(*hit.object));
        if (door && door->GetClassID() == SimDoor::kClassID &&
            std::ranges::count(doors, door->GetObjectID()) == 0) {
            doors.push_back(door->GetObjectID());
        }
    }

    std::vector<std::int32_t>& doors;
};

} // namespace

void SimHuman::CreatePhysicsObjects()
{
    PhysWorld* const world = BFSimScene::Get() ? BFSimScene::Get()->GetWorld() : nullptr;
    if (mBody.mProxy || !world) {
        return;
    }
    const std::uint32_t group = world->GetFilter() ? world->GetFilter()->NextGroup() : 0;
    mBody.mFilterWord = MakeFilterWord(kProxyLayer, kPersonRayCategories, group);
    mBody.mShape = BFRef<PhysCapsule>::Take(new PhysCapsule({}, {0, 0, 1}, kHumanRadius));
    mBody.mSideShape = BFRef<PhysCapsule>::Take(new PhysCapsule({}, {0, 0, 1}, kSideRadius));
    mBody.mRadius = kHumanRadius;
    mBody.mPhantom =
        BFRef<PhysPhantom>::Take(new PhysPhantom(mBody.mShape.Get(), mBody.mFilterWord, {GetPosition(), {}}));
    Own(*mBody.mPhantom);
    mBody.mPhantom->SetProperty(kCrossesPortalsProperty, mBody.mPhantom.Get());
    mBody.mReach =
        BFRef<PhysPhantom>::Take(new PhysPhantom(BFBox{GetPosition(), GetPosition()}, mBody.mFilterWord));
    mBody.mTarget = HumanTarget::Create(group);
    Own(*mBody.mTarget);
    AddPhysicsObjects();
    mBody.mProxy = BFRef<PhysCharacterProxy>::Take(new PhysCharacterProxy(
        {.position = GetPosition(), .up = OzeGameConstants::kUp, .phantom = mBody.mPhantom.Get()}));
    mBody.mProxy->SetCollector(&mBody.mContacts);
    mBody.mProxy->SetListener(&mBody.mContacts);
    UpdateProxyShape();
}

void SimHuman::AddPhysicsObjects()
{
    PhysWorld* const world = BFSimScene::Get() ? BFSimScene::Get()->GetWorld() : nullptr;
    if (mBody.mPhantom && world && !mBody.IsInPhysicsWorld()) {
        world->Add(mBody.mPhantom.Get());
        world->Add(mBody.mReach.Get());
        world->Add(mBody.mTarget.Get());
    }
}

void SimHuman::RemovePhysicsObjects()
{
    if (mBody.IsInPhysicsWorld()) {
        PhysWorld* const world = mBody.mPhantom->GetWorld();
        world->Remove(mBody.mPhantom.Get());
        world->Remove(mBody.mReach.Get());
        world->Remove(mBody.mTarget.Get());
    }
}

void SimHuman::ReleasePhysicsObjects()
{
    RemovePhysicsObjects();
    mBody.mProxy = {};
    mBody.mPhantom = mBody.mReach = mBody.mTarget = {};
    mBody.mShape = mBody.mSideShape = {};
}

// The capsule leans with the back, and ends above the feet to leave room for steps.
void SimHuman::UpdateProxyShape()
{
    constexpr float kBack = 0.47175f, kRaise = 0.05f, kLegs = 0.95f, kBentLegs = 0.35f;
    const float height = GetHeight(), legs = GetStance() == kStanding ? kLegs : kBentLegs;
    const BFVector3 back = GetBonePoint(HumanBone::Neck) - GetBonePoint(HumanBone::Pelvis);
    BFVector3 top = back.GetNormalized() * kBack;
    top.z = std::min(top.z + kRaise, height / 2 - mBody.mRadius);
    PhysCapsule* const shape = (mBody.mRadius == kHumanRadius ? mBody.mShape : mBody.mSideShape).Get();
    shape->SetPoints({0, 0, kRaise - legs * kHumanScale / 2}, top);
    mBody.mPhantom->SetShape(shape);
    if (std::exchange(mBody.mHeight, height) != height) {
        PlaceProxy(mState.mControls.mPosition);
    }
}

void SimHuman::SetSideShape(bool on)
{
    const float radius = on ? kSideRadius : kHumanRadius;
    if (GetStance() == kStanding && mBody.mProxy && radius != mBody.mRadius) {
        mBody.mRadius = radius;
        UpdateProxyShape();
        FitIntoGap();
    }
}

void SimHuman::FitIntoGap()
{
    if (mBody.IsInPhysicsWorld() && mBody.mRadius == kHumanRadius && mBody.mProxy->IsWedged()) {
        mBody.mRadius = kSideRadius;
        UpdateProxyShape();
    }
}

void SimHuman::PlaceProxy(const BFVector3& feet)
{
    mBody.mProxy->SetPosition(feet + BFVector3{0, 0, mBody.mHeight / 2 + kFloorGap});
}

// People who were dead when the game was saved have no proxy.
BFVector3 SimHuman::GetFeetPosition() const
{
    if (!mBody.mProxy) {
        return mState.mControls.mPosition;
    }
    return mBody.mProxy->GetPosition() - BFVector3{0, 0, mBody.mHeight / 2 + kFloorGap};
}

void SimHuman::UpdateBodyPhantom()
{
    constexpr float kWidth = 1.35f, kAhead = 0.65f, kHalfHeight = 0.9f * kHumanScale;
    if (!mBody.IsInPhysicsWorld()) {
        return;
    }
    const float radius = mBody.mRadius * kHumanScale;
    const BFVector3 ahead = BFVector3{GetViewDirection().x, GetViewDirection().y, 0}.GetNormalized();
    const BFVector3 centre = mBody.mProxy->GetPosition() + ahead * (kAhead * radius * kHumanScale);
    const BFVector3 reach = {kWidth * radius * kHumanScale, kWidth * radius * kHumanScale, kHalfHeight};
    mBody.mReach->SetBox({centre - reach - BFVector3{0, 0, radius}, centre + reach});
    const PhysTransform place = {GetPosition(), GetOrientation()};
    if (PhysShape* const limbs = mMixer ? mMixer->GetRagdoll().GetShape() : nullptr) {
        if (mBody.mTarget->GetShape() != limbs) {
            mBody.mTarget->SetShape(limbs);
        }
        mBody.mTarget->SetTransform(place);
    } else {
        HumanTarget::Place(*mBody.mTarget, place, GetStance() != kStanding);
    }
    if (IsHeavyTestDue()) {
        mBody.mTouchedDoors.clear();
        DoorCollector collector(mBody.mTouchedDoors);
        mBody.mReach->GetOverlaps(collector, false);
        mBody.mTouchedPeople = std::exchange(mBody.mContacts.mPeople, {});
        HeedOtherClimbers();
    }
}

bool SimHuman::EnterPortal(BFSimPortal& portal)
{
    constexpr std::size_t kMostPortals = 2;
    std::vector<BFSimPortal*>& portals = mStride.mPortals;
    if (portals.size() == kMostPortals || std::ranges::count(portals, &portal) > 0) {
        return false;
    }
    portals.push_back(&portal);
    return true;
}

void SimHuman::LeavePortal(BFSimPortal& portal)
{
    std::erase(mStride.mPortals, &portal);
}
