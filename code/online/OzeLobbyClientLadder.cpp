/*
 * Passes the outcome of a ladder query on to the local slot and copies the columns of a result row
 * into an OzeLadderEntry.
 */
#include "code/online/OzeLobbyClient.h"
#include "common/code/framework/BFMessageIds.h"
#include "common/code/framework/OzeMessageMgr.h"

void OzeLobbyClient::OnLadderQueryResult(JVReplyKind kind, int error, std::uint32_t request)
{
    // The request number goes along because ReadLadderRow needs one to know which query to read
    // from.
    Later([kind, error, request] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyLadderAnswered), std::uint8_t(kind == kJVSuccess),
                        std::int32_t(error), request);
    });
}

// Missing columns leave numbers unchanged and texts empty.
bool OzeLobbyClient::ReadLadderRow(std::uint32_t request, OzeLadderEntry& entry)
{
    // Each row ties a column name to the member that receives it, so a new number needs just one
    // more row here. The member has to be an std::int32_t, and texts belong in kTexts.
    static constexpr std::pair<const char*, std::int32_t OzeLadderEntry::*> kNumbers[] = {
        {"QUERY_RANK", &OzeLadderEntry::mQueryRank},
        {"GLOBAL_RANK", &OzeLadderEntry::mGlobalRank},
        {"COUNTRY_ID", &OzeLadderEntry::mCountryID},
        {"SCORE", &OzeLadderEntry::mScore},
        {"GAME_RANK", &OzeLadderEntry::mGameRank},
        {"GAME_PLAYED", &OzeLadderEntry::mGamesPlayed},
        {"RND_WON", &OzeLadderEntry::mRoundsWon},
        {"RND_LOST", &OzeLadderEntry::mRoundsLost},
        {"KILLS", &OzeLadderEntry::mKills},
        {"DEATHS", &OzeLadderEntry::mDeaths},
        {"TEAMKILLS", &OzeLadderEntry::mTeamKills},
        {"ACCURACY", &OzeLadderEntry::mAccuracy},
        {"BOMB_OBJ", &OzeLadderEntry::mBombObjectives},
        {"HOST_OBJ", &OzeLadderEntry::mHostageObjectives},
        {"COMP_OBJ", &OzeLadderEntry::mOtherObjectives},
        {"FLAG_CAPT", &OzeLadderEntry::mFlagsCaptured},
        {"PLAYTIME", &OzeLadderEntry::mPlayTime},
        {"CLAN_ID", &OzeLadderEntry::mClanID},
    };
    static constexpr std::pair<const char*, BFString OzeLadderEntry::*> kTexts[] = {
        {"ALIAS", &OzeLadderEntry::mAlias},
        {"COUNTRY", &OzeLadderEntry::mCountry},
        {"CLAN_NAME", &OzeLadderEntry::mClanName},
    };
    for (const auto& [column, field] : kNumbers) {
        // Writes straight into the entry, so an entry that is used again keeps its old number
        // where a column is missing.
        GetIntField(request, column, entry.*field);
    }
    for (const auto& [column, field] : kTexts) {
        // A fresh string for each column keeps the text of one from ending up in the next.
        std::string text;
        GetTextField(request, column, text);
        entry.*field = BFString(text);
    }
    // The result is true even if columns were missing, so it doesn't tell whether the row was
    // complete.
    return true;
}
