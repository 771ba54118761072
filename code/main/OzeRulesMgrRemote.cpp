// The console command "rcon", which lets anyone with the host's password control its game. Contains the code
// of both the sender and the host.
#include "code/data/StringHash.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "platform/os/Clock.h"

#include <algorithm>
#include <iomanip>
#include <sstream>

namespace {

using Words = std::vector<BFString>;
using Lines = std::vector<std::string>;

// The words include the command's own name, so the first one is skipped, and "rcon" alone does
// nothing. The rules manager is looked up at each call, as there may be none yet.
const BFConsoleCommand kRcon(
    "rcon",
    [](const BFConsoleVariable*, int count, const char* const* words) {
        if (OzeRulesMgr* const rules = OzeRulesMgr::Get(); rules && count > 1) {
            rules->RunRemoteCommand({words + 1, words + count});
        }
    },
    1);

// Puts several items on a line, as the console is wide.
Lines Join(const Lines& items, std::size_t mostInLine, std::size_t longestLine)
{
    Lines lines;
    std::size_t count = 0;
    for (const std::string& item : items) {
        // With at most 4 in a line, nine items give lines of 4, 4 and 1. An item longer than the
        // limit isn't cut but gets a line to itself.
        if (lines.empty() || count == mostInLine || lines.back().size() + item.size() > longestLine) {
            lines.emplace_back();
            count = 0;
        }
        lines.back() += (count++ == 0 ? "" : ", ") + item;
    }
    return lines;
}

Lines ListPlayers(const Words&)
{
    constexpr std::size_t kInLine = 4;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    Lines players;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (state.IsValidPlayerSlot(slot)) {
            std::ostringstream player;
            player << "Player ID: " << std::setw(2) << int(slot) << " (" << std::setw(10)
                   << state.GetPlayer(slot).mDetails.mName << ')';
            players.push_back(player.str());
        }
    }
    // The length limit is so large that only the count of four starts a new line.
    Lines lines = Join(players, kInLine, std::string::npos / 2);
    lines.insert(lines.begin(), "");
    return lines;
}

// The words still begin with the command's name, so the player's number is words[1]. The range is
// checked before the slot is used to look up a player.
Lines Kick(const Words& words)
{
    if (words.size() < 2) {
        return {"Error: Specify Player ID to kick."};
    }
    const auto slot = std::uint8_t(ParseInt(words[1]));
    if (slot >= kPlayerSlotCount) {
        return {"Error: Invalid Player ID."};
    }
    if (slot == 0) {
        return {"Error: Player 0 (server) cannot be kicked."};
    }
    if (!OzeStateMgr::Get()->IsValidPlayerSlot(slot)) {
        return {"Error: Not an active player."};
    }
    // The reply is put together before the kick is sent, while the name is still in the player
    // table.
    std::ostringstream reply;
    reply << "Player " << std::setw(2) << int(slot) << " ("
          << OzeStateMgr::Get()->GetPlayer(slot).mDetails.mName << ") kicked.";
    // The kick is aimed at the machine behind the slot, not at the slot itself.
    PostMessageToTeamMask2(kPlayerTableTeam, kMsgKickMachine, std::int8_t(GetMachineOfSlot(slot)));
    return {reply.str()};
}

Lines EndRound(const Words&)
{
    if (OzeStateMgr::Get()->GetGameInfo().mIsRanked) {
        return {"Can not endround in a ranked game."};
    }
    OzeRulesMgr::Get()->EndRound(false);
    // Without lines the reply is empty, and the sender's console prints nothing.
    return {};
}

// The result points into the mission's name, so the mission must outlive it. For a name of nothing
// but spaces the search gives npos, which becomes 0 when 1 is added, and the result is empty.
std::string_view GetTrimmedName(const UIMissionData& mission)
{
    const std::string_view name = mission.mName.View();
    return name.substr(0, name.find_last_not_of(' ') + 1);
}

// Puts a map into the place from which the next round takes it, which depends on the kind of game.
// An unknown name changes nothing and is answered with the names that would work.
Lines ChooseNextMap(const Words& words)
{
    constexpr std::size_t kLongestLine = 127;
    if (words.size() < 2) {
        return {"Error: Specify name of next map"};
    }
    BFString wanted = words[1];
    for (std::size_t i = 2; i < words.size(); ++i) { // names may contain spaces, as in the list below
        wanted += " ";
        wanted += words[i];
    }
    OzeStateMgr& state = *OzeStateMgr::Get();
    OzeGameInfo& game = state.GetGameInfo();
    std::vector<const UIMissionData*> missions;
    OzeDataMgr::Get()->GetMissionsForGameType(game.mGameType, missions,
                                              OzeRulesMgr::Get()->mPlaysNormalHunts);
    // Both the displayed name and the file name will do, in upper or lower case. The displayed one
    // is trimmed, as nobody would type its trailing spaces.
    const auto found = std::ranges::find_if(missions, [&wanted](const UIMissionData* mission) {
        return EqualsAnyCase(GetTrimmedName(*mission), wanted) || EqualsAnyCase(mission->mFileName, wanted);
    });
    if (found == missions.end()) {
        Lines names;
        for (const UIMissionData* const mission : missions) {
            names.emplace_back(GetTrimmedName(*mission));
        }
        // The limit on items equals their number, so only the length breaks the lines.
        Lines lines = Join(names, names.size(), kLongestLine);
        lines.insert(lines.begin(), std::string(wanted.View()) + " is not a valid map for this game type.");
        return lines;
    }
    if (state.IsGameType3() && !state.mIsRoundStarting) { // in the ready room, this round is still to come
        game.mMapList[game.mCurrentRound] = (*found)->mFileName;
        game.SetCurrentRound(game.mCurrentRound);
    } else if (game.HasOneTeam()) { // repeats its round until it is won
        state.mChosenMission = (*found)->mFileName;
    } else {
        // After the last round the list starts again: with 5 rounds, a current round of 2 sets the
        // map of round 3, but one of 4 sets that of round 0.
        const std::uint32_t next = game.mCurrentRound + 1u;
        game.mMapList[next < game.GetNumberOfRounds() ? next : 0] = (*found)->mFileName;
    }
    // The map list was changed only on this machine, so the others have to be told.
    state.BroadcastPlayerTable();
    return {"Next round will play on map " + std::string(wanted.View()) + '.'};
}

