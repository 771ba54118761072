// Tests of the state manager that need the game's data.
#include "code/data/GunFile.h"
#include "code/data/MissionFile.h"
#include "code/main/PlayerMessages.h"
#include "code/main/TestGameData.h"
#include "code/main/TestGameMgr.h"

#include <gtest/gtest.h>

namespace {

using S = BFGameStateMgr;

TEST(OzeStateMgrData, SavedGameIsRestored)
{
    TestGameData game;
    OzeDataMgr& data = game.Start();
    OzeStateMgr& state = game.state;
    std::stringstream stream;
    EXPECT_FALSE(state.SaveGameToStream(stream)); // there is no game

    TestGameMgr gameMgr;
    state.SetGameMgr(&gameMgr);
    state.SetActiveMission("m01.mis");
    state.mMissionKind = 3;
    state.mIsTransition = true;
    state.mStateVector = {1, 2, 3};
    state.mHasStateVector = true;
    state.mIsRunToggled = true;
    stream.clear();
    stream.str("");
    ASSERT_TRUE(state.SaveGameToStream(stream));
    const std::string bytes = stream.str();

    PostToLocalSlot(kMsgResetMission);
    EXPECT_FALSE(data.GetActiveMission().IsLoaded());
    state.mIsTransition = false;
    gameMgr.value = 'y';
    std::istringstream cut(bytes.substr(0, 10));
    EXPECT_FALSE(state.LoadGameFromStream(cut, 0));
    EXPECT_FALSE(data.GetActiveMission().IsLoaded());
    ASSERT_TRUE(state.LoadGameFromStream(stream, 0));
    EXPECT_TRUE(data.GetActiveMission().IsLoaded());
    EXPECT_EQ(gameMgr.value, 'x');
    EXPECT_TRUE(gameMgr.IsRunning());
    std::ostringstream again;
    state.SaveGameToStream(again);
    EXPECT_EQ(again.str(), bytes);
}

TEST(OzeStateMgrData, ForbiddenItemsAreReplaced)
{
    TestGameData game;
    OzeDataMgr& data = game.Start();
    OzeStateMgr& state = game.state;
    OzeGameInfo& info = state.GetGameInfo();
    constexpr std::uint8_t kSlot = 4;
    constexpr std::uint8_t kAlone = S::kAlone, kHost = S::kHost;
    info.SetSlotTeam(OzeGameInfo::kCorvale, kSlot);
    info.mAllowClasses = 1;
    state.GetPlayer(kSlot).mDetails.mPlayerClass = clsSniper;
    GunAttachment& rifle = data.FindDataFile<GunFile>("m36c.gun")->mAttachments[0];
    const struct {
        const char* name;
        std::size_t place;
        Loadout::Slot item;
        std::uint8_t mode;
        std::int32_t type;
        ItemSide side;
        std::uint8_t classes;
        std::uint32_t gameModes;
        const char* becomes;
    } kCases[] = {
        {"alone", 0, {68, "M36c.gun"}, kAlone, 0, ItemSide::Mercenary, 0, spCampaign, "M36c.gun"},
        {"only for networked games", 0, {68, "m36c.gun"}, kAlone, 0, ItemSide::All, 0, mpRivalry, "as9.gun"},
        {"the enemy's", 0, {68, "m36c.gun"}, kAlone, 0, ItemSide::Enemy, 0, spCampaign, "as9.gun"},
        {"a rifle as second weapon", 1, {68, "m36c.gun"}, kAlone, 0, ItemSide::All, 0, spCampaign, "m9.gun"},
        {"for all", 0, {68, "m36c.gun"}, kHost, 1, ItemSide::All, clsSniper, mpRivalry, "m36c.gun"},
        {"another type", 0, {68, "m36c.gun"}, kHost, 0, ItemSide::All, clsSniper, mpRivalry, "as9.gun"},
        {"the other team's", 0, {68, "m36c.gun"}, kHost, 1, ItemSide::Mercenary, 255, mpRivalry, "as9.gun"},
        {"another class", 0, {68, "m36c.gun"}, kHost, 1, ItemSide::All, clsDemo, mpRivalry, "as9.gun"},
        {"one team", 0, {68, "m36c.gun"}, kHost, 4, ItemSide::Mercenary, 0, mpCoOpMission, "m36c.gun"},
        {"a game type that isn't", 0, {68, "m36c.gun"}, kHost, -9, ItemSide::All, 255, ~0u, "as9.gun"},
        {"no such item", 2, {82, "../x.itm"}, kAlone, 0, ItemSide::All, 0, 0, "frag.prj"},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        rifle.mUsableBy = c.side;
        rifle.mClasses = c.classes;
        rifle.mGameModes = c.gameModes;
        info.mGameType = c.type;
        state.SetState(S::MakeState(3, c.mode));
        Loadout loadout;
        loadout.mSlots[c.place] = c.item;
        state.CheckLoadout(kSlot, loadout);
        EXPECT_EQ(loadout.mSlots[c.place].file, c.becomes);
    }
}

TEST(OzeStateMgrData, UnknownLooksAreReplaced)
{
    TestGameData game;
    game.Start();
    OzeStateMgr& state = game.state;
    state.SetState(S::MakeState(3, S::kHost));
    const struct {
        const char *modelSet, *gameSet;
        std::uint8_t isCustom;
        std::uint32_t team;
        const char* becomes;
    } kCases[] = {
        {"e_guard_02.cms", "mp_default.cgs", 0, OzeGameInfo::kMercenaries, "e_guard_02.cms"},
        {"e_custom", "mp_default.cgs", 1, OzeGameInfo::kMercenaries, "e_custom"},
        {"gone.cms", "mp_default.cgs", 0, OzeGameInfo::kMercenaries, "e_merc_01.cms"},
        {"gone", "mp_default.cgs", 1, OzeGameInfo::kCorvale, "r_tavrek_01.cms"},
        {"gone.cms", "mp_default.cgs", 0, OzeGameInfo::kSpectators, "r_tavrek_01.cms"},
        {"r_tavrek_02.cms", "gone.cgs", 0, OzeGameInfo::kCorvale, "r_tavrek_01.cms"},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.modelSet);
        state.GetGameInfo().SetSlotTeam(c.team, GetOwnSlot());
        OzePlayerDetails details;
        details.mLook.mModelSet = c.modelSet;
        details.mLook.mGameSet = c.gameSet;
        details.mLook.mIsCustom = c.isCustom;
        const OzePlayerLook& look = state.GetPlayer(GetOwnSlot()).mDetails.mLook;
        PostToLocalSlot(kMsgSubmitPlayerLook, GetOwnSlot(), Copy(details.mLook));
        EXPECT_EQ(look.mModelSet, c.becomes);
        PostToLocalSlot(kMsgSubmitPlayerDetails, GetOwnSlot(), Copy(details));
        EXPECT_EQ(look.mModelSet, c.becomes);
    }
}

} // namespace
