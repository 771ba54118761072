// What mission scripts ask for.
#include "common/code/framework/BFGameMessage.h"
#include "common/code/sound/SndMgr.h"

void SndMgr::HandlePlaySoundMessage(const BFGameMessage& message)
{
    std::uint32_t id = 0;
    float level = 0;
    std::int32_t pan = -1;
    if (!message.Read(id, level, pan)) {
        return;
    }
    if (SoundEvent* const event = FindSoundEvent(std::int32_t(id))) {
        event->mPan = pan; // from now on
        PlaySound(event->mID, {.level = level});
    }
}

void SndMgr::HandleLoadBankMessage(const BFGameMessage& message)
{
    BFString name;
    bool forMission = true;
    if (message.Read(name, forMission)) {
        LoadBank(name, forMission, false);
    }
}

void SndMgr::HandleUnloadBankMessage(const BFGameMessage& message)
{
    BFString name;
    if (message.Read(name)) {
        UnLoadBank(name);
    }
}

void SndMgr::HandlePlayStreamMessage(const BFGameMessage& message)
{
    BFString name;
    if (message.Get(0, name)) {
        name.MakeLower();
        PlayStream(name);
    }
}

void SndMgr::HandleStopStreamMessage(const BFGameMessage& message)
{
    BFString name;
    if (message.Read(name)) {
        StopStream(name);
    }
}
