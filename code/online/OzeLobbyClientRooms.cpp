/*
 * Takes the player into and out of games on the lobby service, one operation at a time, and keeps
 * a table of the other members. CreateGame and JoinRoom start in BeginOperation; the answers then
 * lead through OnLobbyReply42 and OnLobbyReply23 to OnLobbyReply12 for a host or OnLobbyReply24
 * for a guest, and EndOperation posts the result. Leaving goes through ResetSession and is over
 * when neither mSession nor mRoom is joined any more. mOperation holds what is running, and
 * mWaitingSince lets EndSilence end a wait that gets no answer.
 */
#include "code/main/OzeStateMgr.h"
#include "code/online/LobbyErrorTexts.h"
#include "code/online/OzeLobbyClient.h"
#include "code/online/OzeLobbyWorker.h"
#include "common/code/core/BFAddressObject.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/BFMessageIds.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/onlineservice/link/JVTime.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>
#include <cstring>

namespace {

// These numbers are sent to the service: 1 fetches a match handle and 2 gives it back.
enum AlgorithmId { kGetMatchHandle = 1, kReturnMatchHandle };

void PostEvent(LobbyEvent event)
{
    PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(event));
}

void PostNamed(LobbyEvent event, const std::string& name)
{
    PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(event), BFString(name));
}

} // namespace

// Gives both the address that others see and the local one. Without network information the result
// is an empty place.
LobbyPlayerAddress OzeLobbyClient::GetOwnPlace() const
{
    const BFNetworkMgr* network = BFNetworkMgr::Get();
    if (!network || !network->GetNetworkInfo()) {
        return {};
    }
    const BFAddress own = network->GetNetworkInfo()->GetLocalAddress(BFAddress::kRaw);
    // As long as no outside address is known, the local one stands in for it, and both halves of
    // the result are equal.
    const BFAddress seen =
        mSeenAddress ? BFAddress::FromSockaddr(mSeenAddress->address, mSeenAddress->port) : own;
    return {seen.GetIPv4(), seen.GetPhysicalPort(), own.GetIPv4(), own.GetPhysicalPort()};
}

// Players behind the same router are reached at their internal addresses.
BFAddress OzeLobbyClient::MakeAddress(const LobbyPlayerAddress& place) const
{
    const bool isNear = place.address == GetOwnPlace().address;
    // Port and address have to switch together, since a port only means something with the address
    // it belongs to.
    return {BFAddress::kOrdered, std::uint16_t(isNear ? place.innerPort : place.port), BFAddress::kListenPort,
            isNear ? place.innerAddress : place.address};
}

// The service may list the player under either name. OnLobbyPlayer relies on this to keep the
// player out of the table of other members.
bool OzeLobbyClient::IsOwnName(std::string_view name) const
{
    return EqualsAnyCase(name, mNickname) || EqualsAnyCase(name, mUserName);
}

// NAT hole punching: the host's router only admits addresses that the host has sent something to, and a new
// channel sends a greeting at once.
void OzeLobbyClient::AdmitPeerAddress(std::uint32_t address, std::uint32_t port) const
{
    // Does nothing without a transport. The lock is held until the channel has been found or made.
    if (mTransport) {
        const std::scoped_lock lock(mTransport->GetLock());
        mTransport->FindOrCreateChannel({BFAddress::kRaw, std::uint16_t(port), BFAddress::kNoPort, address});
    }
}

void OzeLobbyClient::SetGamePassword(const BFString& password)
{
    mGamePassword = password;
}

bool OzeLobbyClient::IsHosting() const
{
    return mIsHosting;
}

const BFString& OzeLobbyClient::GetSessionName() const
{
    return mSessionName;
}

// Whether a game can be created, joined or left now. If not, posts the error.
bool OzeLobbyClient::CheckOperation(LobbyEvent event)
{
    // The first case that applies decides the error, and a code of 0 means that the operation may
    // start. Leaving skips the last two cases, because being in a game is no reason to refuse it.
    OzeLobbyError error;
    if (mWorker) {
        error = {kClientError, kStillAsking};
    } else if (!mIsSignedIn) {
        error = {kClientError, kNotSignedIn};
    } else if (mOperation != kNoOperation) {
        error = {kClientError, kStillEntering};
    } else if (IsLeavingSessions()) {
        error = {kClientError, kStillLeaving};
    } else if (event != kLobbyRoomLeft && mIsHosting) {
        error = {kClientError, kAlreadyHosting};
    } else if (event != kLobbyRoomLeft && mSession.isJoined) {
        error = {kClientError, kAlreadyPlaying};
    }
    if (error.code != 0) {
        PostFailure(event, error);
    }
    return error.code == 0;
}

