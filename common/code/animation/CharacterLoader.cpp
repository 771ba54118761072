#include "common/code/animation/CharacterLoader.h"

#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/animation/BFSkinnedGeometry.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/loaders/BFQOBLoader.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <sstream>

namespace {

constexpr float kFirstWithMorphs = 1, kFirstWithWord = 2, kFirstWithRootBone = 6;

void Log(const char* moment, const BFString& name)
{
    BFMemoryLog::Write("CharacterLoader::LoadCharacter",
                       std::string("CharacterLoader::LoadCharacterCHR: Memory ") + moment + name.GetText());
}

void ReplaceTexture(BFSkinnedGeometry& part, const CharacterLoader::Textures& textures)
{
    const auto other = textures.FindByName(part.mTextureName);
    BFRenderer* const renderer = BFRenderer::Get();
    if (other == textures.End() || !renderer || !part.GetMaterial()) {
        return;
    }
    BFPCMaterialDescEx desc;
    part.GetMaterial()->WriteToDesc(desc);
    desc.mPrimaryTexture.surface =
        renderer->GetSurfaceManager().GetTexture(MakeFilePath(other->second), BFPerformanceType::Character);
    part.SetMaterial(renderer->FindOrCreateMaterial(desc).Get());
}

} // namespace

BFRef<BFSkinnedModel> CharacterLoader::LoadCharacterCHR(const BFString& name, BFString& rootBone,
                                                        const Textures* textures)
{
    const BFString file = name.GetFileName();
    Log("before Model is loaded  ", name);
    BFRef<BFSkinnedModel> model;
    if (mSharesModels) {
        model = BFCharacterDataMgr::CloneCharacter(file, rootBone);
    }
    if (!model) {
        std::istringstream in;
        BFString path;
        if (!BFFileSystem::Get().FindFile(name, path) || !OpenModelFile(path, in)) {
            return {};
        }
        model = ReadModel(in, rootBone);
        if (!model) {
            return {};
        }
        model->SetName(file.GetBaseName());
        if (mSharesModels) {
            BFCharacterDataMgr::RegisterCharacter(file, *model, rootBone);
        }
    }
    BFModelManager::Get().AddInstance(*model);
    for (std::uint32_t i = 0; textures && i < model->GetSubMeshCount(); ++i) {
        ReplaceTexture(static_cast<BFSkinnedGeometry&>(*model->GetSubMesh(i)), *textures);
    }
    Log("after Model is loaded   ", name);
    return model;
}

BFRef<BFSkinnedModel> CharacterLoader::ReadModel(std::istream& in, BFString& rootBone) const
{
    const auto version = ReadBytes<float>(in);
    ReadBytes<std::uint8_t>(in);
    const BFRef<BFModelNode> node = BFQOBLoader().Load(in, BFPerformanceType::Character);
    if (!node || node->GetCode() != BFModelNode::kSkinned) {
        return {};
    }
    const BFRef<BFSkinnedModel> model(static_cast<BFSkinnedModel*>(node.Get()));
    BFSkin skin = model->GetSkin();
    skin.Scale(mScale);
    model->SetSkin(std::move(skin));

    rootBone = "root_pelvis";
    if (version >= kFirstWithRootBone) {
        rootBone.ReadBin(in);
    }
    if (version > kFirstWithWord) {
        ReadBytes<std::uint32_t>(in);
        if (version < kFirstWithRootBone) {
            SkipBytes(in, ReadBytes<std::uint32_t>(in));
        }
    }
    if (!in || !ReadAttachmentPoints(in, *model) ||
        (version > kFirstWithMorphs && !ReadMorphTargets(in, version, *model))) {
        return {};
    }
    if (!mKeepsColours) {
        model->ApplyToAllSubMeshes({});
    }
    model->SetSubMeshFlag25(true);
    model->RefreshNoHook();
    return model;
}

bool CharacterLoader::ReadAttachmentPoints(std::istream& in, BFSkinnedModel& model) const
{
    constexpr std::uint32_t kSmallestPoint = 25;
    if (CountBytesLeft(in) == 0) {
        return true;
    }
    BFString unused;
    unused.ReadBin(in);
    if (ReadBytes<std::int32_t>(in) < 1) {
        return bool(in);
    }
    BFSkinnedModel::AttachmentPoints points(ReadCount(in, kSmallestPoint));
    for (AttachmentPoint& point : points) {
        point.name.ReadBin(in);
        point.offset = mScale * ReadBytes<BFVector3>(in);
        point.rotation = ReadFixedRotation(in);
        point.boneCount = ReadBytes<std::uint8_t>(in);
        if (point.boneCount > point.bones.size()) {
            return false;
        }
        ReadItems(in, std::span(point.bones).first(point.boneCount));
        ReadItems(in, std::span(point.weights).first(point.boneCount));
    }
    model.SetAttachmentPoints(std::move(points));
    return bool(in);
}

bool CharacterLoader::ReadMorphTargets(std::istream& in, float version, BFSkinnedModel& model) const
{
    constexpr std::uint32_t kSmallestTarget = 6; // a name and no vertices
    if (CountBytesLeft(in) == 0) {
        return true;
    }
    if (version > kFirstWithWord) {
        ReadBytes<std::uint32_t>(in); // unused
    }
    if (ReadBytes<std::uint8_t>(in) == 0) {
        return true;
    }
    ReadBytes<std::uint32_t>(in);
    BFSkinnedModel::MorphTargets targets(ReadCount(in, kSmallestTarget));
    for (MorphTarget& target : targets) {
        if (!target.ReadBin(in)) {
            return false;
        }
        target.Scale(mScale);
    }
    model.SetMorphTargets(std::move(targets)); // the vertices that follow only repeat those of the targets
    return bool(in);
}
