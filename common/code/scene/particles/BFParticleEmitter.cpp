#include "common/code/scene/particles/BFParticleEmitter.h"

#include "common/code/core/BFRandom.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFNodeKind.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleColliders.h"

namespace {

const BFNodeKind kKind(kParticleEmitter, BFNodeKind::MakeNew<BFParticleEmitter>);

void CopyForces(const std::vector<std::shared_ptr<ParticleForce>>& source,
                std::vector<std::shared_ptr<ParticleForce>>& copies)
{
    copies.clear();
    for (const std::shared_ptr<ParticleForce>& force : source) {
        copies.push_back(force->mIsShared ? force : force->Clone());
    }
}

} // namespace

BFParticleEmitter::BFParticleEmitter() : BFXformObject(kParticleEmitter) {}

BFParticleEmitter::~BFParticleEmitter()
{
    ReleaseChildren();
}

void BFParticleEmitter::CopyParameters(const BFParticleEmitter& source)
{
    if (&source == this) {
        return;
    }
    CopyTransform(source);
    mTiming = source.mTiming;
    mRestart = source.mRestart;
    mIsPaused = source.mIsPaused;
    BFParticleSettings::operator=(source);
    mCapacity = std::min(source.mCapacity, std::uint32_t(mParticles.size()));
    mHeadCapacity = std::min(source.mHeadCapacity, std::uint32_t(mHeads.size()));
    SetAliveCount(0);
    mHeadCount = 0;
    UpdateAtlas();
    CopyForces(source.mForces, mForces);
    CopyForces(source.mColliders, mColliders);
}

void BFParticleEmitter::Assign(const BFParticleEmitter& source)
{
    if (&source == this) {
        return;
    }
    CopyParameters(source);
    mSpriteKind = source.mSpriteKind;
    mSpreadsAlongPath = source.mSpreadsAlongPath;
    AllocateParticles(HasTrails() ? source.mHeadCapacity : source.mCapacity);
    if (source.mSpriteMesh) {
        AttachParticleMesh(
            static_cast<BFParticleMesh*>(source.mSpriteMesh->Clone(BFGeometryNode::kShareNothing).Get()));
    } else if (source.mTriangleMesh) {
        AttachTriParticleMesh(static_cast<BFTriParticleMesh*>(
            source.mTriangleMesh->Clone(BFGeometryNode::kShareNothing).Get()));
    } else if (mGeometryKind == kModels) {
        std::copy_n(source.mParticles.begin(), std::min(mParticles.size(), source.mParticles.size()),
                    mParticles.begin());
        for (std::size_t i = 0; i < std::min(mModels.size(), source.mModels.size()); ++i) {
            if (BFGroupNode* model = source.mModels[i].Get()) {
                mModels[i] = model->Clone();
                mModels[i]->SetParent(model->GetParent() ? this : nullptr);
            }
        }
        mAliveCount = std::min(mCapacity, source.mAliveCount);
    }
}

BFRef<BFXformObject> BFParticleEmitter::CloneForTree()
{
    auto copy = BFRef<BFParticleEmitter>::Take(new BFParticleEmitter);
    copy->Assign(*this);
    return copy;
}

void BFParticleEmitter::AllocateParticles(std::uint32_t count)
{
    if (HasTrails()) {
        const float perHead = (mLifetime + mLifetimeVariation) * mTrailRate * 15;
        Allocate(ToParticleCount(perHead * float(count), kMostParticles), count);
    } else {
        Allocate(count, 0);
    }
}

void BFParticleEmitter::Allocate(std::uint32_t capacity, std::uint32_t headCapacity)
{
    ReleaseChildren();
    mCapacity = std::min(capacity, kMostParticles);
    mHeadCapacity = std::min(headCapacity, kMostParticles);
    mParticles.assign(mCapacity, {});
    mHeads.assign(mHeadCapacity, {});
    mModels.assign(mGeometryKind == kModels ? mCapacity : 0, {});
}

void BFParticleEmitter::ReleaseChildren()
{
    if (BFGeometryNode* mesh = GetMesh()) {
        mesh->SetParent(nullptr); // it may have other owners
    }
    mSpriteMesh = {};
    mTriangleMesh = {};
    for (BFRef<BFGroupNode>& model : mModels) {
        if (model) {
            model->SetParent(nullptr);
            model = {};
        }
    }
    mAliveCount = mHeadCount = 0;
}

