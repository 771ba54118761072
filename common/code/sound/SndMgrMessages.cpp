// Requests of mission scripts.
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFBinaryStream.h"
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
        event->mPan = std::int16_t(pan); // also for later plays; scripts write 65535 for none
        PlaySound(event->mID, {.level = level});
    }
}

void SndMgr::HandleLoadBankMessage(const BFGameMessage& message)
{
    BFString name;
    bool forMission = true;
    if (message.Read(name, forMission)) {
        LoadBank(name, forMission, false);
        mScriptBanks.push_back(name);
    }
}

void SndMgr::HandleUnloadBankMessage(const BFGameMessage& message)
{
    BFString name;
    if (message.Read(name)) {
        UnLoadBank(name);
        std::erase(mScriptBanks, name);
    }
}

void SndMgr::HandlePlayStreamMessage(const BFGameMessage& message)
{
    BFString name;
    if (message.Get(0, name)) {
        name.MakeLower();
        PlayScriptStream(name);
    }
}

void SndMgr::PlayScriptStream(const BFString& name)
{
    if (const SndStreamRef stream = PlayStream(name)) {
        stream->mIsOfScript = true;
    }
}

void SndMgr::HandleStopStreamMessage(const BFGameMessage& message)
{
    BFString name;
    if (message.Read(name)) {
        StopStream(name);
    }
}

void SndMgr::WriteBin(std::ostream& out) const
{
    std::vector<BFString> streams; // only looping ones, as the others end anyway
    for (const SndStreamRef& stream : mStreams) {
        if (stream->mStream && stream->mIsOfScript && stream->mEvent->IsLooping()) {
            streams.push_back(stream->mName);
        }
    }
    for (const auto* const names : {&mScriptBanks, &std::as_const(streams)}) {
        WriteBytes(out, std::uint32_t(names->size()));
        for (const BFString& name : *names) {
            name.WriteBin(out);
        }
    }
}

void SndMgr::ExchangeDeafness(BFBinaryExchange& stream)
{
    stream(mDeafenedFor);
}

void SndMgr::ReadBin(std::istream& in)
{
    constexpr std::uint32_t kSmallestName = 4;
    const auto readNames = [&in] {
        std::vector<BFString> names(ReadCount(in, kSmallestName));
        for (BFString& name : names) {
            name.ReadBin(in);
        }
        return names;
    };
    mScriptBanks = readNames();
    for (const BFString& bank : mScriptBanks) {
        LoadBank(bank, true, false);
    }
    for (const BFString& stream : readNames()) {
        PlayScriptStream(stream);
    }
}
