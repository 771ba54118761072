#include "tools/makedata/people/Gait.h"

#include "tools/makedata/Hills.h"

#include <algorithm>
#include <cmath>

constinit const Form<Gait> Gait::kForm = {
    .fields{
        {"way", Into<&Gait::mWay>},
        {"speed", Into<&Gait::mSpeed>},
        {"turn", Into<&Gait::mTurn>},
        {"seconds", Into<&Gait::mSeconds>},
        {"ground", Into<&Gait::mGround>},
        {"width", Into<&Gait::mWidth>},
        {"lift", Into<&Gait::mLift>},
        {"strike", Into<&Gait::mStrike>},
        {"push", Into<&Gait::mPush>},
        {"kick", Into<&Gait::mKick>},
        {"height", Into<&Gait::mHeight>},
        {"bob", Into<&Gait::mBob>},
        {"lean", Into<&Gait::mLean>},
        {"hunch", Into<&Gait::mHunch>},
        {"swing", Into<&Gait::mSwing>},
        {"sway", Into<&Gait::mSway>},
        {"arms", Into<&Gait::mArms>},
    },
};

namespace {

// How far a foot is along the way, or round the body, and how high. It leaves and meets the ground at the
// speed of the ground.
FootPlace MakeStep(const Gait& gait, float phase)
{
    phase -= std::floor(phase);
    const float pace = gait.mTurn != 0 ? gait.mTurn : gait.mSpeed;
    const float stride = pace * gait.mSeconds, reach = stride * gait.mGround / 2;
    FootPlace foot;
    if (phase < gait.mGround) {
        const float t = phase / gait.mGround;
        foot.sole.x = reach * (1 - 2 * t);
        foot.pitch = t < 0.5f ? -gait.mStrike * (1 - GetStep(0, 1, t / 0.2f))
                              : gait.mPush * std::pow(GetStep(0, 1, (t - 0.55f) / 0.45f), 1.3f);
        return foot;
    }
    const float t = (phase - gait.mGround) / (1 - gait.mGround), out = stride * (1 - gait.mGround);
    const float left = 2 * t * t * t - 3 * t * t + 1;
    const float bend = t * t * t - 2 * t * t + t + (t * t * t - t * t);
    foot.sole.x = reach * (1 - 2 * left) - out * bend;
    foot.sole.z = gait.mLift * std::pow(std::sin(kBFPi * std::pow(t, 0.8f)), 1.2f);
    foot.pitch = gait.mPush * (1 - GetStep(0, 1, t / 0.75f)) +
                 gait.mKick * std::sin(kBFPi * std::min(1.0f, t * 1.35f)) -
                 gait.mStrike * GetStep(0, 1, (t - 0.45f) / 0.5f);
    return foot;
}

FootPlace PlaceFoot(const Gait& gait, float phase, float side)
{
    FootPlace foot = MakeStep(gait, phase);
    if (gait.mTurn != 0) {
        const float angle = foot.sole.x, aside = side * gait.mWidth / 2;
        foot.sole = {-aside * std::sin(angle), aside * std::cos(angle), foot.sole.z};
        foot.yaw = angle + side * 0.08f;
        return foot;
    }
    const float way = float(gait.mWay) * kBFPi / 2, along = foot.sole.x;
    foot.sole.x = along * std::cos(way) + 0.01f + 0.25f * gait.mLean; // the hips lag behind
    foot.sole.y = side * gait.mWidth / 2 + along * std::sin(way);
    foot.yaw = side * 0.08f;
    return foot;
}

// How high the hips can be above a standing foot.
float GetReach(const FootPlace& foot, float side, float hips)
{
    constexpr float kLeg = kThigh + kShin, kAboveHip = 0.04f;
    const bool isOnToes = foot.pitch > 0;
    const float rise = isOnToes ? kBall * std::sin(foot.pitch) : 0;
    const float ahead = foot.sole.x + (isOnToes ? kBall * (1 - std::cos(foot.pitch)) : 0);
    const float aside = foot.sole.y - hips - side * 0.095f;
    return foot.sole.z + rise + kAnkle + kAboveHip +
           std::sqrt(std::max(0.01f, 0.975f * kLeg * kLeg - ahead * ahead - aside * aside));
}

void SwingArms(const Gait& gait, float angle, Posture& posture)
{
    for (std::size_t i = 0; i < 2; ++i) {
        const float side = i == 0 ? 1.0f : -1.0f;
        const float swing = -gait.mArms * std::cos(angle - 0.25f) * side; // opposite to the leg
        const float fold = 0.25f + 0.6f * std::max(0.0f, gait.mArms - 0.4f) + 0.35f * std::max(0.0f, swing);
        const float lower = swing + 1.6f * fold;
        const BFVector3 upperWay = BFVector3(std::sin(swing), 0.14f * side, -std::cos(swing)).GetNormalized();
        const BFVector3 lowerWay =
            BFVector3(std::sin(lower), -0.05f * side, -std::cos(lower)).GetNormalized();
        const BFVector3 hinge = BFVector3(lowerWay.z, 0, -lowerWay.x).Cross(lowerWay).GetNormalized();
        posture.hands[i] = {BFVector3(-0.01f, 0.185f * side, 0.205f) + kUpperarm * upperWay +
                                kForearm * lowerWay,
                            BFQuaternion::FromMatrix({lowerWay, hinge, lowerWay.Cross(hinge)}),
                            {-1, 0.2f * side, 0}};
    }
}

// Smooths the height of the hips, as a heavy body makes no abrupt movements.
void SmoothHeights(const std::vector<float>& heights, std::vector<Posture>& cycle)
{
    const int count = int(cycle.size()), span = count / 8;
    for (int i = 0; i < count; ++i) {
        float sum = 0, weights = 0;
        for (int k = -span; k <= span; ++k) {
            const auto weight = float(span + 1 - std::abs(k));
            sum += weight * heights[std::size_t((i + count + k) % count)];
            weights += weight;
        }
        cycle[std::size_t(i)].pelvis.z = std::min(heights[std::size_t(i)] + 0.004f, sum / weights);
    }
}

} // namespace

