#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFQOBLoader.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <cmath>

namespace {

std::uint32_t PackByBytes(const BFColor& colour) // wraps round above 1
{
    const auto part = [](float value) { return std::uint32_t(std::lrint(value * 255)) & 0xFF; };
    return part(colour.alpha) << 24 | part(colour.red) << 16 | part(colour.green) << 8 | part(colour.blue);
}

// Reads the highlight of a material. Versions before 7 choose one of a few presets.
BFBatchKey ReadHighlight(std::istream& in, std::uint32_t version)
{
    struct Preset {
        std::uint8_t power;
        float strength;
    };
    static constexpr Preset kPresets[] = {{0, 0}, {4, 0.8f}, {16, 0.17f}, {20, 0.101f}};

    BFBatchKey key;
    key.colour = PackByBytes(ReadBytes<BFColor>(in));
    ReadBytes(in, key.bytes[1]);
    if (version >= 7) {
        ReadBytes(in, key.bytes[2]);
        ReadBytes(in, key.strength);
    } else if (key.bytes[1] != 0) {
        const Preset& preset = kPresets[key.bytes[1] < std::size(kPresets) ? key.bytes[1] : 0];
        key = {key.colour, preset.strength, {0, 1, preset.power}};
    }
    return key;
}

const BFString& Substitute(const BFString& name)
{
    if (gTextureSubstitutions) {
        const auto place = gTextureSubstitutions->find(name);
        if (place != gTextureSubstitutions->end()) {
            return place->second;
        }
    }
    return name;
}

} // namespace

bool BFQOBLoader::LoadMaterials(std::istream& in, Group group)
{
    const auto fail = [](const auto&... text) {
        (BFErrorRecord("BFQOBLoader::LoadMaterials") << ... << text) << '\n';
        return false;
    };
    const BFChunkHeader list = ReadChunkHeader(in);
    if (list.type != kMaterialListChunk) {
        return fail("Invalid shader list header.");
    }
    if (list.size == 0) {
        return false;
    }
    const bool isLegacy = list.version < 2; // each material record includes its texture
    ClearTables();
    mMaterials.resize(ReadCount(in, kSmallestChunk));
    mTextures.resize(isLegacy ? mMaterials.size() : 0);
    for (std::uint32_t i = 0; i < mMaterials.size(); ++i) {
        Tick();
        const BFChunkHeader header = ReadChunkHeader(in);
        if (header.type != kMaterialChunk) {
            return fail("Error reading material header.");
        }
        if (!(isLegacy ? LoadLegacyMaterial(in, i, group) : LoadMaterial(in, i, header.version))) {
            return fail("Unable to load material [", header.name, "]");
        }
    }
    if (isLegacy) {
        return bool(in);
    }
    mTextures.resize(ReadCount(in, kSmallestChunk));
    for (std::uint32_t i = 0; i < mTextures.size(); ++i) {
        Tick();
        const BFChunkHeader header = ReadChunkHeader(in);
        if (header.type != kTextureChunk) {
            return fail("Error reading texture header.");
        }
        if (!LoadTexture(in, i, header.version, group)) {
            return fail("Unable to load texture [", header.name, "]");
        }
    }
    return bool(in);
}

bool BFQOBLoader::LoadMaterial(std::istream& in, std::uint32_t index, std::uint32_t version)
{
    BFMaterialProperties& material = mMaterials[index];
    if (version >= 10) {
        ReadBytes(in, material.mFlags);
    }
    ReadBytes<std::uint32_t>(in);
    const auto type = ReadBytes<std::uint32_t>(in);
    material.mType = version >= 5 ? type : 0;
    ReadBytes<BFColor>(in);
    ReadBytes(in, material.mColours[0]);
    material.mColours[1] = {};
    ReadBytes(in, material.mColours[2]);
    const auto specular = ReadBytes<std::array<std::uint16_t, 2>>(in);
    if (version >= 7) {
        material.mSpecularPower = specular[0];
        material.mSpecularScale = specular[1];
    }
    SkipBytes(in, version == 8 || version == 9 ? 2 : 1);
    if (version == 3) {
        material.mMirrorKind = ReadBytes<std::uint8_t>(in) ? 1 : 0;
    } else if (version >= 4) {
        ReadBytes(in, material.mMirrorKind);
        ReadBytes(in, material.mMirrorBlend);
        if (version >= 9) {
            ReadBytes(in, material.mPercent);
        }
    }
    if (version >= 6) {
        material.mHighlight = ReadHighlight(in, version);
    }
    if (version >= 11) {
        material.mExtra.resize(ReadCount(in, 1));
        ReadItems(in, std::span(material.mExtra));
    }
    return bool(in);
}

bool BFQOBLoader::LoadLegacyMaterial(std::istream& in, std::uint32_t index, Group group)
{
    BFMaterialProperties& material = mMaterials[index];
    BFTextureRecord& texture = mTextures[index];
    BFString name;
    name.ReadBin(in);
    name.MakeLower();
    ReadBytes<std::uint32_t>(in);
    ReadBytes(in, texture.mBrightness);
    ReadBytes<std::uint32_t>(in);
    ReadBytes<BFColor>(in);
    ReadBytes(in, material.mColours[0]);
    material.mColours[1] = {};
    ReadBytes(in, material.mColours[2]);
    SkipBytes(in, 5);
    if (in && name != "null" && name != "none" && !name.IsEmpty()) {
        texture.mName = name;
        texture.mVariant = 1;
        ResolveTexture(texture, group);
    }
    return bool(in);
}

bool BFQOBLoader::LoadTexture(std::istream& in, std::uint32_t index, std::uint32_t version, Group group)
{
    BFTextureRecord& record = mTextures[index];
    if (!record.Read(in, version)) {
        return false;
    }
    ResolveTexture(record, group);
    return true;
}

void BFQOBLoader::ResolveTexture(BFTextureRecord& record, Group group)
{
    BFRenderer* renderer = BFRenderer::Get();
    if (!mLoadsTextures || !renderer) {
        return;
    }
    BFSurfaceManager& textures = renderer->GetSurfaceManager();
    const std::uint32_t features = renderer->GetFeatures();
    if (record.mName == "none") {
        record.mTexture = {};
    } else if (record.mCube) {
        constexpr std::uint32_t kLargestGenerated = 2048;
        const BFTextureRecord::Cube& cube = *record.mCube;
        if (features & BFRenderer::kCubeMaps && cube.size <= kLargestGenerated) {
            record.mTexture = cube.isGenerated ? textures.GetProceduralTexture(record.mName, cube.size,
                                                                               cube.direction, group)
                                               : textures.GetCubeTexture(cube.faces, group);
        }
    } else if (!record.mExtraMap || features & BFRenderer::kExtraMaps) {
        record.mTexture = textures.GetTexture(MakeFilePath(Substitute(record.mName)), group);
        if (record.mTexture && record.mExtraMap) {
            record.mTexture->EnableMipMaps();
        }
    }
    if (!record.mTexture) {
        BFErrorRecord("BFQOBLoader::LoadTexture") << "Couldn't load texture: " << record.mName << '\n';
    } else {
        renderer->PrepareTexture(record.mTexture.Get(), false);
    }
}
