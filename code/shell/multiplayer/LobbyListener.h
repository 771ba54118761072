#pragma once

#include "code/online/LobbyEvents.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <cstring>
#include <span>
#include <utility>

// Passes events of the online service to a screen while it is open. LobbyEvents.h lists their contents.
template <class Screen> class LobbyListener {
public:
    ~LobbyListener() { Listen(false); }
    void Listen(bool on)
    {
        if (std::exchange(mIsListening, on) == on) {
            return;
        }
        if (on) {
            OzeMessageMgr::Get()->RegisterHandler(kMsgLobbyEvent,
                                                  BFMemberCallback(this, &LobbyListener::Hear), -1);
        } else if (OzeMessageMgr* const messages = OzeMessageMgr::Get()) {
            messages->UnregisterHandler(kMsgLobbyEvent, this);
        }
    }

private:
    void Hear(const BFGameMessage& message)
    {
        std::uint32_t event = 0;
        if (message.Get(0, event)) {
            static_cast<Screen*>(this)->OnLobbyEvent(LobbyEvent(event), message);
        }
    }
    bool mIsListening = false;
};

inline bool IsLobbyEventDone(const BFGameMessage& message)
{
    bool isDone = false;
    return message.Get(1, isDone) && isDone;
}

// Returns false if the answer contains no such record.
template <class Record> bool ReadLobbyRecord(const BFGameMessage& message, Record& record)
{
    std::span<const std::uint8_t> bytes;
    const bool isWhole = IsLobbyEventDone(message) && message.Get(3, bytes) && bytes.size() == sizeof(record);
    if (isWhole) {
        std::memcpy(&record, bytes.data(), sizeof(record));
    }
    return isWhole;
}

inline BFString GetLobbyError(const BFGameMessage& message)
{
    BFString text;
    message.Get(3, text);
    return text;
}
