#pragma once

#include "code/simulation/motion/MotionController.h"
#include "code/simulation/motion/MotionFacts.h"
#include "common/code/animation/MotionManager.h"

#include <memory>

struct MotionStateHandler;

// Turns the many things that somebody does at once into motions. Each has a slot: the lower its number, the
// more it counts. While a slot runs, its controller plays the handlers that the person's style has chosen.
class MotionControlMixer : public MotionEventContext {
public:
    static constexpr int kAllowed = -1;

    ~MotionControlMixer() override;
    MotionControlMixer(const MotionControlMixer&) = delete;
    MotionControlMixer& operator=(const MotionControlMixer&) = delete;
    virtual const char* GetControllerName(std::size_t slot) const = 0;

    // Starts or stops a slot. Answers the one that forbids it, or kAllowed.
    int SetControllerActive(std::size_t slot, bool on, bool fades = true);
    void RefreshController(std::size_t slot); // something has changed: it chooses and starts anew
    bool IsControllerActive(std::size_t slot) const { return mSlots[slot].isActive; }
    int FindForbidding(std::size_t slot) const;
    std::uint16_t GetMotionId(std::size_t slot) const { return mSlots[slot].motion; }
    float GetMotionTime(std::size_t slot) const; // seconds that it takes

    // For handlers and controllers.
    void StartHandler(std::size_t slot, std::uint16_t number); // 0: nothing happens
    void PlayMotion(const MotionStateHandler& handler, std::size_t slot, std::uint16_t motion,
                    const MotionBlendRequest& request);
    MotionState* GetPlayingState(std::size_t slot); // null when its motion has run out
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

    virtual MotionController::Handlers AssignMotionStates(std::size_t slot) const = 0; // of the style
    void SetController(std::unique_ptr<MotionController> controller, std::size_t slot);
    void UpdateControllers();
    void StopAll(); // at once
    void ReadSlot(std::size_t slot, std::istream& in);
    void WriteSlot(std::size_t slot, std::ostream& out) const;

    MotionManager mManager;
    MotionFacts mFacts;

private:
    struct Slot {
        std::unique_ptr<MotionController> controller;
        bool isActive = false;
        std::uint16_t motion = 0; // that was started last
        std::uint8_t layers = 0;  // on which it plays: a bit each
        const MotionStateHandler* handler = nullptr;
    };
    template <class Action> void ForLayers(const Slot& slot, Action action);
    void Leave(Slot& slot);

    std::vector<Slot> mSlots;
};
