#include "code/network/VoiceFloor.h"

#include "code/main/TestGameData.h"
#include "code/network/VoiceChat.h"

#include <gtest/gtest.h>

namespace {

struct Speaker {
    void Hear(const BFGameMessage& message) { message.Get(0, slot); }
    std::uint8_t slot = kNoPlayerSlot;
};

TEST(VoiceFloor, WhoIsShotSaysNothingMoreInThisRound)
{
    constexpr std::uint8_t kMate = 2, kWaiting = 4;
    constexpr std::int32_t kFirstHuman = 70; // of the first slot
    const TestGameData data;
    VoiceFloor floor;
    VoiceChat chat;
    Speaker speaker;
    floor.RegisterHandlers();
    chat.RegisterHandlers();
    OzeMessageMgr::Get()->RegisterHandler(kMsgSetSpeaker, BFMemberCallback(&speaker, &Speaker::Hear));
    const auto enter = [](OzeStateMgr::GameType type) {
        PostToLocalSlot(kMsgSetGameState, OzeStateMgr::MakeState(type, OzeStateMgr::kHost));
    };
    enter(OzeStateMgr::kTypeFrontEnd);
    for (const std::uint8_t slot : {GetOwnSlot(), kMate, kWaiting}) {
        data.state.GetPlayer(slot).mIsOccupied = true;
        data.state.GetPlayer(slot).mObjectID = kFirstHuman + slot;
        data.state.GetGameInfo().SetSlotTeam(
            slot == kWaiting ? OzeGameInfo::kSpectators : OzeGameInfo::kCorvale, slot);
    }

    PostToLocalSlot(kMsgPushToTalk, true);
    enter(OzeStateMgr::kTypePlaying);
    for (const std::uint8_t other : {kMate, kWaiting}) {
        PostToLocalSlot(kMsgRequestVoiceFloor, other, true);
        EXPECT_EQ(speaker.slot, GetOwnSlot()) << "who holds the key keeps his turn";
    }
    PostToLocalSlot(kMsgPlayerHumanOut, kFirstHuman + GetOwnSlot());
    EXPECT_EQ(speaker.slot, kNoPlayerSlot) << "though he still holds the key";
    data.state.GetPlayer(GetOwnSlot()).mObjectID = -1; // his body has gone
    PostToLocalSlot(kMsgRequestVoiceFloor, kMate, true);
    EXPECT_EQ(speaker.slot, kMate);
    PostToLocalSlot(kMsgRequestVoiceFloor, kMate, false);
    EXPECT_EQ(speaker.slot, kNoPlayerSlot);
    enter(OzeStateMgr::kTypeEnded);
    PostToLocalSlot(kMsgPushToTalk, true);
    EXPECT_EQ(speaker.slot, GetOwnSlot());

    for (const BFObjectKey object : {BFObjectKey(&floor), BFObjectKey(&chat), BFObjectKey(&speaker)}) {
        OzeMessageMgr::Get()->UnregisterObject(object);
    }
}

} // namespace
