#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFColor.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <span>

class BFBinaryExchange;
struct EffectParameter;

enum class EffectDataKind : std::uint32_t {
    Speed,
    Billboard,
    Decal,
    Projection,
    LightHalo,
    Particle,
    Projectile,
    SpeedProjection,
    ScaleSpeed,
    Composite,
    None
};

// What an effect looks like and how long it lasts: times are seconds here, and milliseconds once it runs.
// Parameters can be changed by name, so that whoever asks for an effect may vary it.
struct BaseEffectData {
    explicit BaseEffectData(EffectDataKind kind = EffectDataKind::None) : mKind(kind) {}
    virtual ~BaseEffectData() = default;

    int GetParameterCount() const { return int(GetParameters().size()); }
    const char* GetParameterName(int index) const; // "" when there is none
    bool SetParameter(const BFString& name, const BFString& value);
    bool GetParameterString(const BFString& name, BFString& text) const;

    BFString mName = "none";
    std::uint8_t mIsShared = 0; // stays prepared from one mission to the next
    EffectDataKind mKind;
    std::int32_t mExtra = -1;         // from file to file
    std::int32_t mResourceIndex = -1; // of what the effect manager has prepared for it

protected:
    virtual std::span<const EffectParameter> GetParameters() const { return {}; }
    void ListHead(BFBinaryExchange& stream, std::uint32_t version);

private:
    const EffectParameter* FindParameter(const BFString& name) const; // in any letter case
};

// "pipe_steam,scale=2, delay=0.5": changes what stands behind the first comma.
void SetParametersFromText(BaseEffectData& definition, const BFString& text);

// Each kind lists the fields of its record, as files of the version have them.
struct SpeedEffectData : BaseEffectData {
    SpeedEffectData() : BaseEffectData(EffectDataKind::Speed) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mAsset = "unset";
    float mScale = 1, mSpeed = 1, mDelay = 0;
    std::uint8_t mFlag = 0;

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct BillboardEffectData : BaseEffectData {
    BillboardEffectData() : BaseEffectData(EffectDataKind::Billboard) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mModel = "sphere_billboard.qob", mTexture = "unset";
    float mScale = 1, mDelay = 0;

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct DecalEffectData : BaseEffectData {
    DecalEffectData() : BaseEffectData(EffectDataKind::Decal) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mTexture = "unset";
    float mWidth = 1, mHeight = 1, mNearPlane = 0.1f, mFarPlane = 10, mDelay = 0;
    std::array<std::uint8_t, 3> mFlags{};
    std::array<std::int32_t, 3> mSettings{2, 1, 1};

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct EffectProjectionData : BaseEffectData {
    EffectProjectionData() : BaseEffectData(EffectDataKind::Projection) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mTexture = "unset";
    float mWidth = 1, mHeight = 1, mNearPlane = 0.1f, mFarPlane = 10;
    float mDelay = 0; // files don't hold it
    std::array<std::uint8_t, 2> mFlags{};
    std::array<std::int32_t, 3> mSettings{1, 1, 1};

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct LightHaloEffectData : BaseEffectData {
    LightHaloEffectData() : BaseEffectData(EffectDataKind::LightHalo) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mTexture = "unset";
    float mBaseScale = 1, mMaxScale = 10;
    BFColor mColor;
    float mDelay = 0;
    std::uint8_t mIsOriented = 0;

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct ParticleEffectData : BaseEffectData {
    ParticleEffectData() : BaseEffectData(EffectDataKind::Particle) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mEmitter = "unset"; // a model file that holds one
    float mScale = 1, mDelay = 0;
    float mWidth = 0, mLength = 0; // of where particles are born; 0: as the emitter has them
    std::uint8_t mIsLooping = 0;   // until somebody stops it
    float mDuration = 0, mGrow = 0, mFade = 0;
    std::uint8_t mHasPointForce = 0, mHasWind = 0, mCollides = 0;
    std::int32_t mLightKind = 0;
    std::uint32_t mLightValue = 0;
    std::int32_t mRespawnCount = 0;
    float mRespawnMinTime = 0, mRespawnMaxTime = 0;
    float mMaxDrawDistance = 1000;
    bool mOnlyUpdateWhenVisible = false;
    float mElasticity = 0;

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct ProjectileEffectData : BaseEffectData {
    ProjectileEffectData() : BaseEffectData(EffectDataKind::Projectile) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mTexture = "unset";
    float mScale = 1, mSpeed = 1, mDelay = 0;
    BFColor mColor;

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct SpeedProjectionData : BaseEffectData {
    SpeedProjectionData() : BaseEffectData(EffectDataKind::SpeedProjection) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mTexture = "unset";
    float mWidth = 1, mHeight = 1, mNearPlane = 0.1f, mFarPlane = 10, mSpeed = 1, mDelay = 0;
    std::uint8_t mFlag = 0;
    std::array<std::int32_t, 3> mSettings{2, 0, 1};

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct ScaleSpeedEffectData : BaseEffectData {
    ScaleSpeedEffectData() : BaseEffectData(EffectDataKind::ScaleSpeed) {}
    void ListFields(BFBinaryExchange& stream, std::uint32_t version);

    BFString mTexture = "unset";
    float mScale = 1, mSpeed = 1, mDelay = 0;

protected:
    std::span<const EffectParameter> GetParameters() const override;
};

struct CompositeEffectPart {
    BFString mName = "none";
    BFVector3 mOffset;
    EffectDataKind mKind = EffectDataKind::None; // until the definition is found
    std::uint32_t mIndex = 0;                    // among those of its kind
};

// Several effects at once, and what bullets make on some materials.
struct CompositeEffectData : BaseEffectData {
    CompositeEffectData() : BaseEffectData(EffectDataKind::Composite) {}

    BFArray<std::int32_t> mTypes; // surface materials; in files their codes
    BFArray<CompositeEffectPart> mParts;
};
