/*
 * Turns the settings of an emitter into the look of a particle at a given age. ReadProperties and
 * UseImage prepare the frame fields, in that order, because the second divides by values the first
 * may set. The Evaluate methods then change nothing and depend only on the settings and their
 * arguments. Colour and alpha share one blending scheme but have separate curves and keys.
 */
#include "common/code/scene/particles/BFParticleSettings.h"

#include "common/code/core/BFBProperties.h"
#include "common/code/render/material/BFPCStateWords.h"

#include <cstdlib>

namespace {

struct Mix { // shares of the colours; the main colour has the rest
    float birth = 0, death = 0;

    float operator()(float atBirth, float between, float atDeath) const
    {
        return birth * atBirth + (1 - birth - death) * between + death * atDeath;
    }
};

// The keys are fractions of the lifetime. With keys 0.25, 0.5 and 0.75, a life of 0.375 under
// kPassThrough gives a birth share of (0.5 - 0.375) / 0.25 = 0.5. The comparisons also guard the
// divisions: if two keys coincide, the branch that divides by their difference is not reached.
Mix MixByKeys(BFParticleSettings::Curve curve, float age, float first, float second, float third)
{
    const float life = std::min(age, 1.0f); // particles may be born older than their lifetime
    // A first key of 0 skips the first division, and a second key of 1 skips the other, since life
    // is at most 1.
    if (curve == BFParticleSettings::kStayBetween) {
        return {life < first ? (first - life) / first : 0,
                life > second ? (life - second) / (1 - second) : 0};
    }
    if (curve == BFParticleSettings::kPassThrough) {
        if (life < second) {
            return {life < first ? 1 : (second - life) / (second - first), 0};
        }
        return {0, life < third ? (life - second) / (third - second) : 1};
    }
    // No shares for birth or death, so the main colour applies in full.
    return {};
}

} // namespace

void BFParticleSettings::SetEmissionDirection(const BFVector3& direction)
{
    constexpr BFVector3 kX = {1, 0, 0}, kY = {0, 1, 0}, kZ = {0, 0, 1};
    mDirection = direction.GetNormalized();
    const auto [x, y, z] = direction;
    // Compares signed components. Ties matter: (1, 1, 0) fails both tests and takes the last
    // branch, which gives z and x.
    if (z > x && z > y) {
        mSpreadU = kX, mSpreadV = kY;
    } else if (x >= z && x > y) {
        mSpreadU = kY, mSpreadV = kZ;
    } else {
        mSpreadU = kZ, mSpreadV = kX;
    }
}

// Overwrites the stored colours, so repeated calls multiply: tinting twice by 0.5 leaves a
// quarter.
void BFParticleSettings::TintColours(const BFColor& factor)
{
    for (BFColor* colour : {&mMainColour, &mBirthColour, &mDeathColour}) {
        *colour = {colour->red * factor.red, colour->green * factor.green, colour->blue * factor.blue,
                   colour->alpha * factor.alpha};
    }
}

void BFParticleSettings::ReadProperties()
{
    // A missing key leaves its field as it was. The value ends at the line break and is copied
    // into a string because the converters need a terminating null. Text that is not a number
    // converts to 0.
    const auto read = [text = mPropertyText.View()](std::string_view key, auto convert, auto& field) {
        if (const std::size_t place = text.find(key); place != text.npos) {
            const std::string_view rest = text.substr(place + key.size());
            const std::string value(rest.substr(0, rest.find('\n')));
            field = std::remove_reference_t<decltype(field)>(convert(value.c_str()));
        }
    };
    const auto toInt = [](const char* text) { return std::strtol(text, nullptr, 10); };
    read("numberOfFrames=", toInt, mFrameCount);
    read("numberOfFramesPerRow=", toInt, mFramesPerRow);
    read("frameAspect=", std::atof, mFrameAspect);
    read("fixedframe=", toInt, mFixedFrame);
    read("selflit=", toInt, mIsSelfLit);
}

void BFParticleSettings::UseImage(const BFBProperties& image, std::uint32_t width, std::uint32_t height)
{
    mIsSelfLit = mIsSelfLit || image.mDestBlend == BFPCStateWords::kOne;
    // Without both counts there are no frames; returning here also avoids dividing by zero below.
    if (mFrameCount == 0 || mFramesPerRow == 0) {
        mFrameCount = mFramesPerRow = 0;
        return;
    }
    mAnimatesFrames = image.mFlags[BFBProperties::kIsAnimated];
    if (mAnimatesFrames) {
        mFramePeriod = image.mFramePeriod;
        // An unknown mode from the image keeps the current one.
        mFrameMode = image.mAnimationMode <= kOnce ? FrameMode(image.mAnimationMode) : mFrameMode;
    }
    mFrameSize.x = 1 / float(mFramesPerRow);
    // The aspect is width over height. A quarter of a 256 by 128 texture is 64 pixels wide, so an
    // aspect of 1 makes it 64 high, or 0.5 of the height.
    mFrameSize.y = float(width) / float(height) * mFrameSize.x / mFrameAspect;
}

float BFParticleSettings::EvaluateAlpha(float age, float lifetime) const
{
    // Also taken by curve values outside the enumeration. At 3 of 4 seconds, 0.25 of the life is
    // left and alpha is 0.5.
    if (mAlphaCurve != kStayBetween && mAlphaCurve != kPassThrough) {
        const float left = (lifetime - age) / lifetime;
        return left < 0.5f ? 2 * left : mMainColour.alpha;
    }
    const Mix mix = MixByKeys(mAlphaCurve, age / lifetime, mKeys[0].alpha, mKeys[1].alpha, mKeys[2].alpha);
    return mix(mBirthColour.alpha, mMainColour.alpha, mDeathColour.alpha);
}

BFColor BFParticleSettings::EvaluateColour(float age, float lifetime) const
{
    const Mix mix =
        MixByKeys(mColourCurve, age / lifetime, mKeys[0].colour, mKeys[1].colour, mKeys[2].colour);
    return {mix(mBirthColour.red, mMainColour.red, mDeathColour.red),
            mix(mBirthColour.green, mMainColour.green, mDeathColour.green),
            mix(mBirthColour.blue, mMainColour.blue, mDeathColour.blue), EvaluateAlpha(age, lifetime)};
}

float BFParticleSettings::EvaluateSize(float age, float lifetime, float size) const
{
    // Growth wins where the two phases overlap. As both comparisons are strict, a grow or shrink
    // time of 0 skips its phase and its division.
    if (age < mGrowTime) {
        return size * age / mGrowTime;
    }
    const float left = std::max(lifetime - age, 0.0f);
    return left < mShrinkTime ? size * left / mShrinkTime : size;
}

std::uint8_t BFParticleSettings::EvaluateFrame(float age) const
{
    const float turns = age / mFramePeriod;
    const float rest = turns - std::floor(turns);
    // Treats a count of 0 as 1, since the unsigned subtraction would otherwise wrap round.
    const std::uint32_t last = std::max<std::uint32_t>(mFrameCount, 1) - 1;
    if (mFrameMode == kOnce && turns >= 1) {
        return std::uint8_t(last);
    }
    // The clamp keeps the frame in range and turns NaN, which a period of 0 can produce, into 0.
    const std::uint32_t frame = ToParticleCount(rest * float(mFrameCount), last);
    // Odd turns run backwards: with 4 frames, turn 1.6 gives frame 2 from the start, mirrored to
    // 1.
    const bool isOnTheWayBack = mFrameMode == kPingPong && std::fmod(turns, 2.0f) >= 1;
    return std::uint8_t(isOnTheWayBack ? last - frame : frame);
}
