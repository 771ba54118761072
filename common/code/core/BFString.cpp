#include "common/code/core/BFString.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/core/BFMemoryPool.h"
#include "common/code/core/BFSpinLock.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <utility>

struct BFString::StringValue {
    std::atomic<std::uint32_t> refCount = 1;
    std::uint32_t capacity = 1;
    std::uint32_t length = 0;
    char* text = const_cast<char*>(""); // never written: its capacity leaves no room
};

template <> inline constexpr std::uint32_t kBFElementSize<BFString::StringValue> = 8;

namespace {

constexpr std::size_t kLongestStored = 65534; // readers of our files keep lengths in 16 bits

// Text buffers of one size class, from one allocation.
class BlockPool {
public:
    BlockPool(std::uint32_t blockSize, std::uint32_t count)
        : mBlockSize(blockSize), mBlocks(std::make_unique<char[]>(std::size_t(blockSize) * count))
    {
        mFree.reserve(count);
        for (std::uint32_t i = count; i-- > 0;) {
            mFree.push_back(&mBlocks[std::size_t(i) * blockSize]);
        }
    }
    std::uint32_t GetBlockSize() const { return mBlockSize; }
    char* Take()
    {
        const std::scoped_lock lock(mLock);
        if (mFree.empty()) {
            return nullptr;
        }
        char* block = mFree.back();
        mFree.pop_back();
        return block;
    }
    void Return(char* block)
    {
        const std::scoped_lock lock(mLock);
        mFree.push_back(block);
    }

private:
    BFSpinLock mLock;
    std::uint32_t mBlockSize;
    std::unique_ptr<char[]> mBlocks;
    std::vector<char*> mFree;
};

} // namespace

// Where the values and their buffers come from. Never destroyed, so that strings in static objects stay valid
// to the last moment.
class BFStringPool {
public:
    static BFStringPool& Get()
    {
        static BFStringPool* pool = new BFStringPool;
        return *pool;
    }

    BFString::StringValue* MakeValue(std::size_t length) // of an empty text with room for so many characters
    {
        BFString::StringValue* value = mValues.Allocate();
        value->refCount.store(1, std::memory_order_relaxed);
        if (length > 0) {
            TakeBuffer(*value, length + 1);
        }
        return value;
    }

    void Drop(BFString::StringValue* value)
    {
        if (value->refCount.fetch_sub(1, std::memory_order_acq_rel) == 1) {
            ReturnBuffer(*value);
            value->capacity = 1;
            value->length = 0;
            value->text = const_cast<char*>("");
            mValues.Free(value);
        }
    }

private:
    BFStringPool() : mValues(1000, 20, 1, "BF_STRING_CLASS_NAME StringValue Pool")
    {
        if (BFMemoryLog::IsEnabled()) {
            for (const auto& [size, count] : {std::pair{16, 12000}, {32, 8500}, {48, 8000}, {64, 1000}}) {
                BFMemoryLog::WriteCreation("BFStringMemoryPool::BFStringMemoryPool",
                                           std::size_t(size + 4) * std::size_t(count));
            }
        }
    }

    void TakeBuffer(BFString::StringValue& value, std::size_t size)
    {
        const auto fitting =
            std::ranges::find_if(mBuffers, [size](const BlockPool& p) { return p.GetBlockSize() > size; });
        value.text = fitting == mBuffers.end() ? nullptr : fitting->Take();
        if (value.text) {
            value.capacity = fitting->GetBlockSize();
        } else { // a capacity above 64 tells the heap's buffers from ours
            value.capacity = std::uint32_t(std::max<std::size_t>(size, 65));
            value.text = new char[value.capacity];
        }
        *value.text = '\0';
    }

    void ReturnBuffer(BFString::StringValue& value)
    {
        if (value.capacity > 64) {
            delete[] value.text;
        } else if (value.capacity > 1) {
            std::ranges::find(mBuffers, value.capacity, &BlockPool::GetBlockSize)->Return(value.text);
        }
    }

    BFMemoryPool<BFString::StringValue> mValues;
    std::array<BlockPool, 4> mBuffers = {BlockPool(16, 12000), BlockPool(32, 8500), BlockPool(48, 8000),
                                         BlockPool(64, 1000)};
};

