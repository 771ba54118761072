/*
 * Keeps 16-bit text in pooled buffers that copies share through a count of holders. The last
 * holder returns the buffer, and empty text uses no buffer at all.
 */
#include "common/code/core/BFUnicodeString.h"

#include "common/code/core/BFTextPool.h"

// A type of its own, because the header declares it as a nested struct.
struct BFUnicodeString::StringValue : BFTextValue<char16_t> {};

template <> inline constexpr std::uint32_t kBFElementSize<BFUnicodeString::StringValue> = 8;

namespace {

using Pool = BFTextPool<BFUnicodeString::StringValue>;

Pool& GetPool() // never destroyed: strings in static objects stay valid until the program ends
{
    static constexpr std::array<Pool::SizeClass, 4> kClasses = {
        {{16, 2500}, {38, 1000}, {65, 300}, {137, 400}}};
    static Pool* pool = new Pool(200, 30, kClasses, "BFUnicodeStringMemoryPool::BFUnicodeStringMemoryPool");
    return *pool;
}

} // namespace

BFUnicodeString::BFUnicodeString(std::u16string_view text)
{
    if (!text.empty()) {
        mValue = GetPool().Take(text.size());
        *std::ranges::copy(text, mValue->text).out = 0;
        mValue->length = std::uint32_t(text.size());
    }
}

BFUnicodeString::BFUnicodeString(const BFUnicodeString& other) : mValue(other.mValue)
{
    if (mValue) {
        mValue->holders.Add();
    }
}

BFUnicodeString::~BFUnicodeString()
{
    if (mValue && mValue->holders.Drop()) {
        GetPool().Return(mValue);
    }
}

// The parameter is already a copy, so swapping is enough: the old text leaves with other, and
// assigning a string to itself does no harm.
BFUnicodeString& BFUnicodeString::operator=(BFUnicodeString other) noexcept
{
    std::swap(mValue, other.mValue);
    return *this;
}

std::u16string_view BFUnicodeString::View() const
{
    return mValue ? std::u16string_view(mValue->text, mValue->length) : u"";
}

std::uint32_t BFUnicodeString::GetCapacity() const
{
    // Empty text counts as room for the terminating zero alone.
    return mValue ? mValue->capacity : 1;
}
