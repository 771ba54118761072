#pragma once

#include "common/code/animation/BoneTreeNode.h"

#include <array>

// The skeleton of people, and poses that say where hands and feet are. Everything is in metres of a
// person 1.8 high, who stands at 0; x is forward, y left and z up. The game enlarges what it loads.

enum BodyBone {
    kPelvis,
    kLeftThigh,
    kLeftCalf,
    kLeftFoot,
    kLeftToe,
    kRightThigh,
    kRightCalf,
    kRightFoot,
    kRightToe,
    kStomach,
    kChest,
    kLeftClavicle,
    kLeftUpperarm,
    kLeftForearm,
    kLeftRoll,
    kLeftHand,
    kNeck,
    kHead,
    kRightClavicle,
    kRightUpperarm,
    kRightForearm,
    kRightRoll,
    kRightHand,
    kBodyBoneCount
};

// Lengths, and where the foot rolls from the ankle.
constexpr float kThigh = 0.43f, kShin = 0.415f, kAnkle = 0.085f, kUpperarm = 0.285f, kForearm = 0.255f;
constexpr float kBall = 0.14f, kHeel = -0.05f;
// People are made a little taller than they are drawn here: 2 high in the world.
constexpr float kStature = 1.03f;

struct BodyJoint {
    const char* name;
    int parent; // -1: none
};
extern const std::array<BodyJoint, kBodyBoneCount> kBodyJoints;
int FindBodyBone(std::string_view name);

using BodyPose = std::array<BonePlace, kBodyBoneCount>; // each against the body

const BodyPose& GetRestPose(); // the arms hang a little out
BonePlace GetAgainstParent(const BodyPose& pose, int bone);

struct FootPlace {
    BFVector3 sole;           // below the ankle
    float pitch = 0, yaw = 0; // toes down, toes to the left
};
struct HandPlace {
    BFVector3 wrist; // against the chest, without its blade
    BFQuaternion rotation;
    BFVector3 elbow; // the way it points
};
struct Posture {
    BFVector3 pelvis = {0, 0, 0.95f};
    float yaw = 0, pitch = 0, roll = 0; // of the hips; pitch leans forward, roll to the right
    float turn = 0, bend = 0, side = 0; // of the chest against them, likewise
    float look = 0, nod = 0, tilt = 0;  // of the head, against the ground; tilt to the right
    float blade = 0;                    // by which the left shoulder comes forward; the hands stay
    float knees = 0.1f;                 // outwards
    std::array<FootPlace, 2> feet{{{{0, 0.12f, 0}}, {{0, -0.12f, 0}}}}; // the left one first
    std::array<HandPlace, 2> hands;
};
BodyPose Solve(const Posture& posture); // finds the knees and elbows
Posture Mix(const Posture& from, const Posture& to, float part);

BFQuaternion TurnBy(float yaw, float pitch, float roll);
// Of who carries a rifle: else his left arm would not reach round it.
inline constexpr float kRifleBlade = 0.35f;
// Against the right wrist, which holds it; the shoulder's place is against the chest.
inline constexpr BFVector3 kGunGrip = {0.07f, 0, 0}, kRifleStock = {-0.29f, 0, 0.05f},
                           kRifleShoulder = {0.1f, -0.12f, 0.21f};
inline constexpr BFVector3 kLeftPalm = {0.062f, -0.018f, 0}; // against its wrist
// The right hand at the grip, the left one below the barrel. The grip's place is against the chest.
void HoldRifle(Posture& posture, const BFVector3& grip, const BFQuaternion& rifle);
// With its stock at the right shoulder, where the game puts it too while somebody aims.
void AimRifle(Posture& posture, const BFQuaternion& rifle);
// The left palm at a place of the gun that the right hand holds, turned against it.
void PutLeftHand(Posture& posture, const BFVector3& place, const BFQuaternion& turn);
void HoldPistol(Posture& posture, const BFVector3& grip, const BFQuaternion& pistol); // with both hands
