// Other machines may be broken or hostile, but must never end the game for the others. This test fuzzes a
// host and a client with the messages of a real match, altered, repeated, truncated and out of order, and
// with invented ones. BRIMWALL_FOREIGN_MESSAGES="seed messages rounds mission" runs it for longer.
#include "code/data/MissionData.h"
#include "code/network/TestMachine.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFTypedValues.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/network/MessageRights.h"
#include "common/code/ui/OzeUIMgr.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <limits>
#include <random>
#include <sstream>

namespace {

using State = BFGameStateMgr;
using Sent = Machine::Sent;

// A message id with its payload types, as listed in the comments of BFMessageIds.h.
struct Form {
    std::uint16_t id = 0;
    std::vector<std::string> types;
};

std::vector<Form> ReadForms()
{
    std::vector<Form> forms;
    std::ifstream file("common/code/framework/BFMessageIds.h");
    std::string comment;
    for (std::string line; std::getline(file, line);) {
        const std::size_t note = line.find("//"), number = line.find("= ");
        const std::string said = note == line.npos ? "" : line.substr(note + 2);
        if (line.find("kMsg") > note || line.find("kMsg") == line.npos) {
            comment += said;
            continue;
        }
        Form form = {std::uint16_t(number == line.npos ? 0 : std::atoi(line.c_str() + number + 2)), {}};
        std::istringstream words(std::exchange(comment, {}) + said);
        for (std::string word; words >> word;) {
            word.erase(0, word.find_first_not_of("["));
            if (word.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789") == word.npos) {
                form.types.push_back(word); // includes some names, which AddValue ignores
            }
        }
        forms.push_back(form);
    }
    return forms;
}

class Liar {
public:
    Liar(std::uint32_t seed, const std::vector<Form>& forms) : mRandom(seed), mForms(forms) {}

    // A host may end the match or empty the world, but only towards the end of the test (mayEnd).
    void Speak(const std::vector<Sent>& honest, std::uint8_t source, bool mayEnd)
    {
        constexpr std::uint16_t kEnds[] = {
            kMsgRoundEvent,       kMsgLoadEnvironment,     kMsgResetMission,
            kMsgSlotLeavesTeam,   kMsgMachineGone,         kMsgMissionLoadFailed,
            kMsgDeleteGameObject, kMsgDeleteGameObjectNow, kMsgKillObject};
        mHonest = &honest;
        mSlot = GetSlotOfMachine(source == kHostMachine ? GetLocalMachine() : source);
        const std::string bytes =
            Pick(2) == 0 || honest.empty() ? Invent(source) : Change(honest[Pick(honest.size())].bytes);
        std::uint16_t id = 0;
        std::memcpy(&id, bytes.data(), std::min(bytes.size(), sizeof id));
        if (mayEnd || std::ranges::count(kEnds, id) == 0) {
            Machine::Hear(bytes, source);
        }
    }

private:
    std::size_t Pick(std::size_t count) { return mRandom() % count; }
    float MakeNumber()
    {
        constexpr float kInfinity = std::numeric_limits<float>::infinity();
        const float numbers[] = {0, 1, -1, 1e9f, -1e9f, 1e38f, kInfinity, -kInfinity, std::nanf("")};
        return Pick(3) == 0 ? numbers[Pick(std::size(numbers))] : float(Pick(2000)) * 0.01f;
    }
    std::int32_t MakeID()
    {
        if (Pick(2) == 0) {
            return OzeStateMgr::Get()->GetSlotObjectId(mSlot);
        }
        constexpr std::int32_t kNumbers[] = {-1, 0, 1, 255, 65535, 1 << 30, std::numeric_limits<int>::min()};
        return Pick(4) == 0 ? kNumbers[Pick(std::size(kNumbers))] : std::int32_t(Pick(200));
    }
    std::string Change(std::string bytes)
    {
        constexpr std::size_t kHead = 6; // id, time and count
        if (bytes.size() <= kHead) {
            return bytes;
        }
        for (std::size_t changes = Pick(4); changes > 0; --changes) {
            const std::size_t place = kHead + Pick(bytes.size() - kHead);
            if (const std::size_t kind = Pick(4); kind == 0 && place + 4 <= bytes.size()) {
                const float number = MakeNumber();
                std::memcpy(&bytes[place], &number, sizeof number);
            } else if (kind == 1 && place + 4 <= bytes.size()) {
                const std::int32_t id = MakeID();
                std::memcpy(&bytes[place], &id, sizeof id);
            } else {
                bytes[place] = char(mRandom());
            }
        }
        return Pick(20) == 0 ? bytes.substr(0, Pick(bytes.size())) : bytes;
    }
    std::string Invent(std::uint8_t source) // a message that the source is allowed to send
    {
        BFRef<BFGameMessage> message;
        for (int tries = 0; tries < 1000; ++tries) {
            const Form& form = mForms[Pick(mForms.size())];
            message = BFGameMessage::Create(form.id);
            for (const std::string& type : form.types) {
                AddValue(*message, type);
            }
            if (source == kHostMachine ? MessageRights::MayTellClient(*message)
                                       : MessageRights::MayTellHost(*message, source)) {
                break;
            }
        }
        std::ostringstream bytes;
        message->WriteBin(bytes);
        return bytes.str();
    }
    void AddValue(BFGameMessage& message, const std::string& type)
    {
        const BFVector3 place{MakeNumber(), MakeNumber(), MakeNumber()};
        if (type == "int") {
            message.Add(MakeID());
        } else if (type == "uint") {
            message.Add(std::uint32_t(Pick(2) ? MakeID() : std::int32_t(Pick(8))));
        } else if (type == "bool") {
            message.Add(Pick(2) == 0);
        } else if (type == "char") {
            message.Add(std::int8_t(Pick(2) ? mRandom() : Pick(4)));
        } else if (type == "uchar") {
            message.Add(std::uint8_t(Pick(2) ? mSlot : Pick(4) ? Pick(4) : mRandom()));
        } else if (type == "ushort") {
            message.Add(std::uint16_t(Pick(2) ? mRandom() : Pick(9)));
        } else if (type == "short") {
            message.Add(std::int16_t(Pick(2) ? mRandom() : Pick(9)));
        } else if (type == "int64") {
            message.Add(std::int64_t(mRandom()));
        } else if (type == "float") {
            message.Add(place.x);
        } else if (type == "float3") {
            message.Add(place);
        } else if (type == "float4") {
            message.Add(Pick(2) ? BFQuaternion(place.x, place.y, place.z, 1) : BFQuaternion());
        } else if (type == "string") {
            message.Add(Pick(2) ? "frag.prj" : "");
        } else if (type == "object" && !mHonest->empty()) {
            AddObject(message);
        }
    }
    void AddObject(BFGameMessage& message) // taken from a genuine message
    {
        for (int tries = 0; tries < 50; ++tries) {
            std::istringstream bytes((*mHonest)[Pick(mHonest->size())].bytes);
            const auto other = BFGameMessage::Create(0);
            other->ReadBin(bytes);
            for (std::size_t i = 0; i < other->GetPayloadCount(); ++i) {
                if (other->GetObject(i)->GetClassID() > 30) { // not a plain value
                    message.Add(BFRef<BFStreamable>(other->GetObject(i)));
                    return;
                }
            }
        }
    }