Lines Help(const Words&)
{
    return {"Availabe rcon commands:",
            "   rcon password <admin password> - Sets the remote server admin password",
            "   rcon players - List all the players in the game",
            "   rcon kick <player id> - kicks the player from the server",
            "   rcon nextmap <map name> - sets the next map to play",
            "   rcon endround - ends the current round"};
}

// Ties a word typed after "rcon" to the function that carries it out on the host. The returned
// lines become the reply.
struct Command {
    std::string_view name;
    Lines (*run)(const Words& words);
};
// The word "password" isn't in this table, because RunRemoteCommand deals with it on the sender's
// machine.
constexpr Command kCommands[] = {
    {"players", ListPlayers},   {"kick", Kick}, {"endround", EndRound},
    {"nextmap", ChooseNextMap}, {"help", Help},
};

// The command's name must match exactly, including upper and lower case. All the words are passed
// on, with the name in front.
Lines Run(const Words& words)
{
    if (words.empty()) {
        return {"Error: Invalid rcon command. Type 'rcon help' for valid commands."};
    }
    const auto command = std::ranges::find(kCommands, words[0].View(), &Command::name);
    return command != std::end(kCommands) ? command->run(words)
                                          : Lines{"Error: Unknown remote command: '" +
                                                  std::string(words[0].View()) + "'. Try 'rcon help'."};
}

} // namespace

void OzeRulesMgr::RegisterRemote()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgRemoteCommand, &R::HandleRemoteCommand},
        {kMsgRemoteReply, &R::HandleRemoteReply},
    };
    RegisterHandlers(*this, kRows);
}

// The sender's half. A password is stored here without a message to the host; other commands go
// out with its hash in front, and the host decides whether they are valid.
void OzeRulesMgr::RunRemoteCommand(const std::vector<BFString>& words)
{
    if (words.empty() || !BFGameStateMgr::Get()->IsMultiplayer()) {
        return;
    }
    if (words[0] == "password") {
        // Exactly one word must follow, so a password typed as two words is turned down and the
        // earlier one stays.
        const bool isGiven = words.size() == 2;
        if (isGiven) {
            mRemotePassword = BFStringHash(words[1]);
        }
        BFConsole::Get().Printf(isGiven ? "Remote server password set.\n"
                                        : "Error: Failed to specify password.\n");
        return;
    }
    // The hash is parameter 0 and the words follow from 1 on; HandleRemoteCommand relies on this
    // order. Without a password 0 is sent.
    const BFRef<BFGameMessage> command =
        BFGameMessage::Create(kMsgRemoteCommand, std::int32_t(mRemotePassword.value_or(0)));
    for (const BFString& word : words) {
        command->Add(word);
    }
    PostMessageToTeamMask2(kPlayersTeam, *command);
}

// A host without a password refuses all commands. After a wrong password, the machine has to wait before it
// can try again, even with the right one.
void OzeRulesMgr::HandleRemoteCommand(const BFGameMessage& message)
{
    constexpr std::uint32_t kPause = 1000; // in ms
    std::int32_t password = 0;
    const std::uint8_t machine = message.GetSource();
    // The command goes to the players' team, so machines other than the host have to drop it here.
    // The machine number is checked before it is used as an index below.
    if (!IsAuthority(kPlayersTeam) || machine >= kMachineCount || !message.Get(0, password)) {
        return;
    }
    std::optional<std::uint32_t>& refusal = mRemoteRefusals[machine];
    // A machine that was never refused may try at once. If it was refused at 5000, a try at 5600
    // fails whatever its password, and the wait starts again, so the next chance comes at 6600.
    const bool mayTry = !refusal || GetTickMs() - *refusal >= kPause;
    const BFRef<BFGameMessage> reply = BFGameMessage::Create(kMsgRemoteReply);
    if (!mayTry || !mRemotePassword || std::uint32_t(password) != *mRemotePassword) {
        refusal = GetTickMs();
        reply->Add("Incorrect Password. Use 'rcon password <password>' to set.");
    } else {
        Words words;
        BFString word;
        // Parameter 0 was the password. The number of words isn't sent, so reading goes on until
        // there is no further parameter.
        for (std::size_t i = 1; message.Get(i, word); ++i) {
            words.push_back(word);
        }
        for (const std::string& line : Run(words)) {
            reply->Add(line.c_str());
        }
    }
    // Only the machine that sent the command gets the answer, whether it was refused or carried
    // out.
    PostToMachine(machine, *reply);
}

void OzeRulesMgr::HandleRemoteReply(const BFGameMessage& message)
{
    BFString line;
    for (std::size_t i = 0; message.Get(i, line); ++i) {
        // The line is passed as an argument and not as the format, so percent signs in names are
        // printed as they are.
        BFConsole::Get().Printf("%s\n", line.GetText());
    }
}
