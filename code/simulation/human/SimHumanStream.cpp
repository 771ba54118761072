// Saves and loads people.
#include "code/data/CharacterGameSetFile.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/simcore/BFSimScene.h"

#include <cmath>

namespace {

constexpr std::uint16_t kNoRoom = 0xFFFF;

enum HumanFlag : std::uint16_t {
    kIsSeated = 0x1,
    kShowsWeapon = 0x2,
    kShowsItem = 0x4,
    kHasNightVision = 0x8,
    kIsZoomed = 0x20,
    kHoldsBreath = 0x40,
    kHoldsPlace = 0x80,
    kHoldsPosture = 0x100,
    kHasOwnArms = 0x200, // first-person arms
    kIsScoped = 0x400,
    kIsPlayerSeated = 0x800,
    kIsAlert = 0x1000,
    kHadSpecialVision = 0x2000,
    kIsRecharging = 0x4000,
    kIsDead = 0x8000
};

void ExchangeRoom(BFBinaryExchange& stream, BFSimRoom*& room)
{
    std::uint16_t id = room ? room->GetID() : kNoRoom;
    stream(id);
    if (stream.IsReading()) {
        room = BFSimScene::Get()->GetRoomByID(id);
    }
}

void ExchangeLife(BFBinaryExchange& stream, HumanLife& life)
{
    stream(life.mKiller, life.mKillKind, life.mHitNormal, life.mHitBone);
    stream.Fill<std::int32_t>();
    stream(life.mTimeOfDeath, life.mIsLedByAI, life.mVelocity, life.mStunStart, life.mStunLength,
           life.mHitKind);
    stream.Fill<std::int32_t>();
    stream(life.mIsLedByAI);
    stream.Fill<std::int32_t>();
    stream.Fill<std::uint8_t>(2);
}

// The small values of a memory share one word. An object heard while in sight has a kind of its own there.
void ExchangeMemory(BFBinaryExchange& stream, Awareness& memory)
{
    constexpr std::uint32_t kKind = 7, kHeardInSight = 4, kConfidenceBit = 3, kDetailBit = 5, kIsNews = 0x400,
                            kIsPartlySeen = 0x800, kPartsBit = 13;
    const bool isHeardInSight = memory.mKind == Awareness::kHeard && memory.IsIn(Awareness::kInSight);
    std::uint32_t word = (isHeardInSight ? kHeardInSight : memory.mKind) |
                         std::uint32_t(memory.mConfidence) << kConfidenceBit |
                         std::uint32_t(memory.mDetail) << kDetailBit | (memory.mIsHandled ? 0 : kIsNews) |
                         (memory.IsIn(Awareness::kInFullSight) ? 0 : kIsPartlySeen) |
                         std::uint32_t(memory.mParts) << kPartsBit;
    std::uint32_t room = memory.mRoom ? memory.mRoom->GetID() : kNoRoom;
    stream.Fill<std::uint32_t>(4);
    stream(memory.mPosition, memory.mTime, memory.mNoticeTime);
    stream.As<std::int32_t>(memory.mLoudness);
    stream(room, word, memory.mObject, memory.mCause);
    if (!stream.IsReading()) {
        return;
    }
    const std::uint32_t kind = word & kKind;
    const bool isInSight = kind >= kHeardInSight;
    memory.mKind = Awareness::Kind(kind == kHeardInSight ? Awareness::kHeard : kind);
    memory.mConfidence = std::uint8_t(word >> kConfidenceBit & 3);
    memory.mDetail = Awareness::Detail(word >> kDetailBit & 15);
    memory.mIsHandled = (word & kIsNews) == 0;
    memory.mParts = std::uint8_t(word >> kPartsBit & 63);
    memory.mRoom = BFSimScene::Get()->GetRoomByID(std::uint16_t(room));
    memory.mLists =
        std::uint8_t(!isInSight                    ? kind == Awareness::kHeard ? Awareness::kNoises : 0
                     : (word & kIsPartlySeen) != 0 ? Awareness::kInSight
                                                   : Awareness::kInSight | Awareness::kInFullSight);
}

void ExchangeMemories(BFBinaryExchange& stream, std::pmr::list<Awareness>& memories)
{
    constexpr std::uint32_t kMemorySize = 56;
    bool isInUse = true;
    stream(isInUse);
    memories.resize(stream.Count(memories.size(), kMemorySize));
    for (Awareness& memory : memories) {
        ExchangeMemory(stream, memory);
    }
}

// One word: the number of the voice, then a bit for each of these flags. It is 0 in older saved games.
void ExchangeVoice(BFBinaryExchange& stream, HumanVoice& voice, bool& isMale)
{
    constexpr std::uint32_t kNumber = 3, kFirstBit = 2;
    bool isFemale = !isMale;
    const std::array bits = {&isFemale, &voice.mIsMourned, &voice.mWasSeenDead, &voice.mHasSeenSquad,
                             &voice.mHasSaidFollow};
    auto word = std::uint32_t(voice.mNumber) & kNumber;
    for (std::size_t i = 0; i < bits.size(); ++i) {
        word |= std::uint32_t(*bits[i]) << (kFirstBit + i);
    }
    stream(word);
    if (!stream.IsReading() || word == 0) {
        return;
    }
    for (std::size_t i = 0; i < bits.size(); ++i) {
        *bits[i] = (word >> (kFirstBit + i) & 1) != 0;
    }
    voice.mNumber = std::max(std::int32_t(word & kNumber), 1);
    isMale = !isFemale;
}

// An item that is just being thrown, and how long it was held. Players get it back, like any item in use.
void ExchangeThrow(BFBinaryExchange& stream, SimHuman& human)
{
    auto* const item = dynamic_cast<ProjectileItem*>(human.mInventory.GetCurrentItem());
    const bool isKept = item && !human.IsLocalPlayerControlled();
    HumanHands::Throw way = isKept ? human.mHands.mThrow : HumanHands::kNoThrow;
    float holdTime = isKept ? item->GetHoldTime() : 0;
    stream.As<std::uint32_t>(way);
    stream(holdTime);
    stream.Fill<float>();
    if (stream.IsReading() && item) {
        human.mHands.mThrow = way;
        item->SetHoldTime(holdTime);
    }
}

// The saved state has only a byte for each angle. This restores the exact direction of view.
void LookAsBefore(HumanControls& controls, const HumanView& view, const BFQuaternion& orientation)
{
    constexpr float kMostLost = 0.025f; // radians
    const auto restore = [](float& angle, float exact) {
        if (std::abs(std::remainder(exact - angle, 2 * kBFPi)) < kMostLost) {
            angle = exact;
        }
    };
    restore(controls.mBodyYaw, YawOf(orientation.Rotate(OzeGameConstants::kForward)));
    restore(controls.mAimYaw, view.mYaw);
    restore(controls.mAimPitch, view.mPitch);
}

std::uint16_t GetFlags(const SimHuman& human)
{
    const bool isPlayer = human.IsLocalPlayerControlled();
    const HumanVision& vision = human.mVision;
    const std::pair<HumanFlag, bool> kFlags[] = {
        {kIsSeated, human.mSeat.IsTaken()},
        {kShowsWeapon, bool(human.mHands.mWeaponNode)},
        {kShowsItem, human.mHands.mItemNode && !isPlayer},
        {kHasNightVision, vision.mMode == HumanVision::kNight},
        {kIsZoomed, human.mView.mIsZoomed},
        {kHoldsBreath, human.mView.mHoldsBreath},
        {kHoldsPlace, human.mCover.mIsHeld},
        {kHoldsPosture, human.mCover.mPosture},
        {kHasOwnArms, isPlayer},
        {kIsScoped, human.mView.mIsScoped},
        {kIsPlayerSeated, human.mSeat.mIsPlayerSeated},
        {kIsAlert, human.mSenses.mIsAlert},
        {kHadSpecialVision, vision.mMode == HumanVision::kSpecial},
        {kIsRecharging, vision.mIsRecharging},
        {kIsDead, human.IsDead()},
    };
    std::uint16_t word = 0;
    for (const auto& [flag, isSet] : kFlags) {
        word = std::uint16_t(word | (isSet ? flag : 0));
    }
    return word;
}

bool HasModels(const ActorData& actor)
{
    return actor.GetSecondModelLODCount() > 0 && (actor.mHeadModel.IsEmpty() || actor.GetModelLODCount() > 0);
}

// If models are missing, as when a mod is off, uses those of someone else, preferably of the same side.
void FindLooks(ActorData& actor)
{
    if (actor.mBodyModel.IsEmpty() || HasModels(actor)) {
        return;
    }
    const OzeDataMgr& data = *OzeDataMgr::Get();
    const std::vector<BFString> games = data.GetKeys(CharacterGameSetFile::kClassID);
    const BFString side = actor.mSide == ActorSide::Corvale   ? "r_"
                          : actor.mSide == ActorSide::Hostage ? "h_"
                                                              : "e_";
    std::vector<BFString> looks = data.GetKeys(CharacterModelSetFile::kClassID);
    std::ranges::stable_partition(looks, [&](const BFString& key) { return key.StartsWith(side); });
    for (const BFString& key : looks) {
        const BFRef<ActorData> other = data.GenerateActorData(key, games.empty() ? BFString() : games[0]);
        if (other && HasModels(*other)) {
            actor.mHeadModel = other->mHeadModel;
            actor.mBodyModel = other->mBodyModel;
            actor.mBodyFPModel = other->mBodyFPModel;
            actor.mTextures = other->mTextures;
            actor.mAttachments = other->mAttachments;
            actor.mMorphs = other->mMorphs;
            return;
        }
    }
}

} // namespace

