// What keeps the game data of all machines the same: the mods, the data files and the mission of the host.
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

constexpr std::uint8_t kHost = 0;
constexpr std::int16_t kModsAreMissing = 16;

// Far beyond any file of ours, so that a host can't fill a player's memory.
constexpr std::uint32_t kLargestFile = 256 * 1024;
constexpr std::uint32_t kMostFiles = 1000; // of one kind

void SendTo(std::uint8_t machine, const BFRef<BFGameMessage>& message)
{
    message->SetDestination(machine);
    OzeMessageMgr::Get()->PostIfAuthority(kPlayersTeam, *message);
}

bool IsForClient(const BFGameMessage& message)
{
    return message.GetSource() == kHost && GetLocalMachine() != kHost;
}

bool IsFromAuthority(const BFGameMessage& message)
{
    return message.GetSource() == BFGameRulesMgr::Get()->GetAuthority(kPlayersTeam);
}

void Refuse(const BFGameMessage& message)
{
    BFErrorRecord("OzeDataMgr::ProcessMessage")
        << "Refused message " << message.GetID() << " from machine " << int(message.GetSource()) << '\n';
}

template <class Act> void ForEachMod(Act act)
{
    const BFModsMgr& mods = BFModsMgr::Get();
    for (int i = 0; i < mods.GetModCount(); ++i) {
        if (!mods.IsModValid(i)) {
            act(i);
        }
    }
}

} // namespace

// A machine has joined.
void OzeDataMgr::HandleSynchData(const BFGameMessage& message)
{
    if (GetLocalMachine() != kHost) {
        BFErrorRecord("OzeDataMgr::HandleSynchData")
            << "OzeDataMgr::HandleSynchData - Possible cheat detected\n";
        return;
    }
    std::int8_t payload = 0;
    const bool isRead = message.GetChar(0, payload);
    const auto machine = std::uint8_t(payload);
    if (!isRead || (message.GetSource() != kHost && message.GetSource() != machine)) {
        Refuse(message);
        return;
    }
    SendTo(machine, BFGameMessage::Create(kMsgModListBegin));
    ForEachMod([machine](int index) {
        const BFModsMgr& mods = BFModsMgr::Get();
        if (!mods.IsModEnabled(index)) {
            return;
        }
        const BFRef<BFGameMessage> entry = BFGameMessage::Create(kMsgModListEntry);
        entry->AddBFString(mods.GetModPath(index, true));
        entry->AddUInt(std::uint32_t(mods.GetModOrder(index)));
        entry->AddBFString(mods.GetModTitle(index));
        entry->AddBFString(mods.GetModAuthor(index));
        entry->AddBFString(mods.GetModSupport(index));
        entry->AddBFString(mods.GetModVersion(index));
        SendTo(machine, entry);
    });
    SendTo(machine, BFGameMessage::Create(kMsgMissionReady));
    SendTo(machine, BFGameMessage::Create(kMsgModListEnd));
}

void OzeDataMgr::HandleModListBegin(const BFGameMessage& message)
{
    if (IsForClient(message)) {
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
    if (!message.GetBFString(0, path) || !message.GetUInt(1, order) || !message.GetBFString(2, mod.mTitle) ||
        !message.GetBFString(3, mod.mAuthor) || !message.GetBFString(4, mod.mSupport) ||
        !message.GetBFString(5, mod.mVersion)) {
        Refuse(message);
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
        mNeedsReload = true; // our own data come back after this game
        return;
    }
    BFModsMgr::Get().LoadSettings();
    const BFRef<BFGameMessage> leave = BFGameMessage::Create(kMsgDropMachine);
    leave->AddChar(std::int8_t(GetLocalMachine()));
    leave->AddShort(kModsAreMissing);
    PostToLocalSlot(*leave);
}

void OzeDataMgr::ShareDataFile(const BFString& key)
{
    BFDataFile* const file = GetDataFile(key);
    if (!file || !BFGameStateMgr::Get()->IsMultiplayer() || !IsAuthority(kPlayersTeam) ||
        !mSharedKeys.insert(key).second) {
        return;
    }
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgShareDataFile);
    message->AddBFString(key);
    message->AddObject(file);
    message->SetDestinationTeamMask3(kPlayersTeam);
    OzeMessageMgr::Get()->PostIfAuthority(kPlayersTeam, *message);
}

// Its path and key can't lead out of our folder: BFDataFile sees to that when it is read.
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
    if (!IsFromAuthority(message) || !TakeSharedFile(message.GetObject(1))) {
        Refuse(message);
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
            Refuse(message);
        }
    }
}

void OzeDataMgr::HandleMissionLocked(const BFGameMessage& message)
{
    BFString name, path;
    if (!IsFromAuthority(message) || !message.GetBFString(0, name)) {
        Refuse(message);
        return;
    }
    const BFString& folder = BFGameStateMgr::Get()->GetPaths()->mMissionFolder;
    if (!BFFileSystem::Get().FindFileInDirectory(name, folder, path, true)) {
        BFErrorRecord("OzeDataMgr::HandleMissionLocked") << "couldn't find mission file: " << name << '\n';
        return;
    }
    mActiveMission->SetPath(path);
    if (!mActiveMission->LoadEngine(path)) {
        BFErrorRecord("OzeDataMgr::HandleMissionLocked") << "couldn't load engine\n";
        return;
    }
    SendMessageToTeamMask1(kWholeGameTeam, *BFGameMessage::Create(kMsgMissionReady));
}
