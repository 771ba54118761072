#include "tools/makedata/people/Body.h"

#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"

#include <algorithm>
#include <cmath>

const std::array<BodyJoint, kBodyBoneCount> kBodyJoints = {{
    {"root_pelvis", -1},
    {"l_thigh", kPelvis},
    {"l_calf", kLeftThigh},
    {"l_foot", kLeftCalf},
    {"l_toe", kLeftFoot},
    {"r_thigh", kPelvis},
    {"r_calf", kRightThigh},
    {"r_foot", kRightCalf},
    {"r_toe", kRightFoot},
    {"stomach", kPelvis},
    {"chest", kStomach},
    {"l_clavicle", kChest},
    {"l_upperarm", kLeftClavicle},
    {"l_forearm", kLeftUpperarm},
    {"l_roll", kLeftForearm},
    {"l_hand", kLeftRoll},
    {"neck", kChest},
    {"head", kNeck},
    {"r_clavicle", kChest},
    {"r_upperarm", kRightClavicle},
    {"r_forearm", kRightUpperarm},
    {"r_roll", kRightForearm},
    {"r_hand", kRightRoll},
}};

namespace {

struct Side {
    int thigh, clavicle;
    float sign; // sign of y on this side
};
constexpr std::array<Side, 2> kSides = {{{kLeftThigh, kLeftClavicle, 1}, {kRightThigh, kRightClavicle, -1}}};

BFQuaternion FromAxes(const BFVector3& x, const BFVector3& y, const BFVector3& z)
{
    return BFQuaternion::FromMatrix({x, y, z});
}

// A rotation with x along the arm, which bends towards z.
BFQuaternion GetArmRotation(const BFVector3& along, const BFVector3& hinge)
{
    const BFVector3 x = along.GetNormalized(), z = x.Cross(hinge).GetNormalized();
    return FromAxes(x, z.Cross(x), z);
}

BodyPose MakeRestPose()
{
    BodyPose pose;
    pose[kPelvis].translation = {0, 0, 0.97f};
    pose[kStomach].translation = {0, 0, 1.07f};
    pose[kChest].translation = {-0.01f, 0, 1.23f};
    pose[kNeck].translation = {-0.02f, 0, 1.48f};
    pose[kHead].translation = {0, 0, 1.57f};
    for (const auto& [thigh, clavicle, sign] : kSides) {
        const float aside = 0.095f * sign;
        const BFVector3 leg[] = {
            {0, aside, 0.93f}, {0, aside, 0.93f - kThigh}, {0, aside, kAnkle}, {kBall, aside, 0.025f}};
        for (int i = 0; i < 4; ++i) {
            pose[thigh + i].translation = leg[i];
        }
        const BFVector3 shoulder = {-0.02f, 0.185f * sign, 1.435f};
        const BFVector3 down = BFVector3(0, 0.7f * sign, -1).GetNormalized();
        const BFVector3 hinge = BFVector3(1, 0, 0).Cross(down); // thumbs are in front
        const BFQuaternion rotation = GetArmRotation(down, hinge);
        constexpr float kAlong[] = {0, kUpperarm, kUpperarm + kForearm / 2, kUpperarm + kForearm};
        pose[clavicle].translation = {-0.01f, 0.03f * sign, 1.44f};
        for (int i = 0; i < 4; ++i) {
            pose[clavicle + 1 + i] = {shoulder + kAlong[i] * down, rotation};
        }
    }
    return pose;
}

// Places a bone at its joint with its parent, which must have been placed.
void Follow(BodyPose& pose, int bone, const BFQuaternion& rotation)
{
    const BonePlace& parent = pose[kBodyJoints[bone].parent];
    const BFVector3 offset = GetAgainstParent(GetRestPose(), bone).translation;
    pose[bone] = {parent.translation + parent.rotation.Rotate(offset), rotation};
}

// The joint between two bones that connect two points. If "to" is out of reach, it is moved closer.
BFVector3 FindJoint(const BFVector3& from, BFVector3& to, float first, float second, const BFVector3& pole)
{
    const float distance =
        std::clamp((to - from).Length(), std::abs(first - second) + 0.01f, first + second - 0.001f);
    const BFVector3 way = (to - from).GetNormalized();
    to = from + distance * way;
    const float along = (first * first - second * second + distance * distance) / (2 * distance);
    const BFVector3 out = (pole - pole.Dot(way) * way).GetNormalized();
    return from + along * way + std::sqrt(std::max(0.0f, first * first - along * along)) * out;
}

void PlaceLeg(BodyPose& pose, const Side& side, const Posture& posture, const FootPlace& foot)
{
    const int thigh = side.thigh;
    Follow(pose, thigh, {});
    const BFQuaternion turn = TurnBy(foot.yaw, 0, 0), tilt = TurnBy(foot.yaw, foot.pitch, 0);
    const BFVector3 pivot = {foot.pitch > 0 ? kBall : kHeel, 0, foot.pitch > 0 ? 0.02f : 0.0f};
    BFVector3 ankle = foot.sole + turn.Rotate(pivot) + tilt.Rotate(BFVector3(0, 0, kAnkle) - pivot);
    const BFVector3 hip = pose[thigh].translation;
    const BFVector3 pole =
        TurnBy((foot.yaw + posture.yaw) / 2 + side.sign * posture.knees, 0, 0).Rotate({1, 0, 0.3f});
    const BFVector3 knee = FindJoint(hip, ankle, kThigh, kShin, pole);
    const BFVector3 hinge = pole.Cross(hip - ankle).GetNormalized();
    const auto along = [&hinge](const BFVector3& up) {
        const BFVector3 z = up.GetNormalized(), x = z.Cross(hinge).GetNormalized();
        return FromAxes(x, z.Cross(x), z);
    };
    pose[thigh].rotation = along(hip - knee);
    Follow(pose, thigh + 1, along(knee - ankle));
    Follow(pose, thigh + 2, tilt);
    const bool standsOnToes = foot.pitch > 0 && foot.sole.z < 0.01f;
    Follow(pose, thigh + 3, standsOnToes ? turn : TurnBy(foot.yaw, 0.6f * foot.pitch, 0));
}

// A shoulder comes forward when its hand is far ahead.
void PlaceShoulder(BodyPose& pose, const Side& side, const BFVector3& wrist)
{
    constexpr float kNear = 0.38f, kFar = 0.56f, kMost = 0.5f;
    const BonePlace& chest = pose[kChest];
    const int upperarm = side.clavicle + 1;
    Follow(pose, side.clavicle, chest.rotation);
    Follow(pose, upperarm, chest.rotation);
    const float ahead = chest.rotation.Conjugate().Rotate(wrist - pose[upperarm].translation).x;
    const BFQuaternion turn = TurnBy(-side.sign * kMost * GetStep(kNear, kFar, ahead), 0, 0);
    Follow(pose, side.clavicle, chest.rotation * turn);
    Follow(pose, upperarm, pose[side.clavicle].rotation);
}

// The hand is placed relative to the front, which is the direction of the chest without its blade.
void PlaceArm(BodyPose& pose, const Side& side, const HandPlace& hand, const BFQuaternion& front)
{
    const int upperarm = side.clavicle + 1;
    const BFQuaternion rotation = front * hand.rotation;
    BFVector3 wrist = pose[kChest].translation + front.Rotate(hand.wrist);
    PlaceShoulder(pose, side, wrist);
    const BFVector3 shoulder = pose[upperarm].translation;
    const BFVector3 elbow = FindJoint(shoulder, wrist, kUpperarm, kForearm, front.Rotate(hand.elbow));
    const BFVector3 bend = (elbow - shoulder).Cross(wrist - elbow);
    const BFVector3 hinge = bend.IsZero() ? BFVector3(0, 1, 0) : -bend.GetNormalized();
    pose[upperarm].rotation = GetArmRotation(elbow - shoulder, hinge);
    const BFQuaternion forearm = GetArmRotation(wrist - elbow, hinge);
    Follow(pose, upperarm + 1, forearm);
    BFQuaternion twist = forearm.Conjugate() * rotation; // about the forearm; the roll bone takes half of it
    twist.y = twist.z = 0;
    twist.Normalize();
    Follow(pose, upperarm + 2, forearm * BFQuaternion::Slerp({}, twist, 0.5f));
    Follow(pose, upperarm + 3, rotation);
}

} // namespace

