// Creates people and places them in the world.
#include "code/data/ItemData.h"
#include "code/data/UserProfile.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

struct Creation { // values of kMsgHumanSetup, with defaults for missing ones
    BFString name = "noname";
    BFRef<ActorData> actor;
    BFVector3 position;
    float heading = 0;
    std::uint32_t company = HumanRole::kNone, platoon = HumanRole::kNone, fireTeam = HumanRole::kNone,
                  member = HumanRole::kNone;
    bool isKeptForLater = false; // waits in the pool, out of the world
    bool isLedByAI = true;
    std::uint32_t nationality = 0;
    std::int32_t spawnTime = -1;
    bool isMale = true;
    std::uint32_t playerClass = 0;
};

Creation ReadCreationRecord(const BFGameMessage& message)
{
    Creation c;
    message.Get(0, c.name);
    message.Get(1, c.actor);
    message.Get(2, c.position);
    message.Get(3, c.heading);
    message.Get(4, c.company);
    message.Get(5, c.platoon);
    message.Get(6, c.fireTeam);
    message.Get(7, c.member);
    message.Get(8, c.isKeptForLater);
    message.Get(9, c.isLedByAI);
    message.Get(10, c.nationality);
    message.Get(11, c.spawnTime);
    message.Get(12, c.isMale);
    message.Get(13, c.playerClass);
    return c;
}

// At the highest difficulty, enemies withstand twice the damage, except to the head.
void AdjustToDifficulty(DamageModel& damage)
{
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    for (std::size_t i = 1;
         rules && rules->mDifficultyLevel == UserProfile::kChallenge && i < damage.mMaximum.size(); ++i) {
        damage.mMaximum[i] = std::uint8_t(std::min(damage.mMaximum[i] * 2, 127));
    }
}

} // namespace

void SimHuman::InitializeFromMessage(const BFGameMessage& setup)
{
    const Creation creation = ReadCreationRecord(setup);
    mName = creation.name;
    if (!creation.actor) {
        BFErrorRecord("SimHuman::InitializeFromMessage") << mName << " has no actor data\n";
        Tell(kMsgDeleteGameObject);
        return;
    }
    mRole.mActor = BFRef<ActorData>::Take(new ActorData(*creation.actor));
    mRole.mActorState = mRole.mMotionClass = std::uint32_t(mRole.mActor->mSide);
    mTeam = std::int32_t(creation.company);
    mRole.mPlatoon = creation.platoon;
    mRole.mFireTeam = creation.fireTeam;
    mRole.mMember = creation.member;
    mRole.mSpawnTime = creation.spawnTime;
    mRole.mNationality = creation.nationality;
    mRole.mIsMale = creation.isMale;
    mRole.mPlayerClass = creation.playerClass;
    mChances.Begin(mRole.mActor->mAIData, GetTeamAccuracy());
    DrawVoice();
    SetFlag(kFromPool, creation.isKeptForLater);
    SendHeading(creation.isLedByAI, creation.heading);

    const std::uint8_t slot = GetControllerSlot();
    SetControlState(!IsLocallyOwned() ? kReplica : slot == kNoSlot ? kLocal : kLocalPlayer);
    if (OzeStateMgr* const state = OzeStateMgr::Get(); state && slot < kPlayerSlotCount) {
        state->GetPlayer(slot).mObjectID = GetObjectID();
    }
    if (!LoadModels()) {
        BFErrorRecord("SimHuman::InitializeFromMessage", 4348)
            << mName << ", Could not initialize models for actor file\n";
        SetFlag(kOutOfWorld, true); // permanent: nobody should fight invisible people
        return;
    }
    Heal();

    CreatePhysicsObjects();
    if (creation.isKeptForLater) {
        RemovePhysicsObjects();
        SetFlag(kOutOfWorld, true);
    } else if (!PlaceAt(creation.position)) {
        BFErrorRecord("SimHuman::InitializeFromMessage", 4379)
            << "Start room not found for actor " << mName << " at position: " << creation.position << '\n';
        MoveNodeTo(creation.position);
        RemovePhysicsObjects();
        SetFlag(kOutOfWorld, true); // EnterWorld tries again
        return;
    }
    ApplyPlayerClass();
    mReplica.mReceived = mState;
    if (IsLocalPlayerControlled()) {
        Request(kMsgPlayerTakesObject, slot);
    }
}

void SimHuman::DrawVoice()
{
    mVoice.mNumber = BFRandom::GetShared().GetIntInRange(1, mRole.mIsMale ? 2 : 3);
}

void SimHuman::Heal()
{
    mSenses.mHearingThreshold = OzeGameConstants::kHearingThreshold;
    DamageModel& damage = mState.mControls.mDamage;
    damage = mRole.mActor->mDamageModel;
    if (GetStatusFlag()) {
        AdjustToDifficulty(damage);
    }
    damage.ResetCurrent();
}

// In multiplayer games, toughness and speed depend on the player's class.
void SimHuman::ApplyPlayerClass()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const std::uint8_t slot = GetControllerSlot();
    if (!state.IsMultiplayer() || slot >= kPlayerSlotCount) {
        return;
    }
    mRole.mPlayerClass = state.GetPlayer(slot).mDetails.mPlayerClass;
    const bool isRecon = mRole.mPlayerClass == clsRecon, isDemo = mRole.mPlayerClass == clsDemo;
    if (isRecon || isDemo) {
        const float factor = isRecon ? 0.8f : 1.5f;
        DamageModel damage = mState.mControls.mDamage;
        for (std::size_t i = isRecon ? 1 : 0; i < DamageModel::kLocationCount; ++i) { // recon: not the head
            const int points = std::clamp(int(float(damage.mMaximum[i]) * factor), 1, 127);
            damage.mCurrent[i] = std::int8_t(points);
            damage.mMaximum[i] = std::min(damage.mMaximum[i], std::uint8_t(points)); // else it is a wound
        }
        SendMessageToTeamMask1(kPlayersTeam, *damage.CreateMessage(GetObjectID()));
    }
    Tell(kMsgSetSpeedFactor, isRecon ? 1.25f : isDemo ? 0.85f : 1.0f);
}

void SimHuman::SendHeading(bool isLedByAI, float heading)
{
    Tell(kMsgSetHeading, isLedByAI, heading);
    mView.mYaw = mState.mControls.mAimYaw;
    mView.mPitch = mState.mControls.mAimPitch;
}

bool SimHuman::PlaceAt(const BFVector3& point)
{
    const BFSimScene* const scene = BFSimScene::Get();
    BFSimRoom* const room = scene ? scene->FindRoomBelow(point, true, kRoomRaise) : nullptr;
    if (!room) {
        return false;
    }
    BFVector3 feet = point;
    BFFloorQueryResult floor;
    if (scene->FindFloor(point + BFVector3{0, 0, kEyeHeight}, floor)) {
        feet.z = floor.mHeight;
    }
    SetRoom(room);
    Tell(kMsgSetPosition, feet, room->GetID(), true);
    MoveNodeTo(feet);
    UpdateCachedPoints();
    return true;
}
