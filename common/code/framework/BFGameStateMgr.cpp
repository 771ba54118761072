/*
 * Holds the game state and handles the messages that change it, pause the game, name the map to
 * load, and record or play replays. A request for a state is turned into kMsgSetGameState, whose
 * handler tells others about the change. A replay file begins with a saved game: StartRecording
 * writes it, and HandleStartPlayback loads it before anything else. The two journal streams also
 * act as state, since an open one means that recording or playback is under way.
 */
#include "common/code/framework/BFGameStateMgr.h"

#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "platform/os/Files.h"

#include <filesystem>
#include <sstream>

namespace {

constexpr std::size_t kMostCommandLine = 254;

BFGameStateMgr* gStateMgr = nullptr;

} // namespace

BFGameStateMgr::BFGameStateMgr() : mOptionsFile(std::make_unique<SharedFile<BFBaseOptions>>())
{
    gStateMgr = this;
}

BFGameStateMgr::~BFGameStateMgr()
{
    gStateMgr = nullptr;
}

BFGameStateMgr* BFGameStateMgr::Get()
{
    return gStateMgr;
}

void BFGameStateMgr::SaveOptions()
{
    mOptionsFile->Save(mPaths->mRoot + "data/options.xml", *mOptions);
}

int BFGameStateMgr::Initialize(std::string_view, std::string_view commandLine)
{
    if (Initialize() != 0) {
        mInitialized = false;
        return -1;
    }
    if (!commandLine.empty()) {
        // ProcessCmdLine takes no argument, so the text has to be stored first; substr also
        // accepts a text shorter than the limit.
        mCommandLine = commandLine.substr(0, kMostCommandLine);
        ProcessCmdLine();
    }
    return InitPaths() == 0 && InitOptions() == 0 && InitPlayers() == 0 ? 0 : -1;
}

int BFGameStateMgr::InitHandlers()
{
    using S = BFGameStateMgr;
    static constexpr BFHandlerRow<S> kRows[] = {
        {kMsgRequestGameState, &S::HandleRequestState},
        {kMsgTogglePause, &S::HandleTogglePause},
        {kMsgSetGameState, &S::HandleSetState},
        {kMsgLoadMap, &S::HandleLoadMap},
        {kMsgLoadEnvironment, &S::HandleLoadEnvironment},
        {kMsgStartReplayRecording, &S::HandleStartRecording},
        {kMsgStartReplayPlayback, &S::HandleStartPlayback},
        {kMsgRequestReplayRecording, &S::HandleRequestRecording},
    };
    return RegisterHandlers(*this, kRows);
}

void BFGameStateMgr::SetState(std::uint32_t state)
{
    mPreviousState = mState;
    mState = state;
    // GameTypeChanged takes no argument either, so both states must be up to date before it is
    // asked.
    if (GameTypeChanged()) {
        mStates.SetSize(0);
    }
}

void BFGameStateMgr::HandleRequestState(const BFGameMessage& message)
{
    if (IsAuthority(kPlayersTeam)) {
        return;
    }
    std::uint32_t request = 0;
    // The third value has no effect but must still be read, so that the two after it come from the
    // right place.
    bool takeType = false, unused = false, takeDetail1 = false, takeDetail0 = false;
    if (!message.Read(request, takeType, unused, takeDetail1, takeDetail0)) {
        return;
    }
    const std::uint32_t taken =
        MakeState(takeType ? 255 : 0, 0, takeDetail1 ? 255 : 0, takeDetail0 ? 255 : 0);
    // Bits set in taken come from the request and the rest from the current state. With taken
    // 0xFF0000FF, request 0xAABBCCDD and state 0x11223344, the result is 0xAA2233DD.
    const std::uint32_t state = (request & taken) | (mState & ~taken); // the game mode is never taken
    if (state != mState) {
        PostToLocalSlot(kMsgSetGameState, state);
    }
}

void BFGameStateMgr::HandleSetState(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    // A copy is needed because SetState overwrites mState, while both messages carry the new state
    // followed by the old one. Setting the same state again posts nothing.
    const std::uint32_t oldState = mState;
    if (!message.Read(state) || state == oldState) {
        return;
    }
    PostToLocalSlot(kMsgGameStateChanging, state, oldState);
    SetState(state);
    PostToLocalSlot(kMsgGameStateChanged, state, oldState);
}

void BFGameStateMgr::HandleTogglePause(const BFGameMessage& message)
{
    bool pressed = false;
    // Reacts to the press alone; if the release counted too, one keystroke would pause and resume
    // at once.
    if (message.Read(pressed) && pressed) {
        mIsGamePaused ? ResumeGame() : PauseGame();
    }
}

void BFGameStateMgr::HandleLoadMap(const BFGameMessage& message)
{
    message.Read(mMapFile);
}

void BFGameStateMgr::HandleLoadEnvironment(const BFGameMessage& message)
{
    message.Read(mEnvironmentFile);
}

void BFGameStateMgr::Update()
{
    if (TestFlags(kPlayReplay)) {
        // Cleared before posting, so that one request starts playback once and not at every
        // update.
        SetFlags(kPlayReplay, false);
        PostToLocalSlot(kMsgStartReplayPlayback);
    }
}

void BFGameStateMgr::Notify(std::int32_t)
{
    mIsGamePaused = false;
}

