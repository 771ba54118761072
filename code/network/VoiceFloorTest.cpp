#include "code/network/VoiceFloor.h"

#include "code/main/TestGameData.h"
#include "code/network/VoiceChat.h"

#include <gtest/gtest.h>

namespace {

struct Speaker {
    void Hear(const BFGameMessage& message) { message.Get(0, slot); }
    std::uint8_t slot = kNoPlayerSlot;
};

TEST(VoiceFloor, DeadPlayerCannotSpeakUntilTheRoundEnds)
{
    constexpr std::uint8_t kMate = 2, kWaiting = 4;
    constexpr std::int32_t kFirstHuman = 70; // object id for slot 0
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
        EXPECT_EQ(speaker.slot, GetOwnSlot()) << "a speaker who holds the key keeps the floor";
    }
    PostToLocalSlot(kMsgPlayerHumanOut, kFirstHuman + GetOwnSlot());
    EXPECT_EQ(speaker.slot, kNoPlayerSlot) << "death must free the floor even if the key is held";
    data.state.GetPlayer(GetOwnSlot()).mObjectID = -1; // the body has been removed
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
