// Gives people from the pool, and players who respawn, a new life: the same object in its initial state.
#include "code/data/CharacterGameSetFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "common/code/core/BFErrorRecord.h"

namespace {

void ReuseHuman(SimHuman& human, const BFGameMessage& message)
{
    human.HandleReuseHuman(message);
}

void ReusePlayerHuman(SimHuman& human, const BFGameMessage& message)
{
    human.HandleReusePlayerSimHuman(message);
}

constexpr HumanMessageRow kRows[] = {{kMsgReuseHuman, ReuseHuman}, {kMsgReusePlayerHuman, ReusePlayerHuman}};

} // namespace

std::span<const HumanMessageRow> GetHumanReuseMessages()
{
    return kRows;
}

void SimHuman::HandleReuseHuman(const BFGameMessage& message)
{
    std::int32_t id = -1;
    BFString gameSet;
    BFVector3 place;
    float heading = 0;
    std::uint32_t company = HumanRole::kNone;
    bool isLedByPlayer = false;
    Reset();
    message.Read(id, gameSet, place, heading, company, mRole.mPlatoon, mRole.mFireTeam, mRole.mMember,
                 isLedByPlayer, mRole.mSpawnTime);
    mTeam = std::int32_t(company);
    SendHeading(!isLedByPlayer, heading);
    SetControlState(IsLocallyOwned() ? kLocal : kReplica);
    const auto* const character =
        gameSet.IsEmpty() ? nullptr : OzeDataMgr::Get()->FindDataFile<CharacterGameSetFile>(gameSet);
    if (character) {
        character->ApplyToActorData(*mRole.mActor);
        mRole.mIsMale = character->HasDossier() ? character->mDossier->mIsMale : mRole.mIsMale;
    }
    mRole.mActorState = std::uint32_t(mRole.mActor->mSide); // may have changed to that of a hostage
    SetMotionClass(mRole.mActorState);
    DrawVoice();
    Heal();
    if (BeginNewLife("SimHuman::HandleReuseHuman", 16295, place)) {
        Tell(kMsgSelectWeapon, std::uint8_t(0));
        Tell(kMsgSelectItem, std::uint8_t(Inventory::kFirstItem));
        EnterWorld();
    }
}

void SimHuman::HandleReusePlayerSimHuman(const BFGameMessage& message)
{
    std::int32_t id = -1;
    BFVector3 place;
    float heading = 0;
    const std::uint8_t slot = GetControllerSlot();
    Reset();
    message.Read(id, place, heading, mRole.mFireTeam, mRole.mMember, mRole.mSpawnTime);
    SendHeading(false, heading);
    DrawVoice();
    Heal();
    SetControlState(IsLocallyOwned() ? kLocalPlayer : kReplica);
    if (slot < kPlayerSlotCount) {
        OzeStateMgr::Get()->GetPlayer(slot).mObjectID = GetObjectID();
    }
    if (IsLocalPlayerControlled()) {
        Request(kMsgPlayerTakesObject, slot);
    }
    if (BeginNewLife("SimHuman::HandleReusePlayerSimHuman", 16469, place)) {
        ApplyPlayerClass();
        EnterWorld();
    }
}

bool SimHuman::BeginNewLife(const char* method, unsigned line, const BFVector3& place)
{
    mChances.Begin(mRole.mActor->mAIData, GetTeamAccuracy());
    CreatePhysicsObjects();
    if (!PlaceAt(place)) {
        BFErrorRecord(method, line) << "Start room not found for actor " << mName << " at position: " << place
                                    << '\n';
        return false;
    }
    mBody.mProxy->SetVelocity({});
    mReplica.mReceived = mReplica.mSent = mState;
    return true;
}
