#pragma once

#include "common/code/animation/BoneTreeNode.h"

#include <array>

// The human skeleton, and poses given by the places of hands and feet. Lengths are in metres for a person of
// 1.8 m at the origin; x is forward, y left and z up. The game scales models up when loading them.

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

// Lengths in metres; the foot rolls on kBall and kHeel, which are relative to the ankle.
constexpr float kThigh = 0.43f, kShin = 0.415f, kAnkle = 0.085f, kUpperarm = 0.285f, kForearm = 0.255f;
constexpr float kBall = 0.14f, kHeel = -0.05f;
// Makes people a little taller than they are modelled here: 2 units high in the world.
constexpr float kStature = 1.03f;

struct BodyJoint {
    const char* name;
    int parent; // -1: none
};
extern const std::array<BodyJoint, kBodyBoneCount> kBodyJoints;
int FindBodyBone(std::string_view name);

using BodyPose = std::array<BonePlace, kBodyBoneCount>; // relative to the body

const BodyPose& GetRestPose(); // the arms hang slightly outwards
BonePlace GetAgainstParent(const BodyPose& pose, int bone);

struct FootPlace {
    BFVector3 sole;           // below the ankle
    float pitch = 0, yaw = 0; // positive: toes down, toes to the left
};
struct HandPlace {
    BFVector3 wrist; // relative to the chest, but unaffected by its blade
    BFQuaternion rotation;
    BFVector3 elbow; // the direction it points in
};
struct Posture {
    BFVector3 pelvis = {0, 0, 0.95f};
    float yaw = 0, pitch = 0, roll = 0; // turns the hips; pitch leans forward, roll to the right
    float turn = 0, bend = 0, side = 0; // yaw, pitch and roll of the chest relative to the hips
    float look = 0, nod = 0, tilt = 0;  // turns the head relative to the ground; tilt is to the right
    float blade = 0;                    // turns the left shoulder forward, but doesn't move the hands
    float knees = 0.1f;                 // turned outwards
    std::array<FootPlace, 2> feet{{{{0, 0.12f, 0}}, {{0, -0.12f, 0}}}}; // the left one first
    std::array<HandPlace, 2> hands;
};
BodyPose Solve(const Posture& posture); // inverse kinematics: finds the knees and elbows
Posture Mix(const Posture& from, const Posture& to, float part);

BFQuaternion TurnBy(float yaw, float pitch, float roll);
// Blade of a posture with a rifle. Without it, the left hand couldn't reach the fore-end.
inline constexpr float kRifleBlade = 0.35f;
// Relative to the right wrist, which holds the gun; kRifleShoulder is relative to the chest.
inline constexpr BFVector3 kGunGrip = {0.07f, 0, 0}, kRifleStock = {-0.29f, 0, 0.05f},
                           kRifleShoulder = {0.1f, -0.12f, 0.21f};
inline constexpr BFVector3 kLeftPalm = {0.062f, -0.018f, 0}; // relative to the left wrist
// Puts the right hand at the grip and the left one below the barrel. The grip is relative to the chest.
void HoldRifle(Posture& posture, const BFVector3& grip, const BFQuaternion& rifle);
// Puts the stock at the right shoulder, as the game does while a person aims.
void AimRifle(Posture& posture, const BFQuaternion& rifle);
// Puts the left palm on the gun; place and turn are relative to the right hand.
void PutLeftHand(Posture& posture, const BFVector3& place, const BFQuaternion& turn);
void HoldPistol(Posture& posture, const BFVector3& grip, const BFQuaternion& pistol); // puts both hands on it
