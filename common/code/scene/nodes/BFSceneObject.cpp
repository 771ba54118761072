#include "common/code/scene/nodes/BFSceneObject.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFString.h"

namespace {

std::uint16_t TakeSerial()
{
    static std::uint16_t next = 0;
    return next++;
}

constexpr std::string_view kMarker = "version";

} // namespace

BFSceneObject::BFSceneObject(BFNodeType type) : mNodeType(type), mSerial(TakeSerial()) {}

BFSceneObject::BFSceneObject(const BFSceneObject& other)
    : BFCounted(other), mNodeType(other.mNodeType), mVersion(other.mVersion), mSerial(TakeSerial())
{
}

bool BFSceneObject::ReadBinary(std::istream& in)
{
    BFString marker;
    marker.ReadBin(in);
    mVersion = 0;
    if (marker == kMarker) {
        ReadBytes(in, mVersion);
        marker.ReadBin(in); // repeats the marker
    }
    // The object was created according to its type, so another type means that the file is damaged.
    return ReadBytes<std::int32_t>(in) == mNodeType && in;
}

bool BFSceneObject::WriteBinary(std::ostream& out)
{
    const BFString marker(kMarker);
    marker.WriteBin(out);
    WriteBytes(out, mVersion);
    marker.WriteBin(out);
    WriteBytes(out, std::int32_t(mNodeType));
    return bool(out);
}
