// How people stand, walk and hold their weapons.
#include "code/simulation/motion/MotionStateHandler.h"

#include <algorithm>

namespace {

using enum MotionStateHandler::Choice;
using Speed = MotionStateHandler::Speed;

constexpr std::uint8_t kOn = 0x2D, kInStep = 0x3D, kInPlace = 0x0D, kOnce = 0x2C; // flags
constexpr std::uint8_t kAhead = 1, kAside = 2, kNoAxis = 0;

constexpr MotionStateHandler kHandlers[] = {
    // the fall of the dead
    {133, kHarmLayer, 10, kOnce, kNoAxis, ByHit, {256, 257}, Speed::Own, false, true},
    {134, kHarmLayer, 10, kOnce, kNoAxis, ByHit, {404, 405}, Speed::Own, false, true},

    // soldiers hold a weapon: relaxed, then ready
    {77, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {348, 1}},
    {78, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {362, 104}},
    {79, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {356, 109}},
    {80, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {371, 132}},
    {81, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {352, 129}},
    {82, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {366, 130}},
    {83, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {360, 113}},
    // others: at ease and fighting, by what they hold
    {215, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {338, 4}},
    {216, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {338, 3}},
    {217, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {340, 118}},
    {218, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {340, 120}},
    {219, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {342, 123}},
    {220, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {342, 125}},
    {221, kArmsLayer, 10, kOn, kNoAxis, Only, {121}},
    {222, kArmsLayer, 10, kOn, kNoAxis, Only, {122}},

    // standing, and turning on the spot
    {74, kBodyLayer, 10, kInPlace, kNoAxis, Only, {7}},
    {75, kBodyLayer, 10, kInPlace, kNoAxis, Only, {293}},
    {113, kBodyLayer, 10, kOn, kNoAxis, Only, {79}},
    {114, kBodyLayer, 10, kOn, kNoAxis, Only, {78}},
    {115, kBodyLayer, 10, kOn, kNoAxis, Only, {333}},
    {116, kBodyLayer, 10, kOn, kNoAxis, Only, {332}},
    {206, kBodyLayer, 10, kInPlace, kNoAxis, Only, {10}},
    {207, kBodyLayer, 10, kInPlace, kNoAxis, Only, {12}},
    {208, kBodyLayer, 10, kInPlace, kNoAxis, Only, {14}},
    {209, kBodyLayer, 10, kInPlace, kNoAxis, Only, {296}},
    {210, kBodyLayer, 10, kInPlace, kNoAxis, Only, {305}},
    {244, kBodyLayer, 10, kOn, kNoAxis, Only, {85}},
    {245, kBodyLayer, 10, kOn, kNoAxis, Only, {84}},
    {246, kBodyLayer, 10, kOn, kNoAxis, Only, {81}},
    {247, kBodyLayer, 10, kOn, kNoAxis, Only, {80}},
    {248, kBodyLayer, 10, kOn, kNoAxis, Only, {83}},
    {249, kBodyLayer, 10, kOn, kNoAxis, Only, {82}},
    {250, kBodyLayer, 10, kOn, kNoAxis, Only, {334}},
    {251, kBodyLayer, 10, kOn, kNoAxis, Only, {335}},
    {284, kBodyLayer, 10, kOn, kNoAxis, Only, {16}},
    {286, kBodyLayer, 10, kOn, kNoAxis, Only, {18}},
    {287, kBodyLayer, 10, kOn, kNoAxis, Only, {303}},
    {288, kBodyLayer, 10, kOn, kNoAxis, Only, {301}},
    {307, kBodyLayer, 10, kOn, kNoAxis, Only, {86}},
    {308, kBodyLayer, 10, kOn, kNoAxis, Only, {88}},
    {309, kBodyLayer, 10, kOn, kNoAxis, Only, {87}},
    {310, kBodyLayer, 10, kOn, kNoAxis, Only, {89}},
    {311, kBodyLayer, 10, kOn, kNoAxis, Only, {336}},
    {312, kBodyLayer, 10, kOn, kNoAxis, Only, {337}},

    // forward and back
    {97, kWalkLayer, 10, kInStep, kAhead, ByPace, {34, 36, 32}, Speed::Factor, true},
    {98, kWalkLayer, 10, kInStep, kAhead, IfFast, {35, 33}, Speed::Factor, true},
    {99, kWalkLayer, 10, kInStep, kAhead, IfFast, {310, 308}, Speed::CrouchedFactor, true},
    {100, kWalkLayer, 10, kInStep, kAhead, IfFast, {311, 309}, Speed::CrouchedFactor, true},
    {234, kWalkLayer, 10, kOn, kAhead, IfFast, {43, 41}, Speed::Factor},
    {235, kWalkLayer, 10, kOn, kAhead, Only, {37}},
    {236, kWalkLayer, 10, kOn, kAhead, IfFast, {46, 39}, Speed::Factor},
    {237, kWalkLayer, 10, kOn, kAhead, IfFast, {45, 42}},
    {238, kWalkLayer, 10, kOn, kAhead, Only, {38}, Speed::Factor},
    {239, kWalkLayer, 10, kOn, kAhead, IfFast, {47, 40}, Speed::Factor},
    {240, kWalkLayer, 10, kOn, kAhead, IfFast, {314, 312}, Speed::CrouchedFactor},
    {241, kWalkLayer, 10, kOn, kAhead, IfFast, {315, 313}, Speed::CrouchedFactor},
    {242, kWalkLayer, 10, kOn, kAhead, Only, {44}},
    {298, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 48}},
    {299, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 52}},
    {300, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 50}},
    {301, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 49}},
    {302, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 53}},
    {303, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 51}},
    {304, kWalkLayer, 10, kInStep, kAhead, IfFast, {318, 316}, Speed::Crouched},
    {305, kWalkLayer, 10, kInStep, kAhead, IfFast, {319, 317}, Speed::Crouched},

    // aside: right and left
    {93, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {58, 56, 59, 57}, Speed::Factor, true},
    {94, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {59, 57, 58, 56}, Speed::Factor, true},
    {95, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {322, 320, 323, 321}, Speed::CrouchedFactor, true},
    {96, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {323, 321, 322, 320}, Speed::CrouchedFactor, true},
    {226, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {67, 65, 66, 64}, Speed::Factor},
    {227, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {61, 61, 60, 60}, Speed::Factor},
    {228, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {69, 63, 68, 62}, Speed::Factor},
    {229, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {66, 64, 67, 65}, Speed::Factor},
    {230, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {60, 60, 61, 61}, Speed::Factor},
    {231, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {68, 62, 69, 63}, Speed::Factor},
    {232, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {327, 325, 326, 324}, Speed::CrouchedFactor},
    {233, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {326, 324, 327, 325}, Speed::CrouchedFactor},
    {290, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 71, 76, 70}, Speed::Factor},
    {291, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 75, 76, 74}, Speed::Factor},
    {292, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 73, 76, 72}, Speed::Factor},
    {293, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 70, 77, 71}, Speed::Factor},
    {294, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 74, 77, 75}, Speed::Factor},
    {295, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 72, 77, 73}, Speed::Factor},
    {296, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {331, 329, 330, 328}, Speed::CrouchedFactor},
    {297, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {330, 328, 331, 329}, Speed::CrouchedFactor},
};

constexpr std::size_t kNumberCount = 341;

} // namespace

const MotionStateHandler* FindMotionHandler(std::uint16_t number)
{
    static const auto kByNumber = [] {
        std::array<const MotionStateHandler*, kNumberCount> handlers{};
        for (const MotionStateHandler& handler : kHandlers) {
            handlers[handler.number] = &handler;
        }
        return handlers;
    }();
    return number < kNumberCount ? kByNumber[number] : nullptr;
}
