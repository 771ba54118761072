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

// The definition of an effect. Times are in seconds here, but in milliseconds in running effects. Parameters
// can be changed by name, so that each use may vary the effect.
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
    std::int32_t mExtra = -1;         // unused, but part of the file format
    std::int32_t mResourceIndex = -1; // index of its resources in the effect manager; -1: not prepared

protected:
    virtual std::span<const EffectParameter> GetParameters() const { return {}; }
    void ListHead(BFBinaryExchange& stream, std::uint32_t version);

private:
    const EffectParameter* FindParameter(const BFString& name) const; // ignores case
};

// Sets parameters from a text such as "pipe_steam,scale=2, delay=0.5", ignoring all before the first comma.
void SetParametersFromText(BaseEffectData& definition, const BFString& text);

// ListFields lists the fields of a record, as files of the given version store them.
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
    float mDelay = 0; // not stored in files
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

    BFString mEmitter = "unset"; // a model file that contains a particle emitter
    float mScale = 1, mDelay = 0;
    float mWidth = 0, mLength = 0; // area where particles spawn; 0: as set in the emitter
    std::uint8_t mIsLooping = 0;   // runs until it is stopped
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
    EffectDataKind mKind = EffectDataKind::None; // None until the definition is found
    std::uint32_t mIndex = 0;                    // among the definitions of its kind
};

// Several effects at once. A bullet creates the composite that lists the material it hits.
struct CompositeEffectData : BaseEffectData {
    CompositeEffectData() : BaseEffectData(EffectDataKind::Composite) {}

    BFArray<std::int32_t> mTypes; // surface materials; files hold their codes
    BFArray<CompositeEffectPart> mParts;
};
