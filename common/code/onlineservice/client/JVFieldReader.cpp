#include "common/code/onlineservice/client/JVFieldReader.h"

bool JVFieldReader::Check(bool isThere)
{
    *mIsGood = *mIsGood && isThere;
    return isThere;
}

void JVFieldReader::Event()
{
    Check(mMessage->type == mEventId);
}

JVReplyKind JVFieldReader::Answer()
{
    Check(mMessage->type == kJVSuccess || mMessage->type == kJVFail);
    Check(Byte(0) == mEventId);
    return JVReplyKind(mMessage->type);
}

JVReply JVFieldReader::Reply()
{
    const JVReplyKind kind = Answer();
    return {kind, kind == kJVFail ? List(1).Word(0) : 0};
}

JVReply JVFieldReader::TypedReply()
{
    const auto kind = JVReplyKind(Short(0));
    Check(kind == kJVSuccess || kind == kJVFail);
    Check(List(1).Short(0) == std::int16_t(mEventId));
    return {kind, kind == kJVFail ? List(1).List(1).Number(0) : 0};
}

std::string_view JVFieldReader::Text(std::uint32_t index, std::size_t capacity)
{
    const std::string* text = nullptr;
    const bool isThere = Check(mTree->GetStringNode(text, index) && text->size() < capacity);
    return isThere ? std::string_view(*text) : std::string_view();
}

std::string_view JVFieldReader::OptionalText(std::uint32_t index, std::size_t capacity)
{
    const std::string* text = nullptr;
    return mTree->GetStringNode(text, index) ? Text(index, capacity) : std::string_view();
}

int JVFieldReader::Number(std::uint32_t index)
{
    std::int32_t number = 0;
    Check(mTree->GetNumber(number, index));
    return number;
}

int JVFieldReader::Short(std::uint32_t index)
{
    return std::int16_t(Number(index));
}

int JVFieldReader::Char(std::uint32_t index)
{
    return std::int8_t(Number(index));
}

int JVFieldReader::Word(std::uint32_t index)
{
    std::int32_t word = 0;
    Check(mTree->GetBinaryExact(std::as_writable_bytes(std::span(&word, 1)), index));
    return word;
}

int JVFieldReader::Byte(std::uint32_t index)
{
    std::uint8_t byte = 0;
    Check(mTree->GetBinaryExact(std::as_writable_bytes(std::span(&byte, 1)), index));
    return byte;
}

std::span<const std::byte> JVFieldReader::Bytes(std::uint32_t index)
{
    const JVBytes* bytes = nullptr;
    return Check(mTree->GetBinaryNode(bytes, index)) ? std::span(*bytes) : std::span<const std::byte>();
}

JVFieldReader JVFieldReader::List(std::uint32_t index)
{
    static const JVMessageTree kNothing;
    const JVMessageTree* list = &kNothing;
    Check(mTree->GetList(list, index));
    return JVFieldReader(*this, *list);
}

JVFieldReader JVFieldReader::Part(std::uint32_t index) const
{
    static const JVQueuedMessage kNothing;
    const JVMessageTree* list = nullptr;
    const bool isThere = mTree->GetList(list, index);
    return JVFieldReader(*mMessage, mEventId, isThere ? *list : kNothing.tree, isThere);
}

bool JVFieldReader::IsNumber(std::uint32_t index) const
{
    const std::string* text = nullptr;
    return mTree->GetStringNode(text, index);
}

bool JVFieldReader::IsList(std::uint32_t index) const
{
    const JVMessageTree* list = nullptr;
    return mTree->GetList(list, index);
}