// Reads or writes the fields before the motions. ExchangeDevices does so for those after them.
void SimHuman::ExchangeSelf(BFBinaryExchange& stream)
{
    BFSimRoom* room = GetRoom();
    BFQuaternion orientation = GetOrientation();
    stream(mSenses.mHearingThreshold, mPoints.mHead);
    stream.Fill<std::int32_t>(1, -1);
    stream(*mRole.mActor, mState);
    ExchangeLife(stream, mState.mLife);
    for (std::size_t i = 0; i < GameSetCounters::kDifficulty; ++i) {
        stream(mChances.mChances[i]);
    }
    stream(mChances.mAimPoint, mView.mPitch, mView.mYaw);
    ExchangeMemories(stream, mMemory->GetRecords());
    stream(orientation);
    ExchangeRoom(stream, room);
    stream(mStride.mNavNode, mStride.mLastNavNode, mSeat.mHelicopter, mSeat.mPoint, mStride.mFallSpeed);
    if (mState.mControls.IsClimbing()) {
        stream(mClimb.mTop);
    }
    stream(mInventory, mRole.mPlatoon, mRole.mFireTeam, mRole.mMember);
    stream.Fill<float>(); // flash of the infrared tag
    stream(mRole.mActor->mName, mRole.mLabel, mView.mZoom, mView.mBreathTime, mCover.mPlace);
    ExchangeRoom(stream, mCover.mRoom);
    stream(mCover.mPoint, mUse.mStartTime);
    stream.As<std::uint8_t>(mRole.mActorState);
    stream.As<std::uint8_t>(mRole.mMotionClass); // for the body
    if (stream.IsReading()) {
        SetRoom(room);
        LookAsBefore(mState.mControls, mView, orientation);
    }
}

