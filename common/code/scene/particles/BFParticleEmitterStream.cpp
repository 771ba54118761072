#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleForce.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

namespace {

// These groups of fields are the same in model files and in records.
void ListBirth(BFBinaryExchange& stream, BFParticleSettings& s)
{
    stream(s.mSpawnBox, s.mSpeed, s.mSpeedVariation, s.mGrowTime, s.mShrinkTime);
}

void ListLife(BFBinaryExchange& stream, BFParticleSettings& s)
{
    stream(s.mLifetime, s.mLifetimeVariation, s.mSize, s.mSizeVariation, s.mSpare[0], s.mEmissionEnabled,
           s.mFixedOrientation, s.mFixedAxis, s.mSpare[1], s.mDirection, s.mSpreadU, s.mSpreadV,
           s.mDirectionJitter, s.mShape, s.mPolarAngle, s.mPolarVariation, s.mAzimuth, s.mAzimuthVariation,
           s.mSpinPeriod, s.mSpinPeriodVariation, s.mSpare[2], s.mSpare[3], s.mSpare[4], s.mMode,
           s.mSpare[5]);
}

void ListEmission(BFBinaryExchange& stream, BFParticleSettings& s)
{
    stream(s.mTimeSpanStart, s.mTimeSpanEnd, s.mSpare[6], s.mEmissionStart, s.mEmissionEnd, s.mSpare[7]);
}

void ListLook(BFBinaryExchange& stream, BFParticleSettings& s)
{
    stream(s.mMainColour, s.mBirthColour, s.mDeathColour, s.mColourCurve, s.mAlphaCurve, s.mKeys,
           s.mTrailRate, s.mTrailInheritance, s.mIsTrailDetached);
}

void ListSettings(BFBinaryExchange& stream, BFParticleSettings& s, float& lastCollisionTime)
{
    stream(s.mGeometryKind, s.mSourceType, s.mPropertyText, s.mCollisionInterval, lastCollisionTime,
           s.mBoundsScale);
    ListBirth(stream, s);
    stream(s.mColourCurve, s.mAlphaCurve, s.mKeys, s.mMainColour, s.mBirthColour, s.mDeathColour);
    ListLife(stream, s);
    stream(s.mTrailRate, s.mTrailInheritance, s.mIsTrailDetached);
    ListEmission(stream, s);
    stream(s.mAnimatesFrames, s.mFrameMode, s.mFramePeriod, s.mFrameCount, s.mFramesPerRow, s.mFixedFrame,
           s.mFrameAspect, s.mFrameSize);
}

template <class Particle, class... Fields>
void ListEach(BFBinaryExchange& stream, std::span<Particle> particles,
              Fields... fields) // field by field
{
    const auto list = [&](auto field) {
        std::ranges::for_each(particles, [&](Particle& particle) { stream(particle.*field); });
    };
    (list(fields), ...);
}

constexpr std::uint32_t kSmallestParticle = 40;

using Forces = std::vector<std::shared_ptr<ParticleForce>>;

bool ReadForces(std::istream& in, Forces& forces, bool areColliders)
{
    constexpr std::uint32_t kSmallestForce = 8; // a type and a number
    const std::uint32_t count = ReadCount(in, kSmallestForce);
    if (count > 0) {
        forces.clear();
    }
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::shared_ptr<ParticleForce> force = ParticleForce::Create(ReadBytes<std::uint32_t>(in));
        if (!force || force->IsCollider() != areColliders || !force->ReadBinary(in)) {
            return false;
        }
        force->mIsStored = true;
        forces.push_back(force);
    }
    return bool(in);
}

bool WriteForces(std::ostream& out, const Forces& forces)
{
    const auto isStored = [](const auto& force) { return force->mIsStored; };
    WriteBytes(out, std::uint32_t(std::ranges::count_if(forces, isStored)));
    return std::ranges::all_of(forces, [&](const auto& force) {
        if (!isStored(force)) {
            return true;
        }
        WriteBytes(out, force->GetType());
        return force->WriteBinary(out);
    });
}

} // namespace

bool BFParticleEmitter::ReadBinary(std::istream& in)
{
    if (!BFXformObject::ReadBinary(in)) {
        return false;
    }
    BFBinaryExchange stream(in);
    stream(static_cast<AnimationController&>(*this));
    ListSettings(stream, *this, mLastCollisionTime);
    std::uint32_t capacity = 0, headCapacity = 0, aliveCount = 0, headCount = 0;
    stream(capacity, headCapacity, mSpriteKind, aliveCount, headCount);
    if (mGeometryKind >= kNoGeometry) { // these kinds store no particles
        capacity = headCapacity = aliveCount = headCount = 0;
    }
    if (capacity > kMostParticles || headCapacity > kMostParticles || aliveCount > capacity ||
        headCount > headCapacity || CountBytesLeft(in) / kSmallestParticle < capacity + headCapacity) {
        return false;
    }
    Allocate(capacity, headCapacity);
    if (!ReadChildren(in) || mCapacity != capacity) {
        return false;
    }
    SetAliveCount(aliveCount);
    mHeadCount = headCount;
    if (!ReadForces(in, mForces, false) || !ReadForces(in, mColliders, true)) {
        return false;
    }
    ReadBytes<BFMatrix3>(in); // rotation at the last update; births only need the position
    stream(mLastPosition, mLastTime, mUnspentTime, mOwedCount);
    ReadBytes<std::uint8_t>(in);
    return bool(in);
}