int FindBodyBone(std::string_view name)
{
    const auto joint = std::ranges::find(kBodyJoints, name, &BodyJoint::name);
    if (joint == kBodyJoints.end()) {
        EndForUnknown("bone", name);
    }
    return int(joint - kBodyJoints.begin());
}

const BodyPose& GetRestPose()
{
    static const BodyPose kPose = MakeRestPose();
    return kPose;
}

BonePlace GetAgainstParent(const BodyPose& pose, int bone)
{
    if (kBodyJoints[bone].parent < 0) {
        return pose[bone];
    }
    const BonePlace& parent = pose[kBodyJoints[bone].parent];
    const BFQuaternion back = parent.rotation.Conjugate();
    return {back.Rotate(pose[bone].translation - parent.translation), back * pose[bone].rotation};
}

BFQuaternion TurnBy(float yaw, float pitch, float roll)
{
    const auto about = [](const BFVector3& axis, float angle) {
        return BFQuaternion().SetFromAxisAngle(axis, angle);
    };
    return about({0, 0, 1}, yaw) * about({0, 1, 0}, pitch) * about({1, 0, 0}, roll);
}

BodyPose Solve(const Posture& posture)
{
    BodyPose pose;
    const BFQuaternion hips = TurnBy(posture.yaw, posture.pitch, posture.roll);
    const BFQuaternion front = hips * TurnBy(posture.turn, posture.bend, posture.side);
    const BFQuaternion chest = front * TurnBy(-posture.blade, 0, 0);
    const BFQuaternion head = TurnBy(posture.look, posture.nod, posture.tilt);
    pose[kPelvis] = {posture.pelvis, hips};
    Follow(pose, kStomach, BFQuaternion::Slerp(hips, chest, 0.5f));
    Follow(pose, kChest, chest);
    Follow(pose, kNeck, BFQuaternion::Slerp(chest, head, 0.5f));
    Follow(pose, kHead, head);
    for (std::size_t i = 0; i < kSides.size(); ++i) {
        PlaceLeg(pose, kSides[i], posture, posture.feet[i]);
        PlaceArm(pose, kSides[i], posture.hands[i], front);
    }
    return pose;
}

