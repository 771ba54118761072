#include "code/data/ActorData.h"
#include "code/data/GunFile.h"
#include "code/data/MissionFile.h"
#include "code/main/TestGameData.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using S = BFGameStateMgr;

std::vector<BFRef<BFGameMessage>> gSent; // messages to other machines

class OzeDataMgrSynch : public testing::Test { // a host with two mods, one of them enabled
protected:
    OzeDataMgrSynch()
    {
        const std::string gun = TestFolder::Read("data/equip/as9.gun");
        TestFolder::Write("mods/a/equip/a.gun", gun);
        TestFolder::Write("mods/b/equip/b.gun", gun);
        TestFolder::Write("ModsSet.txt", "\"mods/a/\"");
        SampleFolder::Scan();
        data = &game.Start();
        game.state.SetState(S::MakeState(3, S::kHost));
        gSent.clear();
        OzeMessageMgr::Get()->SetRemoteSender(
            [](BFGameMessage& message, BFStreamable*) { gSent.emplace_back(&message); });
        game.log.Take();
    }
    ~OzeDataMgrSynch() override { gSent.clear(); }

    void Become(std::uint8_t machine) { game.rules.SetLocalMachine(machine, false); }
    void RequestSynch(std::uint8_t source, std::int8_t machine)
    {
        const BFRef<BFGameMessage> request = game.CreateFrom(source, kMsgRequestDataSynch);
        request->Add(machine);
        PostToLocalSlot(*request);
    }
    static std::vector<int> TakeSent()
    {
        std::vector<int> ids;
        for (const BFRef<BFGameMessage>& message : gSent) {
            ids.push_back(message->GetID());
        }
        gSent.clear();
        return ids;
    }
    bool Has(const char* key) const
    {
        const bool has = data->GetDataFile(key);
        game.log.Take();
        return has;
    }

    TestGameData game;
    OzeDataMgr* data;
};

TEST_F(OzeDataMgrSynch, JoiningMachineGetsTheHostsMods)
{
    RequestSynch(3, 5); // a machine can't ask on behalf of another
    EXPECT_THAT(game.log.Take(), HasSubstr("Refused message 522"));
    RequestSynch(0, 3);
    std::vector<BFRef<BFGameMessage>> answer = gSent;
    EXPECT_THAT(TakeSent(),
                ElementsAre(kMsgModListBegin, kMsgModListEntry, kMsgMissionReady, kMsgModListEnd));
    EXPECT_EQ(answer[1]->GetDestination(), 0b1000u);

    Become(3);
    BFModsMgr& mods = BFModsMgr::Get();
    mods.DisableMod(mods.FindMod("a/"));
    mods.EnableMod(mods.FindMod("b/"));
    mods.SaveSettings();
    for (const BFRef<BFGameMessage>& message : answer) {
        PostToLocalSlot(*message);
    }
    EXPECT_TRUE(Has("a.gun") && Has("m9.gun"));
    EXPECT_FALSE(Has("b.gun"));

    // Back in the network menu, the player can host a game with their own mods.
    constexpr std::uint8_t kNobodyYet = 4;
    PostToLocalSlot(kMsgGameStateChanged, S::MakeState(3, kNobodyYet), S::MakeState(3, S::kClient));
    EXPECT_TRUE(Has("b.gun"));
    EXPECT_FALSE(Has("a.gun"));
    RequestSynch(0, 3);
    EXPECT_THAT(game.log.Take(), HasSubstr("Possible cheat detected"));
}

TEST_F(OzeDataMgrSynch, ClientWithoutARequiredModLeaves)
{
    const BFRef<BFGameMessage> entry = game.CreateFrom(0, kMsgModListEntry);
    entry->Add("mods/gone/");
    entry->Add(1u);
    for (const char* const text : {"Gone", "Ann", "ann@example.org", "1.0"}) {
        entry->Add(text);
    }
    const auto begin = game.CreateFrom(0, kMsgModListBegin), end = game.CreateFrom(0, kMsgModListEnd);
    TestListener listener{kMsgDropMachine};
    Become(3);
    PostToLocalSlot(*entry); // ignored, as the list hasn't begun
    EXPECT_TRUE(data->GetMissingMods().empty());
    for (const auto& message : {begin, entry, end}) {
        PostToLocalSlot(*message);
    }
    ASSERT_EQ(data->GetMissingMods().size(), 1u);
    EXPECT_EQ(data->GetMissingMods()[0].mAuthor, "Ann");
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgDropMachine));
    EXPECT_TRUE(BFModsMgr::Get().IsModEnabled(BFModsMgr::Get().FindMod("a/")));
}