BFString::BFString() : mValue(BFStringPool::Get().MakeValue(0)) {}

BFString::BFString(const char* text) : BFString(std::string_view(text ? text : "")) {}

BFString::BFString(std::string_view text) : mValue(BFStringPool::Get().MakeValue(text.size()))
{
    if (!text.empty()) {
        std::memcpy(mValue->text, text.data(), text.size());
        mValue->text[text.size()] = '\0';
        mValue->length = std::uint32_t(text.size());
    }
}

BFString::BFString(int capacity) : mValue(BFStringPool::Get().MakeValue(std::size_t(std::max(capacity, 0))))
{
}

BFString::BFString(const BFString& other) : mValue(other.mValue)
{
    mValue->refCount.fetch_add(1, std::memory_order_relaxed);
}

BFString::BFString(BFString&& other) noexcept : BFString()
{
    std::swap(mValue, other.mValue);
}

BFString::~BFString()
{
    BFStringPool::Get().Drop(mValue);
}

BFString& BFString::operator=(const BFString& other)
{
    if (mValue != other.mValue) {
        other.mValue->refCount.fetch_add(1, std::memory_order_relaxed);
        BFStringPool::Get().Drop(std::exchange(mValue, other.mValue));
    }
    return *this;
}

BFString& BFString::operator=(BFString&& other) noexcept
{
    std::swap(mValue, other.mValue);
    return *this;
}

BFString& BFString::operator=(const char* text)
{
    return *this = std::string_view(text ? text : "");
}

BFString& BFString::operator=(std::string_view text)
{
    if (text.empty()) {
        Clear();
    } else {
        Assign(text.data(), int(text.size()));
    }
    return *this;
}

const char* BFString::GetText() const
{
    return mValue->text;
}

std::string_view BFString::View() const
{
    return {mValue->text, mValue->length};
}

std::uint32_t BFString::GetCapacity() const
{
    return mValue->capacity;
}

void BFString::AssignIfDifferent(const BFString& other)
{
    if (*this != other) {
        *this = other;
    }
}

void BFString::Assign(const char* text, int length)
{
    const std::size_t count = std::size_t(std::max(length, 0));
    if (mValue->refCount.load(std::memory_order_acquire) > 1 || count + 1 >= mValue->capacity) {
        *this = BFString(std::string_view(text, count)); // the new text is complete before the old one goes
        return;
    }
    std::memmove(mValue->text, text, count);
    mValue->text[count] = '\0';
    mValue->length = std::uint32_t(count);
}

void BFString::Clear()
{
    if (!IsEmpty()) {
        *this = BFString();
    }
}

void BFString::MakeOwn(std::size_t length)
{
    if (mValue->refCount.load(std::memory_order_acquire) > 1 || length >= mValue->capacity) {
        BFString own(int(std::max<std::size_t>(length, mValue->length)));
        std::memcpy(own.mValue->text, mValue->text, mValue->length);
        own.mValue->length = mValue->length;
        if (own.mValue->capacity > 1) {
            own.mValue->text[own.mValue->length] = '\0';
        }
        std::swap(mValue, own.mValue);
    }
}

void BFString::AppendChar(char character)
{
    Append({&character, 1});
}

void BFString::Append(std::string_view text)
{
    if (text.empty()) {
        return;
    }
    const BFString kept = text.data() >= mValue->text && text.data() <= mValue->text + mValue->length
                              ? *this // the addition is a piece of this text, which must outlive the change
                              : BFString();
    const std::size_t length = mValue->length + text.size();
    MakeOwn(length);
    std::memcpy(mValue->text + mValue->length, text.data(), text.size());
    mValue->text[length] = '\0';
    mValue->length = std::uint32_t(length);
}

BFString& BFString::operator+=(std::string_view text)
{
    Append(text);
    return *this;
}

void BFString::MakeUpper()
{
    MakeOwn(mValue->length);
    std::transform(mValue->text, mValue->text + mValue->length, mValue->text,
                   [](unsigned char c) { return char(std::toupper(c)); });
}