bool OzeLobbyClient::CreateGame(int squad, bool isForSquads)
{
    if (!CheckOperation(kLobbyGameCreated)) {
        return false;
    }
    const OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
    const OzeRoomCandidate* room = PickBestRoom();
    OzeLobbyError error;
    // Only ranked games need a mode known to the service. Game type 3 with squads gives -1 and is
    // refused, while without squads it gives 3 and passes.
    if (info.mIsRanked && MapGameMode(info.mGameType, isForSquads) < 0) {
        error = {kClientError, kNotForSquads};
    } else if (squad != -1 && !IsClanRoleAccepted(mClan.role)) {
        // The role in the clan matters only if the game is created for a squad, so -1 skips this
        // check.
        error = {kClientError, kRoleRefused};
    } else if (!room || room->server == -1) {
        error = {kClientError, kNoRoom};
    }
    if (error.code != 0) {
        PostFailure(kLobbyGameCreated, error);
        return false;
    }
    // Kept for BeginRankedMatch, which derives from it whether the match is for squads.
    mSquadA = squad;
    return BeginOperation(kCreating, {room->room, room->server, false});
}

bool OzeLobbyClient::JoinRoom(int room, int parent, int server, const BFString& password)
{
    if (!CheckOperation(kLobbyGameJoined)) {
        return false;
    }
    // The session can't be entered before its parent room, so its numbers and the password wait
    // here until OnLobbyReply23 needs them.
    mWantedSession = {room, server, false};
    mPassword = password.View();
    return BeginOperation(kJoining, {parent, server, false});
}

// First sends our addresses to the server, which passes them on to all members.
bool OzeLobbyClient::BeginOperation(Operation operation, const Group& room)
{
    const LobbyPlayerAddress place = GetOwnPlace();
    const LobbyEvent event = operation == kCreating ? kLobbyGameCreated : kLobbyGameJoined;
    if (!LobbyRequest42(room.id, room.server, std::as_bytes(std::span(&place, 1)))) {
        PostFailure(event, {kClientError, kNotSent});
        return false;
    }
    // Set only after the request has been sent. A failure above thus leaves mOperation at
    // kNoOperation, and the player can try again at once.
    mOperation = operation;
    mIsCancelled = false;
    mWaitingSince = JVSeconds();
    mRoom = room;
    return true;
}

// Ends a creation or a join, whether it worked or not. A cancelled one posts neither result: Leave
// takes over, and the player hears kLobbyRoomLeft instead.
void OzeLobbyClient::EndOperation(bool isDone, OzeLobbyError error)
{
    if (mIsCancelled) { // leaves the room or session entered in the meantime
        mPassword.clear();
        Leave();
        return;
    }
    // Has to be read before mOperation is cleared below, as it decides which event is posted.
    const LobbyEvent event = mOperation == kCreating ? kLobbyGameCreated : kLobbyGameJoined;
    mOperation = kNoOperation;
    mPassword.clear();
    if (isDone) {
        Later([event] {
            PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(event), true);
            PostEvent(kLobbyVoiceOpened);
        });
    } else {
        SetError(error.category, error.code);
        // Also leaves a room that was already entered when a later step failed.
        ResetSession();
        Later([this, event, error] { PostFailure(event, error); });
    }
}

// As during sign-in, a missing answer must not block the player for ever.
void OzeLobbyClient::EndSilence()
{
    constexpr double kLongest = 30, kLongestAfterCancel = 5; // in seconds
    // Each answer on the way renews mWaitingSince, so the limit applies to one step and not to the
    // whole operation. After 12 seconds of silence a normal operation goes on waiting, but a
    // cancelled one ends.
    if (JVSeconds() - mWaitingSince < (mIsCancelled ? kLongestAfterCancel : kLongest)) {
        return;
    }
    if (IsEntering()) {
        EndOperation(false, {kClientError, kServiceLost});
    } else if (IsLeavingSessions()) {
        // Treats both groups as left, so FinishLeaving no longer waits for their answers.
        mSession.isJoined = mRoom.isJoined = false;
        FinishLeaving();
    }
}

