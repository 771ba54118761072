// What a person's steps sound like.
#include "code/simulation/SimSounds.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/SimHumanMessages.h"

#include <algorithm>

namespace {

struct StepSounds {
    std::int32_t walk, run;
};

constexpr StepSounds kWires = {0x8000B, 0x8000B}, kGrating = {0x8000A, 0x8000C}, kPlate = {0x80007, 0x80009},
                     kLadder = {0x8000F, 0x8000F}, kBoards = {0x80004, 0x80006}, kStairs = {0x80001, 0x80003},
                     kStone = {0x80018, 0x8001A}, kTiles = {0x80019, 0x80019}, kGravel = {0x8001F, 0x80020},
                     kSand = {0x80010, 0x80011}, kGrass = {0x80013, 0x80014}, kEarth = {0x80015, 0x80016},
                     kCarpet = {0x8001C, 0x8001E}, kWater = {0x80026, 0x80025};

struct Floor {
    std::uint32_t firstMaterial; // up to that of the next row
    StepSounds steps;
};

constexpr Floor kFloors[] = {
    {1, kGrating}, {2, kWires},   {3, kPlate},   {4, kCarpet},  {5, kPlate},   {20, kLadder}, {21, kPlate},
    {22, kBoards}, {25, kStairs}, {26, kBoards}, {27, kStairs}, {28, kBoards}, {35, kStone},  {39, kTiles},
    {41, kStone},  {45, kGravel}, {46, kSand},   {47, kGrass},  {48, kEarth},  {53, kGrass},  {55, kStone},
    {61, kCarpet}, {64, kWater},  {68, kGravel}, {69, kPlate},  {71, kCarpet}, {72, kBoards}, {73, kStone},
    {75, kCarpet}, {77, kBoards}, {78, kEarth},  {79, kCarpet}, {80, kEarth},  {81, kStone},  {82, kCarpet}};
constexpr std::uint32_t kLastMaterial = 82;

void PlayStep(SimHuman& human, const BFGameMessage&)
{
    const std::uint32_t material = human.mStride.mFloorMaterial;
    const auto* const next = std::ranges::upper_bound(kFloors, material, {}, &Floor::firstMaterial);
    if (next != std::begin(kFloors) && material <= kLastMaterial) {
        const StepSounds& steps = std::prev(next)->steps;
        const bool runs = (human.mState.mControls.mKeys & kSpeedRun) != 0;
        PlayHumanSound(human, runs ? steps.run : steps.walk);
    }
}

constexpr HumanMessageRow kRows[] = {{kMsgFootstep, PlayStep}};

} // namespace

std::span<const HumanMessageRow> GetHumanSoundMessages()
{
    return kRows;
}

// What others hear of his work, and he too.
void SimHuman::PlayUseSounds(const BFGameMessage& manipulation)
{
    constexpr std::int32_t kDevice = 1, kSwitch = 3, kPickedUp = 7;
    constexpr std::int32_t kWorkSound = 0x520008, kDoneSound = 0x520005, kTakeSound = 0x80023,
                           kTakenSound = 0x80022;
    std::int32_t id = -1, user = -1;
    std::uint8_t phase = kUseStarted;
    OzeSimController* const object = manipulation.Read(id, user, phase) ? FindSimObject(id) : nullptr;
    if (!object) {
        return;
    }
    const std::int32_t kind = object->GetObjectKind();
    if (kind == kPickedUp && IsLocalPlayerControlled() && phase <= kUseCompleted) {
        PlayHumanSound(*this, phase == kUseStarted ? kTakeSound : kTakenSound);
    } else if (kind == kDevice || kind == kSwitch) {
        if (phase == kUseStarted) {
            mUseSound.Play(kWorkSound, object->GetPosition());
        } else {
            mUseSound.Release();
        }
    } else if (auto* const captive = dynamic_cast<SimHuman*>(object)) {
        captive->ArmCaptureCue();
    }
    if (phase == kUseCompleted) {
        PlaySoundAt(kDoneSound, object->GetPosition());
    }
}