void SimHuman::ExchangeDevices(BFBinaryExchange& stream)
{
    ExchangeThrow(stream, *this);
    ExchangeVoice(stream, mVoice, mRole.mIsMale);
    stream.As<std::uint8_t>(mRole.mNationality);
    stream(mVision.mChargeStart, mVision.mCharge);
    stream.As<std::uint8_t>(mVision.mMode);
    stream(mUse.mStepNoticeTime, mUse.mObject, mUse.mIsActing);
    stream.As<std::uint8_t>(mRole.mMotionClass); // for the first-person arms
}

void SimHuman::WriteBin(std::ostream& out) const
{
    const bool hasMotions = mMixer && mMixer->HasMotions() && IsInWorld() && !IsDead();
    OzeSimController::WriteBin(out);
    BFBinaryExchange stream(out);
    std::uint16_t flags = GetFlags(*this);
    stream(flags);
    auto& self = const_cast<SimHuman&>(*this); // the same lists of fields serve for writing
    self.ExchangeSelf(stream);
    WriteBytes(out, hasMotions);
    if (hasMotions) {
        mMixer->WriteState(out);
    }
    self.ExchangeDevices(stream);
}

void SimHuman::ReadBin(std::istream& in)
{
    OzeSimController::ReadBin(in);
    BFBinaryExchange stream(in);
    const auto flags = ReadBytes<std::uint16_t>(in);
    const auto has = [flags](HumanFlag flag) { return (flags & flag) != 0; };
    mRole.mActor = BFRef<ActorData>::Take(new ActorData);
    mChances.Begin(mRole.mActor->mAIData, GetTeamAccuracy());
    ExchangeSelf(stream);
    const bool hasMotions = ReadBytes<bool>(in);
    if (in) {
        FindLooks(*mRole.mActor);
    }
    if (in && !LoadModels()) { // motions can't be read without the bones
        BFErrorRecord("SimHuman::ReadBin", 8543)
            << mName << " (" << GetObjectID() << ") ]: Could not load my models\n";
        SetFlag(kOutOfWorld, true); // invisible people stay out of the world
    }
    if (in && hasMotions && mMixer->HasMotions()) {
        mMixer->ReadState(in);
    } else if (hasMotions) {
        in.setstate(std::ios::failbit); // the position of what follows is unknown
    }
    ExchangeDevices(stream);
    if (!in) {
        return;
    }
    mView.mHoldsBreath = has(kHoldsBreath);
    mSeat.mIsPlayerSeated = has(kIsPlayerSeated);
    mSenses.mIsAlert = has(kIsAlert);
    mCover.mIsHeld = has(kHoldsPlace);
    mCover.mPosture = has(kHoldsPosture);
    mVision.mIsRecharging = false;
    if (has(kIsRecharging)) {
        mVision.mCharge = 1;
        mVision.mChargeStart = 0;
    }
    if (BFSimCoverPoint* const point = mCover.mRoom ? mCover.mRoom->GetCoverPoint(mCover.mPoint) : nullptr) {
        point->mIsOccupied = true;
    }
    ReturnToPlace();
    ShowHands(has(kShowsWeapon), has(kShowsItem)); // first: selecting a weapon ends zoom and scope
    mView.mIsZoomed = has(kIsZoomed) && !IsLocalPlayerControlled();
    mView.mIsScoped = has(kIsScoped);
}

