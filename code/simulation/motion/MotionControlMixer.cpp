#include "code/simulation/motion/MotionControlMixer.h"

#include "code/simulation/motion/MotionStateHandler.h"
#include "common/code/core/BFBinaryStream.h"

#include <bit>

MotionControlMixer::MotionControlMixer(std::size_t layers, float scale, std::size_t rows, std::size_t slots)
    : mManager(layers, scale, rows), mSlots(slots)
{
}

MotionControlMixer::~MotionControlMixer() = default;

void MotionControlMixer::SetController(std::unique_ptr<MotionController> controller, std::size_t slot)
{
    mSlots[slot].controller = std::move(controller);
}

template <class Action> void MotionControlMixer::ForLayers(const Slot& slot, Action action)
{
    for (std::size_t layer = 0; slot.layers >> layer != 0; ++layer) {
        if ((slot.layers >> layer & 1) != 0) {
            action(layer);
        }
    }
}

int MotionControlMixer::FindForbidding(std::size_t slot) const
{
    for (std::size_t i = 0; i < slot; ++i) {
        if (mSlots[i].isActive && mSlots[i].controller->Forbids(slot)) {
            return int(i);
        }
    }
    return kAllowed;
}

int MotionControlMixer::SetControllerActive(std::size_t number, bool on, bool fades)
{
    Slot& slot = mSlots[number];
    if (slot.isActive == on) {
        return kAllowed;
    }
    if (!on) {
        slot.isActive = false;
        slot.controller->Stop(fades);
        Leave(slot);
        return kAllowed;
    }
    const int forbidding = FindForbidding(number);
    if (forbidding == kAllowed) {
        slot.controller->mHandlers = AssignMotionStates(number);
        slot.isActive = true;
        slot.controller->Start();
    }
    return forbidding;
}

void MotionControlMixer::RefreshController(std::size_t number)
{
    Slot& slot = mSlots[number];
    if (slot.isActive) {
        slot.controller->Stop(true);
        Leave(slot);
        slot.controller->mHandlers = AssignMotionStates(number);
        slot.controller->Start();
    }
}

void MotionControlMixer::Leave(Slot& slot)
{
    slot.motion = 0;
    slot.layers = 0;
    if (const MotionStateHandler* const handler = std::exchange(slot.handler, nullptr);
        handler && handler->more.leave) {
        handler->more.leave(*this);
    }
}

void MotionControlMixer::UpdateControllers()
{
    for (Slot& slot : mSlots) {
        if (slot.isActive) {
            slot.controller->Update();
            if (slot.isActive && slot.controller->IsExclusive()) {
                return;
            }
        }
    }
}

void MotionControlMixer::StopAll()
{
    for (Slot& slot : mSlots) {
        if (std::exchange(slot.isActive, false)) {
            slot.controller->Stop(true);
            Leave(slot);
        }
    }
    mManager.StopAllMotions();
}

void MotionControlMixer::StartHandler(std::size_t slot, std::uint16_t number)
{
    if (const MotionStateHandler* const handler = FindMotionHandler(number)) {
        handler->Start(*this, slot);
    }
}

void MotionControlMixer::PlayMotion(const MotionStateHandler& handler, std::size_t number,
                                    std::uint16_t motion, const MotionBlendRequest& request)
{
    Slot& slot = mSlots[number];
    const MotionStateHandler* const last = std::exchange(slot.handler, &handler);
    if (last && last != &handler) {
        // The new motion doesn't replace one that is still queued, or that plays on another layer.
        const MotionState* const state = GetPlayingState(number);
        const bool isQueued = state && !state->Has(MotionState::kPlaying);
        if (isQueued || (slot.layers >> request.layer & 1) == 0) {
            StopMotion(number, true, false);
        }
        if (last->more.leave) {
            last->more.leave(*this);
        }
    }
    MotionBlendRequest wish = request;
    const std::size_t rows = handler.more.rows == 0 ? std::size_t(1) << request.layer : handler.more.rows;
    for (std::size_t layer = 0; rows >> layer != 0; ++layer) {
        if ((rows >> layer & 1) == 0) {
            continue;
        }
        wish.layer = std::uint8_t(layer);
        if (!request.isForward && request.startFrame > 0) { // rows differ in length
            wish.startFrame = mManager.GetMotionLastFrame(motion, handler.more.rows == 0 ? 0 : layer);
        }
        if (MotionState* const state = mManager.PlayMotion(motion, wish)) {
            state->speed = wish.speed;
        }
    }
    slot.motion = motion;
    slot.layers = std::uint8_t(rows);
}

MotionState* MotionControlMixer::GetPlayingState(std::size_t number)
{
    const Slot& slot = mSlots[number];
    MotionState* playing = nullptr;
    ForLayers(slot, [&](std::size_t layer) {
        playing = playing ? playing : mManager.GetPlayingState(layer, slot.motion);
    });
    return playing;
}

void MotionControlMixer::HoldMotion(std::size_t number)
{
    const Slot& slot = mSlots[number];
    ForLayers(slot, [&](std::size_t layer) { mManager.HoldMotion(layer, slot.motion); });
}

void MotionControlMixer::ResumeMotion(std::size_t number, bool isForward, float stopFrame, bool stops)
{
    const Slot& slot = mSlots[number];
    ForLayers(slot, [&](std::size_t layer) {
        mManager.RetargetStop(layer, slot.motion, isForward, stopFrame, stops);
    });
}

void MotionControlMixer::StopMotion(std::size_t number, bool fades, bool isImmediate)
{
    const Slot& slot = mSlots[number];
    ForLayers(slot, [&](std::size_t layer) { mManager.StopMotion(layer, slot.motion, fades, isImmediate); });
}

float MotionControlMixer::GetMotionTime(std::size_t slot) const
{
    return mManager.GetMotionLastFrame(mSlots[slot].motion) / MotionManager::kFrameRate;
}

void MotionControlMixer::WriteSlot(std::size_t number, std::ostream& out) const
{
    const Slot& slot = mSlots[number];
    WriteBytes(out, slot.motion);
    WriteBytes(out, std::uint8_t(std::countr_zero(unsigned(slot.layers) | 0x100u)));
    slot.controller->WriteState(out);
}

void MotionControlMixer::ReadSlot(std::size_t number, std::istream& in)
{
    Slot& slot = mSlots[number];
    ReadBytes(in, slot.motion);
    const auto layer = std::uint8_t(ReadBytes<std::uint8_t>(in) & 15);
    slot.layers = std::uint8_t(1u << layer);
    slot.handler = FindHandlerOfMotion(slot.motion, layer, slot.controller->mHandlers);
    slot.controller->ReadState(in);
    if (!slot.isActive) { // another slot forbids it by now
        slot.motion = 0;
        slot.layers = 0;
        slot.handler = nullptr;
    }
}
