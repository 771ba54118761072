// Saves and loads the motions of a person.
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "common/code/core/BFBinaryStream.h"

namespace {

enum ListenerFlag : std::uint8_t { kUsesItem = 1, kIsNearWall = 2, kIsRaised = 4 };
constexpr int kNextBit = 3, kChangeBit = 5; // store HolsterMotionController::Next and MotionFacts::Change
constexpr std::uint16_t kAllSlots = 0xFFFF; // blocked, if a script holds the person

} // namespace

void HumanMotionControlMixer::WriteState(std::ostream& out) const
{
    const HumanControls& controls = mHuman.mState.mControls;
    const int flags = (mFacts.mIsItemInUse ? kUsesItem : 0) | (mFacts.mIsNearWall ? kIsNearWall : 0) |
                      (mIsWeaponRaised ? kIsRaised : 0) | int(mHolster->mNext) << kNextBit |
                      int(mChange) << kChangeBit;
    WriteBytes(out, std::uint8_t(mAlertness));
    WriteBytes(out, std::uint8_t(flags));
    WriteBytes(out, std::uint8_t(controls.mStance));

    // An item in use by the local player is not saved but put away: nobody else sees it.
    constexpr auto kItemSlot = std::size_t(HumanMotionSlot::kUseItem);
    const bool dropsItem = mHuman.IsLocalPlayerControlled() && IsControllerActive(kItemSlot);
    std::uint16_t running = 0;
    for (std::size_t slot = 0; slot < kHumanMotionSlotCount; ++slot) {
        const bool isKept = IsControllerActive(slot) && !(dropsItem && slot == kItemSlot);
        running = std::uint16_t(running | (isKept ? 1u << slot : 0));
    }
    // Unused: progress on the HUD, look blend and forced motion follow from the running slots. So do the
    // blocked slots, unless a script holds the person.
    WriteBytes(out, std::uint32_t(0));
    WriteBytes(out, std::uint16_t(0));
    WriteBytes(out, 0.0f);
    WriteBytes(out, std::uint16_t(0));
    const auto blocked = std::uint16_t(mIsHeld ? kAllSlots : 0);
    WriteBytes(out, std::array{blocked, blocked, blocked});
    WriteBytes(out, running);
    for (std::size_t slot = 0; slot < kHumanMotionSlotCount; ++slot) {
        if ((running >> slot & 1) != 0) {
            WriteSlot(slot, out);
        }
    }
    const std::array<std::uint8_t, 1> skipped = {kSoldierArmsLayer};
    mManager.WriteState(out, std::span(skipped).first(dropsItem ? 1 : 0));
    WriteBytes(out, 0.0f); // time of the last turn, unused
}

void HumanMotionControlMixer::ReadState(std::istream& in)
{
    constexpr std::streamsize kUnused = 12; // bytes, see WriteState
    mAlertness = mLastAlertness = ReadBytes<std::uint8_t>(in);
    const auto flags = ReadBytes<std::uint8_t>(in);
    mIsWeaponRaised = (flags & kIsRaised) != 0;
    mHolster->mNext = HolsterMotionController::Next(std::min(flags >> kNextBit & 3, 2));
    mChange = MotionFacts::Change(std::min(flags >> kChangeBit, 2));
    ReadBytes<std::uint8_t>(in);
    in.ignore(kUnused);
    mIsHeld = ReadBytes<std::array<std::uint16_t, 3>>(in).front() == kAllSlots;
    const auto running = ReadBytes<std::uint16_t>(in);
    ReadFacts();
    for (std::size_t slot = 0; slot < kHumanMotionSlotCount; ++slot) {
        SetControllerActive(slot, (running >> slot & 1) != 0);
        if ((running >> slot & 1) != 0) {
            ReadSlot(slot, in);
        }
    }
    WeighWalks();
    mManager.ReadState(in);
    ReadBytes<float>(in);
    mManager.EvaluatePose();
    mHeading = mHuman.mState.mControls.mBodyYaw;
    mLegsYaw = 0;
    TurnToView(1); // long enough for any change of stance
    mManager.ApplyBoneOverrides();
    mGlide = {};
}
