#include "code/simulation/motion/MotionController.h"

#include "code/simulation/motion/MotionControlMixer.h"
#include "common/code/core/BFBinaryStream.h"

void MotionController::Stop(bool fades)
{
    mMixer.StopMotion(mSlot, fades, false);
}

bool MotionController::PlayOn(std::size_t handler)
{
    mMixer.StartHandler(mSlot, mHandlers[handler]);
    return mMixer.GetPlayingState(mSlot) != nullptr;
}

bool MotionController::PlayOnce(std::size_t handler)
{
    if (mMixer.GetMotionId(mSlot) == 0) {
        mMixer.StartHandler(mSlot, mHandlers[handler]);
    }
    return mMixer.GetPlayingState(mSlot) != nullptr;
}

void MotionController::End()
{
    mMixer.SetControllerActive(mSlot, false);
}

void MotionController::ReadState(std::istream& in)
{
    ReadBytes<std::uint32_t>(in); // slot, already known
    ReadBytes(in, mForbidden);
}

void MotionController::WriteState(std::ostream& out) const
{
    WriteBytes(out, std::uint32_t(mSlot));
    WriteBytes(out, mForbidden);
}
