#pragma once

#include "common/code/onlineservice/client/JVEventQueue.h"
#include "common/code/onlineservice/client/JVRecords.h"

struct JVReply {
    JVReplyKind kind;
    int error; // 0 when done
    bool IsDone() const { return kind == kJVSuccess; }
};

// Reads the fields of a message one by one. One that is missing, of another kind or too long spoils the
// reader, and then nobody is told. Texts and bytes live as long as the message.
class JVFieldReader {
public:
    JVFieldReader(const JVQueuedMessage& message, std::uint16_t eventId)
        : mTree(&message.tree), mMessage(&message), mEventId(eventId)
    {
    }
    JVFieldReader(const JVFieldReader&) = delete;
    JVFieldReader& operator=(const JVFieldReader&) = delete;

    void Event();         // it must be a message of this type, and no answer
    JVReplyKind Answer(); // it must be the answer to this request
    JVReply Reply();      // the same, with its error code
    JVReply TypedReply(); // the same in a lobby or service message; the fields lie in list 1 of list 1
    int GetOrigin() const { return mMessage->origin; }

    std::string_view Text(std::uint32_t index, std::size_t capacity = 1U << 20); // of letters and a zero
    std::string_view OptionalText(std::uint32_t index, std::size_t capacity);
    int Number(std::uint32_t index);
    int Short(std::uint32_t index);
    int Char(std::uint32_t index);
    int Word(std::uint32_t index); // four bytes
    int Byte(std::uint32_t index);
    std::span<const std::byte> Bytes(std::uint32_t index);
    JVFieldReader List(std::uint32_t index);       // what spoils it spoils this one
    JVFieldReader Part(std::uint32_t index) const; // what spoils it does no harm here

    bool IsNumber(std::uint32_t index) const; // these three spoil nothing
    bool IsList(std::uint32_t index) const;
    std::uint32_t Count() const { return mTree->Count(); }

    const JVMessageTree& GetTree() const { return *mTree; }
    bool IsGood() const { return *mIsGood; }
    void Spoil() { *mIsGood = false; }

    template <class Listener, class... Wanted, class... T>
    void Tell(Listener& listener, void (Listener::*event)(Wanted...), const T&... values) const
    {
        if (IsGood()) {
            (listener.*event)(values...);
        }
    }

private:
    JVFieldReader(const JVFieldReader& outer, const JVMessageTree& tree)
        : mTree(&tree), mMessage(outer.mMessage), mEventId(outer.mEventId), mIsGood(outer.mIsGood)
    {
    }
    JVFieldReader(const JVQueuedMessage& message, std::uint16_t eventId, const JVMessageTree& tree,
                  bool isGood)
        : mTree(&tree), mMessage(&message), mEventId(eventId), mIsWhole(isGood)
    {
    }
    bool Check(bool isThere); // as it is given

    const JVMessageTree* mTree;
    const JVQueuedMessage* mMessage;
    std::uint16_t mEventId;
    bool mIsWhole = true;
    bool* mIsGood = &mIsWhole;
};
