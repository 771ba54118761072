#include "common/code/network/MessageRights.h"

#include "common/code/framework/TestManagers.h"

#include <gtest/gtest.h>

namespace {

TEST(MessageRights, LocalCommandsAreRefusedFromTheNetwork)
{
    const TestManagers managers;
    constexpr std::uint16_t kLastKey = 50;
    std::vector<std::uint16_t> own = {kMsgSetGameState, kMsgResetSession, kMsgQuit,      kMsgReturnToShell,
                                      kMsgSaveGame,     kMsgLoadGame,     kMsgQuickSave, kMsgShowScreen,
                                      kMsgStartNetwork, kMsgStopNetwork};
    for (std::uint16_t key = kMsgMoveForward; key < kLastKey; ++key) {
        own.push_back(key);
    }
    for (const std::uint16_t id : own) {
        const auto message = BFGameMessage::Create(id, std::uint8_t(4), true);
        EXPECT_FALSE(MessageRights::MayTellClient(*message)) << id;
        EXPECT_FALSE(MessageRights::MayTellHost(*message, 2)) << id;
    }
}

TEST(MessageRights, ClientsControlOnlyTheirOwnPlayers)
{
    const TestManagers managers;
    constexpr std::uint8_t kMachine = 2;
    for (const std::uint16_t id : {kMsgSetPlayerReady, kMsgRequestTeam, kMsgRequestRespawn, kMsgVoiceData}) {
        for (const std::uint8_t slot :
             {std::uint8_t(0), std::uint8_t(4), std::uint8_t(5), std::uint8_t(6), kNoPlayerSlot}) {
            const auto message = BFGameMessage::Create(id, slot);
            EXPECT_EQ(MessageRights::MayTellHost(*message, kMachine), slot == 4 || slot == 5)
                << id << ' ' << int(slot);
        }
        EXPECT_FALSE(MessageRights::MayTellHost(*BFGameMessage::Create(id), kMachine)) << "without a player";
    }
    const auto round = BFGameMessage::Create(kMsgRoundWon, 1);
    EXPECT_FALSE(MessageRights::MayTellHost(*round, kMachine));
    EXPECT_TRUE(MessageRights::MayTellClient(*round));
    const auto chat = BFGameMessage::Create(kMsgSendChatLine, "Hello", std::uint8_t(4));
    EXPECT_TRUE(MessageRights::MayTellHost(*chat, kMachine));
    EXPECT_TRUE(MessageRights::MayTellClient(*chat)); // the host forwards it
}

} // namespace
