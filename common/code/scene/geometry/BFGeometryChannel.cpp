/*
 * Implements the typed arrays that hold geometry data, along with their creation from a type
 * number and their binary form. A table built at compile time maps the number to a function that
 * makes the matching channel. Items are stored as a count followed by their values, except that
 * texture sets are written one after another, each with its own count. Resizing marks a channel as
 * changed, whereas reading and direct edits of the items do not.
 */
#include "common/code/scene/geometry/BFGeometryChannel.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/nodes/BFTransform.h"

#include <utility>

namespace {

// The bytes go straight into the items, so the memory layout of T is the file format. A new member
// in an element type would make existing files unreadable.
template <class T> bool ReadItems(std::istream& in, std::vector<T>& items)
{
    items.resize(ReadCount(in, sizeof(T)));
    in.read(reinterpret_cast<char*>(items.data()), std::streamsize(items.size() * sizeof(T)));
    return bool(in);
}

template <class T> void WriteItems(std::ostream& out, const std::vector<T>& items)
{
    WriteBytes(out, std::uint32_t(items.size()));
    out.write(reinterpret_cast<const char*>(items.data()), std::streamsize(items.size() * sizeof(T)));
}

// Being no template, this overload wins for matrices, which therefore go through ReadRotation and
// not through the raw copy above.
bool ReadItems(std::istream& in, std::vector<BFMatrix3>& rotations)
{
    rotations.resize(ReadCount(in, sizeof(BFMatrix3)));
    for (BFMatrix3& rotation : rotations) {
        rotation = ReadRotation(in);
    }
    return bool(in);
}

void WriteItems(std::ostream& out, const std::vector<BFMatrix3>& rotations)
{
    WriteBytes(out, std::uint32_t(rotations.size()));
    for (const BFMatrix3& rotation : rotations) {
        WriteRotation(out, rotation);
    }
}

using Make = std::shared_ptr<BFGeometryChannel> (*)();

template <std::size_t type> constexpr Make GetMaker()
{
    // Type numbers without data, such as kPoolLink, get a null entry, and no channel class is
    // instantiated for them.
    if constexpr (std::is_same_v<std::tuple_element_t<type, BFChannelElements>, BFNoChannel>) {
        return nullptr;
    } else {
        return []() -> std::shared_ptr<BFGeometryChannel> {
            return std::make_shared<BFDataChannel<BFChannelType(type)>>();
        };
    }
}

// Entry n makes type n. Using the makers here also instantiates the member templates defined
// below, which are not visible to code that includes only the header.
constexpr auto kMakers = []<std::size_t... types>(std::index_sequence<types...>) {
    return std::array<Make, sizeof...(types)>{GetMaker<types>()...};
}(std::make_index_sequence<std::tuple_size_v<BFChannelElements>>());

} // namespace

// A type that isn't listed is resized with the vertex count, so a new channel with any other
// length must be added here.
bool BFGeometryChannel::IsPerVertex() const
{
    switch (mType) {
    case kFaces:
    case kFacePlanes:
    case kTriangleCentres:
    case kParticleRotations:
    case kStripLengths:
    case kParticleVelocities:
    case kStripIndices:
        return false;
    default:
        return true;
    }
}

template <BFChannelType type> std::shared_ptr<BFGeometryChannel> BFDataChannel<type>::Clone() const
{
    // The copy has a revision of its own; the source's number is not carried over.
    auto copy = std::make_shared<BFDataChannel>();
    copy->mItems = mItems;
    return copy;
}

template <BFChannelType type> void BFDataChannel<type>::Resize(std::size_t count)
{
    if constexpr (type == kTextureSets) {
        for (std::vector<BFVector2>& set : mItems) {
            set.resize(count);
        }
    } else {
        mItems.resize(count);
    }
    mRevision.MarkChanged();
}

template <BFChannelType type> bool BFDataChannel<type>::ReadBinary(std::istream& in)
{
    if constexpr (type == kTextureSets) { // the geometry has already set their number
        // Reading stops at the first set that fails.
        return std::ranges::all_of(mItems, [&](std::vector<BFVector2>& set) { return ReadItems(in, set); });
    } else {
        return ReadItems(in, mItems);
    }
}

template <BFChannelType type> void BFDataChannel<type>::WriteBinary(std::ostream& out) const
{
    if constexpr (type == kTextureSets) {
        for (const std::vector<BFVector2>& set : mItems) {
            WriteItems(out, set);
        }
    } else {
        WriteItems(out, mItems);
    }
}

std::shared_ptr<BFGeometryChannel> CreateGeometryChannel(std::uint32_t type)
{
    // The number may come straight from a file, so the range is tested before the table is used.
    // Both 2 (kPoolLink) and 24 (past the end) give null.
    return type < kMakers.size() && kMakers[type] ? kMakers[type]() : nullptr;
}
