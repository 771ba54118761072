#pragma once

#include "common/code/animation/AnimationController.h"
#include "common/code/scene/nodes/BFXformObject.h"
#include "common/code/scene/particles/BFParticleSettings.h"

#include <functional>
#include <memory>

class BFGeometryNode;
class BFParticleMesh;
class BFBinaryExchange;
class BFTriParticleMesh;
class ParticleForce;

// Lets particles be born, fly and die: sprites or triangles, which a mesh shows, or whole models. Once born
// they belong to the world, wherever the emitter goes.
class BFParticleEmitter : public BFXformObject, public AnimationController, public BFParticleSettings {
public:
    static constexpr std::uint32_t kMostParticles = 0xFFFF; // a mesh has no more vertices

    BFParticleEmitter();
    ~BFParticleEmitter() override;
    AnimationController* GetAnimationController() override { return this; }

    void CopyParameters(const BFParticleEmitter& source); // its settings, place and forces; no particles
    void Assign(const BFParticleEmitter& source);
    BFRef<BFXformObject> CloneForTree() override;

    // Room for so many particles, or for so many heads that leave trails of them. Ends all, and the mesh too.
    void AllocateParticles(std::uint32_t count);
    void AttachParticleMesh(const BFRef<BFParticleMesh>& mesh);
    void AttachTriParticleMesh(const BFRef<BFTriParticleMesh>& mesh);
    BFParticleMesh* GetParticleMesh() const { return mSpriteMesh.Get(); }
    BFTriParticleMesh* GetTriParticleMesh() const { return mTriangleMesh.Get(); }
    std::uint32_t GetCapacity() const { return mCapacity; }
    std::uint32_t GetHeadCapacity() const { return mHeadCapacity; }
    std::uint32_t GetAliveCount() const { return mAliveCount; }
    std::uint32_t GetHeadCount() const { return mHeadCount; }
    void SetAliveCount(std::uint32_t count); // for who sets the particles himself
    void Restart();                          // as if it had never been updated

    struct Birth { // in the frame of the emitter
        BFVector3 position{}, axis{};
        float angle = 0; // about the axis
        BFVector3 direction{};
        BFRef<BFXformObject> model{}; // or null
    };
    void SpawnParticle(const Birth& birth); // if there is room
    void SetParticle(std::uint32_t index, const BFVector3& position, const BFVector3& axis, float angle,
                     const BFVector3& velocity, float spinSpeed, float age, float lifetime);
    void FindWalls(); // near it, so that large pictures don't end in a line where they would cut them
    // Models that were spawned move with the emitter until now. The first update does this too.
    void PlaceModelParticles();

    void AddForce(std::shared_ptr<ParticleForce> force);
    void AddCollider(std::shared_ptr<ParticleForce> collider);
    const std::vector<std::shared_ptr<ParticleForce>>& GetForces() const { return mForces; }
    const std::vector<std::shared_ptr<ParticleForce>>& GetColliders() const { return mColliders; }
    void ClearForces() { mForces.clear(); }
    void ClearColliders() { mColliders.clear(); }
    void RemoveSharedForces();

    void Update(float time) override;
    // Called whenever particles may collide, before the colliders are asked.
    using Callback = std::function<void(std::uint32_t particle, const BFVector3& from, BFVector3& position,
                                        BFParticleEmitter& emitter)>;
    void SetCallback(Callback callback) { mCallback = std::move(callback); }

    void Draw(BFCamera& camera, int category) override;
    void RefreshMaterial() override;
    BFBox GetLocalBox() override;
    void ResetTransform() override;
    void ComputeWorld() override;

    void SetAnimSetting1(int value) override { mIsAnimated = value != 0; }
    void SetAnimSetting2(int value, bool) override { mTiming.anchor = std::uint32_t(value); }
    void SetAnimSetting3(int value, bool) override { mRestart = value != 0; }
    void SetAnimSetting4(std::uint8_t value, bool) override { mIsPaused = value != 0; }

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    // From a model file. Without render data it is only a pattern for copies, unless its particles are
    // models.
    virtual bool LoadChunk(std::istream& in, std::uint32_t fileVersion, std::uint32_t version,
                           bool buildRenderData);
    static constexpr std::uint32_t kChunkVersion = 6;
    bool SaveChunk(std::ostream& out); // an emitter of sprites, in this version

    std::uint32_t mSpriteKind = 0;  // a BFParticleGeometry::Form
    bool mSpreadsAlongPath = false; // those born in one step lie along the way of the emitter

protected:
    void ComputeWorldBounds() override;

private:
    struct Turn { // as in files
        float angle = 0;
        BFVector3 axis;
    };
    struct Particle {
        BFVector3 position;
        BFVector3 from; // where it was when it could collide last
        BFVector3 velocity;
        Turn turn;
        float spinSpeed = 0, age = 0, lifetime = 0, size = 0;
        bool isResting = false;
    };
    struct Step;
    struct Sprites;

    void Allocate(std::uint32_t capacity, std::uint32_t headCapacity);
    void ReleaseChildren();
    BFGeometryNode* GetMesh() const;
    void TakeMesh(BFGeometryNode& mesh, std::size_t room);
    void UpdateAtlas();
    template <class Call> void ForEachChild(Call call);
    const BFTransform& GetFrame() const; // in which particles are born

    void UpdateSprites(const Step& step);
    void UpdateTriangles(const Step& step);
    void UpdateModels(const Step& step);
    void UpdateTrails(Sprites& sprites, const Step& step);
    void RemoveDead(const Step& step);
    void RemoveParticle(std::uint32_t index);
    void ShowModel(std::uint32_t index);
    bool Spin(Particle& particle, const Step& step) const;
    void Fly(Particle& particle, const Step& step);
    bool Collide(Particle& particle, const Step& step, BFVector3* ground);
    std::uint32_t CountBirths(const Step& step, std::uint32_t capacity, std::uint32_t alive);
    float StartLife(Particle& particle, const Step& step) const;
    void StartSpin(Particle& particle) const;
    Particle MakeParticle(const Step& step, float pathShare) const;
    void AddSprite(Sprites& sprites, const Particle& particle, const BFTransform& frame);
    void LeaveTrail(Sprites& sprites, const Particle& head, const BFVector3& from, const Step& step);

    bool ReadChildren(std::istream& in);
    bool WriteChildren(std::ostream& out);
    void ListParticles(BFBinaryExchange& stream);
    bool LoadModels(std::istream& in, std::uint32_t fileVersion, std::uint32_t count);
    void BuildParticleMesh();

    std::uint32_t mCapacity = 0, mHeadCapacity = 0; // at most the particles there are
    std::uint32_t mAliveCount = 0, mHeadCount = 0;  // the first ones live
    std::vector<Particle> mParticles, mHeads;
    std::vector<BFRef<BFGroupNode>> mModels; // one a particle, or none at all
    BFRef<BFParticleMesh> mSpriteMesh;
    BFRef<BFTriParticleMesh> mTriangleMesh;
    std::vector<std::shared_ptr<ParticleForce>> mForces, mColliders;
    Callback mCallback;

    BFVector3 mLastPosition; // of the emitter
    float mLastTime = -1;    // of the animation; below 0: never updated
    float mLastCollisionTime = 0;
    float mUnspentTime = 0;       // since the last birth
    std::uint32_t mOwedCount = 0; // births for which there was no room
};
