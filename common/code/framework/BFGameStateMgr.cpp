#include "common/code/framework/BFGameStateMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "platform/os/Files.h"

#include <filesystem>

namespace {

constexpr std::size_t kMostCommandLine = 254;
constexpr std::uint8_t kPlayers = 1; // the rules team of the machines that play

BFGameStateMgr* gStateMgr = nullptr;

void Refuse(const BFGameMessage& message)
{
    BFErrorRecord("BFGameStateMgr::ProcessMessage") << "Refused message " << message.GetID() << '\n';
}

void Tell(std::uint16_t id)
{
    PostToLocalSlot(*BFGameMessage::Create(id));
}

void TellStates(std::uint16_t id, std::uint32_t state, std::uint32_t oldState)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
    message->AddUInt(state);
    message->AddUInt(oldState);
    PostToLocalSlot(*message);
}

void ReadText(const BFGameMessage& message, BFString& text)
{
    if (!message.GetBFString(0, text)) {
        Refuse(message);
    }
}

} // namespace

BFGameStateMgr::BFGameStateMgr()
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

int BFGameStateMgr::Initialize(std::string_view, std::string_view commandLine)
{
    if (Initialize() != 0) {
        mInitialized = false;
        return -1;
    }
    if (!commandLine.empty()) {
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
    if (GameTypeChanged()) {
        mStates.SetSize(0);
    }
}

void BFGameStateMgr::HandleRequestState(const BFGameMessage& message)
{
    if (IsAuthority(kPlayers)) {
        return;
    }
    std::uint32_t request = 0;
    bool takeType = false, takeDetail1 = false, takeDetail0 = false;
    if (!message.GetUInt(0, request) || !message.GetBool(1, takeType) || !message.GetBool(3, takeDetail1) ||
        !message.GetBool(4, takeDetail0)) {
        Refuse(message);
        return;
    }
    const std::uint32_t taken =
        MakeState(takeType ? 255 : 0, 0, takeDetail1 ? 255 : 0, takeDetail0 ? 255 : 0);
    const std::uint32_t state = (request & taken) | (mState & ~taken); // the game mode is always our own
    if (state != mState) {
        const BFRef<BFGameMessage> set = BFGameMessage::Create(kMsgSetGameState);
        set->AddUInt(state);
        PostToLocalSlot(*set);
    }
}

void BFGameStateMgr::HandleSetState(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    if (!message.GetUInt(0, state)) {
        Refuse(message);
        return;
    }
    const std::uint32_t oldState = mState;
    if (state == oldState) {
        return;
    }
    TellStates(kMsgGameStateChanging, state, oldState);
    SetState(state);
    TellStates(kMsgGameStateChanged, state, oldState);
}

void BFGameStateMgr::HandleTogglePause(const BFGameMessage& message)
{
    bool pressed = false;
    message.GetBool(0, pressed);
    if (pressed) {
        mIsGamePaused ? ResumeGame() : PauseGame();
    }
}

void BFGameStateMgr::HandleLoadMap(const BFGameMessage& message)
{
    ReadText(message, mMapFile);
}

void BFGameStateMgr::HandleLoadEnvironment(const BFGameMessage& message)
{
    ReadText(message, mEnvironmentFile);
}

void BFGameStateMgr::Update()
{
    if (TestFlags(kPlayReplay)) {
        SetFlags(kPlayReplay, false);
        Tell(kMsgStartReplayPlayback);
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
    WriteBin(out);
    if (!out) {
        BFErrorRecord("BFGameStateMgr::SaveGameToStream", 533) << "Could not save game to stream \n";
        return false;
    }
    return true;
}

bool BFGameStateMgr::LoadGameFromStream(std::istream& in, std::uint8_t argument)
{
    mIsLoading = true;
    mLoadArgument = argument;
    ReadBin(in);
    if (!in) {
        BFErrorRecord("BFGameStateMgr::LoadGameFromStream", 561) << "Could not read stream \n";
    } else if (mGameMgr) {
        mGameMgr->Start();
        mGameMgr->Unhold();
    }
    mIsLoading = false;
    mLoadArgument = 0;
    return bool(in);
}

bool BFGameStateMgr::OpenJournalInputStream()
{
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
    mReplayInput = std::move(file);
    return true;
}

bool BFGameStateMgr::OpenJournalOutputStream()
{
    if (mReplayOutput) {
        return true;
    }
    const BFString folder = mPaths->mRoot + mPaths->mSecondReplaySaveFolder;
    const BFString path = folder + mReplayOutputName;
    std::error_code error; // told by the failing open
    std::filesystem::create_directories(FindRealPath(folder.GetText()), error);
    auto file = std::make_unique<std::ofstream>(FindRealPath(path.GetText()), std::ios::binary);
    if (!file->is_open()) {
        BFErrorRecord("BFGameStateMgr::OpenJournalOutputStream", 471)
            << "Could not open file: " << path << '\n';
        return false;
    }
    mReplayOutput = std::move(file);
    BFFileSystem::Get().PrepareWritePath(mReplayOutputName, folder); // so that it can be played
    return true;
}

void BFGameStateMgr::StartRecording()
{
    if (!OpenJournalOutputStream()) {
        return;
    }
    if (SaveGameToStream(*mReplayOutput)) {
        Tell(kMsgReplayRecordingStarted);
    } else {
        CloseJournalOutputStream();
    }
}

void BFGameStateMgr::HandleStartRecording(const BFGameMessage&)
{
    if (IsAuthority(kPlayers)) {
        StartRecording();
    }
}

void BFGameStateMgr::HandleRequestRecording(const BFGameMessage& message)
{
    bool start = false;
    message.GetBool(0, start);
    if (!start || !IsAuthority(kPlayers)) {
        return;
    }
    if (mReplayOutput) {
        Tell(kMsgStopReplayRecording);
        return;
    }
    mReplayOutputName = kReplayName;
    StartRecording();
}

void BFGameStateMgr::HandleStartPlayback(const BFGameMessage&)
{
    if (!OpenJournalInputStream()) {
        return;
    }
    if (!LoadGameFromStream(*mReplayInput, 1)) {
        CloseJournalInputStream();
        return;
    }
    Tell(kMsgReplayPlaybackStarted);
    PauseGame();
}
