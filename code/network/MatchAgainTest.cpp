// A match leaves no state behind: later rounds and matches in the same process begin like the first one, for
// a host, for a guest, and for a machine that changes between the two. Random input plays each round.
// BRIMWALL_MATCH_AGAIN="seed times type mission" runs other seeds, in any game type of
// MultiPlayerMissionType.
#include "code/data/MissionData.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/network/TestMachine.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LeaveMatch.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/OzeUIMgr.h"

#include <map>
#include <random>

namespace {

void ReadPlayers(std::ostream& out)
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (state.IsValidPlayerSlot(slot)) {
            const OzePlayerDetails& player = state.GetPlayer(slot).mDetails;
            const auto& counters = player.mStatistics.mCounters;
            out << "player " << int(slot) << (player.mIsOut ? " out" : "")
                << (state.GetSlotObjectId(slot) < 0 ? " nowhere" : "")
                << (state.GetAwardHolder(OzeStateMgr::kSteadyHand) == slot ? " awarded" : "") << " kills "
                << counters[PlayerStatistics::kKills] << " deaths " << counters[PlayerStatistics::kDeaths]
                << " shots " << counters[PlayerStatistics::kShots] << '\n';
        }
    }
}

void ReadHuman(std::ostream& out, const SimHuman& human)
{
    const HumanControls& controls = human.mState.mControls;
    out << "person of " << int(human.GetControllerSlot()) << (human.IsDead() ? " dead" : "")
        << (human.IsWounded() ? " wounded" : "") << " stance " << int(human.GetStance()) << " keys "
        << controls.mKeys << " alertness " << int(controls.mAlertness) << " zoom " << human.mView.mZoom
        << " vision " << human.mVision.mMode << " uses " << human.mUse.mObject << " throws "
        << int(human.mHands.mThrow) << " hidden " << (human.mNode && human.mNode->IsHidden()) << " holds "
        << int(human.mInventory.mWeaponSlot) << ' ' << int(human.mInventory.mItemSlot);
    for (std::uint8_t slot = 0; const Item* const item = human.mInventory.Get(slot); ++slot) {
        const auto* const gun = dynamic_cast<const Firearm*>(item);
        out << ", " << item->GetUsesLeft() << (item->IsInUse() ? " in use" : "");
        if (gun) {
            out << " mode " << int(gun->GetFireMode());
        }
    }
    out << '\n';
}

void ReadWorld(std::ostream& out)
{
    std::map<int, int> things; // counted by class
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        if (human && human->IsInWorld()) {
            ReadHuman(out, *human);
        }
        things[object->GetClassID()] += object->IsInWorld() ? 1 : 0;
    }
    for (const auto& [kind, count] : things) {
        out << "things of class " << kind << ": " << count << '\n';
    }
    if (const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0)) { // null in the menus
        out << "camera " << camera->GetMode() << " of "
            << (camera->GetHuman() ? int(camera->GetHuman()->GetControllerSlot()) : -1) << '\n';
    }
}

void ReadScreen(std::ostream& out, BFComponent& component, const std::string& path)
{
    if (!component.IsVisible()) {
        return;
    }
    out << path;
    if (const auto* const text = dynamic_cast<BFTextComponent*>(&component)) {
        out << ' ' << text->GetText();
    }
    out << '\n';
    BFContainer* const container = component.AsContainer();
    for (std::uint32_t i = 0; container && i < container->GetChildCount(); ++i) {
        if (BFComponent* const child = container->GetChild(i)) {
            ReadScreen(out, *child, path + '.' + std::to_string(i));
        }
    }
}

constexpr int kKeys[] = {0x11, 0x1E, 0x1F, 0x20, 0x10, 0x12, 0x2D, 0x13, 0x21, 0x02,
                         0x03, 0x1D, 0x39, 0x2F, 0x30, 0x2A, 0x14, 0x22, 0x01};

class MatchAgain : public testing::Test {
protected:
    MatchAgain()
    {
        std::istringstream wish(getenv("BRIMWALL_MATCH_AGAIN") ? getenv("BRIMWALL_MATCH_AGAIN") : "");
        wish >> mSeed >> mTimes >> mType >> mMission;
        mRandom.seed(mSeed);
        Machine::WriteOptions();
        mMachine.emplace();
        OzeUIMgr::Get()->SetWorldDrawer([] { // skips drawing, which would take most of the time
            SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
            if (camera && OzeSimulationMgr::Get()->IsWorldReady() && BFGameStateMgr::Get()->IsGameType7()) {
                camera->Update();
            }
        });
    }

