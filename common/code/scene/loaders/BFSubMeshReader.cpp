#include "common/code/scene/loaders/BFSubMeshReader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/geometry/BFTriangleStrips.h"
#include "common/code/scene/loaders/BFChunkHeader.h"

namespace {

constexpr std::uint32_t kFaceBytes = sizeof(BFPlane) + sizeof(BFIndexedFace);
constexpr std::uint32_t kVertexBytes = sizeof(BFVector3) + sizeof(std::uint32_t); // normal and colour
constexpr std::size_t kLongestStrip = 0xFFFF;

void ReadByteBlock(std::istream& in, BFPolygonalGeometry& geometry)
{
    geometry.mBytes.resize(ReadCount(in, 1));
    ReadItems(in, std::span(geometry.mBytes));
}

bool ReadVertexCounts(std::istream& in, const BFSubMeshFormat& format, BFPolygonalGeometry& geometry)
{
    const std::uint32_t count = ReadCount(in, kVertexBytes);
    const auto sets = format.version >= 4 ? ReadBytes<std::uint32_t>(in) : format.textureCount;
    return in && geometry.SetVertexCount(count) && geometry.SetTextureSetCount(sets);
}

void ReadColours(std::istream& in, const BFSubMeshFormat& format, BFGeometry& geometry)
{
    if (format.version >= 21) {
        SetPackedColours(geometry, ReadPackedColours(in, geometry.GetVertexCount(), format.hasMoreColours));
    } else {
        ReadItems(in, geometry.Get<kColours>());
        std::ranges::transform(geometry.Get<kColours>(), geometry.Get<kPackedColours>().begin(),
                               &BFColor::ToARGB);
        geometry.MarkChanged(kColours);
        geometry.MarkChanged(kPackedColours);
    }
}

void ReadVertices(std::istream& in, const BFSubMeshFormat& format, BFGeometry& geometry)
{
    ReadItems(in, geometry.Get<kNormals>());
    for (std::vector<BFVector2>& set : geometry.Get<kTextureSets>()) {
        ReadItems(in, std::span(set));
    }
    ReadColours(in, format, geometry);
}

// The oldest files list the triangles twice: by positions of the model, and by vertices of this part.
bool LinkVertices(std::span<const BFIndexedFace> positions, BFGeometry& geometry)
{
    const std::span<BFIndexedFace> faces = geometry.Get<kFaces>();
    const std::span<std::uint16_t> links = geometry.Get<kPoolIndices>();
    for (std::size_t i = 0; i < faces.size(); ++i) {
        for (std::size_t corner = 0; corner < 3; ++corner) {
            if (faces[i][corner] >= links.size()) {
                return false;
            }
            links[faces[i][corner]] = positions[i][corner];
        }
    }
    return true;
}

bool SetStrips(const BFTriangleStrips& strips, BFGeometry& geometry)
{
    if (std::ranges::any_of(strips.lengths, [](std::uint32_t length) { return length > kLongestStrip; })) {
        return false;
    }
    geometry.SetStripCount(std::uint32_t(strips.lengths.size()));
    geometry.SetStripIndexCount(std::uint32_t(strips.indices.size()));
    std::ranges::transform(strips.lengths, geometry.Get<kStripLengths>().begin(),
                           [](std::uint32_t length) { return std::uint16_t(length); });
    std::ranges::copy(strips.indices, geometry.Get<kStripIndices>().begin());
    return true;
}

// Skinned geometry is drawn as a single strip.
bool ArrangeStrips(BFTriangleStrips strips, std::span<const std::uint8_t> flags, std::uint32_t version,
                   BFGeometry& geometry)
{
    if (version <= 21) {
        const std::optional<BFTriangleStrips> repeated = strips.Repeat(flags);
        return repeated && SetStrips(*repeated, geometry);
    }
    return SetStrips(geometry.GetKind() == BFGeometry::kSkinned ? strips.SplitAndJoin(flags)
                                                                : strips.Split(flags),
                     geometry);
}

} // namespace

std::vector<std::uint32_t> ReadPackedColours(std::istream& in, std::uint32_t count, bool hasMore)
{
    std::vector<std::uint32_t> colours(count);
    ReadItems(in, std::span(colours));
    if (hasMore) {
        SkipBytes(in, colours.size() * sizeof(std::uint32_t));
    }
    return colours;
}

void SetPackedColours(BFGeometry& geometry, std::span<const std::uint32_t> colours)
{
    std::ranges::copy(colours, geometry.Get<kPackedColours>().begin());
    const std::span<BFColor> unpacked = geometry.Get<kColours>();
    for (std::size_t i = 0; i < unpacked.size(); ++i) {
        unpacked[i].SetFromARGB(colours[i]);
    }
    geometry.MarkChanged(kPackedColours);
    geometry.MarkChanged(kColours);
}

bool ReadTriangles(std::istream& in, const BFSubMeshFormat& format, BFPolygonalGeometry& geometry)
{
    if (format.version >= 14) {
        ReadByteBlock(in, geometry);
    }
    geometry.SetFaceCount(ReadCount(in, kFaceBytes));
    ReadItems(in, geometry.Get<kFacePlanes>());
    std::vector<BFIndexedFace> positions(format.version <= 16 ? geometry.GetFaceCount() : 0);
    ReadItems(in, std::span(positions));
    ReadItems(in, geometry.Get<kFaces>());
    if (!ReadVertexCounts(in, format, geometry)) {
        return false;
    }
    if (format.version >= 17) {
        ReadItems(in, geometry.Get<kPoolIndices>());
    } else if (!LinkVertices(positions, geometry)) {
        return false;
    }
    ReadVertices(in, format, geometry);
    return bool(in);
}

bool ReadStrips(std::istream& in, const BFSubMeshFormat& format, BFPolygonalGeometryEx& geometry)
{
    if (format.version >= 14 && format.version <= 19) {
        ReadByteBlock(in, geometry);
    }
    BFTriangleStrips strips;
    strips.lengths.resize(ReadCount(in, sizeof(std::uint16_t)));
    if (format.version >= 17) {
        geometry.SetFaceCount(ReadCount(in, kFaceBytes));
        strips.indices.resize(ReadCount(in, sizeof(std::uint32_t)));
    }
    ReadItems(in, geometry.Get<kFacePlanes>());
    ReadItems(in, std::span(strips.indices));
    for (std::uint32_t& length : strips.lengths) {
        length = ReadBytes<std::uint16_t>(in);
    }
    std::vector<std::uint8_t> flags(strips.indices.size());
    if (format.version >= 18) {
        ReadItems(in, std::span(flags));
    }
    ReadItems(in, geometry.Get<kFaces>());
    if (!strips.IsSound() || !ReadVertexCounts(in, format, geometry)) {
        return false;
    }
    ReadItems(in, geometry.Get<kPoolIndices>());
    ReadVertices(in, format, geometry);
    if (geometry.GetTextureSetCount() == 0) {
        geometry.SetTextureSetCount(1); // all coordinates are 0
    }
    return in && ArrangeStrips(std::move(strips), flags, format.version, geometry);
}
