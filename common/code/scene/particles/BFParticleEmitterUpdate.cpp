#include "common/code/core/BFRandom.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleForce.h"

namespace {

constexpr float kShortestStep = 0.001f; // seconds; shorter steps wait for the next update

float Vary(float most)
{
    return BFRandom::GetShared().GetFloatInRange(-most, most);
}

BFVector3 Vary(const BFVector3& most)
{
    return {Vary(most.x), Vary(most.y), Vary(most.z)};
}

BFMatrix3 GetRotation(const BFVector3& axis, float angle)
{
    return BFQuaternion().SetFromAxisAngle(axis, angle).ToMatrix3();
}

BFMatrix3 GetRotation(const BFVector3& from, const BFVector3& to)
{
    return BFQuaternion().SetFromTwoVectors(from, to).ToMatrix3();
}

// Geometry from files may lack some channels.
template <class T> void Set(std::span<T> items, std::size_t index, const T& value)
{
    if (index < items.size()) {
        items[index] = value;
    }
}

template <class T> void Copy(std::span<T> items, std::size_t from, std::size_t to, std::size_t count = 1)
{
    if ((std::max(from, to) + 1) * count <= items.size()) {
        std::copy_n(items.begin() + from * count, count, items.begin() + to * count);
    }
}

BFVector3 ChooseVelocity(const BFParticleSettings& s, float speedChange)
{
    const float speed = s.mSpeed + speedChange;
    if (s.mShape == s.kDownwards) {
        return Vary({s.mSpeedVariation, s.mSpeedVariation, s.mSpeedVariation}) - BFVector3{0, 0, s.mSpeed};
    }
    if (s.mShape == s.kDirected && s.UsesAngles()) {
        const auto [sinPolar, cosPolar] = SinCos(s.mPolarAngle + Vary(s.mPolarVariation));
        const auto [sin, cos] = SinCos(s.mAzimuth + Vary(s.mAzimuthVariation));
        const BFVector3 change = Vary({speedChange, speedChange, speedChange});
        return s.mSpeed * BFVector3{sinPolar * cos * (1 + change.x), sinPolar * sin * (1 + change.y),
                                    cosPolar * (1 + change.z)};
    }
    if (s.mShape == s.kDirected) {
        BFVector3 direction = s.mDirection;
        if (s.mDirectionJitter != 0) {
            direction += Vary(0.05f) * s.mSpreadU;
            direction += Vary(0.05f) * s.mSpreadV;
        }
        return speed * direction.GetNormalized();
    }
    return s.mShape == s.kAllRound ? speed * Vary({1, 1, 1}).GetNormalized() : BFVector3();
}

} // namespace

struct BFParticleEmitter::Step {
    float time, age; // length of the step; age of the emitter
    bool collides;
    BFTransform frame;
};

// The channels of the mesh. Some are empty, depending on the kind of sprites.
struct BFParticleEmitter::Sprites {
    explicit Sprites(BFGeometry& shown)
        : geometry(shown), positions(shown.Get<kPositions>()), colours(shown.Get<kPackedColours>()),
          frames(shown.Get<kParticleFrames>()), sizes(shown.Get<kParticleSizes>()),
          spins(shown.Get<kParticleSpins>()), rotations(shown.Get<kParticleRotations>()),
          velocities(shown.Get<kParticleVelocities>())
    {
    }

    void SetTurn(std::uint32_t i, const Turn& turn)
    {
        if (i < spins.size()) {
            const auto [sin, cos] = SinCos(turn.angle);
            spins[i] = {cos, sin, spins[i].z};
        } else if (i < rotations.size()) {
            rotations[i] = GetRotation(turn.axis, turn.angle);
        }
    }

    void Show(std::uint32_t i, const Particle& particle, const BFParticleSettings& settings)
    {
        positions[i] = particle.position;
        Set(velocities, i, particle.velocity);
        const float size = settings.EvaluateSize(particle.age, particle.lifetime, particle.size);
        if (i < spins.size()) {
            spins[i].z = size;
        } else {
            Set(sizes, i, size);
        }
    }

    void CopyParticle(std::uint32_t from, std::uint32_t to)
    {
        Copy(positions, from, to);
        Copy(colours, from, to);
        Copy(frames, from, to);
        Copy(sizes, from, to);
        Copy(spins, from, to);
        Copy(rotations, from, to);
        Copy(velocities, from, to);
    }