// Leaves a group that the service has let us into after the operation had already ended.
void OzeLobbyClient::LeaveIfTooLate(JVReplyKind kind, int group, int server)
{
    if (kind == kJVSuccess && !IsEntering() && !mRoom.Is(group, server) && !mSession.Is(group, server)) {
        LobbyRequest8(group, server);
    }
}

void OzeLobbyClient::OnLobbyReply42(JVReplyKind kind, int error)
{
    // An answer that comes after the operation has ended must not start the next step.
    if (!IsEntering()) {
        return;
    }
    mWaitingSince = JVSeconds();
    if (kind != kJVSuccess) {
        EndOperation(false, {kLobbyError, error});
    } else if (!LobbyRequest23(mRoom.id, mRoom.server, "", 0)) {
        EndOperation(false, {kClientError, kNotSent});
    }
}

void OzeLobbyClient::OnLobbyReply23(JVReplyKind kind, int error, std::string_view, int group, int server)
{
    // An answer for another room, or one that comes too late, must not advance the running
    // operation.
    if (group != mRoom.id || server != mRoom.server || !IsEntering()) {
        LeaveIfTooLate(kind, group, server);
        return;
    }
    mWaitingSince = JVSeconds();
    if (kind != kJVSuccess) {
        EndOperation(false, {kLobbyError, error});
        return;
    }
    // Set before the next request goes out, so that ResetSession leaves the room again if that
    // request fails.
    mRoom.isJoined = true;
    Later([group] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyRoomChanged), std::int32_t(group));
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyRoomEntered), true, std::uint32_t(group));
    });
    // The host opens its own session in the room, while a guest asks for the one it wanted. A
    // cancelled operation takes this step too and is undone in EndOperation.
    const bool isSent = mOperation == kCreating ? OpenSession()
                                                : LobbyRequest24(mWantedSession.id, mWantedSession.server,
                                                                 mPassword, false, "", 0);
    if (!isSent) {
        EndOperation(false, {kClientError, kNotSent});
    }
}

bool OzeLobbyClient::OpenSession()
{
    const OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
    const LobbyPlayerAddress place = GetOwnPlace();
    // The name is cut to 32 characters. The host's addresses go along as a block of bytes.
    return LobbyRequest12(mRoom.id, mRoom.server, info.mGameName.View().substr(0, 32), mGamePassword.View(),
                          std::int16_t(info.mGameType), info.mMaxPlayers, 0, {},
                          std::as_bytes(std::span(&place, 1)), mProduct, "", "");
}

void OzeLobbyClient::OnLobbyReply12(JVReplyKind kind, int error, std::string_view name, int group, int server)
{
    if (mOperation != kCreating) {
        LeaveIfTooLate(kind, group, server);
        return;
    }
    mWaitingSince = JVSeconds();
    if (kind != kJVSuccess) {
        EndOperation(false, {kLobbyError, error});
        return;
    }
    // Recorded even if the player has cancelled, because Leave only leaves groups that are marked
    // as joined.
    mSession = {group, server, true};
    mIsHosting = true;
    // Takes the name from the answer, which can differ from the game's own name, as OpenSession
    // shortens that.
    mSessionName = BFString(name);
    mPublishedInfo.clear();
    // The game doesn't count as created yet: mOperation stays kCreating until the match handle
    // arrives.
    RequestMatchHandle();
}

void OzeLobbyClient::RequestMatchHandle()
{
    constexpr int kNothing[] = {0, 0, 0};
    std::uint32_t request = 0;
    const std::uint32_t result = RequestRemoteAlgorithm(
        kGetMatchHandle, kNothing,
        [this](std::uint32_t, std::uint32_t answer, std::span<const int> values) {
            // The creation may have ended while the request was under way, for example through
            // EndSilence, and the answer then has no operation to finish.
            if (mOperation == kCreating) {
                // 0 stands for no handle, so a failed or empty answer makes EndOperation report
                // kNoMatchHandle and leave the session. Values that start with 57 give the handle
                // 57 and a finished game.
                mMatchHandle = answer == kRemoteAlgorithmOk && !values.empty() ? values[0] : 0;
                EndOperation(mMatchHandle != 0, {kClientError, kNoMatchHandle});
            }
        },
        request);
    if (result != kRemoteAlgorithmOk) {
        EndOperation(false, {kClientError, kNoMatchHandle});
    }
}

