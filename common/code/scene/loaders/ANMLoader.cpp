#include "common/code/scene/loaders/ANMLoader.h"

#include "common/code/animation/BFAnimatedXform.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/scene/loaders/BFChunkHeader.h"

#include <sstream>

bool ANMLoader::Load(const BFString& name, BFGroupNode& target)
{
    BFString path;
    std::istringstream in;
    if (!BFFileSystem::Get().FindFile(name, path) || !OpenModelFile(path, in)) {
        return false;
    }
    BFString token;
    token.ReadBin(in);
    if (!token.Contains("BeginANM")) {
        BFErrorRecord("ANMLoader::Load") << "file [" << path << "] is not a valid ANM.\n";
        return false;
    }
    SkipBytes(in, 8); // two unused words
    if (!LoadTracks(in, target)) {
        return false;
    }
    target.UpdateTransform();
    return true;
}

bool ANMLoader::LoadTracks(std::istream& in, BFGroupNode& target)
{
    const std::uint32_t count = ReadCount(in, kSmallestChunk);
    for (std::uint32_t i = 0; i < count; ++i) {
        const BFChunkHeader header = ReadChunkHeader(in);
        BFGroupNode* node = target.FindGroupByPrefix(header.name);
        if (!node || node->GetNodeType() != kAnimatedGroupNode) { // only animated nodes have tracks
            BFErrorRecord("ANMLoader::Load") << "Couldn't find animation node [" << header.name << "]\n";
            return false;
        }
        if (!static_cast<BFAnimatedXform&>(*node).ReadTrack(in, header.version)) {
            return false;
        }
    }
    return bool(in);
}
