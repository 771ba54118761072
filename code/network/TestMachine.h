#pragma once

#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/network/BFNetGameMessage.h"
#include "common/code/network/BFNetworkMgr.h"

#include <sstream>

// For tests: runs a game without a network, records what it sends and passes it messages from other machines.
class Machine {
public:
    static constexpr std::array<std::uint8_t, 2> kClients = {1, 2};
    struct Sent { // a message to the first client, or to the host
        int frame;
        std::uint16_t id;
        std::string bytes;
    };

    explicit Machine(std::initializer_list<const char*> arguments = {}) : mGame(arguments)
    {
        OzeMessageMgr::Get()->SetRemoteSender(
            [this](BFGameMessage& message, BFStreamable*) { Note(message); });
    }

    static void WriteOptions() // call before construction, in a SampleFolder
    {
        const int run = int(getpid());
        BFBaseOptions options(false);
        options.mMultiplayer.mLANIPAddress =
            "127.77." + std::to_string(run / 250 % 250 + 1) + '.' + std::to_string(run % 250 + 1);
        options.mGraphics.mDisplayWidth = 320;
        options.mGraphics.mDisplayHeight = 240;
        options.Save("data/options.xml");
    }

    static void LetClientsIn()
    {
        for (const std::uint8_t client : kClients) {
            const std::uint8_t slot = GetSlotOfMachine(client);
            SendMessageToTeamMask1(kWholeGameTeam, kMsgMachineConnected, std::int8_t(client),
                                   std::int16_t(BFNetworkMgr::kOther));
            for (const std::uint8_t team : {kPlayerTableTeam, kTalkTeam, kPlayersTeam}) {
                SendMessageToTeamMask1(kWholeGameTeam, kMsgSlotJoinsTeam, slot, team,
                                       std::uint8_t(BFGameRulesMgr::kOthers), "Ada", 0, -1, "", false);
            }
            OzeStateMgr::Get()->GetPlayer(slot).mDetails.mIsReady = true;
        }
    }
    static void BecomeClient()
    {
        using State = BFGameStateMgr;
        PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeFrontEnd, State::kClient, 0x10));
        BFGameRulesMgr::Get()->SetLocalMachine(kClients[0], false);
        PostToLocalSlot(kMsgMachineConnected, std::int8_t(kClients[0]), std::int16_t(BFNetworkMgr::kOwn));
    }

    static void Hear(const std::string& bytes, std::uint8_t source)
    {
        BFNetStream stream;
        stream.WriteU16(BFNetGameMessage::kType);
        stream.WriteString(bytes);
        const BFNetGameMessage carrier(source == kHostMachine ? int(kServerSlot) : source, nullptr, stream);
        if (carrier.IsValid()) {
            BFNetworkMgr::Get()->TakeMessage(*carrier.GetMessage(), source);
        }
    }
    void Update()
    {
        TestFrames::Pass();
        mGame.game.Update();
        for (const auto& [machine, answer] : std::exchange(mAnswers, {})) {
            Hear(answer, machine);
        }
        ++mFrame;
    }
    template <class Test> bool UpdateUntil(const Test& test, int frames)
    {
        while (!test() && --frames > 0) {
            Update();
        }
        return test();
    }
    int GetFrame() const { return mFrame; }
    const InputProbe& GetInput() const { return mGame.input; }

    // Fails if the game has refused a genuine message.
    static void ExpectTrust() { EXPECT_EQ(TestLog::Take().find("may not send"), std::string::npos); }

    std::vector<Sent> mSent;

private:
    static std::string Write(const BFGameMessage& message)
    {
        std::ostringstream bytes;
        message.WriteBin(bytes);
        return bytes.str();
    }
    void Note(BFGameMessage& message)
    {
        for (const std::uint8_t client : kClients) {
            if (GetLocalMachine() == kHostMachine && message.GetDestination() >> client & 1 &&
                message.GetID() == kMsgMasterSynchQuery) {
                const auto answer = BFGameMessage::Create(kMsgMasterSynchAnswer);
                answer->CopyPayloads(message);
                mAnswers.emplace_back(client, Write(*answer));
            }
        }
        if (message.GetDestination() & (GetLocalMachine() == kHostMachine ? 2 : 1)) {
            mSent.push_back({mFrame, message.GetID(), Write(message)});
        }
    }

    TestFrames mFrames;
    TestGame mGame;
    TestLog mLog;
    int mFrame = 0;
    std::vector<std::pair<std::uint8_t, std::string>> mAnswers; // machine number and answer of each client
};