    std::mt19937 mRandom;
    const std::vector<Form>& mForms;
    const std::vector<Sent>* mHonest = nullptr;
    std::uint8_t mSlot = 0; // the client's player
};

class ForeignMessages : public testing::Test {
protected:
    ForeignMessages()
    {
        std::istringstream wish(getenv("BRIMWALL_FOREIGN_MESSAGES") ? getenv("BRIMWALL_FOREIGN_MESSAGES")
                                                                    : "");
        wish >> mSeed >> mMessages >> mRounds >> mMission;
    }

    // Returns what a host sends to its first client, then fuzzes the host with clients' messages.
    std::vector<Sent> Host(const char* mission, const std::vector<Sent>& toHost)
    {
        const SampleFolder folder;
        const MissionData data;
        Machine::WriteOptions();
        Machine host({"-server", "-mission", mission});
        Machine::LetClientsIn();
        const OzeStateMgr& state = *OzeStateMgr::Get();
        EXPECT_TRUE(host.UpdateUntil([&state] { return state.IsGameType7(); }, 1000));
        BFNetworkMgr::Get()->SetDedicatedServer(false); // a dedicated server would sleep in each frame
        constexpr int kFrames = 30;
        for (int frame = 0; frame < kFrames; ++frame) {
            host.Update();
        }
        std::vector<Sent> sent = std::exchange(host.mSent, {});
        Machine::ExpectTrust();
        Lie(host, toHost.empty() ? sent : toHost,
            Machine::kClients); // some messages are the same in both directions
        return sent;
    }
    // Returns a client's answers to a host's genuine messages, then fuzzes the client.
    std::vector<Sent> Client(const std::vector<Sent>& toClient)
    {
        const SampleFolder folder;
        const MissionData data;
        Machine::WriteOptions();
        Machine client({});
        OzeUIMgr::Get()->SetWorldDrawer([] {});
        Machine::BecomeClient();
        int frame = 0;
        for (const Sent& sent : toClient) {
            for (; frame < sent.frame; ++frame) {
                client.Update();
            }
            Machine::Hear(sent.bytes, kHostMachine);
        }
        EXPECT_TRUE(State::Get()->IsGameType7());
        constexpr std::uint16_t kKeys[] = {kMsgMoveForward, kMsgFireWeapon, kMsgUseItem, kMsgToggleItem,
                                           kMsgPerformAction};
        const std::int32_t player = State::Get()->GetLocalPlayerObjectID();
        for (const bool isPressed : {true, false, true, false}) {
            for (const std::uint16_t key : kKeys) {
                PostToLocalSlot(key, player, isPressed);
                client.UpdateUntil([] { return false; }, 3);
            }
        }
        std::vector<Sent> sent = std::exchange(client.mSent, {});
        Machine::ExpectTrust();
        constexpr std::uint8_t kFromHost[] = {kHostMachine};
        Lie(client, toClient, kFromHost);
        return sent;
    }

    void Lie(Machine& machine, const std::vector<Sent>& honest, std::span<const std::uint8_t> sources)
    {
        constexpr int kPerFrame = 100;
        Liar liar(mSeed++, mForms);
        for (int i = 0; i < mMessages; ++i) {
            liar.Speak(honest, sources[std::size_t(i) % sources.size()], i > mMessages * 9 / 10);
            if (i % kPerFrame == 0) {
                machine.Update();
                TestLog::Take(); // otherwise the log would fill the memory
            }
        }
    }

    const std::vector<Form> mForms = ReadForms();
    std::uint32_t mSeed = 1;
    int mMessages = 2000, mRounds = 1;
    std::string mMission = "m01.mis";
};

TEST_F(ForeignMessages, DoNotEndTheGame)
{
    EXPECT_GT(mForms.size(), 400u);
    std::vector<Sent> toHost;
    for (int round = 0; round < mRounds; ++round) {
        toHost = Client(Host(mMission.c_str(), toHost));
    }
}

} // namespace
