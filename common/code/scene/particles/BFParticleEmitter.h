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

// Spawns, moves and removes particles: sprites or triangles, drawn by a mesh, or whole models. Once spawned,
// they stay in world space, wherever the emitter goes.
class BFParticleEmitter : public BFXformObject, public AnimationController, public BFParticleSettings {
public:
    static constexpr std::uint32_t kMostParticles = 0xFFFF; // as many as a mesh can have vertices

    BFParticleEmitter();
    ~BFParticleEmitter() override;
    AnimationController* GetAnimationController() override { return this; }

    void CopyParameters(const BFParticleEmitter& source); // settings, transform and forces, but no particles
    void Assign(const BFParticleEmitter& source);
    BFRef<BFXformObject> CloneForTree() override;

    // Sets the capacity: in particles, or with trails, in trail heads. Removes all particles and the mesh.
    void AllocateParticles(std::uint32_t count);
    void AttachParticleMesh(const BFRef<BFParticleMesh>& mesh);
    void AttachTriParticleMesh(const BFRef<BFTriParticleMesh>& mesh);
    BFParticleMesh* GetParticleMesh() const { return mSpriteMesh.Get(); }
    BFTriParticleMesh* GetTriParticleMesh() const { return mTriangleMesh.Get(); }
    std::uint32_t GetCapacity() const { return mCapacity; }
    std::uint32_t GetHeadCapacity() const { return mHeadCapacity; }
    std::uint32_t GetAliveCount() const { return mAliveCount; }
    std::uint32_t GetHeadCount() const { return mHeadCount; }
    void SetAliveCount(std::uint32_t count); // for callers that use SetParticle
    void Restart();                          // resets it as if it had never been updated

    struct Birth { // in the emitter's space
        BFVector3 position{}, axis{};
        float angle = 0; // about the axis
        BFVector3 direction{};
        BFRef<BFXformObject> model{}; // may be null
    };
    void SpawnParticle(const Birth& birth); // does nothing if there is no room
    void SetParticle(std::uint32_t index, const BFVector3& position, const BFVector3& axis, float angle,
                     const BFVector3& velocity, float spinSpeed, float age, float lifetime);
    void FindWalls(); // keeps large sprites from cutting into nearby walls, which would show as a hard edge
    // Detaches spawned models from the emitter, which they follow until then. The first update does this too.
    void PlaceModelParticles();

    void AddForce(std::shared_ptr<ParticleForce> force);
    void AddCollider(std::shared_ptr<ParticleForce> collider);
    const std::vector<std::shared_ptr<ParticleForce>>& GetForces() const { return mForces; }
    const std::vector<std::shared_ptr<ParticleForce>>& GetColliders() const { return mColliders; }
    void ClearForces() { mForces.clear(); }
    void ClearColliders() { mColliders.clear(); }
    void RemoveSharedForces();

    void Update(float time) override;
    // Called for each particle before the colliders, whenever collisions are due.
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
    // Reads an emitter from a model file. Without render data, sprites and triangles only serve as templates.
    virtual bool LoadChunk(std::istream& in, std::uint32_t fileVersion, std::uint32_t version,
                           bool buildRenderData);
    static constexpr std::uint32_t kChunkVersion = 6;
    bool SaveChunk(std::ostream& out); // only for sprites; writes kChunkVersion

    std::uint32_t mSpriteKind = 0;  // a BFParticleGeometry::Form
    bool mSpreadsAlongPath = false; // spreads the births of a step along the emitter's path

protected:
    void ComputeWorldBounds() override;

private:
    struct Turn { // same layout as in files
        float angle = 0;
        BFVector3 axis;
    };
    struct Particle {
        BFVector3 position;
        BFVector3 from; // position at the last collision check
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
    const BFTransform& GetFrame() const; // the space in which particles are born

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

    std::uint32_t mCapacity = 0, mHeadCapacity = 0; // at most the sizes of mParticles and mHeads
    std::uint32_t mAliveCount = 0, mHeadCount = 0;  // living particles come first
    std::vector<Particle> mParticles, mHeads;
    std::vector<BFRef<BFGroupNode>> mModels; // one per particle, or empty
    BFRef<BFParticleMesh> mSpriteMesh;
    BFRef<BFTriParticleMesh> mTriangleMesh;
    std::vector<std::shared_ptr<ParticleForce>> mForces, mColliders;
    Callback mCallback;

    BFVector3 mLastPosition; // emitter position at the last update
    float mReach = 0;        // distance of the farthest sprite
    float mLastTime = -1;    // animation time; negative before the first update
    float mLastCollisionTime = 0;
    float mUnspentTime = 0;       // since the last birth
    std::uint32_t mOwedCount = 0; // births postponed for lack of room
};
