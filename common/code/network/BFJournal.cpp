#include "common/code/network/BFJournal.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/network/BFNetMessage.h"
#include "common/code/network/BFNetworkMgr.h"

#include <cmath>
#include <fstream>

BFJournalRecorder::BFJournalRecorder(float time)
{
    if (std::ostream* const out = BFGameStateMgr::Get()->GetJournalOutputStream()) {
        WriteBytes(*out, time);
    }
}

BFJournalRecorder::~BFJournalRecorder()
{
    BFGameStateMgr::Get()->CloseJournalOutputStream();
}

void BFJournalRecorder::Add(const BFNetMessage& message)
{
    if (std::ostream* const out = BFGameStateMgr::Get()->GetJournalOutputStream()) {
        WriteBytes(*out, message.GetClassID());
        message.WriteBin(*out);
    }
}

BFJournalPlayer::BFJournalPlayer(float time) : mOffset(-time)
{
    if (std::istream* const in = BFGameStateMgr::Get()->GetJournalInputStream()) {
        mOffset += ReadBytes<float>(*in);
    }
}

BFJournalPlayer::~BFJournalPlayer()
{
    BFGameStateMgr::Get()->CloseJournalInputStream();
}

BFRef<BFNetMessage> BFJournalPlayer::ReadMessage()
{
    std::istream* const in = BFGameStateMgr::Get()->GetJournalInputStream();
    if (!in || in->peek() == std::istream::traits_type::eof()) {
        return nullptr;
    }
    const auto classID = ReadBytes<std::uint16_t>(*in);
    const BFRef<BFStreamable> object = BFClassUtils::Get()->CreateObject(classID);
    auto* const message = dynamic_cast<BFNetMessage*>(object.Get());
    if (message) {
        message->ReadBin(*in);
    }
    if (!message || in->fail()) {
        BFErrorRecord("BFJournalPlayer::ReadMessage") << "The replay is damaged: it ends here\n";
        return nullptr;
    }
    return message;
}

bool BFJournalPlayer::Play(float time)
{
    constexpr float kRange = 65536; // files keep only the lowest 16 bits of a message's seconds
    for (;;) {
        if (!mNext) {
            mNext = ReadMessage();
        }
        if (!mNext || std::remainder(mNext->GetMessage()->GetTimeStamp() - (time + mOffset), kRange) > 0) {
            return bool(mNext);
        }
        BFNetworkMgr::Get()->TakeMessage(*mNext->GetMessage(), kReplayMachine); // as from another machine
        mNext = nullptr;
    }
}
