/*
 * Holds the data of a piece of geometry as a list of typed channels, keeps their lengths in step
 * with the vertex and face counts, and converts them to and from the binary format. Lookups go
 * through FindChannel, and a channel that is absent reads as an empty span, so bulk operations
 * such as filling colours need no test for it. Code that writes items through a span has to call
 * MarkChanged, because only the revision number tells of the change. Loading depends on order: the
 * vertex count comes first, then the texture sets, then the listed channels, and last the check of
 * the indices.
 */
#include "common/code/scene/geometry/BFGeometry.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/scene/view/BFRenderer.h"

#include <numeric>

namespace {

// Files store the numbers of vertices and texture sets, the kind and the flags in one word.
constexpr std::uint32_t kSetShift = 16, kKindShift = 20;
// The vertex count takes bits 0 to 15, the texture sets bits 16 to 19 and the kind bits 20 to 23,
// so a kind above 15 would spill into these flags.
constexpr std::uint32_t kDynamicBit = 1 << 24, kLitBit = 1 << 25, kOwnIndicesBit = 1 << 26;

// The type number of such a channel may still appear in a file, but no items follow it. The reader
// creates the two word channels anew with one item per vertex.
bool IsStored(std::uint32_t type)
{
    return type != kPoolLink && type != kFirstWords && type != kSecondWords;
}

} // namespace

// Bit n of the mask stands for channel type n. A shared channel brings its revision along, so a
// change marked through one geometry shows in the other too. The copy starts without an owner or
// device data.
BFGeometry::BFGeometry(const BFGeometry& source, std::uint32_t shareMask)
    : BFSceneNode(source), mIsDynamic(source.mIsDynamic), mIsLitByLights(source.mIsLitByLights),
      mHasOwnIndices(source.mHasOwnIndices), mKind(source.mKind), mVertexCount(source.mVertexCount)
{
    for (const std::shared_ptr<BFGeometryChannel>& channel : source.mChannels) {
        const bool isShared = shareMask >> channel->GetType() & 1;
        mChannels.push_back(isShared ? channel : channel->Clone());
    }
}

void BFGeometry::CreateDeviceData()
{
    BFRenderer* renderer = BFRenderer::Get();
    mOwnDeviceData = renderer ? renderer->CreateDeviceDataFor(*this) : nullptr;
}

BFGeometryChannel* BFGeometry::FindChannel(BFChannelType type) const
{
    for (const std::shared_ptr<BFGeometryChannel>& channel : mChannels) {
        if (channel->GetType() == type) {
            return channel.get();
        }
    }
    return nullptr;
}

bool BFGeometry::AddChannel(BFChannelType type)
{
    // A duplicate and an unknown type both end as null here, so one test covers them.
    std::shared_ptr<BFGeometryChannel> channel = FindChannel(type) ? nullptr : CreateGeometryChannel(type);
    if (!channel) {
        return false;
    }
    // Other channels start empty and get their length later, for example from SetFaceCount.
    if (channel->IsPerVertex()) {
        channel->Resize(mVertexCount);
    }
    mChannels.push_back(std::move(channel));
    return true;
}

// A copy that shares the channel keeps it, since only this geometry's reference is dropped.
void BFGeometry::RemoveChannel(BFChannelType type)
{
    std::erase_if(mChannels, [=](const auto& channel) { return channel->GetType() == type; });
}

void BFGeometry::MarkChanged(BFChannelType type)
{
    if (BFGeometryChannel* channel = FindChannel(type)) {
        channel->mRevision.MarkChanged();
    }
}

std::uint32_t BFGeometry::GetRevision(BFChannelType type) const
{
    const BFGeometryChannel* channel = FindChannel(type);
    return channel ? channel->mRevision.GetNumber() : 0;
}

void BFGeometry::ResizeChannel(BFChannelType type, std::size_t count)
{
    if (BFGeometryChannel* channel = FindChannel(type)) {
        channel->Resize(count);
    }
}

