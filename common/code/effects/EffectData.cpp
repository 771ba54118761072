/*
 * Describes the fields of each kind of effect twice: once for binary files and once for access by
 * name. ListFields passes the fields to a stream that reads or writes them, so one list serves
 * both directions and its order is the file format. GetParameters returns a fixed table of rows,
 * each of which can set or print one field as text; SetParameter and GetParameterString find the
 * row by name and run it on the definition.
 */
#include "common/code/effects/EffectData.h"

#include "common/code/core/BFBinaryExchange.h"

#include <cstdio>

// One field that can be reached by name. The name must be in lower case, since FindParameter
// lowers the name it looks for but not this one. A row works only on the type it was made for,
// which holds because it comes from the definition's own GetParameters.
struct EffectParameter {
    const char* name;
    void (*set)(BaseEffectData& definition, const BFString& value);
    BFString (*print)(const BaseEffectData& definition);
};

namespace {

void Parse(const BFString& text, float& value)
{
    // Text that doesn't start with a number gives 0 and isn't reported.
    value = float(std::atof(text.GetText()));
}
void Parse(const BFString& text, std::int32_t& value)
{
    value = std::atoi(text.GetText());
}
void Parse(const BFString& text, bool& value)
{
    value = text == "true";
}
void Parse(const BFString& text, BFColor& value) // missing numbers stay unchanged
{
    // Blanks separate the numbers, as a comma would end the piece in SetParametersFromText. The
    // text "1 0.5" changes just red and green.
    std::sscanf(text.GetText(), "%f %f %f %f", &value.red, &value.green, &value.blue, &value.alpha);
}

BFString Print(float value)
{
    // Three decimals, so 3 prints as 3.000 and finer differences are lost.
    return BFString::FormatFloat(value, 0, 3);
}
BFString Print(std::int32_t value)
{
    return std::to_string(value);
}
BFString Print(bool value)
{
    return value ? "true" : "false";
}
BFString Print(const BFColor& value)
{
    return Print(value.red) + " " + Print(value.green) + " " + Print(value.blue) + " " + Print(value.alpha);
}

// Needs no body: it just lets decltype work out which type a member belongs to.
template <class Data, class T> Data GetOwner(T Data::*);

template <auto kMember> constexpr EffectParameter Row(const char* name)
{
    using Data = decltype(GetOwner(kMember));
    // The lambdas capture nothing, so they turn into plain function pointers; the member is built
    // in as a template argument. Its type picks the overloads of Parse and Print, so a field of a
    // new type needs one of each.
    return {name,
            [](BaseEffectData& definition, const BFString& value) {
                Parse(value, static_cast<Data&>(definition).*kMember);
            },
            [](const BaseEffectData& definition) {
                return Print(static_cast<const Data&>(definition).*kMember);
            }};
}

// Removes blanks at both ends, but leaves a text of blanks alone unchanged.
BFString TrimBlanks(std::string_view text)
{
    const std::size_t first = text.find_first_not_of(' ');
    // For " 0.5 " first is 1 and the last other character is at 3, so 3 + 1 - 1 = 3 characters
    // remain.
    return first == text.npos ? text : text.substr(first, text.find_last_not_of(' ') + 1 - first);
}

} // namespace

const char* BaseEffectData::GetParameterName(int index) const
{
    return 0 <= index && index < GetParameterCount() ? GetParameters()[std::size_t(index)].name : "";
}

const EffectParameter* BaseEffectData::FindParameter(const BFString& name) const
{
    BFString key = name;
    key.MakeLower();
    const std::span<const EffectParameter> all = GetParameters();
    // View makes this a comparison of characters, not of pointers. The rows are static, so the
    // result outlives the call.
    const auto found = std::ranges::find(all, key.View(), &EffectParameter::name);
    return found == all.end() ? nullptr : &*found;
}

bool BaseEffectData::SetParameter(const BFString& name, const BFString& value)
{
    const EffectParameter* const parameter = FindParameter(name);
    if (!parameter) {
        BFErrorRecord("BaseEffectData::SetParameter", 73) << "Unknown param: " << name << '\n';
        return false;
    }
    parameter->set(*this, value);
    return true;
}

