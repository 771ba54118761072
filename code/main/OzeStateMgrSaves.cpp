// Saved games: requests to save and load, their files, and entering a loaded game.
#include "code/main/OzeStateMgr.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeSaveGameHeader.h"
#include "code/main/UIMissionData.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/core/BFPaths.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFInputDeviceMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/crypto/Digest.h"
#include "platform/os/Files.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

constexpr std::size_t kMostBytes = 6 * 1024 * 1024; // size limit for saved games

// Between the header and the game stand a mark and a digest of both. Older files lack them: there the game
// begins with the length of a name, which is always less than the mark.
constexpr std::uint32_t kDigestMark = 0x74736744;
constexpr std::uint32_t kLongestName = 0xFFFF;
using GameDigest = std::array<std::byte, 16>;

GameDigest GetDigest(std::string_view header, std::string_view game)
{
    GameDigest result;
    crypto::Digest digest(crypto::Digest::Md5);
    digest.Update(std::as_bytes(std::span(header)));
    digest.Update(std::as_bytes(std::span(game)));
    digest.Final(result);
    return result;
}

// Checks the digest, and leaves the stream where the game begins.
bool IsWhole(std::istringstream& in)
{
    const std::string_view header = in.view().substr(0, std::size_t(in.tellg()));
    const auto mark = ReadBytes<std::uint32_t>(in);
    if (mark != kDigestMark) {
        in.seekg(std::streamoff(header.size()));
        return in && mark <= kLongestName;
    }
    const auto digest = ReadBytes<GameDigest>(in);
    return in && digest == GetDigest(header, in.view().substr(std::size_t(in.tellg())));
}

// Lists the mods of a saved game that are missing or switched off.
BFString GetMissingMods(const OzeSaveGameHeader& header)
{
    const BFModsMgr& mods = BFModsMgr::Get();
    BFString names;
    for (const BFString& mod : header.mMods) {
        if (!mods.IsModEnabled(mods.FindMod(mod))) {
            const std::string folder = std::filesystem::path(mod.GetText()).parent_path().filename();
            names = names + (names.IsEmpty() ? "" : ", ") + folder;
        }
    }
    return names;
}

OzeSaveGameHeader MakeHeader(const BFString& title, const BFString& name)
{
    const float now = BFClockMgr::Get()->GetTime();
    OzeSaveGameHeader header;
    header.mTitle = title;
    header.mFileName = name;
    header.TakeMission();
    header.mPlayStart = now - OzeRulesMgr::Get()->GetMissionTime();
    header.mPlayEnd = now;
    header.mMods = BFModsMgr::Get().GetActiveMods();
    const std::time_t seconds = std::time(nullptr);
    if (std::tm local; localtime_r(&seconds, &local)) {
        header.SetSaveTime(local);
    }
    return header;
}

} // namespace

void OzeStateMgr::RegisterSaves()
{
    using S = OzeStateMgr;
    static constexpr BFHandlerRow<S> kRows[] = {
        {kMsgSaveGame, &S::HandleSaveGame},
        {kMsgLoadGame, &S::HandleLoadGame},
        {kMsgQuickSave, &S::HandleQuickSave},
        {kMsgQuickLoad, &S::HandleQuickLoad},
        {kMsgLoadGameFromBuffer, &S::HandleLoadFromBuffer},
        {kMsgStartPlay, &S::HandleStartPlay},
    };
    RegisterHandlers(*this, kRows);
}

BFString OzeStateMgr::GetSavePath(const BFString& fileName) const
{
    return mPaths->mRoot + mPaths->mGameSaveFolder + MakeFilePath(fileName).GetFileName();
}