bool BFGeometry::SetVertexCount(std::uint32_t count)
{
    // Faces use 16-bit indices and the file has 16 bits for the count, so 65535 is the most that
    // fits.
    if (count > kMostVertices) {
        return false;
    }
    mVertexCount = count;
    for (const std::shared_ptr<BFGeometryChannel>& channel : mChannels) {
        if (channel->IsPerVertex()) {
            channel->Resize(count);
        }
    }
    return true;
}

// Both channels change together because HasSoundIndices demands one plane per face wherever planes
// exist.
void BFGeometry::SetFaceCount(std::uint32_t count)
{
    ResizeChannel(kFaces, count);
    ResizeChannel(kFacePlanes, count);
}

bool BFGeometry::SetTextureSetCount(std::uint32_t count)
{
    if (count > kMostTextureSets) {
        return false;
    }
    if (count == 0) {
        RemoveChannel(kTextureSets);
        return true;
    }
    AddChannel(kTextureSets);
    // Resize would change the length of the sets, not their number, so the items are resized
    // directly. Sets that remain keep their coordinates.
    static_cast<BFDataChannel<kTextureSets>*>(FindChannel(kTextureSets))
        ->mItems.resize(count, std::vector<BFVector2>(mVertexCount));
    return true;
}

// Only the set is checked; the vertex must be below the vertex count. The revision stays as it is,
// so call MarkChanged after the last coordinate.
void BFGeometry::SetVertexUV(std::uint32_t vertex, const BFVector2& uv, std::uint32_t set)
{
    const auto sets = Get<kTextureSets>();
    if (set < sets.size()) {
        sets[set][vertex] = uv;
    }
}

// The face must be below GetFaceCount. Its plane is not recomputed.
void BFGeometry::SetTriangle(std::uint32_t face, const BFIndexedFace& vertices)
{
    Get<kFaces>()[face] = vertices;
    MarkChanged(kFaces);
}

void BFGeometry::SetColor(const BFColor& colour)
{
    std::ranges::fill(Get<kColours>(), colour);
    std::ranges::fill(Get<kPackedColours>(), colour.ToARGB());
    MarkChanged(kPackedColours);
}

// Replaces the top byte only: with alpha 1, 0x800000FF becomes 0xFF0000FF. The unpacked colours
// keep their old alpha, so a later UpdateVertexColours brings that back.
void BFGeometry::SetAlpha(float alpha)
{
    const std::uint32_t packed = BFColor{0, 0, 0, alpha}.ToARGB();
    for (std::uint32_t& colour : Get<kPackedColours>()) {
        colour = (colour & 0xFFFFFF) | packed;
    }
    MarkChanged(kPackedColours);
}

void BFGeometry::UpdateVertexColours()
{
    const std::span<BFColor> colours = Get<kColours>();
    const std::span<std::uint32_t> packed = Get<kPackedColours>();
    // Without this test, the transform below would write into an empty span if only the unpacked
    // colours existed.
    if (colours.empty() || packed.empty()) {
        return;
    }
    if (GetMaterial() && GetMaterial()->HasDarkmap()) {
        // This overwrites the unpacked colours as well, so the earlier ones don't return when the
        // material is changed later.
        SetColor({});
        return;
    }
    std::ranges::transform(colours, packed.begin(), &BFColor::ToARGB);
    MarkChanged(kPackedColours);
}

// Absent channels count as empty and pass. The strip lengths may add up to less than the number of
// strip indices but not more: lengths 3 and 4 fail with 6 indices. The sum starts as size_t so
// that it isn't cut to 16 bits.
bool BFGeometry::HasSoundIndices() const
{
    const auto isVertex = [this](std::uint32_t vertex) { return vertex < mVertexCount; };
    const auto isFace = [&](const BFIndexedFace& face) { return std::ranges::all_of(face, isVertex); };
    const std::span<std::uint16_t> lengths = Get<kStripLengths>();
    return std::ranges::all_of(Get<kFaces>(), isFace) &&
           std::ranges::all_of(Get<kStripIndices>(), isVertex) &&
           (!HasChannel(kFacePlanes) || Get<kFacePlanes>().size() == GetFaceCount()) &&
           std::accumulate(lengths.begin(), lengths.end(), std::size_t(0)) <= Get<kStripIndices>().size();
}

