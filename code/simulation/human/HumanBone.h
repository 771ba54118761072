#pragma once

#include <cstdint>

// The bones of every human skeleton, in the order of the skeleton.
enum class HumanBone : std::uint32_t {
    Pelvis,
    LeftThigh,
    LeftCalf,
    LeftFoot,
    LeftToe,
    RightThigh,
    RightCalf,
    RightFoot,
    RightToe,
    Stomach,
    Chest,
    LeftClavicle,
    LeftUpperarm,
    LeftForearm,
    LeftRoll,
    LeftHand,
    Neck,
    Head,
    RightClavicle,
    RightUpperarm,
    RightForearm,
    RightRoll,
    RightHand
};
