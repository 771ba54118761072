#pragma once

#include "code/online/LobbyEvents.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <utility>

// What a screen hears from the online service while it is open. An answer begins with "done", or else with
// the error's number and its text.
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

inline BFString GetLobbyError(const BFGameMessage& message)
{
    BFString text;
    message.Get(3, text);
    return text;
}
