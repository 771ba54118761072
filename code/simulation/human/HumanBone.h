#pragma once

#include <cstdint>

// The bones of all people, in the order of their skeletons.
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
