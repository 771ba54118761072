#include "code/main/GameTrackerLog.h"

#include "code/data/ItemData.h"
#include "code/data/MissionTypes.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFBaseOptions.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <sstream>

namespace {

const std::string kSeparator = std::string(51, '-') + '\n';

std::string gPath; // of the last hosted mission; empty: there is no log

std::string PrintTime(const char* format) // the current local time
{
    const std::time_t seconds = std::time(nullptr);
    std::tm local = {};
    localtime_r(&seconds, &local);
    std::ostringstream text;
    text << std::put_time(&local, format);
    return text.str();
}

std::string PrintHex(unsigned value, int digits)
{
    std::ostringstream text;
    text << "0x" << std::hex << std::setfill('0') << std::setw(digits) << value;
    return text.str();
}

std::string GetBool(std::uint8_t value)
{
    return value ? "true" : "false";
}

// Collects the lines of an event and writes them all at once.
class Record {
public:
    ~Record()
    {
        if (!gPath.empty() && OzeStateMgr::Get()->IsServer()) { // a former host may be a guest by now
            std::ofstream(gPath, std::ios::app) << mText;
        }
    }
    void Add(std::string line)
    {
        // Names come from other machines and must not start new lines.
        std::replace_if(line.begin(), line.end() - (line.ends_with('\n') ? 1 : 0), IsControl, ' ');
        mText += PrintTime("%H:%M:%S: ") + line + '\n';
    }
    void Add(const char* name, const BFString& value)
    {
        Add('\t' + std::string(name) + " = " + value.GetText());
    }

private:
    static bool IsControl(char c) { return std::uint8_t(c) < ' ' && c != '\t'; }

    std::string mText;
};

std::string JoinNames(std::uint64_t slots)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    std::string names;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if ((slots >> slot & 1) != 0 && state.IsValidPlayerSlot(slot)) {
            names += (names.empty() ? "" : ", ") + std::string(state.GetPlayer(slot).mDetails.mName.View());
        }
    }
    return names;
}

std::string GetName(const char* name, std::uint8_t slot)
{
    return "'" + std::string(name) + "'(" + PrintHex(slot, 1) + ')';
}

std::string GetPlayerName(std::uint8_t slot)
{
    return GetName(OzeStateMgr::Get()->GetPlayer(slot).mDetails.mName.GetText(), slot);
}

std::string GameTrackerName(const SimHuman& human)
{
    const std::uint8_t slot = human.GetControllerSlot();
    return slot < kPlayerSlotCount ? GetPlayerName(slot) : GetName(human.GetName(), kNoPlayerSlot);
}

void WriteGameInfo(Record& record, const OzeGameInfo& game)
{
    const auto& [spectators, corvale, mercenaries, others] = game.mTeams;
    record.Add("GameInfo:");
    record.Add("GameType", kVocabulary<MultiPlayerMissionType>.GetName(std::uint32_t(game.mGameType)));
    record.Add("NumberOfRounds", std::to_string(game.GetNumberOfRounds()));
    record.Add("TimeLimit", std::to_string(game.mTimeLimit));
    record.Add("ScoreLimit", std::to_string(game.mScoreLimit));
    if (game.mGameType == kRivalry) {
        record.Add("NumberOfActiveObjectives", std::to_string(game.mNumberOfActiveObjectives));
    }
    record.Add("CurrentRound", std::to_string(game.mCurrentRound));
    record.Add("CurrentMap", game.mCurrentMap);
    record.Add("RoundsWonCorvale", std::to_string(corvale.roundsWon));
    record.Add("RoundsWonMerc", std::to_string(mercenaries.roundsWon));
    record.Add("IsRanked", GetBool(game.mIsRanked));
    record.Add("AllowRespawns", GetBool(game.mAllowRespawns));
    record.Add("AutoAssist", GetBool(game.mAutoAssist));
    record.Add("AllowClasses", GetBool(game.mAllowClasses));
    record.Add("AllowReticule", GetBool(game.mAllowReticule));
    record.Add("ShowEnemyFlagMarker", GetBool(game.mShowEnemyFlagMarker));
    std::string maps;
    for (const BFString& map : game.mMapList) {
        maps += (maps.empty() ? "" : ", ") + std::string(map.View());
    }
    record.Add("MapList", maps);
    record.Add("CorvalePlayers", JoinNames(corvale.slots));
    record.Add("MercPlayers", JoinNames(mercenaries.slots));
    record.Add("");
}

