#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/senses/MentalImage.h"

#include <sstream>

namespace {

TEST(SimHumanStream, RestoresAPerson)
{
    const TestHuman player;
    SimHuman& guard = *MakeHuman({6, 5, 0.1f}, 0.5f, BFGameObject::kNoSlot);
    PostToLocalSlot(kMsgToggleStance, guard.GetObjectID(), true);
    PostToLocalSlot(kMsgSetStance, guard.GetObjectID(), std::uint32_t(kCrouched));
    guard.mRole.mLabel = "watch";
    guard.mTeam = 1;
    guard.mRole.mMember = 2;
    guard.mRole.mIsMale = false;
    guard.mVoice.mNumber = 3;
    guard.mVoice.mHasSeenSquad = true;
    guard.RaiseHearingThreshold(100); // as after shots
    guard.mMemory->SeeObject(*player);
    guard.mMemory->AddEvent(*player, {1, 2, 3}, Awareness::kShot, 100);
    DamageInfo wound;
    wound.mAmount = 2;
    wound.mPart = std::uint32_t(HumanBone::Head);
    guard.ApplyDamage(wound);

    std::stringstream stream;
    guard.WriteBin(stream);
    SimHuman& copy = *MakeHuman({2, 2, 0.1f}, 0, BFGameObject::kNoSlot);
    copy.ReadBin(stream);
    ASSERT_TRUE(stream);
    EXPECT_EQ(stream.peek(), std::stringstream::traits_type::eof());
    EXPECT_EQ(copy.GetStance(), kCrouched);
    EXPECT_LT(BFVector3::Distance(copy.GetPosition(), guard.GetPosition()), 0.01f);
    EXPECT_NEAR(copy.mState.mControls.mBodyYaw, 0.5f, 1e-3f);
    EXPECT_NEAR(copy.mState.mControls.mAimYaw, 0.5f, 1e-3f);
    EXPECT_EQ(copy.GetRoom(), guard.GetRoom());
    EXPECT_EQ(copy.mRole.mLabel, "watch");
    EXPECT_EQ(copy.mRole.mMember, 2u);
    EXPECT_FALSE(copy.mRole.mIsMale);
    EXPECT_EQ(copy.mVoice.mNumber, 3);
    EXPECT_TRUE(copy.mVoice.mHasSeenSquad);
    EXPECT_FALSE(copy.mVoice.mHasSaidFollow);
    EXPECT_EQ(copy.mSenses.mHearingThreshold, guard.mSenses.mHearingThreshold);
    EXPECT_EQ(copy.mState.mControls.mDamage.mCurrent, guard.mState.mControls.mDamage.mCurrent);
    EXPECT_TRUE(copy.IsWounded());
    EXPECT_FALSE(copy.IsDead());
    ASSERT_EQ(copy.mMemory->GetRecords().size(), 2u);
    const Awareness& seen = *copy.mMemory->FindEntry(player->GetObjectID());
    EXPECT_TRUE(seen.IsIn(Awareness::kInSight));
    EXPECT_EQ(seen.mKind, Awareness::kHeard);
    const Awareness& shot = copy.mMemory->GetRecords().front();
    EXPECT_TRUE(shot.IsNoise());
    EXPECT_EQ(shot.mDetail, Awareness::kShot);
    EXPECT_EQ(shot.mPosition.y, 2);
    copy.Update();
    EXPECT_NEAR(copy.GetPosition().z, 0, 0.01f);

    std::stringstream damaged(stream.str().substr(0, 300));
    copy.ReadBin(damaged);
    EXPECT_FALSE(damaged);
}

TEST(SimHumanReuse, StartsANewLife)
{
    const TestHuman player;
    SimHuman& guard = *MakeHuman({6, 5, 0.1f}, 0.5f, BFGameObject::kNoSlot);
    DamageInfo wound;
    wound.mKind = kFatalDamage;
    guard.ApplyDamage(wound);
    ASSERT_TRUE(guard.IsDead());
    const auto side = guard.mRole.mActorState;
    const float hearing = guard.mSenses.mHearingThreshold;
    guard.SetHostageState(HumanRole::kLedHostage);
    guard.mNode->SetHidden(true); // as for players who have switched off dead bodies
    PostToLocalSlot(kMsgLeaveWorld, guard.GetObjectID());
    EXPECT_FALSE(guard.IsInWorld());
    const BFVector3 place = {8, 7, 0.3f};
    PostToLocalSlot(kMsgReuseHuman, guard.GetObjectID(), "", place, 1.0f, 1u, 0u, 3u, 2u, false, 5000);
    EXPECT_FALSE(guard.IsDead());
    EXPECT_TRUE(guard.IsInWorld());
    EXPECT_FALSE(guard.mNode->IsHidden());
    EXPECT_EQ(guard.GetHealthState(), SimHuman::kUnhurt);
    EXPECT_NEAR(guard.GetPosition().x, 8, 1e-3f);
    EXPECT_NEAR(guard.GetPosition().z, 0, 1e-3f);
    EXPECT_EQ(guard.mRole.mFireTeam, 3u);
    EXPECT_EQ(guard.GetLife(), 5000);
    EXPECT_EQ(guard.mRole.mActorState, side);
    EXPECT_EQ(guard.mSenses.mHearingThreshold, hearing) << "with 0 the guard would hear everything";
    EXPECT_TRUE(guard.IsAIEnabled());
    EXPECT_TRUE(guard.mBody.IsInPhysicsWorld());

    player.Press(kMsgReusePlayerHuman, BFVector3{3, 3, 0.1f}, 2.0f, 0u, 0u, 6000);
    EXPECT_NEAR(player->GetPosition().y, 3, 1e-3f);
    EXPECT_TRUE(player->IsLocalPlayerControlled());
    EXPECT_FALSE(player->IsAIEnabled());
}

} // namespace