    // Leaves out their sizes, as most sprites face the eye and have no depth.
    float GetReach(const BFVector3& centre, std::uint32_t count) const
    {
        float farthest = 0;
        for (const BFVector3& position : positions.first(count)) {
            farthest = std::max(farthest, BFVector3::DistanceSquared(centre, position));
        }
        return std::sqrt(farthest);
    }

    void MarkChanged()
    {
        for (const BFChannelType type : {kPositions, kPackedColours, kParticleFrames, kParticleSizes,
                                         kParticleSpins, kParticleRotations, kParticleVelocities}) {
            geometry.MarkChanged(type);
        }
    }

    BFGeometry& geometry;
    std::span<BFVector3> positions;
    std::span<std::uint32_t> colours;
    std::span<std::uint8_t> frames;
    std::span<float> sizes;
    std::span<BFVector3> spins; // cosine, sine and size
    std::span<BFMatrix3> rotations;
    std::span<BFVector3> velocities;
};

void BFParticleEmitter::Update(float time)
{
    const float now = MapTime(time);
    if (mLastTime < 0 || now == 0) {
        PlaceModelParticles();
        mLastTime = now;
        mUnspentTime = 0;
        mLastPosition = GetFrame().position;
        return;
    }
    if (now < mLastTime) {
        mLastTime = now; // the animation has restarted
        return;
    }
    const float pace = (mTimeSpanEnd - mTimeSpanStart) / (mTiming.end - mTiming.start);
    Step step = {(now - mLastTime) * pace, now * pace, false, GetFrame()};
    if (now - mLastTime < kShortestStep || !(step.time >= kShortestStep) || !std::isfinite(step.age)) {
        return;
    }
    if (mLastCollisionTime + mCollisionInterval <= time) {
        mLastCollisionTime = time;
        step.collides = true;
    }
    RemoveDead(step);
    if (mSpriteMesh) {
        UpdateSprites(step);
    } else if (mTriangleMesh) {
        UpdateTriangles(step);
    } else {
        UpdateModels(step);
    }
    mLastTime = now;
    mLastPosition = step.frame.position;
}

void BFParticleEmitter::RemoveDead(const Step& step)
{
    for (std::uint32_t i = 0; i < mAliveCount;) {
        const Particle& particle = mParticles[i];
        if (particle.age + step.time <= particle.lifetime) {
            ++i;
        } else {
            RemoveParticle(i); // the last particle takes its place
        }
    }
}

void BFParticleEmitter::RemoveParticle(std::uint32_t index)
{
    const std::uint32_t last = --mAliveCount;
    mParticles[index] = mParticles[last];
    if (mSpriteMesh) {
        Sprites(*mSpriteMesh->GetSubMesh(0)).CopyParticle(last, index);
    } else if (mTriangleMesh) {
        BFGeometry& geometry = *mTriangleMesh->GetSubMesh(0);
        Copy(geometry.Get<kPositions>(), last, index, 3);
        Copy(geometry.Get<kNormals>(), last, index, 3);
        Copy(geometry.Get<kPackedColours>(), last, index, 3);
        for (std::vector<BFVector2>& set : geometry.Get<kTextureSets>()) {
            Copy(std::span(set), last, index, 3);
        }
        Copy(geometry.Get<kTriangleCentres>(), last, index);
        Copy(geometry.Get<kParticleRotations>(), last, index);
        for (const BFChannelType type : {kPositions, kNormals, kPackedColours, kTextureSets}) {
            geometry.MarkChanged(type); // the other channels are marked in each update
        }
    } else if (index < mModels.size()) {
        std::swap(mModels[index], mModels[last]); // the next birth reuses the model
    }
}

bool BFParticleEmitter::Spin(Particle& particle, const Step& step) const
{
    float& angle = particle.turn.angle;
    angle += step.time * particle.spinSpeed;
    if (!(std::abs(angle) <= 2 * kBFPi)) {
        angle = WrapAngle(angle);
    }
    return particle.spinSpeed > 0;
}

void BFParticleEmitter::Fly(Particle& particle, const Step& step)
{
    const BFVector3 from = particle.position;
    particle.position += step.time * particle.velocity;
    float time = step.time;
    for (const std::shared_ptr<ParticleForce>& force : mForces) {
        force->Apply(from, particle.position, particle.velocity, time, step.age);
    }
}

