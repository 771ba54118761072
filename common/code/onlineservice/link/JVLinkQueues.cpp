#include "common/code/onlineservice/link/JVLinkQueues.h"

#include <algorithm>
#include <tuple>

namespace {

int GetPriority(const JVQueueRank& rank)
{
    return rank.flags & JVMessage::kPriority;
}

bool IsLatestOnly(const JVQueueRank& rank)
{
    return (rank.flags & JVMessage::kLatestOnly) != 0;
}

auto GetOrder(const JVQueueRank& rank)
{
    return std::tuple(GetPriority(rank), IsLatestOnly(rank), rank.key);
}

// Replaces an equal entry that is marked kLatestOnly. The new one is inserted in order, but never at the
// front: if it precedes all others, it goes to the end. equalFollow places it after equal entries.
template <class Entry> void Insert(std::list<Entry>& entries, Entry entry, bool equalFollow)
{
    const JVQueueRank rank = entry.rank;
    const auto replaced = std::ranges::find_if(entries, [&](const Entry& old) {
        return old.rank.kind == rank.kind && GetPriority(old.rank) == GetPriority(rank) &&
               old.rank.key == rank.key && IsLatestOnly(old.rank);
    });
    if (replaced != entries.end()) {
        entries.erase(replaced);
    }
    bool hasPassed = false;
    const auto place = std::ranges::find_if(entries, [&](const Entry& old) {
        const auto order = GetOrder(rank) <=> GetOrder(old.rank);
        const bool follows = order > 0 || (order == 0 && equalFollow);
        if (hasPassed && !follows) {
            return true;
        }
        hasPassed |= follows;
        return false;
    });
    entries.insert(place, std::move(entry));
}

} // namespace

bool JVSendQueue::Push(std::int16_t key, const JVMessage& message, JVCipherContext& ciphers)
{
    Entry entry{{message, key}, {}};
    if (!message.Encode(ciphers, entry.frame)) {
        return false;
    }
    Insert(mEntries, std::move(entry), true);
    return true;
}

bool JVSendQueue::Append(std::int16_t key, const JVMessage& message, JVCipherContext& ciphers)
{
    Entry entry{{message, key}, {}};
    if (!message.Encode(ciphers, entry.frame)) {
        return false;
    }
    mEntries.push_back(std::move(entry));
    return true;
}

JVBytes JVSendQueue::TakeBatch(std::size_t budget) const
{
    JVBytes batch;
    for (const Entry& entry : mEntries) {
        if (!batch.empty() && batch.size() + entry.frame.size() >= budget) {
            break;
        }
        batch.insert(batch.end(), entry.frame.begin(), entry.frame.end());
    }
    return batch;
}

void JVSendQueue::DropSent(std::size_t bytes)
{
    while (!mEntries.empty() && mEntries.front().frame.size() <= bytes) {
        bytes -= mEntries.front().frame.size();
        mEntries.pop_front();
    }
}

void JVReceiveQueue::Push(std::int16_t key, std::unique_ptr<JVMessage> message)
{
    const JVQueueRank rank(*message, key);
    Insert(mEntries, {rank, std::move(message)}, false);
}

void JVReceiveQueue::Append(std::int16_t key, std::unique_ptr<JVMessage> message)
{
    const JVQueueRank rank(*message, key);
    mEntries.push_back({rank, std::move(message)});
}

std::unique_ptr<JVMessage> JVReceiveQueue::Pop()
{
    if (mEntries.empty()) {
        return nullptr;
    }
    std::unique_ptr<JVMessage> message = std::move(mEntries.front().message);
    mEntries.pop_front();
    return message;
}
