#include "code/simulation/human/TestHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/objects/TestThings.h"

namespace {

// Records the speed of the last throw.
class ThrowListener {
public:
    ThrowListener()
    {
        OzeMessageMgr::Get()->RegisterHandler(kMsgRequestLaunch,
                                              BFMemberCallback(this, &ThrowListener::Note));
    }
    ~ThrowListener() { OzeMessageMgr::Get()->UnregisterHandler(kMsgRequestLaunch, this); }
    ThrowListener(const ThrowListener&) = delete;
    ThrowListener& operator=(const ThrowListener&) = delete;

    float mSpeed = 0;

private:
    void Note(const BFGameMessage& message) { message.Get(4, mSpeed); }
};

class SimHumanHandsTest : public testing::Test {
protected:
    SimHumanHandsTest()
    {
        mPlayer = MakeHuman({2.5f, 6, 0}, 0, 0);
        OzeSimulationMgr::Get()->CreateInventoryForHuman(mPlayer->GetObjectID(), "r_tavrek_default.wsf");
        Press(kMsgSelectItem, std::uint8_t(2));
        mThings.Live(0.1f);
    }
    template <class... Values> void Press(std::uint16_t id, const Values&... values) const
    {
        PostToLocalSlot(id, mPlayer->GetObjectID(), values...);
    }

    TestThings mThings;
    SimHuman* mPlayer;
};

TEST_F(SimHumanHandsTest, GrenadeIsThrownWhenTheKeyIsReleased)
{
    struct Case {
        float held, speed;
    };
    for (const Case& c :
         {Case{0.1f, OzeGameConstants::kShortThrowSpeed}, {2, OzeGameConstants::kMaxThrowSpeed}}) {
        SCOPED_TRACE(c.held);
        const ThrowListener thrown;
        Press(kMsgUseItem, true);
        mThings.Live(c.held);
        EXPECT_EQ(thrown.mSpeed, 0);
        Press(kMsgUseItem, false);
        mThings.Live(0.1f);
        EXPECT_NEAR(thrown.mSpeed, c.speed, 1e-3f);
    }
}

TEST_F(SimHumanHandsTest, DeathCancelsAGrenadeThrow)
{
    const ThrowListener thrown;
    Press(kMsgUseItem, true);
    mThings.Live(0.1f);
    DamageInfo damage;
    damage.mKind = kFatalDamage;
    mPlayer->ApplyDamage(damage);
    Press(kMsgUseItem, false);
    mThings.Live(0.1f);
    EXPECT_EQ(thrown.mSpeed, 0);
}

TEST_F(SimHumanHandsTest, OpeningAMenuDoesNotThrowAGrenade)
{
    const ThrowListener thrown;
    Press(kMsgUseItem, true);
    mThings.Live(0.5f);
    Press(kMsgStopPlayerInput); // sent when a menu opens
    Press(kMsgUseItem, false);
    mThings.Live(0.1f);
    EXPECT_EQ(thrown.mSpeed, 0);
}

TEST_F(SimHumanHandsTest, ZoomTogglesAndEndsWithAWeaponSwitch)
{
    const float& view = mPlayer->mState.mLife.mFieldOfView;
    const auto isZoomed = [&] {
        mThings.Live(0.5f);
        return view < OzeGameConstants::kFieldOfView - 0.1f;
    };
    EXPECT_FALSE(isZoomed());
    Press(kMsgToggleWeaponZoom, true);
    EXPECT_TRUE(isZoomed());
    Press(kMsgToggleWeaponZoom, true);
    EXPECT_FALSE(isZoomed());
    Press(kMsgToggleWeaponZoom, true);
    EXPECT_TRUE(isZoomed());
    Press(kMsgToggleWeapon, true);
    EXPECT_FALSE(isZoomed());
}

TEST_F(SimHumanHandsTest, HoldingTheBreathStopsScopeSwayForAWhile)
{
    const auto getSway = [this](float seconds) {
        float widest = 0;
        for (float time = 0; time < seconds; time += 0.1f) {
            mThings.Live(0.1f);
            widest = std::max(widest, std::abs(mPlayer->mState.mControls.mAimPitch - mPlayer->mView.mPitch));
        }
        return widest;
    };
    constexpr float kWidest = 0.007f; // radians: 4 x 2.6 units at kSwayDistance
    Press(kMsgToggleScope);
    EXPECT_NEAR(getSway(5), kWidest, 5e-4f);
    Press(kMsgHoldBreath, true);
    EXPECT_EQ(getSway(3), 0);
    EXPECT_GT(getSway(3), 0) << "the breath must run out";
    Press(kMsgHoldBreath, true);
    EXPECT_GT(getSway(1), 0) << "must not work again so soon";
}

TEST_F(SimHumanHandsTest, CoverPointIsReleasedWhenItsOwnerLeaves)
{
    BFSimRoom& room = *mPlayer->GetRoom();
    BFSimCoverPoint point;
    point.mPosition = {3, 6, 0};
    room.AddCoverPoint(point);
    std::uint32_t number = 0;
    while (room.GetCoverPoint(number + 1)) {
        ++number;
    }
    const BFSimCoverPoint& taken = *room.GetCoverPoint(number);
    Press(kMsgTakeCoverPoint, room.GetID(), number);
    EXPECT_TRUE(taken.mIsOccupied);
    Press(kMsgTakeCoverPoint, room.GetID(), 100000u);
    EXPECT_FALSE(taken.mIsOccupied) << "must be released even if the next point doesn't exist";
    Press(kMsgTakeCoverPoint, room.GetID(), number);
    mPlayer->Reset();
    EXPECT_FALSE(taken.mIsOccupied);
}

} // namespace