// Reads mMatchHandle, so it has to run before that is set to 0. No callback is given, so nothing
// here waits for the answer.
std::uint32_t OzeLobbyClient::ReleaseMatch()
{
    const int arguments[] = {0, mMatchHandle, 0};
    std::uint32_t request = 0;
    return RequestRemoteAlgorithm(kReturnMatchHandle, arguments, {}, request);
}

void OzeLobbyClient::OnLobbyReply24(JVReplyKind kind, int error, std::string_view, int group, int server)
{
    if (mOperation != kJoining || group != mWantedSession.id) {
        LeaveIfTooLate(kind, group, server);
        return;
    }
    // Has to come before EndOperation, which for a cancelled join leaves the session through
    // mSession.
    if (kind == kJVSuccess) {
        mSession = {group, server, true};
    }
    EndOperation(kind == kJVSuccess, {kLobbyError, error});
}

// Also cancels a running CreateGame or JoinRoom, once the service has answered it.
bool OzeLobbyClient::LeaveRoom()
{
    // The true result only means that the cancellation was noted. The wait starts anew here, now
    // with the shorter limit from EndSilence.
    if (IsEntering()) {
        mIsCancelled = true;
        mWaitingSince = JVSeconds();
        return true;
    }
    if (!CheckOperation(kLobbyRoomLeft)) {
        return false;
    }
    Leave();
    return true;
}

// ResetSession clears mOperation, so kLeaving has to be set after it. If neither group was joined,
// FinishLeaving posts kLobbyRoomLeft straight away.
void OzeLobbyClient::Leave()
{
    ResetSession();
    mOperation = kLeaving;
    FinishLeaving();
}

// Doesn't set kLeaving, so FinishLeaving later posts no kLobbyRoomLeft for it.
void OzeLobbyClient::LeaveAndReset()
{
    DeleteGameResults();
    ResetSession();
}

void OzeLobbyClient::ResetSession()
{
    // Gives the handle back first, as it is set to 0 further down.
    if (mMatchHandle != 0) {
        ReleaseMatch();
    }
    mIsLeaving = true;
    mWaitingSince = JVSeconds();
    for (Group* group : {&mSession, &mRoom}) { // if the request is sent, its answer clears the flag
        // If the request can't be sent, the flag is cleared at once, because there will be no
        // answer to wait for.
        group->isJoined = group->isJoined && LobbyRequest8(group->id, group->server);
    }
    mIsHosting = false;
    mMatchHandle = 0;
    mSquadA = mSquadB = -1;
    mPlayers = {};
    mOperation = kNoOperation;
}

// Not just a query: it also clears mIsLeaving once both groups are left. Being in a game isn't
// enough for true, as ResetSession must have set mIsLeaving first.
bool OzeLobbyClient::IsLeavingSessions()
{
    mIsLeaving = mIsLeaving && (mSession.isJoined || mRoom.isJoined);
    return mIsLeaving;
}

// Called after every step that may have been the last one. Clearing mOperation makes sure that
// kLobbyRoomLeft is posted once per Leave.
void OzeLobbyClient::FinishLeaving()
{
    if (!IsLeavingSessions() && mOperation == kLeaving) {
        mOperation = kNoOperation;
        Later([] { PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyRoomLeft), true); });
    }
}

// Errors are ignored: a group that the service doesn't know counts as left.
void OzeLobbyClient::OnLobbyReply8(JVReplyKind, int, int group, int server)
{
    if (mSession.Is(group, server)) {
        mSession.isJoined = false;
        Later([] {
            PostEvent(kLobbyVoiceClosed);
            PostEvent(kLobbyGameLeft);
        });
    } else if (mRoom.Is(group, server)) {
        mRoom.isJoined = false;
        Later([] {
            PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyRoomChanged), std::int32_t(-1));
            PostEvent(kLobbyRoomAbandoned);
        });
    }
    // Comes last so that kLobbyRoomLeft is queued after the events above. With one group still
    // joined it does nothing yet.
    FinishLeaving();
}

void OzeLobbyClient::OnLobbyGroupClosed(int group, int server)
{
    if (mSession.Is(group, server)) {
        // Cleared first, so ResetSession sends no request for the closed session but still leaves
        // the room around it.
        mSession.isJoined = false;
        ResetSession();
        Later([] {
            PostEvent(kLobbyVoiceClosed);
            PostEvent(kLobbyGameLeft);
        });
        return;
    }
    if (mRoom.Is(group, server)) {
        mRoom.isJoined = false;
        ResetSession();
    }
    // Keeps PickBestRoom from offering a room that no longer exists.
    RemoveRoomCandidate(group, server);
}

