#include "common/code/scene/loaders/POBLoader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/scene/loaders/BFChunkHeader.h"

#include <sstream>

BFRef<BFGroupNode> POBLoader::Load(const BFString& name, bool withExtra, Group group)
{
    BFString path;
    std::istringstream in;
    if (!BFFileSystem::Get().FindFile(name, path) || !OpenModelFile(path, in)) {
        BFErrorRecord("POBLoader::Load") << "could not find [" << name << "].\n";
        return {};
    }
    const BFRef<BFGroupNode> root = LoadTree(in, path, withExtra, group);
    if (root) {
        root->UpdateTransform();
    }
    mModelLoader.ClearTables();
    mModels.clear();
    return root;
}

BFRef<BFGroupNode> POBLoader::LoadTree(std::istream& in, const BFString& path, bool withExtra, Group group)
{
    const auto fail = [&](const char* what) {
        BFErrorRecord("POBLoader::Load") << "file [" << path << "] " << what << '\n';
        return BFRef<BFGroupNode>();
    };
    const auto readToken = [&in] {
        BFString token;
        token.ReadBin(in);
        return token;
    };
    const BFString begin = readToken();
    SkipBytes(in, 8); // two unused words
    if (!in || !(begin.Contains("BeginPOB") || begin.Contains("BeginPS2POB"))) {
        return fail("is not a valid POB.");
    }
    if (readToken() != "BeginModel") {
        return fail("error reading BeginModel token");
    }
    if (!mModelLoader.LoadMaterials(in, group)) {
        return fail("could not load materials.");
    }
    if (!LoadGeometry(in, withExtra)) {
        return fail("could not load geometry.");
    }
    if (readToken() != "EndModel") {
        return fail("error reading of of model section");
    }
    constexpr std::uint32_t kLastWithoutHeader = 4;
    const BFChunkHeader tree = ReadChunkHeader(in);
    if (tree.type != kNodeTreeChunk || tree.size == 0 || ReadBytes<std::uint32_t>(in) != 1) {
        return {};
    }
    if (tree.version > kLastWithoutHeader) {
        ReadChunkHeader(in);
    }
    const BFRef<BFGroupNode> root = LoadNode(in, tree.version, group, 0, nullptr);
    return root ? root : fail("could not load node tree.");
}

bool POBLoader::LoadGeometry(std::istream& in, bool withExtra)
{
    return ReadChunkHeader(in).IsGeometryList() && mModelLoader.LoadModels(in, withExtra, mModels);
}
