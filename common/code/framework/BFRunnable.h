#pragma once

#include "common/code/core/BFStreamable.h"
#include "common/code/framework/BFRunnableBase.h"

#include <vector>

// Base class of all managers: a lifecycle shared with the manager's children, an initialisation in five
// phases, an update each frame, and serialisation for saved games. Children aren't owned.
class BFRunnable : public BFRunnableBase, public BFStreamable {
public:
    static constexpr std::size_t kMostChildren = 32;

    void Update() override;
    void Start() override;
    void Stop() override;
    void Pause() override;
    void Resume() override;
    void Hold() override;
    void Unhold() override;
    void Notify(std::int32_t what) override;
    void Release() override;

    virtual int Initialize(); // 0, or the status of the phase that failed
    virtual void Setup() {}   // once, after all managers are initialised
    bool IsInitialized() const { return mInitialized; }
    void AddChild(BFRunnable* child); // ignored beyond kMostChildren

protected:
    // The phases of Initialize, in order. Each returns 0 on success.
    virtual int InitChildren() { return 0; }
    virtual int InitCreators() { return 0; }
    virtual int InitClasses() { return 0; }
    virtual int InitHandlers() = 0;
    virtual int InitFinish() { return 0; }

    bool mInitialized = false;

private:
    std::vector<BFRunnable*> mChildren; // a manager that is added twice is updated twice
};
