#include "common/code/core/BFMath.h"
#include "common/code/core/BFText.h"
#include "common/code/core/BFXMLDocument.h"
#include "common/code/effects/EffectDB.h"
#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/scene/particles/ParticleForces.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/models/ModelFile.h"

#include <cstdio>

namespace {

BFVector3 GetNumbers(const BFXMLTag& tag, const char* attribute, const char* normal = "0") // "1;0.5"
{
    std::vector<BFString> parts = Split(GetText(tag, attribute, normal), ';');
    parts.resize(3);
    return {ParseFloat(parts[0]), ParseFloat(parts[1]), ParseFloat(parts[2])};
}

float GetNumber(const BFXMLTag& tag, const char* attribute, const char* normal = "0")
{
    return ParseFloat(GetText(tag, attribute, normal));
}

BFColor GetColour(const BFXMLTag& tag, const char* attribute)
{
    BFColor colour;
    colour.SetFromARGB(
        std::uint32_t(std::strtoul(GetText(tag, attribute, "FFFFFFFF").GetText(), nullptr, 16)));
    return colour;
}

// Returns the emitter properties that describe the frames of its texture.
BFString DescribeFrames(const BFXMLTag& pictures, const BFString& texture)
{
    for (const BFXMLTag& picture : pictures.Children()) {
        if (GetText(picture, "file") == "effects/" + texture && !GetText(picture, "frames").IsEmpty()) {
            return "numberOfFrames=" + GetText(picture, "frames") +
                   "\nnumberOfFramesPerRow=" + GetText(picture, "perRow") + "\n";
        }
    }
    return {};
}

void SetColours(BFParticleSettings& settings, const BFXMLTag& tag)
{
    using S = BFParticleSettings;
    settings.mBirthColour = GetColour(tag, "born");
    settings.mMainColour = GetColour(tag, "colour");
    settings.mDeathColour = GetColour(tag, "gone");
    const BFVector3 between = GetNumbers(tag, "between");
    settings.mColourCurve = settings.mAlphaCurve = S::kStayBetween;
    settings.mKeys = {S::Key{between.x, between.x}, S::Key{between.y, between.y}, S::Key{1, 1}};
}

void AddForces(BFParticleEmitter& emitter, const BFXMLTag& tag)
{
    if (const float weight = GetNumber(tag, "weight"); weight != 0) { // negative: the particles rise
        const auto force = std::make_shared<ParticleDirectionalForce>();
        force->mStrength = std::abs(weight);
        force->mDirection = {0, 0, weight > 0 ? -1.0f : 1.0f};
        force->mIsStored = true;
        emitter.AddForce(force);
    }
    if (const float drag = GetNumber(tag, "drag"); drag != 0) {
        const auto force = std::make_shared<ParticleDragForce>();
        force->mDamping = drag;
        force->mIsStored = true;
        emitter.AddForce(force);
    }
}

// Particles fly up; an effect turns them into its own direction.
BFRef<BFParticleEmitter> MakeEmitter(const BFXMLTag& tag, const BFXMLTag& pictures)
{
    using S = BFParticleSettings;
    auto emitter = BFRef<BFParticleEmitter>::Take(new BFParticleEmitter);
    const BFVector3 life = GetNumbers(tag, "life"), size = GetNumbers(tag, "size");
    const BFVector3 speed = GetNumbers(tag, "speed");
    const float birth = GetNumber(tag, "birth");
    emitter->mGeometryKind = S::kSprites;
    emitter->mSourceType = S::kFromAngles;
    emitter->mShape = S::kDirected;
    emitter->mSpriteKind = GetText(tag, "streaks") == "1" ? 3 : 0;
    emitter->mPolarVariation = GetNumber(tag, "cone") * kBFPi / 180;
    emitter->mAzimuthVariation = kBFPi;
    emitter->mSpeed = speed.x;
    emitter->mSpeedVariation = speed.y;
    emitter->mLifetime = life.x;
    emitter->mLifetimeVariation = life.y;
    emitter->mSize = size.x;
    emitter->mSizeVariation = size.y;
    emitter->mGrowTime = GetNumber(tag, "grow");
    emitter->mShrinkTime = GetNumber(tag, "shrink");
    emitter->mSpinPeriod = GetNumber(tag, "turn");
    emitter->mSpinPeriodVariation = 1;
    SetColours(*emitter, tag);
    AddForces(*emitter, tag);

    const bool loops = GetText(tag, "loops") == "1";
    emitter->mTiming.loop = loops ? LoopMode::Loop : LoopMode::Once;
    emitter->mEmissionEnd = birth;
    emitter->mTimeSpanEnd = loops ? birth : birth + life.x + life.y + 1; // lasts until all particles are gone
    emitter->SetRange(0, emitter->mTimeSpanEnd);
    emitter->mTextureName = GetText(tag, "texture");
    emitter->mPropertyText = DescribeFrames(pictures, emitter->mTextureName);
    if (GetText(tag, "glows") == "1") {
        emitter->mPropertyText += "selflit=1\n";
    }
    emitter->AllocateParticles(std::uint32_t(GetNumber(tag, "count")));
    return emitter;
}

bool AddParticles(EffectDB& database, const BFXMLTag& tag, const BFXMLTag& pictures,
                  const DataFolders& folders)
{
    constexpr std::uint32_t kEmitterChunk = 51, kMostPooled = 96;
    const BFRef<BFParticleEmitter> emitter = MakeEmitter(tag, pictures);
    ParticleEffectData definition;
    definition.mName = GetText(tag, "name");
    definition.mEmitter = definition.mName + ".pob";
    definition.mEmitter.MakeLower();
    const BFVector3 box = GetNumbers(tag, "box");
    definition.mWidth = box.x;
    definition.mLength = box.y;
    definition.mDelay = GetNumber(tag, "delay");
    definition.mFade = GetNumber(tag, "fade");
    const float lasts = GetNumber(tag, "lasts");
    definition.mIsLooping = GetText(tag, "loops") == "1" && lasts == 0;
    definition.mDuration = lasts > 0 ? lasts
                                     : emitter->mEmissionEnd + emitter->mLifetime +
                                           emitter->mLifetimeVariation - definition.mFade;
    definition.mHasWind = GetText(tag, "wind") == "1";
    definition.mLightKind = std::int32_t(GetNumber(tag, "light"));
    if (!definition.mIsLooping && emitter->GetCapacity() > kMostPooled) {
        std::fprintf(stderr, "%s: too many particles\n", definition.mName.GetText());
        return false;
    }
    std::ostringstream chunk;
    if (!emitter->SaveChunk(chunk)) {
        return false;
    }
    const std::string node = Chunk(kEmitterChunk, BFParticleEmitter::kChunkVersion, definition.mName,
                                   Bytes(std::uint8_t(0), chunk.str()));
    const std::string file = MakePob({}, {}, MakeGroup(definition.mName, {}, {}, {}, false, {node}));
    const BFString path = "effects/" + definition.mEmitter;
    database.GetAll<ParticleEffectData>().Append(definition);
    return WriteDataFile(folders.to / path.GetText(), file);
}

void AddDecal(EffectDB& database, const BFXMLTag& tag)
{
    DecalEffectData definition;
    definition.mName = GetText(tag, "name");
    definition.mTexture = GetText(tag, "texture");
    definition.mWidth = GetNumber(tag, "width");
    definition.mHeight = GetNumber(tag, "height");
    database.GetAll<DecalEffectData>().Append(definition);
}

void AddProjection(EffectDB& database, const BFXMLTag& tag)
{
    EffectProjectionData definition;
    definition.mName = GetText(tag, "name");
    definition.mTexture = GetText(tag, "texture");
    definition.mWidth = GetNumber(tag, "width");
    definition.mHeight = GetNumber(tag, "height");
    definition.mFarPlane = GetNumber(tag, "farPlane");
    definition.mSettings[0] = 2; // shines in all directions
    definition.mFlags[1] = 1;    // shines on objects, too, not only on walls
    database.GetAll<EffectProjectionData>().Append(definition);
}

void AddHalo(EffectDB& database, const BFXMLTag& tag)
{
    LightHaloEffectData definition;
    definition.mName = GetText(tag, "name");
    definition.mTexture = GetText(tag, "texture");
    definition.mBaseScale = GetNumber(tag, "size");
    definition.mMaxScale = GetNumber(tag, "largest");
    definition.mColor = GetColour(tag, "colour");
    database.GetAll<LightHaloEffectData>().Append(definition);
}

void AddProjectile(EffectDB& database, const BFXMLTag& tag)
{
    ProjectileEffectData definition;
    definition.mName = GetText(tag, "name");
    definition.mTexture = GetText(tag, "texture");
    definition.mColor = GetColour(tag, "colour");
    database.GetAll<ProjectileEffectData>().Append(definition);
}

bool AddComposite(EffectDB& database, const BFXMLTag& tag)
{
    CompositeEffectData composite;
    composite.mName = GetText(tag, "name");
    if (const BFString materials = GetText(tag, "materials"); !materials.IsEmpty()) {
        for (const BFString& material : Split(materials, ' ')) {
            composite.mTypes.Append(EffectDB::GetTypeCode(int(ParseInt(material))));
        }
    }
    for (const BFXMLTag& child : tag.Children()) {
        CompositeEffectPart part;
        part.mName = GetText(child, "name");
        part.mOffset = GetNumbers(child, "at");
        if (!database.FindByName(part.mName)) {
            std::fprintf(stderr, "%s: there is no effect \"%s\"\n", composite.mName.GetText(),
                         part.mName.GetText());
            return false;
        }
        composite.mParts.Append(part);
    }
    database.GetAll<CompositeEffectData>().Append(composite);
    return true;
}

} // namespace

bool MakeEffects(const DataFolders& folders)
{
    BFXMLDocument effectSource, pictureSource;
    const BFXMLTag* const effects =
        ParseSource(folders.from / "sample-src/effects.xml", "Effects", effectSource);
    const BFXMLTag* const pictures =
        ParseSource(folders.from / "sample-src/pictures-effects.xml", "Pictures", pictureSource);
    if (!effects || !pictures) {
        return false;
    }
    EffectDB database;
    for (const BFXMLTag& tag : effects->Children()) {
        const BFString& kind = tag.GetName();
        bool isMade = true;
        if (kind == "Particles") {
            isMade = AddParticles(database, tag, *pictures, folders);
        } else if (kind == "Composite") {
            isMade = AddComposite(database, tag);
        } else if (kind == "Decal") {
            AddDecal(database, tag);
        } else if (kind == "Projection") {
            AddProjection(database, tag);
        } else if (kind == "Halo") {
            AddHalo(database, tag);
        } else if (kind == "Projectile") {
            AddProjectile(database, tag);
        }
        if (!isMade) {
            return false;
        }
    }
    std::ostringstream file;
    database.WriteBin(file);
    return WriteDataFile(folders.to / "effects/effectdb.edb", file.str());
}