void SimHuman::ReturnToPlace()
{
    const BFVector3 place = mState.mControls.mPosition;
    mState.UpdateFacing();
    MoveNodeTo(place);
    if (IsDead()) {
        mMemory->Clear();
        Tell(kMsgLeaveWorld);
        return;
    }
    CreatePhysicsObjects();
    if (HasFlag(kOutOfWorld)) {
        RemovePhysicsObjects();
    } else {
        PlaceProxy(place);
        UpdateCachedPoints();
    }
    if (!mState.mControls.IsClimbing()) {
        return;
    }
    BFFloorQueryResult floor;
    if (BFSimLadder* const ladder =
            GetRoom() ? GetRoom()->FindLadderNear(place, kEyeHeight, kEyeHeight) : nullptr) {
        MeasureClimb(*ladder, place);
    } else if (FindFloorUnder(place, floor)) { // the rope is lost: the person drops to the floor
        mClimb.SetFloor(place, floor.mHeight);
        // Otherwise, people below would block the way, as on a ladder.
        mState.mControls.mIsOnRope = mState.mControls.mMotionRequest == kSlideDown;
    }
}

void SimHuman::ShowHands(bool showsWeapon, bool showsItem)
{
    const std::uint8_t weapon = mInventory.mWeaponSlot, item = mInventory.mItemSlot;
    if (weapon != Inventory::kNoSlot) {
        Tell(kMsgSelectWeapon, weapon);
        using enum HumanMotionSlot; // unless busy, the hands hold the weapon even if a ladder hid it before
        Tell(kMsgShowWeaponInHand, showsWeapon || !IsDoing({kHolster, kDraw, kManipulate}));
    }
    if (item != Inventory::kNoSlot) {
        Tell(kMsgSelectItem, item);
        Tell(kMsgShowItemInHand, showsItem);
    }
}

void SimHuman::SetUpControl()
{
    const std::uint8_t slot = GetControllerSlot();
    SetControlState(!IsLocallyOwned() ? kReplica : slot == kNoSlot ? kLocal : kLocalPlayer);
    if (slot < kPlayerSlotCount) {
        OzeStateMgr::Get()->GetPlayer(slot).mObjectID = GetObjectID();
    }
    if (IsLocalPlayerControlled()) {
        Tell(kMsgPlayerTakesObject, slot);
        ResetZoom(); // players start with the sight lowered
        Tell(kMsgSpecialVisionChanged, mVision.mMode == HumanVision::kSpecial);
    }
}