void BFGameStateMgr::Release()
{
    if (!IsReleased()) {
        CloseJournalInputStream();
        CloseJournalOutputStream();
        BFRunnable::Release();
    }
}

bool BFGameStateMgr::SaveGameToStream(std::ostream& out)
{
    // Success is judged by the stream alone, so WriteBin has to put it into a failed state to
    // report a problem. StartRecording relies on this when no game is running.
    WriteBin(out);
    if (!out) {
        BFErrorRecord("BFGameStateMgr::SaveGameToStream", 533) << "Could not save game to stream \n";
        return false;
    }
    return true;
}

bool BFGameStateMgr::LoadGameFromStream(std::istream& in, std::uint8_t argument)
{
    // Both members are set just for the duration of the load, including Start and Unhold, and are
    // reset before a failure is reported.
    mIsLoading = true;
    mLoadArgument = argument;
    ReadBin(in);
    if (in && mGameMgr) {
        mGameMgr->Start();
        mGameMgr->Unhold();
    }
    mIsLoading = false;
    mLoadArgument = 0;
    if (!in) {
        BFErrorRecord("BFGameStateMgr::LoadGameFromStream", 561) << "Could not read stream \n";
        PostToLocalSlot(kMsgResetMission, false, false); // removes what was loaded so far
        PostToLocalSlot(kMsgMissionLoadFailed, 0u);
    }
    return bool(in);
}

bool BFGameStateMgr::OpenJournalInputStream()
{
    // A stream that is already open is reused, and its state decides the result.
    if (mReplayInput) {
        return mReplayInput->good();
    }
    BFString path;
    if (!BFFileSystem::Get().FindFile(mReplayInputName, path)) {
        return false;
    }
    auto file = std::make_unique<std::ifstream>(FindRealPath(path.GetText()), std::ios::binary);
    if (!file->is_open()) {
        BFErrorRecord("BFGameStateMgr::OpenJournalInputStream", 398)
            << "Could not open file: " << mReplayInputName << '\n';
        return false;
    }
    // Stored only after the file has opened, so a failed attempt leaves the member null and
    // playback can be tried again.
    mReplayInput = std::move(file);
    return true;
}

bool BFGameStateMgr::OpenJournalOutputStream()
{
    if (mReplayOutput) {
        return true;
    }
    const BFString folder = mPaths->mRoot + mPaths->mSecondReplaySaveFolder;
    const BFString name = mReplayOutputName.GetFileName(); // drops any path, as scripts can set it
    const BFString path = folder + name;
    std::error_code error; // ignored: opening the file then fails
    std::filesystem::create_directories(FindRealPath(folder.GetText()), error);
    // Opening for output empties an existing file, so this must come after everything that may
    // still cancel the recording.
    auto file = std::make_unique<std::ofstream>(FindRealPath(path.GetText()), std::ios::binary);
    if (!file->is_open()) {
        BFErrorRecord("BFGameStateMgr::OpenJournalOutputStream", 471)
            << "Could not open file: " << path << '\n';
        return false;
    }
    mReplayOutput = std::move(file);
    BFFileSystem::Get().PrepareWritePath(name, folder); // makes the replay available for playback
    return true;
}

void BFGameStateMgr::StartRecording()
{
    if (mReplayOutput) {
        return;
    }
    std::ostringstream game; // saved first, so that a failure doesn't overwrite an existing replay
    if (!SaveGameToStream(game)) {
        BFConsole::Get().Printf("No game is running that could be recorded.");
    } else if (OpenJournalOutputStream()) {
        *mReplayOutput << game.view();
        // At this point the file starts with the saved game, which is the part that playback reads
        // first.
        PostToLocalSlot(kMsgReplayRecordingStarted);
    }
}

void BFGameStateMgr::HandleStartRecording(const BFGameMessage&)
{
    if (IsAuthority(kPlayersTeam)) {
        StartRecording();
    }
}

void BFGameStateMgr::HandleRequestRecording(const BFGameMessage& message)
{
    bool start = false;
    if (!message.Read(start) || !start || !IsAuthority(kPlayersTeam)) {
        return;
    }
    // During a recording, the same request stops it instead of starting another.
    if (mReplayOutput) {
        PostToLocalSlot(kMsgStopReplayRecording);
        return;
    }
    // Has to be set before StartRecording, since OpenJournalOutputStream takes the file name from
    // it.
    mReplayOutputName = kReplayName;
    StartRecording();
}

void BFGameStateMgr::HandleStartPlayback(const BFGameMessage&)
{
    // The order matters: the last test opens the file, so it runs only if no playback is active
    // and the game isn't multiplayer.
    if (mReplayInput || IsMultiplayer() || !OpenJournalInputStream()) {
        return;
    }
    if (GetGameType() > kTypeFrontEnd) { // ends the running mission and its menus
        PostToLocalSlot(kMsgResetMission, false, false);
        PostToLocalSlot(kMsgSetGameState, ReplaceGameType(mState, kTypeFrontEnd));
    }
    if (!LoadGameFromStream(*mReplayInput, 1)) {
        // An input stream left open would make the check at the top turn down the next playback.
        CloseJournalInputStream();
        return;
    }
    PostToLocalSlot(kMsgReplayPlaybackStarted);
    // Playback begins paused, and kMsgTogglePause can resume it.
    PauseGame();
}