void BFGeometry::CollectPositions(std::vector<BFVector3>& positions) const
{
    // If both kinds of positions exist, the second ones are used alone.
    const auto own = HasChannel(kSecondPositions) ? Get<kSecondPositions>() : Get<kPositions>();
    positions.insert(positions.end(), own.begin(), own.end());
}

void BFGeometry::ComputeLocalSphere()
{
    std::vector<BFVector3> positions;
    // The call is virtual, so a class that keeps its positions elsewhere gets a correct sphere by
    // overriding CollectPositions.
    CollectPositions(positions);
    BFSphere sphere;
    sphere.SetFromPoints(positions.data(), positions.size());
    SetLocalSphere(sphere);
    MarkWorldSphereStale();
}

void BFGeometry::ComputeWorldBounds()
{
    // Without an owner there is no transform to apply, and the world sphere keeps its last value.
    if (mOwner) {
        SetWorldSphere(mOwner->SphereToWorld(GetLocalSphere()));
    }
}

void BFGeometry::RefreshMaterial()
{
    if (GetMaterial()) {
        GetMaterial()->Prepare();
    }
    if (GetDeviceData()) {
        GetDeviceData()->Refresh();
    }
}

// For example, 4 vertices, 2 texture sets and kTriangles (4) give 0x00420004, and lighting by
// lights makes it 0x02420004.
std::uint32_t BFGeometry::GetCountWord() const
{
    return mVertexCount | GetTextureSetCount() << kSetShift | mKind << kKindShift |
           (mIsDynamic ? kDynamicBit : 0) | (mIsLitByLights ? kLitBit : 0) |
           (mHasOwnIndices ? kOwnIndicesBit : 0);
}

bool BFGeometry::ReadBinary(std::istream& in)
{
    if (!BFSceneNode::ReadBinary(in)) {
        return false;
    }
    // The kind in this word is not used: mKind stays as constructed.
    const auto word = ReadBytes<std::uint32_t>(in);
    mIsDynamic = word & kDynamicBit;
    mIsLitByLights = word & kLitBit;
    mHasOwnIndices = word & kOwnIndicesBit;
    // Must precede SetTextureSetCount, which gives new sets this length. The limits serve as bit
    // masks here and below.
    mVertexCount = word & kMostVertices;
    // Channels left from before would make AddChannel refuse the same types as duplicates.
    mChannels.clear();
    SetTextureSetCount(word >> kSetShift & kMostTextureSets);
    const auto count = ReadBytes<std::uint16_t>(in);
    for (std::uint16_t i = 0; i < count; ++i) {
        const auto type = BFChannelType(ReadBytes<std::uint32_t>(in));
        if (type == kPoolLink) {
            continue; // restored when the model has its positions
        }
        // An unknown or repeated type rejects the file. Texture sets are exempt because
        // SetTextureSetCount has already created their channel; if the count word gave none, the
        // lookup below fails instead.
        if (type != kTextureSets && !AddChannel(type)) {
            return false;
        }
        BFGeometryChannel* channel = FindChannel(type);
        if (!channel || (IsStored(type) && !channel->ReadBinary(in))) {
            return false;
        }
        // Prevents access beyond the end if the file is damaged.
        if (channel->IsPerVertex()) {
            channel->Resize(mVertexCount);
        }
    }
    return in && BFGeometry::HasSoundIndices(); // models read their positions later
}

bool BFGeometry::WriteBinary(std::ostream& out)
{
    if (!BFSceneNode::WriteBinary(out)) {
        return false;
    }
    const bool isLinked = HasChannel(kPoolIndices);
    WriteBytes(out, GetCountWord());
    // The link counts as an entry of its own: five channels including pool indices are announced
    // as six.
    WriteBytes(out, std::uint16_t(mChannels.size() + isLinked));
    for (const std::shared_ptr<BFGeometryChannel>& channel : mChannels) {
        if (channel->GetType() == kPoolIndices) {
            WriteBytes(out, std::uint32_t(kPoolLink));
        }
        WriteBytes(out, std::uint32_t(channel->GetType()));
        if (IsStored(channel->GetType())) {
            channel->WriteBinary(out);
        }
    }
    return bool(out);
}
