#pragma once

#include "common/code/onlineservice/client/JVEventQueue.h"
#include "common/code/onlineservice/client/JVRecords.h"

struct JVReply {
    JVReplyKind kind;
    int error; // 0 on success
    bool IsDone() const { return kind == kJVSuccess; }
};

// Reads the fields of a message one by one. A field that is missing, too long or of the wrong kind spoils the
// reader, so that Tell doesn't call the listener. Texts and bytes are valid as long as the message.
class JVFieldReader {
public:
    JVFieldReader(const JVQueuedMessage& message, std::uint16_t eventId)
        : mTree(&message.tree), mMessage(&message), mEventId(eventId)
    {
    }
    JVFieldReader(const JVFieldReader&) = delete;
    JVFieldReader& operator=(const JVFieldReader&) = delete;

    void Event();         // requires an event of this type, not a reply
    JVReplyKind Answer(); // requires the reply to this request
    JVReply Reply();      // like Answer, with the error code
    JVReply TypedReply(); // reads lobby and service messages, whose fields are in list 1 of list 1
    int GetOrigin() const { return mMessage->origin; }

    std::string_view Text(std::uint32_t index, std::size_t capacity = 1U << 20); // including a final zero
    std::string_view OptionalText(std::uint32_t index, std::size_t capacity);
    int Number(std::uint32_t index);
    int Short(std::uint32_t index);
    int Char(std::uint32_t index);
    int Word(std::uint32_t index); // four bytes
    int Byte(std::uint32_t index);
    std::span<const std::byte> Bytes(std::uint32_t index);
    JVFieldReader List(std::uint32_t index);       // damage in it also spoils this reader
    JVFieldReader Part(std::uint32_t index) const; // damage in it doesn't affect this reader

    // IsNumber, IsList and Count never spoil the reader.
    bool IsNumber(std::uint32_t index) const;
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
    bool Check(bool isThere); // returns isThere

    const JVMessageTree* mTree;
    const JVQueuedMessage* mMessage;
    std::uint16_t mEventId;
    bool mIsWhole = true;
    bool* mIsGood = &mIsWhole;
};
