// Keeps the game data of all machines the same: the host's mods, data files and mission.
#include "code/main/OzeDataMgr.h"

#include "code/data/MissionFile.h"
#include "code/main/UIMissionData.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

constexpr std::int16_t kModsAreMissing = 16;

// Far above any real file, so that a host can't fill a player's memory.
constexpr std::uint32_t kLargestFile = 256 * 1024;
constexpr std::uint32_t kMostFiles = 1000; // limit for each kind of file

template <class... Values> void SendTo(std::uint8_t machine, std::uint16_t id, const Values&... values)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(id, values...);
    message->SetDestination(machine);
    OzeMessageMgr::Get()->PostIfAuthority(kPlayersTeam, *message);
}

bool IsForClient(const BFGameMessage& message)
{
    return message.GetSource() == kHostMachine && GetLocalMachine() != kHostMachine;
}

template <class Act> void ForEachMod(Act act)
{
    const BFModsMgr& mods = BFModsMgr::Get();
    for (int i = 0; i < mods.GetModCount(); ++i) {
        if (!mods.IsModValid(i)) { // skips the data folder
            act(i);
        }
    }
}

} // namespace

// Sends the list of the host's mods to a machine that has joined.
void OzeDataMgr::HandleSynchData(const BFGameMessage& message)
{
    if (GetLocalMachine() != kHostMachine) {
        BFErrorRecord("OzeDataMgr::HandleSynchData")
            << "OzeDataMgr::HandleSynchData - Possible cheat detected\n";
        return;
    }
    std::int8_t payload = 0;
    if (!message.Read(payload)) {
        return;
    }
    const auto machine = std::uint8_t(payload);
    if (message.GetSource() != kHostMachine && message.GetSource() != machine) {
        message.Refuse();
        return;
    }
    SendTo(machine, kMsgModListBegin);
    ForEachMod([machine](int index) {
        const BFModsMgr& mods = BFModsMgr::Get();
        if (mods.IsModEnabled(index)) {
            SendTo(machine, kMsgModListEntry, mods.GetModPath(index, true),
                   std::uint32_t(mods.GetModOrder(index)), mods.GetModTitle(index), mods.GetModAuthor(index),
                   mods.GetModSupport(index), mods.GetModVersion(index));
        }
    });
    SendTo(machine, kMsgMissionReady);
    SendTo(machine, kMsgModListEnd);
}

void OzeDataMgr::HandleModListBegin(const BFGameMessage& message)
{
    if (IsForClient(message)) {
        // The player's own mods are restored from this file after the game.
        if (!FileExists("ModsSet.txt")) {
            BFModsMgr::Get().SaveSettings();
        }
        mIsSynching = true;
        mMissingMods.clear();
        ForEachMod([](int index) { BFModsMgr::Get().DisableMod(index); });
    }
}

void OzeDataMgr::HandleModListEntry(const BFGameMessage& message)
{
    if (!IsForClient(message) || !mIsSynching) {
        return;
    }
    BFString path;
    std::uint32_t order = 0;
    MissingMod mod;
    if (!message.Read(path, order, mod.mTitle, mod.mAuthor, mod.mSupport, mod.mVersion)) {
        return;
    }
    BFModsMgr& mods = BFModsMgr::Get();
    if (const int index = mods.FindMod(path); index >= 0) {
        mods.EnableMod(index);
        mods.SetModOrder(index, int(order));
    } else {
        mMissingMods.push_back(mod);
    }
}

void OzeDataMgr::HandleModListEnd(const BFGameMessage& message)
{
    if (!IsForClient(message)) {
        return;
    }
    mIsSynching = false;
    if (mMissingMods.empty()) {
        BFModsMgr::Get().SortMods();
        ClearCatalog();
        Reload(false, true);
        mNeedsReload = true; // reloads our own data after this game
        return;
    }
    BFModsMgr::Get().LoadSettings();
    PostToLocalSlot(kMsgDropMachine, std::int8_t(GetLocalMachine()), kModsAreMissing);
}

void OzeDataMgr::ShareDataFile(const BFString& name)
{
    BFDataFile* const file = GetDataFile(name);
    if (!file || !BFGameStateMgr::Get()->IsMultiplayer() || !IsAuthority(kPlayersTeam) ||
        !mSharedKeys.insert(file->GetKey()).second) {
        return;
    }
    SendMessageToTeamMask3(kPlayersTeam, kMsgShareDataFile, file->GetKey(), BFRef<BFDataFile>(file));
}

// BFDataFile has already checked that the path and key don't lead out of the game's folder.
bool OzeDataMgr::TakeSharedFile(const BFStreamable* object)
{
    const auto* const sent = dynamic_cast<const BFDataFile*>(object);
    if (!sent || sent->GetKey().IsEmpty() || sent->GetBinarySize() > kLargestFile) {
        return false;
    }
    const BFRef<BFDataFile> file = CreateDataFile(sent->GetClassID(), sent);
    if (!file || GetKind(file->GetClassID()).GetCount() >= kMostFiles) {
        return false;
    }
    AddDataFile(file);
    return true;
}

void OzeDataMgr::HandleSharedFile(const BFGameMessage& message)
{
    if (!message.IsFromAuthority(kPlayersTeam) || !TakeSharedFile(message.GetObject(1))) {
        message.Refuse();
    }
}

void OzeDataMgr::HandleFileBatch(const BFGameMessage& message)
{
    if (!IsForClient(message) || !mIsSynching) {
        return;
    }
    for (std::size_t i = 0; i < message.GetPayloadCount(); ++i) {
        if (TakeSharedFile(message.GetObject(i))) {
            mSharedKeys.insert(static_cast<const BFDataFile*>(message.GetObject(i))->GetKey());
        } else {
            message.Refuse();
        }
    }
}

void OzeDataMgr::HandleMissionLocked(const BFGameMessage& message)
{
    BFString name, path;
    if (!message.Read(name)) {
        return;
    }
    if (!message.IsFromAuthority(kPlayersTeam)) {
        message.Refuse();
        return;
    }
    const BFString& folder = BFGameStateMgr::Get()->GetPaths()->mMissionFolder;
    if (!BFFileSystem::Get().FindFileInDirectory(name, folder, path, true)) {
        BFErrorRecord("OzeDataMgr::HandleMissionLocked") << "couldn't find mission file: " << name << '\n';
        mActiveMission->ResetToDefaults(); // the previous mission must not be played instead
        return;
    }
    mActiveMission->SetPath(path);
    if (!mActiveMission->LoadEngine(path)) {
        BFErrorRecord("OzeDataMgr::HandleMissionLocked") << "couldn't load engine\n";
        return;
    }
    SendMessageToTeamMask1(kWholeGameTeam, kMsgMissionReady);
}