std::vector<Posture> MakeCycle(const Gait& gait, int count)
{
    constexpr float kStanding = 0.02f; // below this height a foot counts as standing
    constexpr float kAimTurn = -0.15f; // turns the chest as in the posture "aim", whose arms must point ahead
    std::vector<Posture> cycle;
    std::vector<float> heights;
    const float forward = gait.mWay == Gait::Way::Forward ? 1.0f : gait.mWay == Gait::Way::Back ? -1.0f : 0;
    for (int i = 0; i < count; ++i) {
        Posture& posture = cycle.emplace_back();
        const float phase = float(i) / float(count), angle = 2 * kBFPi * phase;
        posture.feet = {PlaceFoot(gait, phase, 1), PlaceFoot(gait, phase + 0.5f, -1)};
        posture.yaw = -gait.mSwing * std::cos(angle - 0.3f) * forward;
        posture.turn = -1.7f * posture.yaw + (gait.mArms > 0 ? 0 : kAimTurn);
        posture.roll = 0.6f * gait.mSwing * std::sin(angle);
        posture.side = -1.1f * posture.roll;
        posture.pitch = gait.mLean;
        posture.bend = gait.mHunch;
        posture.pelvis = {0, std::abs(forward) * gait.mSway * std::sin(angle - 0.15f), 0};
        float height = gait.mHeight + gait.mBob * std::cos(2 * (angle - kBFPi * gait.mGround) + kBFPi);
        for (std::size_t foot = 0; foot < 2; ++foot) {
            if (posture.feet[foot].sole.z <= kStanding) {
                height = std::min(height,
                                  GetReach(posture.feet[foot], foot == 0 ? 1.0f : -1.0f, posture.pelvis.y));
            }
        }
        heights.push_back(height);
        if (gait.mArms > 0) {
            SwingArms(gait, angle, posture);
        } else {
            posture.blade = kRifleBlade;
            HoldRifle(posture, {0.2f, -0.13f + 0.01f * std::sin(angle), 0.008f * std::cos(2 * angle)},
                      TurnBy(0.35f + 0.03f * std::cos(angle), 0.35f, 0));
        }
    }
    SmoothHeights(heights, cycle);
    return cycle;
}