BFGeometryNode* BFParticleEmitter::GetMesh() const
{
    return mSpriteMesh ? static_cast<BFGeometryNode*>(mSpriteMesh.Get()) : mTriangleMesh.Get();
}

const BFTransform& BFParticleEmitter::GetFrame() const
{
    return GetMesh() ? GetMesh()->GetWorld() : GetWorld();
}

void BFParticleEmitter::AttachParticleMesh(const BFRef<BFParticleMesh>& mesh)
{
    ReleaseChildren();
    mSpriteMesh = mesh;
    mesh->SetSortedDraw(true, true); // else rooms, which are drawn after objects, would cover the particles
    mSpriteKind = static_cast<BFParticleGeometry&>(*mesh->GetSubMesh(0)).GetForm();
    TakeMesh(*mesh, mesh->GetSubMesh(0)->Get<kPositions>().size());
    UpdateAtlas();
}

void BFParticleEmitter::AttachTriParticleMesh(const BFRef<BFTriParticleMesh>& mesh)
{
    ReleaseChildren();
    mTriangleMesh = mesh;
    TakeMesh(*mesh, mesh->GetSubMesh(0)->Get<kTriangleCentres>().size());
}

void BFParticleEmitter::TakeMesh(BFGeometryNode& mesh, std::size_t room)
{
    mParticles.resize(std::min(mParticles.size(), room));
    mCapacity = std::min(mCapacity, std::uint32_t(mParticles.size()));
    SetAliveCount(0);
    mesh.SetParent(this);
    mesh.SetCulled(false); // it has no bounding sphere of its own
    mesh.UpdateTransform();
    ComputeWorldBounds();
}

void BFParticleEmitter::UpdateAtlas()
{
    if (mSpriteMesh) {
        auto& geometry = static_cast<BFParticleGeometry&>(*mSpriteMesh->GetSubMesh(0));
        geometry.mHasFrames = mFrameCount != 0;
        geometry.mFramesPerRow = mFramesPerRow;
        geometry.mFrameSize = mFrameSize;
    }
}

void BFParticleEmitter::SetAliveCount(std::uint32_t count)
{
    mAliveCount = std::min(count, mCapacity);
    if (mSpriteMesh) {
        mSpriteMesh->SetDrawCount(mAliveCount);
    } else if (mTriangleMesh) {
        mTriangleMesh->SetDrawCount(mAliveCount);
    }
    mIsActive = mAliveCount != 0;
}

void BFParticleEmitter::Restart()
{
    SetAliveCount(0);
    mHeadCount = 0;
    mLastTime = -1;
    mLastCollisionTime = 0;
    mUnspentTime = 0;
    mOwedCount = 0;
}

void BFParticleEmitter::SetParticle(std::uint32_t index, const BFVector3& position, const BFVector3& axis,
                                    float angle, const BFVector3& velocity, float spinSpeed, float age,
                                    float lifetime)
{
    mParticles[index] = {position, position, velocity, {angle, axis}, spinSpeed, age, lifetime};
    mTriangleMesh->GetSubMesh(0)->Get<kTriangleCentres>()[index] = position;
}

void BFParticleEmitter::PlaceModelParticles()
{
    for (std::uint32_t i = 0; i < std::min<std::size_t>(mAliveCount, mModels.size()); ++i) {
        BFGroupNode* model = mModels[i].Get();
        if (model && model->GetParent()) {
            model->SetParent(nullptr);
            model->SetLocal(model->GetWorld());
            model->UpdateTransform();
            mParticles[i].position = mParticles[i].from = model->GetWorld().position;
            mParticles[i].velocity = GetWorld().TransformVector(mParticles[i].velocity);
        }
    }
}

