#pragma once

#include "code/simulation/motion/MotionController.h"
#include "code/simulation/motion/MotionFacts.h"
#include "common/code/animation/MotionManager.h"

#include <memory>

struct MotionStateHandler;

// Turns a person's simultaneous activities into motions. Each has a slot: the lower its number, the higher
// its priority. While a slot is active, its controller plays the handlers chosen by the person's style.
class MotionControlMixer : public MotionEventContext {
public:
    static constexpr int kAllowed = -1;

    ~MotionControlMixer() override;
    MotionControlMixer(const MotionControlMixer&) = delete;
    MotionControlMixer& operator=(const MotionControlMixer&) = delete;
    virtual const char* GetControllerName(std::size_t slot) const = 0;

    // Starts or stops a slot. Returns the slot that forbids it, or kAllowed.
    int SetControllerActive(std::size_t slot, bool on, bool fades = true);
    void RefreshController(std::size_t slot); // restarts an active slot with newly chosen handlers
    bool IsControllerActive(std::size_t slot) const { return mSlots[slot].isActive; }
    int FindForbidding(std::size_t slot) const;
    std::uint16_t GetMotionId(std::size_t slot) const { return mSlots[slot].motion; }
    float GetMotionTime(std::size_t slot) const; // length in seconds

    // For handlers and controllers.
    void StartHandler(std::size_t slot, std::uint16_t number); // 0 does nothing
    void PlayMotion(const MotionStateHandler& handler, std::size_t slot, std::uint16_t motion,
                    const MotionBlendRequest& request);
    MotionState* GetPlayingState(std::size_t slot); // null once the motion has ended
    void HoldMotion(std::size_t slot);
    void ResumeMotion(std::size_t slot, bool isForward, float stopFrame, bool stops);
    void StopMotion(std::size_t slot, bool fades, bool isImmediate);
    const MotionStateHandler* GetHandler(std::size_t slot) const { return mSlots[slot].handler; }
    MotionController& GetController(std::size_t slot) const { return *mSlots[slot].controller; }
    const MotionFacts& GetFacts() const { return mFacts; }
    MotionManager& GetManager() { return mManager; }
    const MotionManager& GetManager() const { return mManager; }

protected:
    MotionControlMixer(std::size_t layers, float scale, std::size_t rows, std::size_t slots);

    virtual MotionController::Handlers AssignMotionStates(std::size_t slot) const = 0;
    void SetController(std::unique_ptr<MotionController> controller, std::size_t slot);
    void UpdateControllers();
    void StopAll(); // without blending
    void ReadSlot(std::size_t slot, std::istream& in);
    void WriteSlot(std::size_t slot, std::ostream& out) const;

    MotionManager mManager;
    MotionFacts mFacts;

private:
    struct Slot {
        std::unique_ptr<MotionController> controller;
        bool isActive = false;
        std::uint16_t motion = 0; // the last one started
        std::uint8_t layers = 0;  // bit mask of the layers on which it plays
        const MotionStateHandler* handler = nullptr;
    };
    template <class Action> void ForLayers(const Slot& slot, Action action);
    void Leave(Slot& slot);

    std::vector<Slot> mSlots;
};