bool BFParticleEmitter::WriteBinary(std::ostream& out)
{
    if (!BFXformObject::WriteBinary(out)) {
        return false;
    }
    PlaceModelParticles();
    BFBinaryExchange stream(out);
    stream(static_cast<AnimationController&>(*this));
    ListSettings(stream, *this, mLastCollisionTime);
    stream(mCapacity, mHeadCapacity, mSpriteKind, mAliveCount, mHeadCount);
    if (!WriteChildren(out) || !WriteForces(out, mForces) || !WriteForces(out, mColliders)) {
        return false;
    }
    WriteRotation(out, GetFrame().rotation);
    stream(mLastPosition, mLastTime, mUnspentTime, mOwedCount);
    WriteBytes(out, std::uint8_t(1));
    return bool(out);
}

void BFParticleEmitter::ListParticles(BFBinaryExchange& stream)
{
    const std::span particles(mParticles.data(), mCapacity);
    const std::span heads(mHeads.data(), mHeadCapacity);
    ListEach(stream, particles, &Particle::from);
    // For sprites that follow their flight, the mesh stores the velocities.
    if (mGeometryKind != kSprites || mSpriteKind != BFParticleGeometry::kFollowsFlight) {
        ListEach(stream, particles, &Particle::velocity);
    }
    ListEach(stream, particles, &Particle::turn, &Particle::spinSpeed, &Particle::age, &Particle::lifetime);
    if (mGeometryKind == kSprites) {
        ListEach(stream, particles, &Particle::size);
    }
    if (mGeometryKind != kModels) {
        ListEach(stream, particles, &Particle::isResting);
    }
    if (mGeometryKind == kSprites && HasTrails()) {
        ListEach(stream, heads, &Particle::position, &Particle::from, &Particle::velocity, &Particle::turn,
                 &Particle::spinSpeed, &Particle::age, &Particle::lifetime);
    }
}

bool BFParticleEmitter::ReadChildren(std::istream& in)
{
    BFBinaryExchange stream(in);
    std::span<BFVector3> positions;
    if (mGeometryKind == kSprites) {
        auto mesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
        if (!mesh->ReadBinary(in) || mesh->GetSubMeshCount() == 0) {
            return false;
        }
        AttachParticleMesh(mesh);
        const BFGeometry& geometry = *mesh->GetSubMesh(0);
        mSpriteKind = static_cast<const BFParticleGeometry&>(geometry).GetForm();
        positions = geometry.Get<kPositions>();
        const std::span<BFVector3> velocities = geometry.Get<kParticleVelocities>();
        for (std::size_t i = 0; i < std::min(velocities.size(), mParticles.size()); ++i) {
            mParticles[i].velocity = velocities[i];
        }
    } else if (mGeometryKind == kTriangles) {
        auto mesh = BFRef<BFTriParticleMesh>::Take(new BFTriParticleMesh);
        if (!mesh->ReadBinary(in) || mesh->GetSubMeshCount() == 0) {
            return false;
        }
        AttachTriParticleMesh(mesh);
        positions = mesh->GetSubMesh(0)->Get<kTriangleCentres>();
    } else if (mGeometryKind != kModels) {
        return true; // no particles are stored
    }
    ListParticles(stream);
    for (std::size_t i = 0; i < std::min(positions.size(), mParticles.size()); ++i) {
        mParticles[i].position = positions[i];
    }
    for (std::size_t i = 0; i < mModels.size(); ++i) {
        if (ReadBytes<std::uint8_t>(in)) {
            mModels[i] = CreateSceneNode();
            if (!mModels[i]->ReadBinary(in)) {
                return false;
            }
            mParticles[i].position = mModels[i]->GetLocal().position;
        }
    }
    return bool(in);
}

bool BFParticleEmitter::WriteChildren(std::ostream& out)
{
    if (mGeometryKind == kSprites || mGeometryKind == kTriangles) {
        if (!GetMesh() || !GetMesh()->WriteBinary(out)) {
            return false; // a template without a mesh has no record
        }
    } else if (mGeometryKind != kModels) {
        return true;
    }
    BFBinaryExchange stream(out);
    ListParticles(stream);
    for (std::size_t i = 0; i < std::min<std::size_t>(mModels.size(), mCapacity); ++i) {
        WriteBytes(out, std::uint8_t(bool(mModels[i])));
        if (mModels[i] && !mModels[i]->WriteBinary(out)) {
            return false;
        }
    }
    return bool(out);
}