// True if something touched the particle. Slow particles come to rest on level ground.
bool BFParticleEmitter::Collide(Particle& particle, const Step& step, BFVector3* ground)
{
    constexpr float kLevel = 0.77539814f, kSlow = 0.95f;
    bool isTouched = false;
    float time = step.time;
    for (const std::shared_ptr<ParticleForce>& collider : mColliders) {
        if (!collider->Apply(particle.from, particle.position, particle.velocity, time, step.age)) {
            continue;
        }
        isTouched = true;
        const BFVector3 normal = collider->GetContactNormal();
        if (ground && normal.z >= kLevel && particle.velocity.LengthSquared() <= kSlow * kSlow) {
            particle.velocity = {};
            particle.spinSpeed = 0;
            particle.isResting = true;
            *ground = normal;
        }
    }
    particle.from = particle.position;
    return isTouched;
}

void BFParticleEmitter::UpdateSprites(const Step& step)
{
    Sprites sprites(*mSpriteMesh->GetSubMesh(0));
    const bool followsFlight = !sprites.velocities.empty();
    for (std::uint32_t i = 0; i < mAliveCount; ++i) {
        Particle& particle = mParticles[i];
        if (!particle.isResting) {
            if (!followsFlight && Spin(particle, step)) {
                sprites.SetTurn(i, particle.turn);
            }
            Fly(particle, step);
            if (step.collides) {
                if (mCallback) {
                    mCallback(i, particle.from, particle.position, *this);
                }
                BFVector3 ground;
                Collide(particle, step, followsFlight ? nullptr : &ground);
                if (particle.isResting) {
                    Set(sprites.rotations, i, GetRotation({0, 0, 1}, ground));
                }
            }
        }
        sprites.Show(i, particle, *this);
        if (HasColourCurves()) {
            Set(sprites.colours, i, EvaluateColour(particle.age, particle.lifetime).ToARGB());
        } else if (i < sprites.colours.size()) { // only the alpha changes after birth
            const BFColor alpha = {0, 0, 0, EvaluateAlpha(particle.age, particle.lifetime)};
            sprites.colours[i] = (sprites.colours[i] & 0xFFFFFF) | alpha.ToARGB();
        }
        if (mAnimatesFrames) {
            Set(sprites.frames, i, EvaluateFrame(particle.age));
        }
        particle.age += step.time;
    }
    if (!HasTrails()) {
        const std::uint32_t count = CountBirths(step, mCapacity, mAliveCount);
        for (std::uint32_t i = 0; i < count; ++i) {
            AddSprite(sprites, MakeParticle(step, mSpreadsAlongPath ? float(i) / float(count) : 0),
                      step.frame);
        }
    }
    SetAliveCount(mAliveCount);
    if (HasTrails()) {
        UpdateTrails(sprites, step); // particles of trails are drawn from the next step on
    }
    sprites.MarkChanged();
    const BFVector3& centre = mSpriteMesh->GetWorld().position;
    mReach = sprites.GetReach(centre, mAliveCount);
    sprites.geometry.SetWorldSphere({centre, mReach});
}

void BFParticleEmitter::UpdateTriangles(const Step& step)
{
    BFGeometry& geometry = *mTriangleMesh->GetSubMesh(0);
    const std::span<BFVector3> vertices = geometry.Get<kPositions>();
    const std::span<BFVector3> centres = geometry.Get<kTriangleCentres>();
    const std::span<BFMatrix3> rotations = geometry.Get<kParticleRotations>();
    for (std::uint32_t i = 0; i < mAliveCount; ++i) {
        Particle& particle = mParticles[i];
        if (!particle.isResting) {
            if (Spin(particle, step)) {
                Set(rotations, i, GetRotation(particle.turn.axis, particle.turn.angle));
            }
            Fly(particle, step);
            if (step.collides) {
                if (mCallback) {
                    mCallback(i, particle.from, particle.position, *this);
                }
                BFVector3 ground;
                const bool isTouched = Collide(particle, step, &ground);
                if (particle.isResting && 3 * i + 2 < vertices.size()) { // lies flat
                    const BFVector3* corner = &vertices[3 * i];
                    const BFVector3 face = (corner[2] - corner[0]).Cross(corner[1] - corner[0]); // lit side
                    Set(rotations, i, GetRotation(face.GetNormalized(), ground));
                } else if (isTouched) { // tumbles
                    BFRandom& random = BFRandom::GetShared();
                    particle.turn.axis = {random.GetFloat(), random.GetFloat(), random.GetFloat()};
                    particle.turn.axis.Normalize();
                }
            }
            centres[i] = particle.position;
        }
        particle.age += step.time;
    }
    const std::uint32_t count = CountBirths(step, mCapacity, mAliveCount);
    for (std::uint32_t i = 0; i < count; ++i) {
        const Particle particle = MakeParticle(step, mSpreadsAlongPath ? float(i) / float(count) : 0);
        centres[mAliveCount] = particle.position;
        mParticles[mAliveCount++] = particle;
    }
    SetAliveCount(mAliveCount);
    geometry.MarkChanged(kTriangleCentres);
    geometry.MarkChanged(kParticleRotations);
}