bool OzeStateMgr::SaveGame(const BFString& title, const BFString& fileName)
{
    const auto* const human = BFGameObjectMgr::Find<const OzeSimController>(GetLocalPlayerObjectID());
    const BFString path = GetSavePath(fileName);
    OzeScriptMgr* const script = OzeScriptMgr::Get(); // null in some tests
    if (script) {
        script->CatchUp(); // otherwise a game that is already lost might be saved
    }
    const bool isDecided = script && script->GetMissionOutcome() != OzeScriptMgr::kUndecided;
    const bool isInScene = OzeSimulationMgr::IsInScene(); // scenes can't be saved
    if (!human || human->IsDead() || isDecided || isInScene || GetJournalInputStream() ||
        path.GetBaseName().IsEmpty()) {
        return false;
    }
    const OzeSaveGameHeader header = MakeHeader(title, path.GetFileName());
    std::ostringstream bytes, game;
    header.WriteBin(bytes);
    if (!SaveGameToStream(game)) {
        return false;
    }
    const GameDigest digest = GetDigest(bytes.view(), game.view());
    WriteBytes(bytes, kDigestMark);
    WriteBytes(bytes, digest);
    bytes << game.view();
    const BFString folder = path.GetDirectory();
    std::error_code error; // reported by the failing write
    std::filesystem::create_directories(FindRealPath(folder.GetText()), error);
    if (bytes.view().size() > kMostBytes || !SaveFile(FindRealPath(path.GetText()), bytes.view())) {
        BFErrorRecord("OzeStateMgr::SaveGame") << "Could not open file " << path << '\n';
        return false;
    }
    NoteSaved(path);
    BFFileSystem::Get().PrepareWritePath(header.mFileName, folder);
    OzeDataMgr::Get()->AddSaveHeader(header);
    return true;
}

bool OzeStateMgr::LoadGame(const BFString& fileName)
{
    const BFString path = GetSavePath(fileName);
    std::error_code error;
    const std::string realPath = FindRealPath(path.GetText());
    const std::uintmax_t size = std::filesystem::file_size(realPath, error);
    if (error) {
        BFErrorRecord("OzeStateMgr::LoadGame") << "Could not open file " << path << '\n';
        return false;
    }
    std::string bytes = size <= kMostBytes ? LoadFile(realPath) : std::string();
    if (bytes.empty()) {
        BFErrorRecord("OzeStateMgr::LoadGame") << "Could not read from file " << path << '\n';
        return false;
    }
    std::istringstream in(std::move(bytes));
    OzeSaveGameHeader header;
    const bool isWhole = header.ReadBin(in) && IsWhole(in);
    mMissingMods = isWhole ? GetMissingMods(header) : BFString();
    if (!isWhole || !BFFileSystem::Get().Exists(header.mMission)) {
        BFErrorRecord("OzeStateMgr::LoadGame") << "Could not load " << path << '\n';
        return false;
    }
    SinglePlayerChoice& choice = OzeRulesMgr::Get()->mChoice;
    choice.mMission = header.mMission;
    choice.mNumber = header.mMissionNumber;
    choice.mPart = header.mMissionPart;
    choice.mIsAlone = header.mIsAlone;
    choice.mIsCampaign = header.mMissionType == std::int32_t(SinglePlayerMissionType::Campaign);
    if (choice.mIsCampaign) {
        choice.mRow = choice.mNumber - 1; // selected if the player loses and returns to the menu
    }
    OzeRulesMgr::Get()->mDifficultyLevel = header.mDifficulty;
    SetActiveMission(header.mMission);
    mLoadedGame = std::move(in);
    mLoadedVersion = header.mVersion;
    mIsLoading = true;
    return true;
}

void OzeStateMgr::EnterLoadedGame()
{
    if (!mIsLoading) {
        return;
    }
    if (GetJournalInputStream()) { // a replay controls all objects and would keep the game from loading
        PostToLocalSlot(kMsgResetMission, false, false);
    }
    const std::uint32_t details = GetStateValue() & 0xFFFF;
    PushState();
    if (IsGameType7() || IsGameType9()) { // at once: the running mission must not use the new one's data
        PostToLocalSlot(kMsgSetGameState, MakeState(kTypeLoading, kAlone) | details);
        BFInputDeviceMgr::Instance().Pause(); // keys pressed while loading must not count
    } else { // in the next update: this unloads the menus, and one of them is the caller
        DispatchMessageToLocal(kMsgSetGameState, MakeState(kTypeSynchronizing, kAlone) | details);
    }
}

