// The scene's cache, a file beside the map. It keeps what takes long to build.
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/os/Files.h"

#include <sstream>

namespace {

constexpr float kCacheVersion = 3.34f, kSecondValue = 1;
constexpr std::uint32_t kLadderSize = 52, kTreeHeader = 16;

} // namespace

void BFSimLadder::ReadSHT(std::istream& in)
{
    ReadBytes(in, mPlane.normal);
    ReadBytes(in, mPlane.d);
    ReadBytes(in, mEnds);
    ReadBytes(in, mBottom);
    ReadBytes(in, mTop);
    SkipBytes(in, 2 * sizeof(std::uint32_t));
    ReadBytes(in, mIndex);
    if (mEnds[0].x > mEnds[1].x || mEnds[0].y > mEnds[1].y) {
        std::swap(mEnds[0], mEnds[1]);
    }
}

void BFSimLadder::WriteSHT(std::ostream& out) const
{
    WriteBytes(out, mPlane.normal);
    WriteBytes(out, mPlane.d);
    WriteBytes(out, mEnds);
    WriteBytes(out, mBottom);
    WriteBytes(out, mTop);
    WriteBytes(out, std::uint64_t(0));
    WriteBytes(out, mIndex);
}

void BFSimRoom::ReadSHT(std::istream& in)
{
    ReadBytes(in, mBox);
    SetOutdoor(ReadBytes<std::uint8_t>(in) != 0);
    if (const std::uint32_t count = ReadCount(in, kLadderSize)) {
        mLadders = std::vector<BFSimLadder>(count);
        for (BFSimLadder& ladder : mLadders) {
            ladder.ReadSHT(in);
        }
    }
}

void BFSimRoom::WriteSHT(std::ostream& out) const
{
    WriteBytes(out, mBox);
    WriteBytes(out, std::uint8_t(mIsOutdoor));
    WriteBytes(out, std::uint32_t(mLadders.size()));
    for (const BFSimLadder& ladder : mLadders) {
        ladder.WriteSHT(out);
    }
}

bool BFSimScene::ReadSHTFile(const BFString& path)
{
    std::istringstream in(LoadFile(std::string(path.View())));
    const auto version = ReadBytes<float>(in);
    ReadBytes<float>(in);
    if (!in || !IsNearlyZero(version - kCacheVersion) || !ReadSHT(in)) {
        BFErrorRecord("BFSimScene::ReadSHT")
            << path << " is damaged or of another version: it is built anew\n";
        return false;
    }
    return true;
}

bool BFSimScene::ReadSHT(std::istream& in)
{
    for (const std::unique_ptr<BFSimRoom>& room : mRooms) {
        room->ReadSHT(in);
    }
    for (std::uint32_t i = ReadCount(in, kTreeHeader + sizeof(std::uint32_t)); i > 0; --i) {
        SkipBytes(in, kTreeHeader); // skipped: building the trees is faster than reading them
        SkipBytes(in, ReadCount(in, 1));
    }
    mNavMesh.ReadBin(in, mRooms.size());
    if (!in) {
        return false;
    }
    mNavMesh.BuildDebugLines();
    UpdateWorldBox();
    InitializeHavokWorld();
    return true;
}

void BFSimScene::WriteSHTFile(const BFString& path) const
{
    std::ostringstream out;
    WriteBytes(out, kCacheVersion);
    WriteBytes(out, kSecondValue);
    WriteSHT(out);
    if (!SaveFile(std::string(path.View()), out.view())) {
        BFErrorRecord("BFSimScene::WriteSHTFile", 1304) << "Couldn't open SHT file for writing.\n";
    }
}

void BFSimScene::WriteSHT(std::ostream& out) const
{
    for (const std::unique_ptr<BFSimRoom>& room : mRooms) {
        room->WriteSHT(out);
    }
    WriteBytes(out, std::uint32_t(0)); // trees
    mNavMesh.WriteBin(out);
}