void OzeLobbyClient::OnLobbyServerClosed(int server)
{
    TellLoss(
        [server] { PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyServerLost), std::int32_t(server)); });
}

void OzeLobbyClient::OnLobbyClosed()
{
    // With both flags cleared first, ResetSession has no leave requests to send over the lost
    // connection, and a running departure can finish at once.
    mSession.isJoined = mRoom.isJoined = false;
    if (IsEntering()) {
        EndOperation(false, {kClientError, kServiceLost});
    } else {
        FinishLeaving();
    }
    WarnPlayer();
    TellLoss([] { PostEvent(kLobbyLost); });
}

// Keeps track of the other members of our game. The host also has to admit them.
void OzeLobbyClient::OnLobbyPlayer(const JVLobbyPlayer& player)
{
    LobbyPlayerAddress place;
    const bool isOurs = mSession.isJoined && std::ranges::count(player.groups, mSession.id) > 0;
    const int old = FindRoomPlayer(player.name.c_str());
    // The service can announce a known member again. Without the isNew mark that changes nothing.
    if (!isOurs || IsOwnName(player.name) || (old >= 0 && !player.isNew)) {
        return;
    }
    if (old >= 0) {
        mPlayers[std::size_t(old)] = {}; // rejoined before the service noticed the departure
    }
    // The block is the LobbyPlayerAddress that the member sent in BeginOperation, so any other
    // size can't be read as one.
    const bool isPlace = player.block.size() == sizeof(place);
    if (isPlace) {
        std::memcpy(&place, player.block.data(), sizeof(place));
    }
    // -1 stands for an unreadable block as well as for a full table. The host turns the player
    // away in both cases and gives a different reason for each.
    const int index = isPlace ? AddRoomPlayer(player.name.c_str(), place) : -1;
    // Guests only keep the table; admitting and refusing members is up to the host.
    if (!mIsHosting) {
        return;
    }
    if (index < 0) {
        const int session = mSession.id, server = mSession.server;
        Later([this, name = player.name, isPlace, session, server] { // texts need the main thread
            const BFString reason =
                isPlace ? BFStrMgr::Get()->GetString(TextId(113, 104)) : BFString("BOGUS PLAYER INFO");
            LobbyRequest10(session, server, name, reason.View());
            PostNamed(kLobbyMemberLeft, name);
        });
        return;
    }
    AdmitPeerAddress(place.address, place.port);
    // The address is copied now, since the slot may belong to someone else when the function runs.
    Later([name = player.name, address = mPlayers[std::size_t(index)].mAddress] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyAddressAllowed),
                        BFRef<BFStreamable>(BFAddressObject::Create(address)));
        PostNamed(kLobbyMemberCame, name);
    });
}

// Removes the player from the service's session.
bool OzeLobbyClient::KickPlayer(std::uint8_t slot)
{
    // Works only for the host and for players in the table. Their entry stays until OnLobbyEvent51
    // clears it.
    const BFString& name = OzeStateMgr::Get()->GetPlayer(slot).mDetails.mName;
    return mIsHosting && FindRoomPlayer(name.GetText()) >= 0 &&
           LobbyRequest10(mSession.id, mSession.server, name.View(), "");
}

void OzeLobbyClient::OnLobbyEvent51(std::string_view name, int group, int server)
{
    // The lookup needs a terminated text, which a view doesn't promise, hence the copy.
    const int index = FindRoomPlayer(std::string(name).c_str());
    if (!mSession.Is(group, server) || index < 0) {
        return;
    }
    mPlayers[std::size_t(index)] = {};
    // The role is copied, as mIsHosting may have changed by the time the events are posted. Guests
    // get just the voice event.
    Later([left = std::string(name), isHosting = mIsHosting] {
        if (isHosting) {
            PostNamed(kLobbyMemberLeft, left);
        }
        PostNamed(kLobbyVoiceWithout, left);
    });
}