bool BFParticleEmitter::LoadChunk(std::istream& in, std::uint32_t fileVersion, std::uint32_t version,
                                  bool buildRenderData)
{
    const auto place = ReadBytes<BFMatrix43>(in);
    const float scale = place.GetScale().x;
    SetLocal({place.translation, scale > 0 ? place.rotation / scale : BFMatrix3(), scale});
    ReadSettings(in);
    BFBinaryExchange stream(in);
    stream(mGeometryKind, mSourceType);
    if (version > 2) {
        stream(mPropertyText);
        ReadProperties();
    }
    ListBirth(stream, *this);
    ReadBytes<std::array<std::uint32_t, 2>>(in);
    ListLife(stream, *this);
    ListEmission(stream, *this);
    if (version > 4) {
        ListLook(stream, *this);
    }
    if (UsesAngles()) {
        mSpawnBox = {};
    }
    if (HasTrails() && IsNearlyZero(mTrailRate)) {
        mTrailRate = 1;
    }
    const auto count = ReadBytes<std::uint32_t>(in);
    if (!in || count > kMostParticles) {
        return false;
    }
    AllocateParticles(count);
    if (mGeometryKind == kSprites) {
        if (ReadBytes<std::uint8_t>(in)) {
            stream(mTextureName);
        }
        if (version > 5) {
            ReadBytes<std::uint8_t>(in);
        }
        if (version > 3) {
            stream(mSpriteKind);
        }
        if (buildRenderData) {
            BuildParticleMesh();
        }
    } else if (mGeometryKind == kModels && !LoadModels(in, fileVersion, count)) {
        return false;
    }
    return ReadForces(in, mForces, false) && ReadForces(in, mColliders, true);
}

bool BFParticleEmitter::SaveChunk(std::ostream& out)
{
    WriteBytes(out, BFMatrix43{GetLocal().rotation * GetLocal().scale, GetLocal().position});
    WriteSettings(out);
    BFBinaryExchange stream(out);
    stream(mGeometryKind, mSourceType, mPropertyText);
    ListBirth(stream, *this);
    WriteBytes(out, std::array<std::uint32_t, 2>{});
    ListLife(stream, *this);
    ListEmission(stream, *this);
    ListLook(stream, *this);
    WriteBytes(out, HasTrails() ? mHeadCapacity : mCapacity);
    WriteBytes(out, std::uint8_t(1)); // has a texture
    stream(mTextureName);
    WriteBytes(out, std::uint8_t(0));
    stream(mSpriteKind);
    return WriteForces(out, mForces) && WriteForces(out, mColliders);
}

bool BFParticleEmitter::LoadModels(std::istream& in, std::uint32_t fileVersion, std::uint32_t count)
{
    POBLoader loader;
    BFBinaryExchange stream(in);
    for (std::uint32_t i = 0; i < count; ++i) {
        Birth birth;
        std::array<float, 4> unused{};
        stream(birth.position, birth.axis, birth.angle, birth.direction, unused);
        birth.model = loader.LoadNode(in, fileVersion, BFPerformanceType::Effect, 0, nullptr);
        if (!birth.model) {
            return false;
        }
        SpawnParticle(birth);
    }
    return true;
}

void BFParticleEmitter::BuildParticleMesh()
{
    auto geometry = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(mSpriteKind));
    geometry->SetVertexCount(mCapacity);
    if (BFRenderer* renderer = BFRenderer::Get()) {
        BFPCMaterialDescEx look;
        const BFRef<BFSurface> texture =
            mTextureName.IsEmpty() ? BFRef<BFSurface>()
                                   : renderer->GetSurfaceManager().GetTexture(MakeFilePath(mTextureName),
                                                                              BFPerformanceType::Effect);
        if (texture) {
            const BFBProperties& image = texture->GetImageInfo();
            look.SetPrimaryTexture(texture, 1, look.kClamp, look.kLinear);
            look.SetBlend(image.mSourceBlend, image.mDestBlend);
            if (look.mSrcBlend == look.kSrcAlpha) {
                look.SetAlphaTest(true, look.kGreaterEqual, 2);
            }
            UseImage(image, texture->GetWidth(), texture->GetHeight());
        }
        look.SetDepthState(true, look.kDepthLessEqual, false, 0);
        if (geometry->HasChannel(kParticleRotations)) {
            look.mCullMode = look.kCullNone; // visible from both sides
        }
        geometry->SetMaterial(renderer->FindOrCreateMaterial(look).Get());
    }
    auto mesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
    mesh->AddSubMesh(geometry);
    AttachParticleMesh(mesh);
}
