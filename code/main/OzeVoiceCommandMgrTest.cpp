#include "code/main/OzeVoiceCommandMgr.h"

#include "code/main/OzeInputMgr.h"
#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "code/main/VoiceOrders.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFVoiceCapture.h"
#include "platform/peripherals/SpeechProbe.h"
#include "platform/sound/Microphone.h"

namespace {

constexpr std::uint16_t kHumanClass = 60;
constexpr std::int32_t kHuman = 17;

class Leader final : public BFGameObject, public SquadLeader {
public:
    Situation GetSituation() const override { return mSituation; }
    bool CanThrow(std::uint8_t grenadeKind) const override { return grenadeKind == 2; }
    bool FindEntryPoint(std::uint32_t& zoneID, std::uint32_t& pointIndex) const override
    {
        zoneID = 5;
        pointIndex = 6;
        return true;
    }
    void SetPrimaryOrderMode(int mode) override { mPrimaryMode = mode; }
    void SetSecondaryOrderMode(int mode) override { mSecondaryMode = mode; }

    void InitializeFromMessage(const BFGameMessage&) override {}
    void HandleMessage(const BFGameMessage&) override {}
    std::uint16_t GetClassID() const override { return kHumanClass; }

    Situation mSituation;
    int mPrimaryMode = -1;
    int mSecondaryMode = -1;
};

// Records the last message caused by a spoken order.
class Squad {
public:
    Squad()
    {
        for (const std::uint16_t id : kIds) {
            OzeMessageMgr::Get()->RegisterHandler(id, {this, &Squad::Hear});
        }
    }
    ~Squad()
    {
        for (const std::uint16_t id : kIds) {
            OzeMessageMgr::Get()->UnregisterHandler(id, this);
        }
    }
    Squad(const Squad&) = delete;
    Squad& operator=(const Squad&) = delete;

    std::uint16_t mMessage = 0;
    std::int32_t mValue = -1; // its last payload

private:
    static constexpr std::uint16_t kIds[] = {
        kMsgOrderClearRoom,     kMsgOrderClearRoomSearch, kMsgOrderClearRoomFlash, kMsgOrderClearRoomFrag,
        kMsgOrderMemberUseDoor, kMsgOrderTakeCover,       kMsgOrderMoveTo,         kMsgOrderEntryPoint,
        kMsgOrderGrenade,       kMsgOrderSuppress,        kMsgOrderUseObject,      kMsgGoCode,
        kMsgTeamVoiceCue};