void OzeLobbyClient::OnLobbyEvent69(std::string_view name, int state)
{
    const int index = FindRoomPlayer(std::string(name).c_str());
    if (index < 0) {
        return;
    }
    const std::uint16_t old = std::exchange(mPlayers[std::size_t(index)].mState, std::uint16_t(state));
    const auto members =
        std::ranges::count_if(mPlayers, [](const OzeRoomPlayer& player) { return !player.mName.empty(); });
    // Counted after the new state has been stored, so it includes this change: with 5 members, 3
    // of them flagged kLobbyMatchDone, 2 are unfinished.
    const auto unfinished = std::uint16_t(members - CountRoomPlayersFlagged());
    Later([member = BFString(name), state, old, unfinished] {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyMemberState), member, std::uint16_t(state), old,
                        unfinished);
    });
}

// Gives the slot's index, or -1 if nobody has that name. An empty name marks a free slot, which
// must not match even an empty search text.
int OzeLobbyClient::FindRoomPlayer(const char* name) const
{
    const auto found = std::ranges::find_if(mPlayers, [name](const OzeRoomPlayer& player) {
        return !player.mName.empty() && EqualsAnyCase(player.mName, name);
    });
    return found == mPlayers.end() ? -1 : int(found - mPlayers.begin());
}

int OzeLobbyClient::CountRoomPlayersOnTeam(int team) const
{
    return int(std::ranges::count_if(mPlayers, [team](const OzeRoomPlayer& player) {
        return !player.mName.empty() && player.mTeam == team;
    }));
}

int OzeLobbyClient::CountRoomPlayersFlagged() const
{
    return int(std::ranges::count_if(mPlayers, [](const OzeRoomPlayer& player) {
        return !player.mName.empty() && (player.mState & kLobbyMatchDone) != 0;
    }));
}

// Returns the index of the slot used, or -1 if none is free. Clearing a slot doesn't move the
// others, so an index stays with its player.
int OzeLobbyClient::AddRoomPlayer(const char* name, const LobbyPlayerAddress& place)
{
    const auto free =
        std::ranges::find_if(mPlayers, [](const OzeRoomPlayer& player) { return player.mName.empty(); });
    if (free == mPlayers.end()) {
        return -1;
    }
    *free = {place, std::string(name).substr(0, 32), -1, MakeAddress(place), 0};
    return int(free - mPlayers.begin());
}

void OzeLobbyClient::OnGroupRecordShort(const JVGroupRecord& group)
{
    AddRoomCandidate({group.id, group.server, group.players, std::uint32_t(group.places)});
}

// Picks the room with the fewest players, and the earlier one on a tie: 4, 2 and 2 players give
// the second. The first entry is taken without a look at its server, so the caller has to check
// for -1. The pointer leads into mRooms and is valid only until that list changes.
const OzeRoomCandidate* OzeLobbyClient::PickBestRoom() const
{
    const OzeRoomCandidate* best = mRooms.empty() ? nullptr : &mRooms.front();
    for (const OzeRoomCandidate& room : mRooms) {
        if (room.server != -1 && room.players < best->players) {
            best = &room;
        }
    }
    return best;
}

// An updated room moves to the end of mRooms, so on a tie PickBestRoom prefers one that was
// announced earlier.
void OzeLobbyClient::AddRoomCandidate(const OzeRoomCandidate& room)
{
    RemoveRoomCandidate(room.room, room.server); // rooms are announced again when their players change
    mRooms.push_back(room);
}

void OzeLobbyClient::RemoveRoomCandidate(int room, int server)
{
    // One search is enough, since AddRoomCandidate keeps each pair of room and server unique.
    const auto found = std::ranges::find_if(
        mRooms, [=](const OzeRoomCandidate& entry) { return entry.room == room && entry.server == server; });
    if (found != mRooms.end()) {
        mRooms.erase(found);
    }
}

// The game type is an index into one of two tables: type 2 gives 5 for squads and 2 for single
// players. Negative types and those past the end of the table give -1, which CreateGame refuses
// for ranked games.
int OzeLobbyClient::MapGameMode(int gameType, bool isForSquads)
{
    static constexpr int kForSquads[] = {6, 4, 5}, kForPlayers[] = {3, 1, 2, 3, 7, 7};
    const std::span<const int> modes = isForSquads ? std::span<const int>(kForSquads) : kForPlayers;
    return gameType >= 0 && gameType < int(modes.size()) ? modes[std::size_t(gameType)] : -1;
}

bool OzeLobbyClient::IsClanRoleAccepted(int role)
{
    return role == 92 || role == 93;
}
