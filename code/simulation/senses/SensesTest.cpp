#include "code/data/GunAttachment.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/TestThings.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/simulation/senses/PerceptionManager.h"
#include "code/simulation/senses/SoundPropagationManager.h"

#include <set>

namespace {

class SensesTest : public testing::Test {
protected:
    SensesTest() { mGuard->mTeam = 1; }
    void UseDoor(bool opens) const
    {
        auto* const door = TestThings::Find<SimDoor>("yard_d_1<door>");
        PostToLocalSlot(kMsgOperateDoor, door->GetObjectID(), -1, std::uint8_t(opens));
    }
    Awareness::Kind GetKind() const // the guard's knowledge of the player
    {
        const Awareness* const known = mGuard->GetMentalImage()->FindEntry(mPlayer->GetObjectID());
        return known ? known->mKind : Awareness::kNothing;
    }
    static SoundPropagationManager& Sounds() { return OzeSimulationMgr::Get()->GetSoundPropagation(); }

    TestThings mThings;
    SimHuman* mPlayer = MakeHuman({11, 9, 0.1f}, 0, 0);                        // in the yard, at the door
    SimHuman* mGuard = MakeHuman({18, 9, 0.1f}, kBFPi, BFGameObject::kNoSlot); // in the hall, facing it
};

TEST_F(SensesTest, PlayerIsSeenThroughAnOpenDoor)
{
    mThings.Live(1);
    EXPECT_EQ(GetKind(), Awareness::kNothing);
    UseDoor(true);
    mThings.Live(5); // noticing depends on chance
    EXPECT_EQ(GetKind(), Awareness::kIdentified);
    UseDoor(false);
    mThings.Live(2);
    EXPECT_EQ(GetKind(), Awareness::kRemembered);
}

TEST_F(SensesTest, PeopleBehindAreHeardButNotSeen)
{
    mGuard->PlaceAt({16, 9, 0.1f});
    mPlayer->PlaceAt({21, 9, 0.1f});
    mThings.Live(1);
    EXPECT_EQ(GetKind(), Awareness::kNothing);
    PostToLocalSlot(kMsgMoveForward, mPlayer->GetObjectID(), true);
    mThings.Live(0.5f);
    EXPECT_EQ(GetKind(), Awareness::kHeard);
}

// A crate hides the player's legs.
TEST_F(SensesTest, PartlyHiddenTargetIsStillSeen)
{
    mPlayer->PlaceAt({7.7f, 4.5f, 0.1f});
    std::vector<SimHuman*> guards;
    for (int i = 0; i < 6; ++i) {
        guards.push_back(MakeHuman({2.5f, 2.5f + 0.8f * float(i), 0.1f}, 0, BFGameObject::kNoSlot));
        guards.back()->mTeam = 1;
    }
    mThings.Live(5);
    for (SimHuman* const guard : guards) {
        const Awareness* const known = guard->GetMentalImage()->FindEntry(mPlayer->GetObjectID());
        EXPECT_TRUE(known && known->IsSighting()) << guard->GetPosition();
    }
}

TEST_F(SensesTest, BodyBehindTheGuardIsNotFound)
{
    mPlayer->mState.mControls.mDamage.mIsDead = true;
    const auto isFoundAt = [this](const BFVector3& place) {
        mPlayer->PlaceAt(place);
        return OzeSimulationMgr::Get()->GetPerception().TestBodyNotice(*mGuard, *mPlayer);
    };
    EXPECT_FALSE(isFoundAt({20, 9, 0.1f})) << "behind the guard, however close";
    EXPECT_TRUE(isFoundAt({16, 9, 0.1f}));
}

TEST_F(SensesTest, AShotIsHeardThroughTheDoorAndForgotten)
{
    const auto countNoises = [&] {
        return std::ranges::count_if(mGuard->GetMentalImage()->GetRecords(), [&](const Awareness& each) {
            return each.mDetail == Awareness::kShot && each.mCause == mPlayer->GetObjectID();
        });
    };
    PostToLocalSlot(kMsgShotNotice, mPlayer->GetObjectID(), std::uint8_t(0), BFVector3(1, 0, 0), 1.0f);
    EXPECT_EQ(countNoises(), 1);
    mThings.Live(1.9f);
    EXPECT_EQ(countNoises(), 1);
    mThings.Live(0.2f);
    EXPECT_EQ(countNoises(), 0);

    Loadout loadout;
    loadout.mSlots[0] = {.kind = Loadout::kFirearm,
                         .file = "as9.gun",
                         .configuration = std::int32_t(AttachmentSlot::Suppressor)};
    OzeSimulationMgr::Get()->CreateInventoryFromLoadout(mPlayer->GetObjectID(), loadout);
    mThings.Live(3); // until the guard's hearing has recovered
    PostToLocalSlot(kMsgShotNotice, mPlayer->GetObjectID(), std::uint8_t(0), BFVector3(1, 0, 0), 1.0f);
    EXPECT_EQ(countNoises(), 0) << "the weapon is silenced";
}

TEST_F(SensesTest, DistanceAndDoorsMakeSoundsFainter)
{
    BFSimRoom* const yard = mPlayer->GetRoom();
    const SoundPlace here = {yard, {2, 9, 1}}, inHall = {mGuard->GetRoom(), {18, 9, 1}};
    const auto hear = [&](const SoundPlace& source, const SoundPlace& listener) {
        return Sounds().GetAudibility(source, listener).value_or(-1);
    };
    EXPECT_NEAR(hear(here, {yard, {7, 9, 1}}), 83, 1);
    EXPECT_NEAR(hear(here, {yard, {62, 9, 1}}), 60, 1);
    EXPECT_EQ(hear(here, {yard, {77, 9, 1}}), -1);

    const float shut = hear(here, inHall);
    UseDoor(true);
    mThings.Live(0.1f);
    EXPECT_GT(hear(here, inHall), shut + 10) << "the sound came through a window before";
}

TEST_F(SensesTest, WindowLetsSoundsThroughWithoutItsPane)
{
    const SoundPlace inYard = {mPlayer->GetRoom(), {12, 4.4f, 1}};
    const SoundPlace inStore = {BFSimScene::Get()->FindRoomBelow({16, 4.4f, 1}), {16, 4.4f, 1}};
    const auto hear = [&] {
        mThings.Live(0.1f);
        return Sounds().GetAudibility(inYard, inStore).value_or(-1);
    };
    auto* const pane = TestThings::Find<SimGlass>("yard_pane<glass>");
    const float whole = hear();
    PostToLocalSlot(kMsgLeaveWorld, pane->GetObjectID());
    EXPECT_GT(hear(), whole + 5) << "a script has hidden the pane";
    PostToLocalSlot(kMsgEnterWorld, pane->GetObjectID());
    EXPECT_EQ(hear(), whole);
    pane->ApplyMinorHit(pane->GetBoundsCentre(), {1, 0, 0}, 1);
    mThings.Live(2); // until its shards have fallen
    const float broken = hear();
    EXPECT_GT(broken, whole + 5);
    std::stringstream stream;
    OzeSimulationMgr::Get()->WriteBin(stream);
    TestThings::Restart();
    EXPECT_EQ(hear(), whole);
    OzeSimulationMgr::Get()->ReadBin(stream);
    EXPECT_EQ(hear(), broken);
}

TEST_F(SensesTest, CrowdStaysWithinTheRayLimit)
{
    constexpr int kMostRays = 64;
    for (int i = 0; i < 40; ++i) {
        MakeHuman({1.5f + float(i % 8), 5 + float(i / 8), 0.1f}, float(i), BFGameObject::kNoSlot);
    }
    int most = 0;
    for (int i = 0; i < 40; ++i) {
        mThings.Live(0.017f);
        most = std::max(most, Sounds().GetRayCount());
    }
    EXPECT_GT(most, kMostRays / 2);
    EXPECT_LE(most, kMostRays);
}

TEST_F(SensesTest, PeopleDoNotLookAroundMoreOftenAtHighFrameRates)
{
    mPlayer->PlaceAt({15, 9, 0.1f});
    mThings.Live(1);
    std::set<float> looks;
    for (int i = 0; i < 1000; ++i) {
        TestClock::Wait(1);
        OzeSimulationMgr::Get()->Update();
        looks.insert(mGuard->GetMentalImage()->FindEntry(mPlayer->GetObjectID())->mTime);
    }
    EXPECT_NEAR(int(looks.size()), 5, 2);
}

// What a guard knows about the player after several impressions.
TEST_F(SensesTest, ImpressionsAddUp)
{
    using I = MentalImage;
    const auto see = [this](int part) {
        return [this, part](I& image) {
            image.SeeObjectPoint(*mPlayer, mPlayer->GetPosition(), false, part, Awareness::kSeen);
        };
    };
    const auto report = [this](float age) {
        return [this, age](I& image) {
            Awareness news;
            news.mObject = news.mCause = mPlayer->GetObjectID();
            news.mTime = BFClockMgr::Get()->GetTime() - age;
            news.mDetail = Awareness::kHuman;
            image.AddReport(news);
        };
    };
    const auto hear = [this](I& image) { image.SeeObject(*mPlayer); };
    const auto lose = [this](int part) {
        return [this, part](I& image) { image.LoseSightOfPoint(*mPlayer, part); };
    };
    const struct {
        const char* name;
        std::vector<std::function<void(I&)>> impressions;
        Awareness::Kind kind;
        int parts;
    } kCases[] = {
        {"one of two parts is hidden", {see(1), see(2), lose(1)}, Awareness::kSeen, 4},
        {"both are", {see(1), see(2), lose(1), lose(2)}, Awareness::kRemembered, 0},
        {"a mate's news", {report(0)}, Awareness::kReported, 0},
        {"are older than what one has heard", {hear, report(1)}, Awareness::kHeard, 1},
        {"never change what one sees", {see(1), report(0)}, Awareness::kSeen, 2},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        I image(*mGuard);
        for (const auto& impression : c.impressions) {
            impression(image);
        }
        const Awareness* const known = image.FindEntry(mPlayer->GetObjectID());
        ASSERT_TRUE(known);
        EXPECT_EQ(known->mKind, c.kind);
        EXPECT_EQ(known->mParts, c.parts);
    }
}

} // namespace