    void Live(int frames)
    {
        for (; frames > 0; --frames) {
            mMachine->Update();
        }
    }
    // The first state at each moment is the reference; a Rivalry has one for each randomly chosen goal.
    void Compare(std::string moment)
    {
        for (const ObjectiveMarker& goal : OzeRulesMgr::Get()->GetObjectiveMarkers()) {
            moment += " with " + std::to_string(goal.piece);
        }
        std::ostringstream out;
        ReadPlayers(out);
        ReadWorld(out);
        ReadScreen(out, *ShellRoot::Get(), "screen");
        const auto [known, isNew] = mKnown.emplace(moment, out.str());
        if (!isNew) {
            EXPECT_EQ(known->second, out.str()) << moment << ", seed " << mSeed;
        }
    }
    void PressByChance()
    {
        const int key = kKeys[mRandom() % std::size(kKeys)];
        mMachine->GetInput().Key(key, mPressed[key] = !mPressed[key]);
        mMachine->GetInput().Button(1, mRandom() % 4 == 0);
    }
    void LetGo()
    {
        for (const auto& [key, isPressed] : std::exchange(mPressed, {})) {
            mMachine->GetInput().Key(key, false);
        }
        mMachine->GetInput().Button(1, false);
    }

    std::vector<Machine::Sent> Host(int rounds) // returns what the first client receives
    {
        OzeStateMgr& state = *OzeStateMgr::Get();
        OzeGameInfo& game = state.GetGameInfo();
        PostToLocalSlot(kMsgStartNetwork, false,
                        std::uint16_t(state.GetOptions()->mMultiplayer.mLANPortNumber),
                        state.GetOptions()->mMultiplayer.mLANIPAddress);
        Live(10);
        game.Reset();
        game.mGameType = mType;
        std::ranges::fill(game.mMapList, mMission.c_str());
        game.SetCurrentRound(0);
        const int start = mMachine->GetFrame();
        mMachine->mSent.clear();
        state.HostGame();
        Machine::LetClientsIn();
        for (int round = 0; round < rounds; ++round) {
            Live(3);
            BFRandom::GetShared().Seed(1); // decides which items guards carry
            for (const std::uint8_t client : Machine::kClients) {
                state.GetPlayer(GetSlotOfMachine(client)).mDetails.mIsReady = true;
            }
            state.SetReadyFlag(GetOwnSlot(), true);
            EXPECT_TRUE(mMachine->UpdateUntil([&state] { return state.IsGameType7(); }, 1000));
            Live(kSettled);
            Compare("a host's round");
            constexpr std::uint8_t kWinner = GetSlotOfMachine(Machine::kClients[0]); // of an award
            state.SetStatistic(kWinner, PlayerStatistics::kHitStreak, 2);
            for (int i = 0; i < kPresses; ++i) {
                PressByChance();
                Live(1);
            }
            LetGo();
            game.mGameTime = game.mTimeLimit;
            EXPECT_TRUE(mMachine->UpdateUntil([&state] { return state.IsGameType9(); }, 300));
            Live(10);
            state.AdvanceMatch();
        }
        Live(10);
        std::vector<Machine::Sent> sent = std::exchange(mMachine->mSent, {});
        for (Machine::Sent& message : sent) {
            message.frame -= start;
        }
        Leave();
        return sent;
    }

    void Join(const std::vector<Machine::Sent>& told)
    {
        Machine::BecomeClient();
        const OzeStateMgr& state = *OzeStateMgr::Get();
        int frame = 0, played = 0, round = 0;
        for (const Machine::Sent& sent : told) {
            for (; frame < sent.frame; ++frame) {
                Live(1);
                played = state.IsGameType7() ? played + 1 : 0;
                if (played == kSettled) {
                    ++round;
                    Compare("a guest's round");
                } else if (played > kSettled && played <= kSettled + kPresses) {
                    PressByChance();
                } else if (played > kSettled) {
                    LetGo();
                }
            }
            Machine::Hear(sent.bytes, kHostMachine);
        }
        EXPECT_EQ(round, 2);
        Leave();
    }

    void Leave()
    {
        LeaveMultiplayerGame();
        Live(10);
        EXPECT_TRUE(OzeStateMgr::Get()->IsGameType3());
        Compare("the menus after a match");
    }

    static constexpr int kSettled = 6, kPresses = 20; // frames

    std::uint32_t mSeed = 1;
    std::mt19937 mRandom;
    std::map<int, bool> mPressed;
    int mTimes = 1, mType = OzeGameInfo::kTeamAdversarial;
    std::string mMission = "mp01.mis";
    std::map<std::string, std::string> mKnown;
    const SampleFolder mFolder;
    const MissionData mData;
    std::optional<Machine> mMachine;
};

TEST_F(MatchAgain, BeginsLikeTheFirstTime)
{
    const std::vector<Machine::Sent> told = Host(2);
    for (int i = 0; i < mTimes; ++i) {
        Join(told);
        Host(1);
    }
}

} // namespace
