/*
 * Answers other players' questions about where and what the local player plays, and turns the
 * service's replies about friends, ignored players and searches into kMsgLobbyEvent messages for
 * the local slot. AskFriend sends a bare question, which OnPeerMsg on the other side hands to
 * AnswerQuestion; the block sent back reaches OnPeerMsg on the asking side, which posts it. Texts
 * arrive as views and are copied before Later gets the posting function, because the views may be
 * gone when it runs.
 */
#include "code/main/OzeStateMgr.h"
#include "code/online/LobbyErrorTexts.h"
#include "code/online/OzeLobbyClient.h"
#include "common/code/framework/BFMessageIds.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <cstring>

namespace {

// The first four bytes of a message between players contain its kind.
enum Talk : std::uint32_t {
    // kPlace and kGame take the value after the question they answer. Both players compare these
    // numbers, so a changed value breaks the exchange with anyone who still uses the old one.
    kAsksPlace = kWhereIsFriend,
    kPlace,
    kAsksGame = kWhatDoesFriendPlay,
    kGame,
    kLooks = 5
};

// The span points into the block itself, so the block has to outlive every use of it.
template <class Block> std::span<const std::uint8_t> AsBinary(const Block& block)
{
    return {reinterpret_cast<const std::uint8_t*>(&block), sizeof(block)};
}

// Copies only if the sizes are equal and otherwise leaves the block as it was. OnPeerMsg therefore
// tests the size first and the kind inside the block second.
template <class Block> bool Read(std::span<const std::byte> data, Block& block)
{
    if (data.size() == sizeof(block)) {
        std::memcpy(&block, data.data(), sizeof(block));
    }
    return data.size() == sizeof(block);
}

} // namespace

bool OzeLobbyClient::AskFriend(const char* name, LobbyQuestion question)
{
    return IsSignedIn() && SendPeerMessage(name, std::as_bytes(std::span(&question, 1)));
}

// Where others can find the player's game. A guest gives the host's location.
LobbyLocation OzeLobbyClient::GetOwnLocation() const
{
    const auto found = mFoundGames.find({mSession.id, mSession.server});
    // A guest whose game isn't in mFoundGames falls through and gives its own addresses instead.
    if (mSession.isJoined && !mIsHosting && found != mFoundGames.end()) {
        return found->second;
    }
    const LobbyPlayerAddress place = GetOwnPlace();
    LobbyLocation location;
    location.address = place.address;
    location.port = place.port;
    location.innerAddress = place.innerAddress;
    location.innerPort = place.innerPort;
    // Outside a game only the addresses are filled in. In a game, room, parent and server are the
    // values that JoinRoom takes.
    if (mSession.isJoined) {
        location.state = LobbyLocation::kInGame;
        location.server = mSession.server;
        location.room = mSession.id;
        location.parent = mRoom.id;
    }
    return location;
}

// Any other question number gets no answer.
void OzeLobbyClient::AnswerQuestion(std::string_view name, std::uint32_t question)
{
    if (question == kAsksPlace) {
        const LobbyLocation location = GetOwnLocation();
        SendPeerMessage(name, std::as_bytes(std::span(&location, 1)));
    } else if (question == kAsksGame) {
        LobbyFriendGame game;
        game.isInGame = mSession.isJoined;
        // The host gives the name that the service confirmed in OnLobbyReply12, others the one in
        // their game info.
        const BFString& title = mIsHosting ? mSessionName : OzeStateMgr::Get()->GetGameInfo().mGameName;
        // Cuts a long title so that the last byte of the field is never written here.
        const std::string_view session = title.View().substr(0, sizeof(game.name) - 1);
        std::memcpy(game.name, session.data(), session.size());
        SendPeerMessage(name, std::as_bytes(std::span(&game, 1)));
    }
}