bool BaseEffectData::GetParameterString(const BFString& name, BFString& text) const
{
    const EffectParameter* const parameter = FindParameter(name);
    if (!parameter) {
        BFErrorRecord("BaseEffectData::GetParameterString", 74) << "Unknown param: " << name << '\n';
        return false;
    }
    text = parameter->print(*this);
    return true;
}

void SetParametersFromText(BaseEffectData& definition, const BFString& text)
{
    std::string_view rest = text;
    // Each round drops everything through the next comma, so the first drops the effect's name,
    // and a text without a comma sets nothing. When a name appears twice, the later value stays.
    for (std::size_t comma = rest.find(','); comma != rest.npos; comma = rest.find(',')) {
        rest.remove_prefix(comma + 1);
        // Without a further comma this is the whole rest. In "smoke, DELAY = 0.5 " the piece is "
        // DELAY = 0.5 ", which is split at its first equals sign and trimmed on both sides.
        const std::string_view piece = rest.substr(0, rest.find(','));
        if (const std::size_t equals = piece.find('='); equals != piece.npos) {
            definition.SetParameter(TrimBlanks(piece.substr(0, equals)),
                                    TrimBlanks(piece.substr(equals + 1)));
        }
    }
}

void BaseEffectData::ListHead(BFBinaryExchange& stream, std::uint32_t version)
{
    stream(mName, mIsShared);
    // Version 1 has no such field, and mExtra then stays -1.
    if (version >= 2) {
        stream(mExtra);
    }
}

void SpeedEffectData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    // Files hold the delay before the speed, unlike the declaration and the parameter rows.
    stream(mAsset, mScale, mDelay, mSpeed, mFlag);
}

std::span<const EffectParameter> SpeedEffectData::GetParameters() const
{
    using D = SpeedEffectData;
    // Static, as the returned span merely points to it. The order gives the indexes for
    // GetParameterName.
    static constexpr std::array kRows = {Row<&D::mScale>("scale"), Row<&D::mSpeed>("speed"),
                                         Row<&D::mDelay>("delay")};
    return kRows;
}

void BillboardEffectData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    stream(mModel, mTexture, mScale, mDelay);
}

std::span<const EffectParameter> BillboardEffectData::GetParameters() const
{
    using D = BillboardEffectData;
    static constexpr std::array kRows = {Row<&D::mScale>("scale"), Row<&D::mDelay>("delay")};
    return kRows;
}

void DecalEffectData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    stream(mTexture, mWidth, mHeight, mNearPlane, mFarPlane, mFlags, mSettings, mDelay);
}

std::span<const EffectParameter> DecalEffectData::GetParameters() const
{
    using D = DecalEffectData;
    static constexpr std::array kRows = {Row<&D::mWidth>("width"), Row<&D::mHeight>("height"),
                                         Row<&D::mNearPlane>("nearplane"), Row<&D::mFarPlane>("farplane"),
                                         Row<&D::mDelay>("delay")};
    return kRows;
}

void EffectProjectionData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    stream(mTexture, mWidth, mHeight, mNearPlane, mFarPlane, mFlags, mSettings);
}

std::span<const EffectParameter> EffectProjectionData::GetParameters() const
{
    using D = EffectProjectionData;
    // The delay can be set by name although ListFields leaves it out.
    static constexpr std::array kRows = {Row<&D::mWidth>("width"), Row<&D::mHeight>("height"),
                                         Row<&D::mNearPlane>("nearplane"), Row<&D::mFarPlane>("farplane"),
                                         Row<&D::mDelay>("delay")};
    return kRows;
}

void LightHaloEffectData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    stream(mTexture, mBaseScale, mMaxScale, mColor, mDelay);
    // ReadBin rejects version 0, so the files that it accepts have this field.
    if (version >= 1) {
        stream(mIsOriented);
    }
}

