#include "common/code/onlineservice/client/JVEventQueue.h"

#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

namespace {

bool IsReply(int code)
{
    return code == kJVSuccess || code == kJVFail;
}

bool IsTyped(std::uint8_t type) // whether the body has a code of its own
{
    return type == kJVServiceMessage || type == kJVLobbyMessage;
}

} // namespace

std::uint16_t JVQueuedMessage::GetEventId() const
{
    std::int16_t code = 0;
    if (IsTyped(type)) {
        tree.GetShort(code, 0);
        const JVMessageTree* answered = nullptr;
        if (IsReply(code)) {
            code = 0;
            if (tree.GetList(answered, 1)) {
                answered->GetShort(code, 0);
            }
        }
        return std::uint16_t(code);
    }
    if (!IsReply(type)) {
        return type;
    }
    std::byte request{};
    std::int8_t number = 0;
    if (!tree.GetBinaryExact({&request, 1}, 0) && tree.GetChar(number, 0)) {
        request = std::byte(number);
    }
    return std::uint16_t(request);
}

bool JVQueuedMessage::Matches(std::uint16_t eventId) const
{
    std::int16_t code = 0;
    return eventId == type || eventId == GetEventId() ||
           (IsTyped(type) && tree.GetShort(code, 0) && std::uint16_t(code) == eventId);
}

void JVEventQueue::Push(JVQueuedMessage message)
{
    if (message.GetEventId() != 0) {
        const std::scoped_lock lock(mMutex);
        mMessages.push_back(std::move(message));
    }
}

std::uint16_t JVEventQueue::PeekEventId() const
{
    const std::scoped_lock lock(mMutex);
    return mMessages.empty() ? std::uint16_t(0) : mMessages.front().GetEventId();
}

std::optional<JVQueuedMessage> JVEventQueue::Take(std::uint16_t eventId)
{
    const std::scoped_lock lock(mMutex);
    const auto found = std::ranges::find_if(
        mMessages, [eventId](const JVQueuedMessage& message) { return message.Matches(eventId); });
    if (found == mMessages.end()) {
        return std::nullopt;
    }
    std::optional<JVQueuedMessage> message = std::move(*found);
    mMessages.erase(found);
    return message;
}

void JVEventQueue::Clear()
{
    const std::scoped_lock lock(mMutex);
    mMessages.clear();
}