    void Hear(const BFGameMessage& message)
    {
        mMessage = message.GetID();
        const std::size_t last = message.GetPayloadCount() - 1;
        std::uint32_t number = 0;
        std::uint8_t kind = 0;
        if (message.GetUInt(last, number) || (message.GetUChar(last, kind) && (number = kind) != 0)) {
            mValue = std::int32_t(number);
        }
        message.GetInt(last, mValue);
    }
};

struct OrderCase {
    const char* name;
    int phrase;
    SquadLeader::Situation situation;
    std::uint16_t message;
    std::int32_t value;
};
using L = SquadLeader;
constexpr std::uint16_t kAnswer = kMsgTeamVoiceCue;
const OrderCase kOrderCases[] = {
    {"open and clear", 3, {.targetKind = L::kDoor}, kMsgOrderClearRoom, 0},
    {"no shotgun", 7, {.targetKind = L::kDoor, .doorOptions = L::kFrag}, kAnswer, 29},
    {"a shotgun, but no grenade", 7, {.targetKind = L::kDoor, .doorOptions = L::kShotgun}, kAnswer, 25},
    {"both", 7, {.targetKind = L::kDoor, .doorOptions = 0x82}, kMsgOrderClearRoomFrag, 2},
    {"charge, search",
     6,
     {.targetKind = L::kDoor, .doorOptions = L::kBreachingCharge},
     kMsgOrderClearRoomSearch,
     1},
    {"no ram", 14, {.targetKind = L::kDoor}, kAnswer, 30},
    {"ram and flash", 12, {.targetKind = L::kDoor, .doorOptions = 0x48}, kMsgOrderClearRoomFlash, 3},
    {"a locked door", 3, {.targetKind = L::kDoor, .doorOptions = 0x8000}, kAnswer, 24},
    {"a busy squad", 3, {.targetKind = L::kDoor, .obeys = false}, kAnswer, 24},
    {"go, ready at the door", 29, {.targetKind = L::kDoor, .awaitsGoCode = true}, kMsgGoCode, -1},
    {"go where?", 29, {.targetKind = L::kDoor}, kAnswer, 24},
    {"use the door", 15, {.targetKind = L::kDoor}, kMsgOrderMemberUseDoor, -1},
    {"not while waiting at it", 15, {.targetKind = L::kDoor, .awaitsGoCode = true}, kAnswer, 24},
    {"a ladder", 16, {.targetKind = L::kLadder}, kMsgOrderTakeCover, -1},
    {"a ladder is no door", 3, {.targetKind = L::kLadder}, kAnswer, 24},
    {"an explosive", 18, {.targetKind = L::kExplosive, .targetID = 70}, kMsgOrderUseObject, 70},
    {"a hostage", 22, {.targetKind = L::kHostage, .targetID = 71}, kMsgOrderUseObject, 71},
    {"no explosive in sight", 18, {.targetKind = L::kNothing}, kAnswer, 24},
    {"stack up", 24, {}, kMsgOrderEntryPoint, 6},
    {"move there", 30, {.targetKind = L::kNothing}, kMsgOrderMoveTo, -1},
    {"throw a grenade", 33, {}, kMsgOrderGrenade, 2},
    {"there are friends", 33, {.seesFriend = true}, kAnswer, 24},
    {"nobody has smoke", 34, {}, kAnswer, 24},
    {"not a phrase", 36, {}, kAnswer, 24},
};

TEST(VoiceOrders, DependOnWhatTheLeaderLooksAt)
{
    const TestManagers managers;
    Leader leader;
    for (const OrderCase& c : kOrderCases) {
        SCOPED_TRACE(c.name);
        Squad squad;
        leader.mSituation = c.situation;
        GiveSpokenOrder(leader, kHuman, {c.phrase, -0.9f});
        EXPECT_EQ(squad.mMessage, c.message);
        EXPECT_EQ(squad.mValue, c.value);
    }
    Squad squad;
    GiveSpokenOrder(leader, kHuman, {25, 0});
    GiveSpokenOrder(leader, kHuman, {27, 0});
    EXPECT_TRUE(leader.mPrimaryMode == 0 && leader.mSecondaryMode == 1 && squad.mMessage == 0);
    GiveSpokenOrder(leader, kHuman, {30, -1.5f});
    EXPECT_EQ(squad.mMessage, kAnswer);
}

// Covers the whole way from key and microphone to the squad, with the voice files of the sample data.
TEST(OzeVoiceCommandMgr, SpokenOrderBecomesAMessage)
{
    constexpr int kTalkKey = 0x32; // M
    const SampleFolder folder;
    const TestFrames frames; // time stands still
    const TestGame game;
    ShellRoot::Get()->CloseAll();
    BFClassUtils::Get()->RegisterCreator(kHumanClass,
                                         [] { return BFRef<BFStreamable>(BFRef<Leader>::Take(new Leader)); });
    BFGameObjectMgr::Instance()->CreateObjectAt(kHumanClass, kHuman, 0, 0);
    ASSERT_TRUE(BFVoiceCapture::Instance().Initialize("manual"));
    using State = BFGameStateMgr;
    PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeLoading, State::kAlone));
    SendLocalNotification(kInputOnFoot);

    const struct {
        const char* text;
        std::uint16_t message;
    } cases[] = {{"covering fire", kMsgOrderSuppress},
                 {"what time is it please", kMsgTeamVoiceCue},
                 {"stack up", kMsgOrderEntryPoint}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        Squad squad;
        OzeStateMgr::Get()->GetPlayer(0).mObjectID = kHuman; // in place of the mission's own player
        game.input.Key(kTalkKey, true);
        game.game.Update();
        const std::vector<std::int16_t> speech = Speak(c.text);
        for (std::span<const std::int16_t> rest = speech; rest.size() >= 640 && squad.mMessage == 0;
             rest = rest.subspan(640)) {
            BFVoiceCapture::Instance().GetMicrophone()->Feed(rest.first(640));
            game.game.Update();
        }
        game.input.Key(kTalkKey, false);
        game.game.Update();
        EXPECT_EQ(squad.mMessage, c.message);
    }
}

} // namespace