void BFString::MakeLower()
{
    MakeOwn(mValue->length);
    std::transform(mValue->text, mValue->text + mValue->length, mValue->text,
                   [](unsigned char c) { return char(std::tolower(c)); });
}

void BFString::SetAt(int position, char character)
{
    if (position >= 0 && position < GetLength()) {
        MakeOwn(mValue->length);
        mValue->text[position] = character;
    }
}

void BFString::Truncate(int position)
{
    Crop(0, std::max(position, 0));
}

void BFString::Crop(int start, int end)
{
    end = std::min(end, GetLength());
    if (start == 0 && end == 0) {
        Clear();
    } else if (start >= 0 && start < end && (start > 0 || end < GetLength())) {
        *this = Mid(start, end);
    }
}

void BFString::Replace(char from, char to)
{
    if (Find(from) >= 0) {
        MakeOwn(mValue->length);
        std::replace(mValue->text, mValue->text + mValue->length, from, to);
    }
}

void BFString::TrimSpaces()
{
    const std::size_t first = View().find_first_not_of(' ');
    if (first == std::string_view::npos) {
        Clear();
    } else {
        Crop(int(first), int(View().find_last_not_of(' ')) + 1);
    }
}

BFString BFString::Mid(int start, int end) const
{
    start = std::max(start, 0);
    end = std::min(end, GetLength());
    return start < end ? BFString(View().substr(std::size_t(start), std::size_t(end - start))) : BFString();
}

BFString BFString::MidCount(int start, int count) const
{
    return Mid(start, count > GetLength() ? GetLength() : start + count);
}

BFString BFString::Right(int count) const
{
    return Mid(GetLength() - std::min(count, GetLength()), GetLength());
}

BFString BFString::From(int position) const
{
    return Mid(position, GetLength());
}

BFString BFString::FormatZeroPadded(int value, int width)
{
    std::array<char, 32> text;
    std::snprintf(text.data(), text.size(), "%0*d", width, value);
    return text.data();
}

BFString BFString::FormatFloat(float value, int width, int precision)
{
    std::array<char, 64> text;
    std::snprintf(text.data(), text.size(), "%*.*f", width, precision, double(value));
    return text.data();
}

int BFString::Find(char character) const
{
    return FindCharFrom(character, 0);
}

int BFString::FindLast(char character) const
{
    return int(View().rfind(character));
}

int BFString::FindCharFrom(char character, int start) const
{
    return start < 0 ? -1 : int(View().find(character, std::size_t(start)));
}

int BFString::FindString(std::string_view text, int start) const
{
    return start < 0 ? -1 : int(View().find(text, std::size_t(start)));
}

bool BFString::FindFrom(int start, char character, int& position) const
{
    position = FindCharFrom(character, start);
    return position >= 0;
}

bool BFString::StartsWith(std::string_view text) const
{
    return !text.empty() && View().starts_with(text);
}

bool BFString::EndsWith(std::string_view text) const
{
    return View().ends_with(text);
}

bool BFString::Contains(std::string_view text) const
{
    return View().find(text) != std::string_view::npos;
}

void BFString::ReadBin(std::istream& in)
{
    const std::uint32_t length = ReadCount(in, 1);
    if (length > kLongestStored) {
        in.setstate(std::ios::failbit);
    }
    if (!in || length == 0) {
        Clear();
        return;
    }
    BFString text{int(length)};
    in.read(text.mValue->text, length);
    text.mValue->text[length] = '\0';
    text.mValue->length = length;
    *this = std::move(text);
}

void BFString::WriteBin(std::ostream& out) const
{
    const std::string_view text = View().substr(0, kLongestStored);
    WriteBytes(out, std::uint32_t(text.size()));
    out << text;
}

void BFString::StreamOut(std::ostream& out) const
{
    out << View();
}

std::uint32_t BFString::GetBinarySize() const
{
    return std::uint32_t(4 + std::min<std::size_t>(mValue->length, kLongestStored));
}

std::ostream& operator<<(std::ostream& out, const BFString& text)
{
    return out << text.View();
}