void BFParticleEmitter::FindWalls()
{
    constexpr float kLarge = 0.3f, kReach = 5, kClearance = 0.05f; // the emitter may lie on a surface
    if (!mSpriteMesh) {
        return;
    }
    std::vector<BFPlane>& walls = static_cast<BFParticleGeometry&>(*mSpriteMesh->GetSubMesh(0)).mWalls;
    walls.clear();
    if (mSize < kLarge) {
        return;
    }
    const BFTransform& frame = GetWorld();
    const BFVector3 from = frame.position + kClearance * frame.rotation.r2;
    for (const BFVector3& axis : {frame.rotation.r0, frame.rotation.r1, frame.rotation.r2}) {
        for (const float reach : {-kReach, kReach}) {
            if (const auto hit = ParticleColliderForce::TestRay(from, from + reach * axis)) {
                walls.emplace_back(hit->normal, -hit->normal.Dot(hit->point));
            }
        }
    }
}

void BFParticleEmitter::AddForce(std::shared_ptr<ParticleForce> force)
{
    mForces.push_back(std::move(force));
}

void BFParticleEmitter::AddCollider(std::shared_ptr<ParticleForce> collider)
{
    mColliders.push_back(std::move(collider));
}

void BFParticleEmitter::RemoveSharedForces()
{
    std::erase_if(mForces, [](const auto& force) { return force->mIsShared; });
}

template <class Call> void BFParticleEmitter::ForEachChild(Call call)
{
    if (BFGeometryNode* mesh = GetMesh()) {
        call(*mesh);
    }
    for (std::size_t i = 0; i < std::min<std::size_t>(mAliveCount, mModels.size()); ++i) {
        if (mModels[i]) {
            call(*mModels[i]);
        }
    }
}

void BFParticleEmitter::Draw(BFCamera& camera, int category)
{
    if (IsHidden()) {
        return;
    }
    ForEachChild([&](BFXformObject& child) {
        if (mIsActive || !child.IsGeometryNode()) {
            child.Draw(camera, category);
        }
    });
}

void BFParticleEmitter::RefreshMaterial()
{
    ForEachChild([](BFXformObject& child) { child.RefreshMaterial(); });
}

void BFParticleEmitter::ResetTransform()
{
    ForEachChild([](BFXformObject& child) { child.ResetTransform(); });
    BFXformObject::ResetTransform();
}

void BFParticleEmitter::ComputeWorld()
{
    ComputeWorldTransform();
    ForEachChild([](BFXformObject& child) { child.ComputeWorld(); });
    ComputeWorldBounds(); // also sets the mesh's bounds
}

BFBox BFParticleEmitter::GetLocalBox()
{
    BFBox box = GetMesh() ? GetMesh()->GetLocalBox() : BFXformObject::GetLocalBox();
    for (const BFRef<BFGroupNode>& model : mModels) {
        if (model) {
            const BFBox inWorld = model->GetChildrenBoundingBox(true, true);
            box.AddPoint(inWorld.min);
            box.AddPoint(inWorld.max);
        }
    }
    return box;
}

void BFParticleEmitter::ComputeWorldBounds()
{
    if (BFGeometryNode* mesh = GetMesh()) {
        float reach = mSpeed > 0 ? mSpeed * (mLifetime + mLifetimeVariation) * (mSpeedVariation + 1) : 1;
        if (mSpriteMesh) {
            reach = std::max({reach, mSpawnBox.x / 2, mSpawnBox.y / 2, mSpawnBox.z / 2});
        }
        const BFSphere sphere = {mesh->GetWorld().position, reach * mBoundsScale};
        SetWorldSphere(sphere);
        mesh->SetWorldSphere(sphere);
        // Drawing is sorted by the true extent: the estimate leaves out drag, so distant smoke would be drawn
        // over whatever is nearer.
        const float radius = mSpriteMesh && mAliveCount > 0 ? mReach : sphere.radius;
        for (std::uint32_t i = 0; i < mesh->GetSubMeshCount(); ++i) {
            mesh->GetSubMesh(i)->SetWorldSphere({sphere.center, radius});
        }
    } else if (!mModels.empty()) {
        BFSphere sphere = {GetWorld().position, 0};
        bool isFirst = true;
        ForEachChild([&](BFXformObject& model) {
            sphere = isFirst ? model.GetWorldSphere() : BFSphere::Merge(sphere, model.GetWorldSphere());
            isFirst = false;
        });
        SetWorldSphere(sphere);
    }
}