Posture Mix(const Posture& from, const Posture& to, float part)
{
    const auto mix = [part](const auto& a, const auto& b) { return a + (b - a) * part; };
    Posture posture;
    for (const auto angle :
         {&Posture::yaw, &Posture::pitch, &Posture::roll, &Posture::turn, &Posture::bend, &Posture::side,
          &Posture::look, &Posture::nod, &Posture::tilt, &Posture::knees, &Posture::blade}) {
        posture.*angle = mix(from.*angle, to.*angle);
    }
    posture.pelvis = mix(from.pelvis, to.pelvis);
    for (std::size_t i = 0; i < kSides.size(); ++i) {
        const FootPlace &a = from.feet[i], &b = to.feet[i];
        posture.feet[i] = {mix(a.sole, b.sole), mix(a.pitch, b.pitch), mix(a.yaw, b.yaw)};
        const HandPlace &c = from.hands[i], &d = to.hands[i];
        posture.hands[i] = {mix(c.wrist, d.wrist), BFQuaternion::Slerp(c.rotation, d.rotation, part),
                            mix(c.elbow, d.elbow)};
    }
    return posture;
}

void PutLeftHand(Posture& posture, const BFVector3& place, const BFQuaternion& turn)
{
    const HandPlace& right = posture.hands[1];
    const BFQuaternion rotation = right.rotation * turn;
    posture.hands[0] = {
        right.wrist + right.rotation.Rotate(place) - rotation.Rotate(kLeftPalm), rotation, {0.1f, 0.6f, -1}};
}

void HoldRifle(Posture& posture, const BFVector3& grip, const BFQuaternion& rifle)
{
    constexpr BFVector3 kForeEnd = {0.315f, 0, 0.045f}; // lower side of the fore-end
    posture.hands[1] = {grip - rifle.Rotate(kGunGrip), rifle, {-0.3f, -0.75f, -0.8f}};
    PutLeftHand(posture, kForeEnd, TurnBy(-1.1f, -0.1f, -1.5f)); // the fingers point to the right
}

void AimRifle(Posture& posture, const BFQuaternion& rifle)
{
    const BFVector3 shoulder = TurnBy(-posture.blade, 0, 0).Rotate(kRifleShoulder);
    HoldRifle(posture, shoulder + rifle.Rotate(kGunGrip - kRifleStock), rifle);
}

void HoldPistol(Posture& posture, const BFVector3& grip, const BFQuaternion& pistol)
{
    constexpr BFVector3 kLeftSide = {0.075f, 0.038f, -0.03f}; // left palm, at the fingers of the right hand
    posture.hands[1] = {grip - pistol.Rotate(kGunGrip), pistol, {-0.3f, -0.75f, -0.8f}};
    PutLeftHand(posture, kLeftSide, TurnBy(-0.1f, 0.45f, 0));
}