TEST_F(OzeDataMgrSynch, TheHostSendsEachFileOnce)
{
    PostToLocalSlot(kMsgSlotJoinsTeam, std::uint8_t(6), kPlayersTeam, BFGameRulesMgr::kOthers);
    TakeSent();

    data->ShareDataFile("as9.gun");
    data->ShareDataFile("as9.gun");
    EXPECT_THAT(TakeSent(), ElementsAre(kMsgShareDataFile));
    data->LoadDataFile(GunFile::kClassID, "data/equip/as9.gun");
    data->ShareDataFile("as9.gun");
    const BFRef<BFGameMessage> shared = gSent.at(0);

    std::stringstream stream; // as sent over the network
    shared->WriteBin(stream);
    const BFRef<BFGameMessage> received = game.CreateFrom(0, kMsgShareDataFile);
    received->ReadBin(stream);
    Become(3);
    data->ClearCatalog();
    PostToLocalSlot(*received);
    EXPECT_TRUE(Has("as9.gun"));
}

TEST_F(OzeDataMgrSynch, AcceptsOnlyValidFilesFromTheHost)
{
    const auto file = BFRef<GunFile>::Take(new GunFile);
    file->SetPath("x.gun");
    const auto huge = BFRef<GunFile>::Take(new GunFile);
    huge->SetPath("x.gun");
    for (GunAttachment& attachment : huge->mAttachments) {
        attachment.mRender.mModelFileName = std::string(60'000, 'x');
    }
    const auto actor = BFRef<ActorData>::Take(new ActorData); // not a kind in the catalogue
    actor->SetPath("x.gun");
    const struct {
        const char* name;
        std::uint8_t source;
        BFRef<BFStreamable> object;
        bool isTaken;
    } kCases[] = {
        {"another player's", 2, file, false},
        {"too large", 0, huge, false},
        {"another kind", 0, actor, false},
        {"no file", 0, BFRef<BFStreamable>::Take(new OzePlayerLook), false},
        {"without a name", 0, BFRef<BFStreamable>::Take(new GunFile), false},
        {"a sound one", 0, file, true},
    };
    std::vector<BFRef<BFGameMessage>> messages;
    for (const auto& c : kCases) {
        messages.push_back(game.CreateFrom(c.source, kMsgShareDataFile));
        messages.back()->Add("x.gun");
        messages.back()->Add(c.object);
    }
    Become(3);
    for (std::size_t i = 0; i < messages.size(); ++i) {
        PostToLocalSlot(*messages[i]);
        EXPECT_EQ(game.log.Take().empty(), kCases[i].isTaken) << kCases[i].name;
        EXPECT_EQ(Has("x.gun"), kCases[i].isTaken) << kCases[i].name;
    }
}

TEST_F(OzeDataMgrSynch, TheHostChoosesTheMission)
{
    TestListener listener{kMsgMissionReady};
    game.state.SetActiveMission("M01.mis");
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgMissionReady));
    EXPECT_EQ(data->GetActiveMission().GetKey(), "m01.mis");
    EXPECT_EQ(data->GetActiveMission().mLoadLevel, MissionFile::LoadLevel::Engine);

    game.state.SetActiveMission("gone.mis");
    EXPECT_THAT(game.log.Take(), HasSubstr("couldn't find mission file: gone.mis"));
    EXPECT_FALSE(data->GetActiveMission().IsLoaded());
    const BFRef<BFGameMessage> message = game.CreateFrom(4, kMsgLockMission);
    message->Add("mp01.mis");
    PostToLocalSlot(*message);
    EXPECT_EQ(data->GetActiveMission().GetKey(), "m01.mis");
    EXPECT_TRUE(listener.Take().empty());
}

} // namespace