void BFParticleEmitter::UpdateModels(const Step& step)
{
    PlaceModelParticles();
    for (std::uint32_t i = 0; i < mAliveCount; ++i) {
        Particle& particle = mParticles[i];
        Fly(particle, step);
        if (step.collides) {
            Collide(particle, step, nullptr);
        }
        Spin(particle, step);
        ShowModel(i);
        particle.age += step.time;
    }
    if (mEmissionEnabled) {
        for (std::uint32_t count = CountBirths(step, mCapacity, mAliveCount); count > 0; --count) {
            mParticles[mAliveCount] = MakeParticle(step, 0);
            ShowModel(mAliveCount++);
        }
    }
    SetAliveCount(mAliveCount);
    PropagateBounds();
}

void BFParticleEmitter::ShowModel(std::uint32_t index)
{
    if (BFGroupNode* model = index < mModels.size() ? mModels[index].Get() : nullptr) {
        const Particle& particle = mParticles[index];
        model->SetPosition(particle.position);
        // Models rotate in the opposite direction.
        model->SetOrientation(BFQuaternion().SetFromAxisAngle(particle.turn.axis, -particle.turn.angle));
        model->UpdateTransform();
    }
}

// Trails are left by invisible heads, which are born and fly like particles.
void BFParticleEmitter::UpdateTrails(Sprites& sprites, const Step& step)
{
    for (std::uint32_t i = 0; i < mHeadCount;) {
        if (mHeads[i].age + step.time <= mHeads[i].lifetime) {
            ++i;
        } else {
            mHeads[i] = mHeads[--mHeadCount];
        }
    }
    for (std::uint32_t i = 0; i < mHeadCount; ++i) {
        Particle& head = mHeads[i];
        const BFVector3 from = head.position;
        Fly(head, step);
        if (step.collides) {
            Collide(head, step, nullptr);
        }
        LeaveTrail(sprites, head, from, step);
        head.age += step.time;
    }
    for (std::uint32_t count = CountBirths(step, mHeadCapacity, mHeadCount); count > 0; --count) {
        mHeads[mHeadCount++] = MakeParticle(step, 0);
    }
}

void BFParticleEmitter::LeaveTrail(Sprites& sprites, const Particle& head, const BFVector3& from,
                                   const Step& step)
{
    const float interval = 1 / (15 * mTrailRate);
    const float sinceLast = std::fmod(head.age, interval);
    const BFVector3 place = from + (interval - sinceLast) / step.time * (head.position - from);
    const BFVector3 flight = mIsTrailDetached ? BFVector3() : -head.velocity;
    std::uint32_t count = ToParticleCount((sinceLast + step.time) / interval, mCapacity - mAliveCount);
    for (; count > 0; --count) {
        Particle particle;
        const float speed = mSpeed + StartLife(particle, step);
        particle.velocity =
            (1 - mTrailInheritance) * flight + mTrailInheritance * speed * Vary({1, 1, 1}).GetNormalized();
        StartSpin(particle);
        particle.position = particle.from = place + particle.age * particle.velocity;
        AddSprite(sprites, particle, step.frame);
    }
}

// Counts the births that are due. They spread the capacity evenly over the emission time.
std::uint32_t BFParticleEmitter::CountBirths(const Step& step, std::uint32_t capacity, std::uint32_t alive)
{
    const float span = mEmissionEnd - mEmissionStart;
    if (!(span > 0)) { // emission has been stopped
        mOwedCount = 0;
        return 0;
    }
    mUnspentTime += step.time;
    const bool beganBefore = step.age - mUnspentTime < mEmissionStart;
    const float time = beganBefore ? std::min(step.age, mEmissionEnd) - mEmissionStart
                                   : mUnspentTime - std::max(step.age - mEmissionEnd, 0.0f);
    constexpr float kRounding = 0.001f; // otherwise the last birth could be missing
    const std::uint32_t born = ToParticleCount(time / span * float(capacity) + kRounding, capacity);
    if (born != 0) { // carries the remainder over; otherwise low frame rates would emit fewer
        mUnspentTime = step.age < mEmissionEnd ? time - float(born) * span / float(capacity) : 0;
    }
    const std::uint32_t due = born + mOwedCount;
    const std::uint32_t count = std::min(due, capacity - alive);
    mOwedCount = due - count;
    return count;
}