std::span<const EffectParameter> LightHaloEffectData::GetParameters() const
{
    using D = LightHaloEffectData;
    static constexpr std::array kRows = {Row<&D::mBaseScale>("basescale"), Row<&D::mMaxScale>("maxscale"),
                                         Row<&D::mColor>("color"), Row<&D::mDelay>("delay")};
    return kRows;
}

void ParticleEffectData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    stream(mEmitter, mScale, mDelay, mWidth, mLength, mIsLooping, mDuration, mGrow, mFade);
    // Up to version 4 a byte sits here that has no field. It must still be taken, or the flags
    // after it would be read one byte too early.
    if (version <= 4) {
        std::uint8_t unused = 0;
        stream(unused);
    }
    stream(mHasPointForce, mHasWind, mCollides);
    // Later fields are read only from files that have them: a version 5 file sets the respawn
    // fields, but mMaxDrawDistance keeps 1000 and mElasticity 0. A new field needs its own check
    // here and a higher kNewestVersion.
    if (version >= 3) {
        stream(mLightKind, mLightValue);
    }
    if (version >= 5) {
        stream(mRespawnCount, mRespawnMinTime, mRespawnMaxTime);
    }
    if (version >= 6) {
        stream(mMaxDrawDistance, mOnlyUpdateWhenVisible);
    }
    if (version >= 7) {
        stream(mElasticity);
    }
}

std::span<const EffectParameter> ParticleEffectData::GetParameters() const
{
    using D = ParticleEffectData;
    // The looping, force, wind and collision flags and the light have no rows, so text can't
    // change them.
    static constexpr std::array kRows = {Row<&D::mScale>("scale"),
                                         Row<&D::mWidth>("width"),
                                         Row<&D::mLength>("length"),
                                         Row<&D::mDuration>("duration"),
                                         Row<&D::mGrow>("grow"),
                                         Row<&D::mFade>("fade"),
                                         Row<&D::mDelay>("delay"),
                                         Row<&D::mRespawnCount>("respawncount"),
                                         Row<&D::mRespawnMinTime>("respawnmintime"),
                                         Row<&D::mRespawnMaxTime>("respawnmaxtime"),
                                         Row<&D::mMaxDrawDistance>("maxdrawdistance"),
                                         Row<&D::mOnlyUpdateWhenVisible>("onlyupdatewhenvisible"),
                                         Row<&D::mElasticity>("elasticity")};
    return kRows;
}

void ProjectileEffectData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    // The color lies between scale and speed in files, while its row comes after speed.
    stream(mTexture, mScale, mColor, mSpeed, mDelay);
}

std::span<const EffectParameter> ProjectileEffectData::GetParameters() const
{
    using D = ProjectileEffectData;
    static constexpr std::array kRows = {Row<&D::mScale>("scale"), Row<&D::mSpeed>("speed"),
                                         Row<&D::mColor>("color"), Row<&D::mDelay>("delay")};
    return kRows;
}

void SpeedProjectionData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    // Here the speed precedes the delay, the reverse of SpeedEffectData.
    stream(mTexture, mWidth, mHeight, mNearPlane, mFarPlane, mSpeed, mDelay, mFlag, mSettings);
}

std::span<const EffectParameter> SpeedProjectionData::GetParameters() const
{
    using D = SpeedProjectionData;
    static constexpr std::array kRows = {Row<&D::mWidth>("width"),         Row<&D::mHeight>("height"),
                                         Row<&D::mNearPlane>("nearplane"), Row<&D::mFarPlane>("farplane"),
                                         Row<&D::mSpeed>("speed"),         Row<&D::mDelay>("delay")};
    return kRows;
}

void ScaleSpeedEffectData::ListFields(BFBinaryExchange& stream, std::uint32_t version)
{
    ListHead(stream, version);
    stream(mTexture, mScale, mSpeed, mDelay);
}

std::span<const EffectParameter> ScaleSpeedEffectData::GetParameters() const
{
    using D = ScaleSpeedEffectData;
    static constexpr std::array kRows = {Row<&D::mScale>("scale"), Row<&D::mSpeed>("speed"),
                                         Row<&D::mDelay>("delay")};
    return kRows;
}
