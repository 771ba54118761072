#include "common/code/scene/loaders/BFQOBLoader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"

#include <sstream>

BFRef<BFModelNode> BFQOBLoader::Load(const BFString& name, Group group, bool search)
{
    BFString path = name;
    if (search && !BFFileSystem::Get().FindFile(name, path)) {
        BFErrorRecord("BFQOBLoader::Load") << "Could not find file " << name << '\n';
        return {};
    }
    std::istringstream in;
    if (!OpenModelFile(path, in)) {
        BFErrorRecord("BFQOBLoader::Load") << "Could not open file " << path << '\n';
        return {};
    }
    return Load(in, group);
}

BFRef<BFModelNode> BFQOBLoader::Load(std::istream& in, Group group)
{
    mGroup = group;
    if (!ReadBeginToken(in)) {
        BFErrorRecord("BFQOBLoader::Load") << "File is not of type .QOB\n";
        return {};
    }
    if (!LoadMaterials(in, group)) {
        BFErrorRecord("BFQOBLoader::Load") << "Problem loading materials.\n";
        return {};
    }
    const BFRef<BFModelNode> model = LoadGeometry(in);
    if (!model) {
        BFErrorRecord("BFQOBLoader::Load") << "Problem loading geometry.\n";
        return {};
    }
    ReadEndToken(in); // optional
    model->ComputeLocalSphere();
    model->RefreshNoHook();
    ClearTables();
    return model;
}

void BFQOBLoader::ClearTables()
{
    mMaterials.clear();
    mTextures.clear();
}

bool BFQOBLoader::ReadBeginToken(std::istream& in)
{
    BFString token;
    token.ReadBin(in);
    return token.Contains("BeginModel") || token.Contains("BeginPS2Model");
}

bool BFQOBLoader::ReadEndToken(std::istream& in)
{
    BFString token;
    token.ReadBin(in);
    return token.Contains("EndModel");
}

BFRef<BFModelNode> BFQOBLoader::LoadGeometry(std::istream& in)
{
    if (!ReadChunkHeader(in).IsGeometryList()) {
        BFErrorRecord("BFQOBLoader::LoadGeometry") << "Error reading geometry header.\n";
        return {};
    }
    ReadBytes<std::uint32_t>(in);
    const BFChunkHeader header = ReadChunkHeader(in);
    if (header.type != kModelChunk || header.size == 0) {
        BFErrorRecord("BFQOBLoader::LoadGeometry") << "File is not of type .QOB\n";
        return {};
    }
    BFRef<BFModelNode> model = BFModelKind::Create(ReadModelKind(in, header.version));
    if (!model) {
        return {};
    }
    Tick();
    if (!LoadModelBody(in, *model, header.version)) {
        return {};
    }
    ReportUnusedTextures();
    return model;
}

void BFQOBLoader::ReportUnusedTextures()
{
    for (BFTextureRecord& record : mTextures) {
        const auto holders = std::ranges::count(mTextures, record.mTexture, &BFTextureRecord::mTexture);
        if (record.mTexture && record.mTexture->GetRefCount() == std::uint32_t(holders)) { // held only here
            BFErrorRecord("BFQOBLoader::LoadGeometry")
                << "Texture not used in a model " << record.mTexture->GetName() << '\n';
            record.mTexture = {};
        }
    }
}

bool BFQOBLoader::LoadModels(std::istream& in, bool withExtra, std::vector<BFRef<BFModelNode>>& models)
{
    const std::uint32_t count = ReadCount(in, kSmallestChunk);
    for (std::uint32_t i = 0; i < count; ++i) {
        Tick();
        BFChunkHeader header = ReadChunkHeader(in);
        header.name.MakeLower();
        if (BFModelManager::Get().FindModel(header.name)) {
            SkipBytes(in, header.size);
            continue;
        }
        const BFRef<BFModelNode> model = LoadListedModel(in, header, withExtra);
        if (!model) {
            return false;
        }
        RegisterModel(*model);
        models.push_back(model);
    }
    return bool(in);
}

BFRef<BFModelNode> BFQOBLoader::LoadListedModel(std::istream& in, const BFChunkHeader& header, bool withExtra)
{
    if (header.type != kModelChunk) {
        return LoadPolygonalModel(in, header.name, header.size, header.version, withExtra);
    }
    const BFRef<BFModelNode> model = CreateModel(ReadModelKind(in, header.version));
    if (!model) {
        return {};
    }
    model->SetName(header.name);
    return LoadModelBody(in, *model, header.version) ? model : BFRef<BFModelNode>();
}

BFRef<BFModelNode> BFQOBLoader::CreateModel(std::uint32_t kind)
{
    return kind == BFModelNode::kSkinned ? nullptr : BFModelKind::Create(kind);
}

void BFQOBLoader::RegisterModel(BFModelNode& model)
{
    model.ComputeLocalSphere();
    model.RefreshNoHook();
    BFModelManager::Get().AddModel(model);
}
