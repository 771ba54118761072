#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector3.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/effects/SpriteMesh.h"

#include <iosfwd>
#include <memory>

class BFCamera;

// Rain or snow around the player. Each particle looks for its landing point first, so none falls through
// roofs.
class WeatherEffect {
public:
    enum Kind : std::int32_t { kNone = -1, kRain, kSnow };

    static std::unique_ptr<WeatherEffect> Create(std::int32_t kind); // null for none
    virtual ~WeatherEffect();

    Kind GetKind() const { return mKind; }
    void SetQuality(int level); // 0 to 3: the density
    virtual void SetDirection(const BFVector3&) {}
    void SetColour(const BFColor& colour) { mColour = colour; }
    const BFColor& GetColour() const { return mColour; }
    void Update(float seconds, const BFVector3& viewer, const BFCamera& camera);
    virtual void Draw(BFCamera& camera) = 0;
    virtual void Write(std::ostream& out) const;
    virtual void Read(std::istream& in);

protected:
    struct Particle {
        BFVector3 position, ground, drift; // drift: velocity
        BFVector2 spawn{};
        bool isFalling = false, splashes = false;
    };
    static constexpr int kLevels = 4;
    static constexpr float kHeight = 15; // above the player, where particles start

    WeatherEffect(Kind kind, const BFColor& colour, std::size_t count)
        : mKind(kind), mColour(colour), mWanted(count)
    {
    }
    int GetQuality() const { return mQuality; }
    std::vector<Particle>& GetParticles() { return mParticles; }
    const std::vector<Particle>& GetParticles() const { return mParticles; }
    void PlaceAnew() { mParticles.clear(); }

    virtual std::size_t GetMostParticles() const = 0; // depends on the quality setting
    // Finds where the particle lands and starts it at a random height above.
    virtual void Place(Particle& particle, const BFVector3& viewer) = 0;
    virtual void Land(Particle& particle, const BFVector3& viewer, const BFCamera& camera) = 0;
    virtual void Advance(float seconds, const BFVector3& viewer) = 0;

private:
    Kind mKind;
    BFColor mColour;
    int mQuality = 2;
    std::size_t mWanted; // number of particles to reach; low until the quality is set
    std::vector<Particle> mParticles;
    BFVector3 mLastViewer;
};

class RainEffect : public WeatherEffect {
public:
    RainEffect();
    const BFVector3& GetDirection() const { return mDirection; }
    float GetLensRate() const; // drops per second

    void SetDirection(const BFVector3& direction) override;
    void Draw(BFCamera& camera) override;
    void Write(std::ostream& out) const override;
    void Read(std::istream& in) override;

private:
    struct Splash {
        BFVector3 point;
        float size, angle;
    };
    struct Gust { // spray that the wind drives along
        BFVector3 point;
        float age;
    };

    std::size_t GetMostParticles() const override;
    void Place(Particle& particle, const BFVector3& viewer) override;
    void Land(Particle& particle, const BFVector3& viewer, const BFCamera& camera) override;
    void Advance(float seconds, const BFVector3& viewer) override;
    void AdvanceGusts(float seconds, const BFVector3& viewer);
    BFVector3 GetGustSpeed() const;
    void DrawGusts(BFCamera& camera);
    void DrawStreaks(const BFCamera& camera) const;

    BFVector3 mDirection = {0, 0, -1};
    std::vector<Splash> mSplashes;
    int mLandings = 0; // since the last splash
    std::vector<Gust> mGusts;
    float mGustsDue = 0;
    EffectFrames mSplashLook, mGustLook;
    SpriteMesh mSplashMesh, mGustMesh;
};

class SnowEffect : public WeatherEffect {
public:
    SnowEffect();
    void Draw(BFCamera& camera) override;

private:
    std::size_t GetMostParticles() const override;
    void Place(Particle& particle, const BFVector3& viewer) override;
    void Land(Particle& particle, const BFVector3& viewer, const BFCamera& camera) override;
    void Advance(float seconds, const BFVector3& viewer) override;

    float mNextDrift = 0; // seconds until all flakes change direction
    EffectFrames mLook;
    SpriteMesh mFlakes;
};