void OzeStateMgr::HandleSaveGame(const BFGameMessage& message)
{
    std::uint16_t unused = 0;
    BFString title, fileName;
    if (message.Read(unused, title, fileName) && !SaveGame(title, fileName) && !GetJournalInputStream()) {
        PostToLocalSlot(kMsgGameSaved, false); // not the player's request, so success isn't reported
    }
}

void OzeStateMgr::HandleLoadGame(const BFGameMessage& message)
{
    std::uint16_t unused = 0;
    BFString fileName;
    if (message.Read(unused, fileName)) {
        LoadGame(fileName);
    }
}

BFString OzeStateMgr::GetNewSaveTitle()
{
    constexpr std::uint32_t kMission = TextId(103, 361);
    const BFString path = OzeDataMgr::Get()->GetActiveMission().GetPath();
    const UIMissionData* const mission = OzeDataMgr::Get()->FindUIMissionData(path.GetFileName());
    return mission && !mission->mName.IsEmpty()
               ? mission->mName
               : BFStrMgr::Get()->GetString(kMission) + " " + path.GetBaseName();
}

void OzeStateMgr::HandleQuickSave(const BFGameMessage& message)
{
    bool isPressed = false;
    if (!IsMultiplayer() && IsGameType7() && !OzeSimulationMgr::Get()->IsFrozen() &&
        message.Read(isPressed) && isPressed) {
        PostToLocalSlot(kMsgGameSaved, SaveGame(GetNewSaveTitle(), OzeGameConstants::kQuickSave));
    }
}

void OzeStateMgr::HandleQuickLoad(const BFGameMessage& message)
{
    bool isPressed = false;
    if (IsMultiplayer() || GetJournalInputStream() || !message.Read(isPressed) || !isPressed) {
        return;
    }
    const bool isRecording = GetJournalOutputStream();
    PostToLocalSlot(kMsgGameLoading);
    if (isRecording) {
        PostToLocalSlot(kMsgStopReplayRecording);
    }
    PostToLocalSlot(kMsgGameLoaded, LoadGame(OzeGameConstants::kQuickSave));
    EnterLoadedGame();
    if (isRecording) {
        PostToLocalSlot(kMsgStartReplayRecording);
    }
}

// Requested by the loading screen once it is visible.
void OzeStateMgr::HandleLoadFromBuffer(const BFGameMessage&)
{
    std::istringstream game = std::exchange(mLoadedGame, {});
    if (LoadGameFromStream(game, 0)) {
        PostToLocalSlot(kMsgStartPreActionSynch);
    }
}

BFString OzeStateMgr::TakeMissingModsText()
{
    constexpr std::uint32_t kLacked = TextId(104, 78);
    const BFString names = std::exchange(mMissingMods, {});
    return names.IsEmpty() ? names : BFStrMgr::Get()->GetString(kLacked) + " " + names;
}

BFString OzeStateMgr::TakeLoadFailure()
{
    constexpr std::uint32_t kNotLoaded = TextId(103, 33);
    const BFString text = BFStrMgr::Get()->GetString(kNotLoaded), mods = TakeMissingModsText();
    return mods.IsEmpty() ? text : text + "\n" + mods;
}

// Names missing mods, as their content may be missing from the game or replaced.
void OzeStateMgr::HandleStartPlay(const BFGameMessage&)
{
    constexpr std::uint32_t kTextFollows = 0xFFFFFFFF;
    constexpr float kSeconds = 8;
    if (const BFString text = TakeMissingModsText(); !text.IsEmpty()) {
        PostToLocalSlot(kMsgShowTimedText, kTextFollows, text, kSeconds);
    }
}