void WritePlayerInfo(Record& record, std::uint8_t slot)
{
    const OzePlayerDetails& player = OzeStateMgr::Get()->GetPlayer(slot).mDetails;
    const char* const className = GetPlayerClassName(player.mPlayerClass);
    record.Add("PlayerInfo:");
    record.Add("PlayerID", PrintHex(slot, 2));
    record.Add("Name", player.mName);
    record.Add("PlayerName", player.mDisplayName);
    record.Add("Class", className ? className : "");
    record.Add("ModelSet", player.mLook.mModelSet.GetFileName());
    record.Add("GameSet", player.mLook.mGameSet.GetFileName());
    record.Add("");
}

} // namespace

void GameTrackerLog::OpenGameTrackerLog(std::string_view prefix)
{
    gPath.clear();
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (!state.IsServer() || !state.GetOptions()->mMultiplayer.mEnableGameLogging || !state.GetPaths()) {
        return;
    }
    const std::string folder = std::string(state.GetPaths()->mRoot.View()) + "data/save/logs/";
    std::error_code error; // if this fails, so does opening the file
    std::filesystem::create_directories(folder, error);
    const BFString& player = state.GetPlayer(GetOwnSlot()).mDetails.mName; // a dedicated server has none
    const std::string path = folder + std::string(prefix) + PrintTime("_%Y%m%d_%H%M%S.log");
    std::ofstream file(path);
    file << "GameTracker log for " << prefix << '\n'
         << kSeparator << PrintTime("StartData = %m/%d/%Y\nStartTime = %H:%M:%S\n")
         << "Server = " << (player.IsEmpty() ? state.GetGameInfo().mGameName : player) << "\n\n";
    if (file.flush()) {
        gPath = path;
    }
}

void GameTrackerLog::WriteStartOfRound()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    Record record;
    record.Add(kSeparator);
    record.Add("StartOfRound:");
    WriteGameInfo(record, state.GetGameInfo());
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (state.IsValidPlayerSlot(slot)) {
            WritePlayerInfo(record, slot);
        }
    }
}

void GameTrackerLog::WriteEndOfRound(int winner)
{
    constexpr std::array kSides = {"sideSpectator", "sideCorvale", "sideMercenary"};
    const auto& teams = OzeStateMgr::Get()->GetGameInfo().mTeams;
    Record record;
    record.Add("");
    record.Add("EndOfRound:");
    record.Add("Winner", std::size_t(winner) < kSides.size() ? kSides[std::size_t(winner)] : "sideUndefined");
    record.Add("CorvaleScore", std::to_string(teams[OzeGameInfo::kCorvale].score));
    record.Add("MercScore", std::to_string(teams[OzeGameInfo::kMercenaries].score));
    record.Add(kSeparator);
}

void GameTrackerLog::LogCapture(std::uint8_t slot, std::string_view event)
{
    if (OzeStateMgr::Get()->IsValidPlayerSlot(slot)) {
        Record().Add(GetPlayerName(slot) + ' ' + std::string(event));
    }
}

void GameTrackerLog::LogKill(const SimHuman& killer, const SimHuman& victim)
{
    Record().Add(GameTrackerName(killer) + " KILLED " + GameTrackerName(victim));
}

void GameTrackerLog::LogTeamKill(const SimHuman& killer, const SimHuman& victim)
{
    Record().Add(&killer == &victim ? GameTrackerName(killer) + " KILLED SELF"
                                    : GameTrackerName(killer) + " TEAMKILLED " + GameTrackerName(victim));
}
