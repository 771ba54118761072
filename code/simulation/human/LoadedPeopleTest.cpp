// Saving and loading a game must preserve people's state and abilities. Before each save, people get random
// input; in every other round the AI is active, and only the player gets any.
// BRIMWALL_LOADED_PEOPLE="seed rounds" runs more rounds.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/TestMission.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/core/BFRandom.h"

#include <random>
#include <sstream>

namespace {

constexpr std::uint16_t kWays[] = {kMsgMoveForward, kMsgMoveBackward, kMsgStepLeft, kMsgStepRight};
constexpr std::uint16_t kHeldKeys[] = {kMsgMoveForward, kMsgMoveBackward,  kMsgStepLeft,      kMsgStepRight,
                                       kMsgPeekLeft,    kMsgPeekRight,     kMsgFireWeapon,    kMsgUseItem,
                                       kMsgRun,         kMsgPerformAction, kMsgSmoothOpenDoor};
constexpr std::uint16_t kTappedKeys[] = {
    kMsgToggleStance,    kMsgReload,     kMsgSwitchFireMode, kMsgToggleWeaponZoom,
    kMsgToggleWeapon,    kMsgToggleItem, kMsgPerformAction,  kMsgToggleNightVision,
    kMsgSmoothCloseDoor, kMsgGoCode,     kMsgToggleSquadHold};

using Notes = std::map<std::string, std::string>; // what is known of people and objects, keyed by name
using People = std::vector<SimHuman*>;

People FindPeople() // living ones
{
    People people;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        if (auto* const human = dynamic_cast<SimHuman*>(object.Get());
            human && human->IsInWorld() && !human->IsDead()) {
            people.push_back(human);
        }
    }
    return people;
}

void Press(const SimHuman& human, std::uint16_t key, bool isDown)
{
    PostToLocalSlot(key, human.GetObjectID(), isDown);
}

void Describe(std::ostream& out, const SimHuman& human)
{
    const HumanControls& controls = human.mState.mControls;
    out << "stance " << controls.mStance << ", alertness " << controls.mAlertness << ", side "
        << human.mRole.mActorState << ", climbs " << controls.mMotionRequest << ", vision "
        << human.mVision.mMode << ", scope " << human.mView.mIsScoped << ", stunned " << controls.mIsStunned
        << ", hands " << int(human.mInventory.mWeaponSlot) << ' ' << int(human.mInventory.mItemSlot)
        << ", wounds";
    for (const auto wound : controls.mDamage.mCurrent) {
        out << ' ' << int(wound);
    }
    for (std::size_t slot = 0; slot < Inventory::kSlotCount; ++slot) {
        if (const Item* const item = human.mInventory.Get(slot)) {
            out << ", " << item->GetDisplayName() << ' ' << item->GetUsesLeft();
        }
        if (const Firearm* const gun = human.mInventory.GetWeapon(slot)) {
            out << ' ' << gun->GetMagazine() << ' ' << gun->GetPool() << ' ' << int(gun->GetFireMode());
        }
    }
    using enum HumanMotionSlot;
    for (const HumanMotionSlot slot :
         {kDamage, kTurn, kClimb, kFire, kHolster, kDraw, kReload, kManipulate}) {
        if (human.IsDoing(slot)) {
            out << ", motion " << human.mMixer->GetMotionId(slot);
        }
    }
}

void Describe(std::ostream& out, const BehaviorList& plans)
{
    out << ", plans";
    for (std::int32_t i = 0; const Behavior* const plan = plans.GetAtPreorderIndex(i); ++i) {
        out << ' ' << plan->GetType();
    }
}

Notes DescribeAll()
{
    Notes notes;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        std::ostringstream out;
        if (object->IsDead()) {
            out << "dead"; // a loaded game has no bodies
        } else if (const auto* const human = dynamic_cast<SimHuman*>(object.Get())) {
            Describe(out, *human);
            if (const HumanAI* const agent = human->GetAgent()) {
                Describe(out, agent->mBehaviors);
                Describe(out, agent->mFireTeam->mBehaviors);
            }
        } else if (const auto* const door = dynamic_cast<SimDoor*>(object.Get())) {
            out << "open " << int(door->GetOpeningAngle() * 10) << ", lock " << door->GetLockHealth(0);
        }
        notes[object->GetName() + std::to_string(object->GetObjectID())] = out.str();
    }
    return notes;
}

