#include "code/simulation/objects/SimExplosive.h"

#include "code/main/OzeDataMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "platform/physics/PhysPhantom.h"

namespace {

constexpr std::array<std::uint16_t, 4> kHeard = {kMsgPlaceExplosive, kMsgTriggerExplosive, kMsgPickUpObject,
                                                 kMsgSetLaserBeam};

} // namespace

SimExplosive::SimExplosive() = default;

SimExplosive::~SimExplosive()
{
    RemoveBeam();
}

bool SimExplosive::IsOnDoor() const
{
    return GetItemClass() == ItemClass::BreachingCharge || GetItemClass() == ItemClass::LockFuser;
}

bool SimExplosive::IsOfPlacer() const
{
    return IsOnDoor() || GetItemClass() == ItemClass::Claymore;
}

std::uint32_t SimExplosive::GetCollisionCategories() const
{
    constexpr std::uint32_t kLetsAllThrough = kLetsShotsThrough | kLetsLooksThrough;
    return GetItemClass() == ItemClass::ProximityMine ? mCategories | kProp | kLetsAllThrough
                                                      : mCategories | kProp;
}

BFLayer SimExplosive::GetCollisionLayer() const
{
    return GetItemClass() == ItemClass::ProximityMine ? kLooseLayer : kChargeLayer;
}

void SimExplosive::PrepareBody(PhysBodyInfo& info, bool) const
{
    info.motion = PhysMotion::Keyframed; // until a mine jumps
}

void SimExplosive::InitializeFromMessage(const BFGameMessage& setup)
{
    BFString file;
    BFVector3 position;
    BFQuaternion orientation;
    float fuse = -1;
    bool isPooled = false;
    if (!setup.Read(mName, file, position, orientation, mPlacementTime, mPlacer, mTarget, fuse, isPooled)) {
        return;
    }
    SetFuse(fuse);
    SetFlag(kFromPool, isPooled);
    mLastTriggerCheck = BFClockMgr::Get()->GetTime();
    mFile = OzeDataMgr::Get()->FindDataFile<HandHeldItemFile>(file);
    if (!mFile || !InitializeExplosiveModel()) {
        BFErrorRecord("SimExplosive::InitializeFromMessage")
            << "Could not initialize models for hand held item index (" << file << ")\n";
        mFile = {};
        SetFlag(kOutOfWorld, true);
        return;
    }
    PlaceNode(position, orientation);
    if (!InitializeModels()) {
        BFErrorRecord("SimExplosive::InitializeFromMessage")
            << "Error initializing sim dynamic data [" << mName << "]\n";
        return;
    }
    if (!isPooled) {
        LinkToPlacer();
        Settle();
    }
    ResolveDebris();
    CreatePhysics();
    if (isPooled) {
        RemoveStateBodies();
        SetFlag(kOutOfWorld, true);
    }
}

void SimExplosive::Reset()
{
    SimDynamic::Reset();
    mDetonationTime = -1;
    mHasDetonated = mIsBeamSet = false;
    RemoveBeam();
}

void SimExplosive::LeaveWorld()
{
    OzeSimController::LeaveWorld();
    RemoveStateBodies();
    DetachFromTarget();
    UnlinkFromPlacer();
    RemoveBeam();
    mSound.Release();
    mIsArmingHeard = false;
}

void SimExplosive::Update()
{
    if (std::exchange(mIsLinkPending, false)) {
        LinkToPlacer();
    }
    SimDynamic::Update();
    if (HasFlag(kOutOfWorld)) {
        return;
    }
    if (GetItemClass() == ItemClass::BreachingCharge || mDetonationTime > 0) {
        CheckFuse();
    } else {
        UpdateTrap();
    }
    if (GetItemClass() == ItemClass::ProximityMine) {
        FollowJump();
    }
}

void SimExplosive::OnTouched(const DamageInfo& damage)
{
    if (HasFlag(kDestroyed)) {
        return;
    }
    constexpr std::uint16_t kIsBrokenOff = 0x40; // together with its door
    const ItemClass kind = GetItemClass();
    const bool goesOff =
        kind == ItemClass::Claymore || kind == ItemClass::BreachingCharge || kind == ItemClass::LaserTripmine;
    if (goesOff && !mHasDetonated && !(damage.mKind & kIsBrokenOff) && IsAuthority(kPlayersTeam)) {
        SendMessageToTeamMask0(kPlayersTeam, kMsgTriggerPlacedObject, GetObjectID(), -1);
    }
    UnlinkFromPlacer();
    mSound.Release();
    SetFlag(kChanged, true);
    SimDynamic::OnTouched(damage);
}

void SimExplosive::RegisterMessageHandlers()
{
    SimDynamic::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimExplosive::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    SimDynamic::UnregisterMessageHandlers();
}

void SimExplosive::HandleMessage(const BFGameMessage& message)
{
    switch (message.GetID()) {
    case kMsgPlaceExplosive:
        HandlePlace(message);
        break;
    case kMsgTriggerExplosive:
        HandleTrigger();
        break;
    case kMsgPickUpObject:
        if (IsUsable()) { // the user takes the charge
            PostMessageToTeamMask0(kPlayersTeam, kMsgLeaveWorld, GetObjectID());
        }
        break;
    case kMsgSetLaserBeam:
        HandleBeam(message);
        break;
    default:
        SimDynamic::HandleMessage(message);
    }
}

void SimExplosive::WriteBin(std::ostream& out) const
{
    (mFile ? mFile->GetKey() : BFString()).WriteBin(out);
    WriteBytes(out, mPlacementTime);
    WriteBytes(out, mDetonationTime);
    WriteBytes(out, mLastTriggerCheck);
    WriteBytes(out, mPlacer);
    WriteBytes(out, mTarget);
    WriteBytes(out, std::uint8_t(GetRoom() != nullptr));
    WriteBytes(out, std::uint8_t(mHasDetonated));
    WriteBytes(out, GetPosition());
    WriteBytes(out, GetOrientation());
    SimDynamic::WriteBin(out);
}

void SimExplosive::ReadBin(std::istream& in)
{
    BFString file;
    file.ReadBin(in);
    ReadFinite(in, mPlacementTime);
    ReadFinite(in, mDetonationTime);
    ReadFinite(in, mLastTriggerCheck);
    ReadBytes(in, mPlacer);
    ReadBytes(in, mTarget);
    const bool isPlaced = ReadBytes<std::uint8_t>(in);
    mHasDetonated = ReadBytes<std::uint8_t>(in);
    const auto position = ReadFinite<BFVector3>(in);
    const auto orientation = ReadFinite<BFQuaternion>(in);
    mIsLinkPending = mPlacer != -1;
    mFile = OzeDataMgr::Get()->FindDataFile<HandHeldItemFile>(file);
    if (mStates.empty()) { // the charge exists only in the saved game
        if (!mFile || !InitializeExplosiveModel()) {
            mNode = CreateSceneNode(); // the rest of the record still has to be read
        }
        PlaceNode(position, orientation);
        if (!InitializeModels()) {
            BFErrorRecord("SimExplosive::ReadBin") << "Error initializing controller [" << mName << "]\n";
        }
        ResolveDebris();
        CreatePhysics();
    }
    PlaceNode(position, orientation);
    if (isPlaced) {
        SettleInWorld();
    }
    AttachToTarget();
    SimDynamic::ReadBin(in);
    if (GetItemClass() == ItemClass::LockFuser) {
        SetupFuserNodes();
        ShowFuser(mHasDetonated);
    }
}