// Returns the random change of the particle's speed.
float BFParticleEmitter::StartLife(Particle& particle, const Step& step) const
{
    particle.age = step.time - BFRandom::GetShared().GetFloat() * step.time;
    const float speedChange = Vary(mSpeedVariation);
    particle.lifetime = mLifetime + Vary(mLifetimeVariation);
    particle.size = mSize + Vary(mSizeVariation);
    return speedChange;
}

void BFParticleEmitter::StartSpin(Particle& particle) const
{
    const float period = mSpinPeriod * (1 + BFRandom::GetShared().GetFloat() * mSpinPeriodVariation);
    particle.spinSpeed = std::abs(period) >= 0.0001f ? 2 * kBFPi / period : 0;
    particle.turn.axis = mFixedOrientation ? mFixedAxis : Vary({1, 1, 1}).GetNormalized();
}

BFParticleEmitter::Particle BFParticleEmitter::MakeParticle(const Step& step, float pathShare) const
{
    Particle particle;
    const BFVector3 velocity = ChooseVelocity(*this, StartLife(particle, step));
    StartSpin(particle);
    const BFVector3 place = Vary(mSpawnBox / 2) + particle.age * velocity;
    particle.position = step.frame.position + step.frame.TransformVector(place) +
                        pathShare * (mLastPosition - step.frame.position);
    particle.velocity = step.frame.TransformVector(velocity);
    particle.from = particle.position;
    return particle;
}

void BFParticleEmitter::AddSprite(Sprites& sprites, const Particle& particle, const BFTransform& frame)
{
    const std::uint32_t i = mAliveCount++;
    mParticles[i] = particle;
    sprites.SetTurn(i, particle.turn);
    if (mFixedOrientation && particle.spinSpeed == 0) {
        Set(sprites.rotations, i, frame.rotation);
    }
    sprites.Show(i, particle, *this);
    Set(sprites.colours, i, EvaluateColour(particle.age, particle.lifetime).ToARGB());
    std::uint8_t picture = 0;
    if (!mAnimatesFrames && mFixedFrame != 0) {
        picture = std::uint8_t(mFixedFrame - 1);
    } else if (!mAnimatesFrames && mFrameCount != 0) {
        picture = std::uint8_t(BFRandom::GetShared().GetIntInRange(0, mFrameCount - 1));
    }
    Set(sprites.frames, i, picture);
}

void BFParticleEmitter::SpawnParticle(const Birth& birth)
{
    if (mAliveCount == mCapacity) {
        return;
    }
    Particle particle;
    particle.velocity = (mSpeed + Vary(mSpeedVariation)) * birth.direction;
    particle.lifetime = mLifetime + Vary(mLifetimeVariation);
    particle.size = mSize;
    StartSpin(particle);
    particle.turn = {birth.angle, birth.axis};
    particle.position = birth.position;
    if (birth.model && mAliveCount < mModels.size()) {
        mParticles[mAliveCount] = particle;
        BFRef<BFGroupNode>& model = mModels[mAliveCount];
        model = CreateSceneNode();
        model->AddChild(birth.model);
        model->SetParent(this); // until PlaceModelParticles
        ShowModel(mAliveCount++);
    } else {
        const BFTransform& frame = GetFrame();
        particle.position = particle.from = frame.position + frame.TransformVector(birth.position);
        particle.velocity = frame.TransformVector(particle.velocity);
        if (mSpriteMesh) {
            Sprites sprites(*mSpriteMesh->GetSubMesh(0));
            AddSprite(sprites, particle, frame);
        } else {
            if (mTriangleMesh) {
                mTriangleMesh->GetSubMesh(0)->Get<kTriangleCentres>()[mAliveCount] = particle.position;
            }
            mParticles[mAliveCount++] = particle;
        }
    }
    SetAliveCount(mAliveCount);
}