class LoadedPeople : public testing::Test {
protected:
    LoadedPeople()
    {
        std::istringstream wish(getenv("BRIMWALL_LOADED_PEOPLE") ? getenv("BRIMWALL_LOADED_PEOPLE") : "");
        wish >> mSeed >> mRounds;
        EXPECT_TRUE(OzeStateMgr::Get()->SaveGame("Start", "start.sav"));
        std::filesystem::remove_all("data/audio"); // otherwise each load would decode all recordings again
        SampleFolder::Scan();
    }

    static void Load(const char* file)
    {
        OzeStateMgr& state = *OzeStateMgr::Get();
        ASSERT_TRUE(state.LoadGame(file));
        state.EnterLoadedGame();
        PostToLocalSlot(kMsgLoadGameFromBuffer); // the loading screen usually sends it
    }

    static bool DoesAIThink(std::uint32_t seed) { return seed % 2 == 0; }
    People FindActors() const // people controlled by the test
    {
        People people = FindPeople();
        std::erase_if(people,
                      [this](const SimHuman* human) { return DoesAIThink(mSeed) && human->IsAIEnabled(); });
        return people;
    }

    void ActByChance()
    {
        constexpr float kSeconds = 5;
        Load("start.sav");
        OzeAIMgr::Get()->VisitTeams([this](const FireTeamAI& team) {
            for (const BFRef<HumanAI>& member : team.GetMembers()) {
                member->mThinkEnabled = DoesAIThink(mSeed);
            }
        });
        mMission.Live(0.1f);
        std::mt19937 random(mSeed);
        BFRandom::GetShared().Seed(mSeed);
        OzeSimulationMgr::Get()->GetRandom().Seed(mSeed);
        const auto pick = [&random](std::size_t count) { return random() % count; };
        for (std::size_t frames = 30 + pick(std::size_t(kSeconds * 30)); frames > 0; --frames) {
            for (const SimHuman* const human : FindActors()) {
                switch (pick(20)) {
                case 0:
                    Press(*human, kTappedKeys[pick(std::size(kTappedKeys))], true);
                    break;
                case 1:
                case 2:
                    Press(*human, kHeldKeys[pick(std::size(kHeldKeys))], pick(3) != 0);
                    break;
                case 3:
                    PostToLocalSlot(kMsgLookYaw, human->GetObjectID(), float(pick(100)) * 0.04f - 2);
                    PostToLocalSlot(kMsgLookPitch, human->GetObjectID(), float(pick(100)) * 0.01f - 0.5f);
                    break;
                default:
                    break;
                }
            }
            mMission.Live(0);
        }
    }

    // Presses a key for all these people, then removes those who have died from the list.
    void Hold(std::uint16_t key, float seconds, People& people)
    {
        for (const bool isDown : {true, false}) {
            for (const SimHuman* const human : people) {
                Press(*human, key, isDown);
            }
            mMission.Live(isDown ? seconds : 0);
        }
        std::erase_if(people, [](const SimHuman* human) { return human->IsDead(); });
    }

    void FindRooted(People people, Notes& unable)
    {
        constexpr float kStep = 0.2f;
        std::map<const SimHuman*, float> steps;
        for (const std::uint16_t way : kWays) {
            std::map<const SimHuman*, BFVector3> starts;
            for (const SimHuman* const human : people) {
                starts[human] = human->GetPosition();
            }
            Hold(way, 0.5f, people);
            for (const SimHuman* const human : people) {
                const float step = BFVector3::Distance(starts[human], human->GetPosition());
                steps[human] = std::max(steps[human], step);
            }
        }
        for (const SimHuman* const human : people) {
            unable[human->GetName()] += steps[human] < kStep ? "walk " : "";
        }
    }

