#include "common/code/animation/FloatCurve.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>

namespace {

// A Bezier segment between two keys. Tangents are in hundredths.
float Bezier(const FloatCurve::Key& from, const FloatCurve::Key& to, float t)
{
    const float third = (to.time - from.time) / 3;
    const float p0 = 100 * from.value, p1 = p0 + third * from.outTangent;
    const float p3 = 100 * to.value, p2 = p3 + third * to.inTangent;
    const float s = 1 - t;
    const float value = s * s * s * p0 + 3 * s * s * t * p1 + 3 * s * t * t * p2 + t * t * t * p3;
    return std::clamp(value / 100, 0.0f, 1.0f);
}

} // namespace

std::optional<float> FloatCurve::Evaluate(float time) const
{
    if (mKeys.empty()) {
        return std::nullopt;
    }
    const Key& first = mKeys.front();
    if (!(time > first.time)) {
        return first.value == 0 ? std::nullopt : std::optional(first.value);
    }
    if (!(time < mKeys.back().time)) {
        return mKeys.back().value;
    }
    const auto next = std::ranges::lower_bound(mKeys, time, {}, &Key::time);
    if (next->time == time) {
        return next->value;
    }
    const Key& key = *std::prev(next);
    const float t = (time - key.time) / (next->time - key.time);
    return mKind == kHermite ? Bezier(key, *next, t) : (1 - t) * key.value + t * next->value;
}

bool FloatCurve::ReadBin(std::istream& in)
{
    ReadBytes(in, mKind);
    ReadBytes(in, mLoop);
    ReadBytes(in, mTargetIndex);
    if (mKind != kLinear && mKind != kHermite) {
        return false;
    }
    SetKeyCount(ReadCount(in, mKind == kHermite ? 16 : 8));
    for (Key& key : mKeys) {
        ReadBytes(in, key.time);
        if (mKind == kHermite) {
            ReadBytes(in, key.inTangent);
            ReadBytes(in, key.outTangent);
        }
        ReadBytes(in, key.value);
    }
    return bool(in);
}

void FloatCurve::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mKind);
    WriteBytes(out, mLoop);
    WriteBytes(out, mTargetIndex);
    WriteBytes(out, std::uint32_t(mKeys.size()));
    for (const Key& key : mKeys) {
        WriteBytes(out, key.time);
        if (mKind == kHermite) {
            WriteBytes(out, key.inTangent);
            WriteBytes(out, key.outTangent);
        }
        WriteBytes(out, key.value);
    }
}
