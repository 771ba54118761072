#include "common/code/effects/TriParticleEffect.h"

#include "common/code/core/BFMath.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/view/BFRenderer.h"

#include <cmath>

namespace {

// The inner sides of the pieces are visible too.
BFRef<BFPCPrimitive> MakeTwoSided(BFPCPrimitive* material)
{
    if (!material || !BFRenderer::Get()) {
        return BFRef(material);
    }
    BFPCMaterialDescEx look;
    material->WriteToDesc(look);
    look.mCullMode = BFPCStateWords::kCullNone;
    return BFRenderer::Get()->FindOrCreateMaterial(look);
}

} // namespace

TriParticleEffect::TriParticleEffect(std::uint32_t triangles)
    : mEmitter(BFRef<BFParticleEmitter>::Take(new BFParticleEmitter))
{
    mEmitter->mGeometryKind = BFParticleSettings::kTriangles;
    mEmitter->mIsAnimated = true;
    mEmitter->mTiming.anchor = 0; // this class keeps the emitter's time
    mEmitter->AllocateParticles(triangles);
    const auto mesh = BFRef<BFTriParticleMesh>::Take(new BFTriParticleMesh);
    mesh->AddSubMesh(BFRef<BFTriParticleGeometry>::Take(new BFTriParticleGeometry(3 * triangles, triangles)));
    mEmitter->AttachTriParticleMesh(mesh);
}

void TriParticleEffect::Begin(const ShatterRequest& request)
{
    SetRoom(request.mRoom);
    mPosition = request.mPlace.position;
    mDelay = request.mDelay;
    mDuration = 1000 * request.mDuration;
    mEmitter->mLifetime = request.mDuration;
    mEmitter->mTimeSpanEnd = request.mDuration;
    mEmitter->SetRange(0, request.mDuration);
    mEmitter->SetPosition(request.mPlace.position);
    mEmitter->UpdateTransform();
    mEmitter->Restart();
    TakeTriangles(request);
}

// Each piece starts where its triangle was, and spins about a random axis.
void TriParticleEffect::TakeTriangles(const ShatterRequest& request)
{
    constexpr float kSlowestSpin = kBFPi / 18, kFastestSpin = kBFPi / 6;
    const BFPolygonalGeometry& source = request.mModel->GetPart(0);
    const std::uint32_t count = std::min(source.GetFaceCount(), mEmitter->GetCapacity());
    BFGeometry& target = *mEmitter->GetTriParticleMesh()->GetSubMesh(0);
    target.SetMaterial(MakeTwoSided(source.GetMaterial()).Get());
    mEmitter->SetAliveCount(count);
    BFRandom& random = BFRandom::GetShared();
    const auto normals = source.Get<kNormals>();
    const auto colours = source.Get<kPackedColours>();
    const auto sets = source.Get<kTextureSets>();
    for (std::uint32_t i = 0; i < count; ++i) {
        const BFIndexedFace& face = source.Get<kFaces>()[i];
        const BFVector3 centre =
            (source.GetPosition(face[0]) + source.GetPosition(face[1]) + source.GetPosition(face[2])) / 3;
        const BFVector3 axis = {random.GetFloat(), random.GetFloat(), random.GetFloat()};
        mEmitter->SetParticle(i, request.mPlace.TransformPoint(centre), axis.GetNormalized(), 0, {},
                              random.GetFloatInRange(kSlowestSpin, kFastestSpin), 0, request.mDuration);
        target.Get<kParticleRotations>()[i] = {};
        for (std::uint32_t corner = 0; corner < 3; ++corner) {
            const std::uint16_t from = face[corner == 0 ? 0 : 3 - corner]; // in the device's winding order
            const std::uint32_t to = 3 * i + corner;
            target.Get<kPositions>()[to] =
                request.mPlace.TransformVector(source.GetPosition(from) - centre) * request.mPlace.scale;
            target.Get<kNormals>()[to] =
                normals.empty() ? BFVector3() : request.mPlace.TransformVector(normals[from]);
            target.Get<kPackedColours>()[to] = colours.empty() ? ~0u : colours[from];
            target.SetVertexUV(to, sets.empty() ? BFVector2() : sets[0][from]);
        }
    }
    for (const BFChannelType type : {kPositions, kNormals, kPackedColours, kTextureSets}) {
        target.MarkChanged(type);
    }
}

void TriParticleEffect::Reset()
{
    ResetTime();
    mEmitter->Restart();
    mIsStarted = false;
}

bool TriParticleEffect::Update(const BFCamera*, float now)
{
    if (const std::optional<float> age = GetAge(now)) {
        if (*age > mDuration) {
            return false;
        }
        mIsStarted = true;
        // With long steps, pieces would gain so much speed between two bounces that they never came to rest.
        constexpr float kLongestStep = 0.03f;
        constexpr int kMostSteps = 8;
        const float time = *age / 1000;
        const float frame = std::min(time, BFClockMgr::Get() ? BFClockMgr::Get()->GetFrameTime() : 0);
        const int steps = std::clamp(int(std::ceil(frame / kLongestStep)), 1, kMostSteps);
        for (int left = steps - 1; left >= 0; --left) {
            mEmitter->Update(time - frame * float(left) / float(steps));
        }
    }
    return true;
}

void TriParticleEffect::Draw(BFCamera& camera)
{
    if (mIsStarted && IsRoomVisible()) {
        mEmitter->Draw(camera, kEffectCategory);
    }
}
