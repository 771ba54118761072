#include "code/simulation/human/SimHumanMessages.h"

#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"

#include <vector>

namespace {

using Rows = std::span<const HumanMessageRow>;

const std::vector<Rows>& GetTables()
{
    static const std::vector<Rows> tables = {
        GetHumanInputMessages(),  GetHumanMovementMessages(),    GetHumanItemMessages(),
        GetHumanActionMessages(), GetHumanUseMessages(),         GetHumanViewMessages(),
        GetHumanHarmMessages(),   GetHumanCoverMessages(),       GetHumanSoundMessages(),
        GetHumanVisionMessages(), GetHumanVoiceMessages(),       GetHumanMotionMessages(),
        GetHumanClimbMessages(),  GetHumanReplicationMessages(), GetHumanReuseMessages()};
    return tables;
}

using RowsById = std::vector<std::vector<const HumanMessageRow*>>;

const RowsById& GetRowsById()
{
    static const RowsById rowsById = [] {
        RowsById rows(OzeMessageMgr::kHighestMessageId + 1);
        for (const Rows table : GetTables()) {
            for (const HumanMessageRow& row : table) {
                rows[row.id].push_back(&row);
            }
        }
        return rows;
    }();
    return rowsById;
}

std::vector<std::uint16_t> GetIds() // without duplicates
{
    std::vector<std::uint16_t> ids;
    for (const Rows table : GetTables()) {
        for (const HumanMessageRow& row : table) {
            if (GetRowsById()[row.id][0] == &row) {
                ids.push_back(row.id);
            }
        }
    }
    return ids;
}

} // namespace

bool IsPressed(const BFGameMessage& key)
{
    bool isPressed = false;
    key.Get(1, isPressed);
    return isPressed;
}

void SimHuman::RegisterMessageHandlers()
{
    OzeSimController::RegisterMessageHandlers();
    mState.RegisterMessageHandlers(GetObjectID()); // first, so that handlers find the new value
    ListenTo(GetIds());
}

void SimHuman::UnregisterMessageHandlers()
{
    StopListeningTo(GetIds());
    mState.UnregisterMessageHandlers();
    OzeSimController::UnregisterMessageHandlers();
}

void SimHuman::HandleMessage(const BFGameMessage& message)
{
    if (!mRole.mActor) {
        return; // setup has failed: the next update deletes the person
    }
    const auto& rows = GetRowsById().at(message.GetID());
    if (rows.empty()) {
        OzeSimController::HandleMessage(message);
    }
    const bool isDeaf = IsDead() || HasFlag(kScripted) || BFGameStateMgr::Get()->GetJournalInputStream();
    for (const HumanMessageRow* const row : rows) {
        if (!row->isControl || !isDeaf) {
            row->handle(*this, message);
        }
    }
}