// A message of exactly four bytes is taken as a question. Others must match a block in both size
// and kind, and what fits none is dropped without an event.
void OzeLobbyClient::OnPeerMsg(std::string_view sender, std::span<const std::byte> data)
{
    std::uint32_t kind = 0;
    LobbyLocation location;
    LobbyFriendGame game;
    LobbyVisitor visitor;
    if (Read(data, kind)) {
        AnswerQuestion(sender, kind);
    } else if (Read(data, visitor) && visitor.kind == kLooks) {
        if (IsHosting()) {
            AdmitPeerAddress(visitor.address, visitor.port);
        }
    } else if (Read(data, location) && location.kind == kPlace) {
        // The block is captured by value, so the span from AsBinary stays valid while the message
        // is posted.
        Later([name = BFString(sender), location] {
            PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyFriendLocation), true, name,
                            AsBinary(location));
        });
    } else if (Read(data, game) && game.kind == kGame) {
        game.name[sizeof(game.name) - 1] = '\0'; // untrusted, as it comes from another player
        Later([name = BFString(sender), game] {
            PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyFriendGame), true, name, AsBinary(game));
        });
    }
}

// Success carries just the flag, while a failure goes through PostFailure with its code under
// kFriendsError.
void OzeLobbyClient::OnPeerPlayer(JVReplyKind kind, int error, std::string_view)
{
    Later([this, kind, error] {
        if (kind == kJVSuccess) {
            PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyFriendsRequest), true);
        } else {
            PostFailure(kLobbyFriendsRequest, {kFriendsError, error});
        }
    });
}

// Always posts all four values, even on success.
void OzeLobbyClient::PostFriendAnswer(LobbyEvent event, JVReplyKind kind, int error, std::string_view name)
{
    // The text is looked up only for a failure and stays empty otherwise, so listeners can read
    // the same four values in both cases.
    Later([this, event, kind, error, friendName = BFString(name)] {
        BFString text;
        if (kind != kJVSuccess) {
            GetErrorText(kFriendsError, error, text);
        }
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(event), kind == kJVSuccess, std::int32_t(error),
                        friendName, text);
    });
}

void OzeLobbyClient::OnAddFriend(JVReplyKind kind, int error, std::string_view name)
{
    PostFriendAnswer(kLobbyFriendAdded, kind, error, name);
}

void OzeLobbyClient::OnDelFriend(JVReplyKind kind, int error, std::string_view name)
{
    PostFriendAnswer(kLobbyFriendRemoved, kind, error, name);
}

// The result is a number here and not a JVReplyKind: zero and above count as success, below zero
// as failure.
void OzeLobbyClient::OnAddIgnoreFriend(std::int32_t result, std::string_view name)
{
    Later([result, ignored = BFString(name)] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyPlayerIgnored), result >= 0, ignored);
    });
}

void OzeLobbyClient::OnDelIgnoreFriend(std::int32_t result, std::string_view name)
{
    Later([result, ignored = BFString(name)] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyPlayerNotIgnored), result >= 0, ignored);
    });
}

void OzeLobbyClient::OnIgnoreFriend(std::string_view name)
{
    Later([ignored = BFString(name)] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyIgnoredPlayer), ignored);
    });
}

void OzeLobbyClient::OnUpdateFriend(std::string_view name, int number1, std::string_view text2, int number3,
                                    int number4, std::string_view text5)
{
    // The default capture takes just the numbers. The three texts are copied under new names, as
    // the views themselves must not be kept.
    Later([=, friendName = BFString(name), text = BFString(text2), last = BFString(text5)] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyFriendChanged), friendName, std::int32_t(number1),
                        text, std::int32_t(number3), std::int32_t(number4), last);
    });
}

// A failed search posts nothing, so a listener can't wait for an event to learn of it.
void OzeLobbyClient::OnSearchPlayer(JVReplyKind kind, int, std::string_view name, int number1,
                                    std::string_view text2)
{
    if (kind == kJVSuccess) {
        Later([number1, player = BFString(name), text = BFString(text2)] {
            PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyPlayerFound), player, std::int32_t(number1),
                            text);
        });
    }
}

void OzeLobbyClient::OnFriendList(JVReplyKind kind, int error)
{
    // The error is posted on success too, so the message has the same layout either way.
    Later([kind, error] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyFriendListEnd), kind == kJVSuccess,
                        std::int32_t(error));
    });
}