    void FindClumsy(People people, Notes& unable)
    {
        std::erase_if(people, [](const SimHuman* human) { return !human->mInventory.GetSelectedWeapon(); });
        Hold(kMsgReload, 4, people);
        std::map<const SimHuman*, int> rounds, weapons;
        for (const SimHuman* const human : people) {
            const Firearm& gun = *human->mInventory.GetSelectedWeapon();
            unable[human->GetName()] += gun.IsMagazineFull() || gun.GetPool() == 0 ? "" : "reload ";
            rounds[human] = gun.GetMagazine();
            weapons[human] = human->mInventory.mWeaponSlot;
        }
        Hold(kMsgFireWeapon, 0.1f, people);
        for (const SimHuman* const human : people) {
            const int left = human->mInventory.GetSelectedWeapon()->GetMagazine();
            unable[human->GetName()] += left < rounds[human] ? "" : "fire ";
        }
        mMission.Live(1);
        Hold(kMsgToggleWeapon, 1.5f, people);
        for (const SimHuman* const human : people) {
            unable[human->GetName()] += human->mInventory.mWeaponSlot != weapons[human] ? "" : "switch ";
        }
    }

    // What each person can't do with all keys released.
    Notes FindUnable()
    {
        Notes unable;
        const People people = FindActors();
        for (const SimHuman* const human : people) {
            for (const std::uint16_t key : kHeldKeys) {
                Press(*human, key, false);
            }
        }
        mMission.Live(3);
        FindRooted(people, unable);
        FindClumsy(people, unable);
        std::erase_if(unable, [](const auto& note) { return note.second.empty(); });
        return unable;
    }

    TestMission mMission{"m01.mis"};
    std::uint32_t mSeed = 1;
    int mRounds = 1;
};

TEST_F(LoadedPeople, KeepTheirStateAndAbilities)
{
    for (; mRounds > 0; --mRounds, ++mSeed) {
        SCOPED_TRACE(mSeed);
        ActByChance();
        if (!OzeStateMgr::Get()->SaveGame("Amid", "amid.sav")) {
            continue; // the player is dead
        }
        const Notes before = DescribeAll();
        Load("amid.sav");
        const Notes after = DescribeAll();
        for (const auto& [name, note] : before) {
            const auto now = after.find(name);
            EXPECT_EQ(now == after.end() ? "gone" : now->second, note) << name;
        }
        if (const Notes unable = FindUnable(); !unable.empty()) { // possibly stuck in a corner all along
            ActByChance();
            EXPECT_EQ(unable, FindUnable());
        }
    }
}

TEST_F(LoadedPeople, CompleteAThrowInProgress)
{
    const auto findMate = []() -> HumanAI& { return *OzeAIMgr::Get()->GetLocalFireTeam()->GetMember(1); };
    const auto throws = [&] { return findMate().mSimHuman->mHands.mThrow != HumanHands::kNoThrow; };
    const int grenades = findMate().CountGrenades();
    findMate().mThinkEnabled = false;
    Press(*findMate().mSimHuman, kMsgUseItem, true);
    mMission.Live(0.5f);
    Press(*findMate().mSimHuman, kMsgUseItem, false);
    ASSERT_TRUE(mMission.LiveUntil(throws, 1));
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGame("Amid", "amid.sav"));
    Load("amid.sav");
    EXPECT_EQ(findMate().CountGrenades(), grenades);
    EXPECT_TRUE(mMission.LiveUntil([&] { return findMate().CountGrenades() < grenades; }, 1));
}

TEST_F(LoadedPeople, KeepBurning)
{
    const auto countFlames = [] {
        const auto isNear = [](const ParticleEffect* effect) {
            return BFVector3::Distance(effect->mPosition, FindPeople().front()->GetPosition()) < 1.5f;
        };
        return std::ranges::count_if(OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>(), isNear);
    };
    OzeEffectsMgr::Get()->SetOnFire(*FindPeople().front());
    const auto flames = countFlames();
    EXPECT_GT(flames, 0);
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGame("Amid", "amid.sav"));
    Load("amid.sav");
    EXPECT_EQ(countFlames(), flames);
}

TEST_F(LoadedPeople, AreNotHitTwiceByTheSameGrenade)
{
    TestListener explosions{kMsgExplosionEffect};
    OzeSimulationMgr::LaunchProjectile("frag.prj", {11, 2, 1}, {}, -1, *FindPeople().front()->GetRoom());
    ASSERT_TRUE(mMission.LiveUntil([&] { return !explosions.Take().empty(); }, 8));
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGame("Amid", "amid.sav")); // before the next frame
    Load("amid.sav");
    mMission.Live(0.1f);
    EXPECT_TRUE(explosions.Take().empty());
}

} // namespace
