#include "tools/makedata/people/TubeRings.h"

#include <cmath>

PlacedBone FindBone(const BFString& text, bool isRight)
{
    std::string name = text.GetText();
    if (isRight && name.starts_with("l_")) {
        name[0] = 'r';
    }
    return {FindBodyBone(name), isRight ? -1.0f : 1.0f};
}

BFVector3 Turn(const PlacedBone& bone, const BFVector3& way)
{
    return GetRestPose()[std::size_t(bone.bone)].rotation.Rotate({way.x, bone.side * way.y, way.z});
}

BFVector3 Place(const PlacedBone& bone, const BFVector3& at)
{
    return GetRestPose()[std::size_t(bone.bone)].translation + Turn(bone, at);
}

namespace {

float GetDistance(const PlacedRing& a, const PlacedRing& b)
{
    return std::hypot(BFVector3::Distance(a.middle, b.middle), (a.form.x - b.form.x) / 2,
                      (a.form.y - b.form.y) / 2);
}

// A monotone cubic curve between two rings: it bends like the rings around them but never overshoots.
class RingCurve {
public:
    RingCurve(const Rings& rings, std::size_t first) : mRings(rings), mFirst(first) {}

    PlacedRing Get(float part) const
    {
        const PlacedRing &from = mRings[mFirst], &to = mRings[mFirst + 1];
        PlacedRing ring = {from.bone, Bend(&PlacedRing::middle, part), Bend(&PlacedRing::form, part),
                           std::lerp(from.down, to.down, part)};
        ring.bone = IsBeyondJoint(from, to, ring.middle, part) ? to.bone : from.bone;
        return ring;
    }

private:
    static bool IsBeyondJoint(const PlacedRing& from, const PlacedRing& to, const BFVector3& middle,
                              float part)
    {
        const bool isDown = kBodyJoints[std::size_t(to.bone)].parent == from.bone;
        if (!isDown && kBodyJoints[std::size_t(from.bone)].parent != to.bone) {
            return part > 0.5f;
        }
        const BFVector3& joint = GetRestPose()[std::size_t(isDown ? to.bone : from.bone)].translation;
        return (middle - joint).Dot(to.middle - from.middle) > 0;
    }

    BFVector3 GetSlope(BFVector3 PlacedRing::* value, std::size_t ring) const
    {
        const auto getRise = [&](std::size_t a) {
            return (mRings[a + 1].*value - mRings[a].*value) /
                   std::max(mRings[a + 1].down - mRings[a].down, 1e-5f);
        };
        const BFVector3 before = getRise(ring > 0 ? ring - 1 : 0),
                        after = getRise(std::min(ring, mRings.size() - 2));
        const auto mix = [](float a, float b) { return a * b <= 0 ? 0 : 2 * a * b / (a + b); };
        return {mix(before.x, after.x), mix(before.y, after.y), mix(before.z, after.z)};
    }

    BFVector3 Bend(BFVector3 PlacedRing::* value, float t) const
    {
        const PlacedRing &from = mRings[mFirst], &to = mRings[mFirst + 1];
        const float length = to.down - from.down, left = 1 - t, whole = t * t * (3 - 2 * t);
        return (1 - whole) * (from.*value) + whole * (to.*value) +
               length * t * left * (left * GetSlope(value, mFirst) - t * GetSlope(value, mFirst + 1));
    }

    const Rings& mRings;
    std::size_t mFirst;
};

Rings AddRingsBetween(const Rings& rings, float distance)
{
    Rings all;
    for (std::size_t i = 0; i + 1 < rings.size(); ++i) {
        const int count = std::max(1, int(std::lround((rings[i + 1].down - rings[i].down) / distance)));
        for (int part = 0; part < count; ++part) {
            all.push_back(part == 0 ? rings[i] : RingCurve(rings, i).Get(float(part) / float(count)));
        }
    }
    all.push_back(rings.back());
    return all;
}

} // namespace

Rings PlaceRings(const Tube& tube, int level, bool isRight)
{
    Rings rings;
    std::vector<bool> isNearby;
    for (const TubeRing& ring : tube.mRings.Items()) {
        const PlacedBone bone = FindBone(ring.mBone, isRight);
        const float square = ring.mSquare < 0 ? tube.mSquare : ring.mSquare;
        PlacedRing placed = {bone.bone, Place(bone, ring.mAt), {ring.mDeep, ring.mWide, square}, 0};
        placed.down = rings.empty() ? 0 : rings.back().down + GetDistance(rings.back(), placed);
        rings.push_back(placed);
        isNearby.push_back(ring.mIsNearby);
    }
    if (level == 0) {
        return tube.mFine > 0 ? AddRingsBetween(rings, tube.mFine) : rings;
    }
    Rings few;
    for (std::size_t i = 0; i < rings.size(); ++i) {
        if (!isNearby[i]) {
            few.push_back(rings[i]);
        }
    }
    for (std::size_t i = 1; i + 1 < few.size() && level >= 2; ++i) {
        few.erase(few.begin() + std::ptrdiff_t(i)); // every other ring
    }
    return few;
}
