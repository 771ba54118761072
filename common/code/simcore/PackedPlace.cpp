#include "common/code/simcore/PackedPlace.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/Quantizer.h"
#include "common/code/simcore/BFSimScene.h"

#include <array>

namespace {

std::array<Quantizer<std::uint16_t>, 3> GetQuantizers()
{
    const BFBox box = BFSimScene::Get() ? BFSimScene::Get()->GetWorldBox() : BFBox{};
    const auto along = [](float least, float most) {
        return Quantizer<std::uint16_t>::Between(std::trunc(least - 1), std::trunc(most + 1));
    };
    return {along(box.min.x, box.max.x), along(box.min.y, box.max.y), along(box.min.z, box.max.z)};
}

} // namespace

void WritePackedPlace(std::ostream& out, const BFVector3& place)
{
    const auto [x, y, z] = GetQuantizers();
    WriteBytes(out, x.Pack(place.x));
    WriteBytes(out, y.Pack(place.y));
    WriteBytes(out, z.Pack(place.z));
}

BFVector3 ReadPackedPlace(std::istream& in)
{
    const auto [x, y, z] = GetQuantizers();
    BFVector3 place;
    place.x = x.Unpack(ReadBytes<std::uint16_t>(in));
    place.y = y.Unpack(ReadBytes<std::uint16_t>(in));
    place.z = z.Unpack(ReadBytes<std::uint16_t>(in));
    return place;
}
