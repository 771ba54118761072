#pragma once

#include "common/code/core/BFStreamable.h"
#include "common/code/framework/BFRunnableBase.h"

#include <vector>

// Base of every manager: a lifecycle that its children follow, an initialisation in five phases, an update
// each frame, and a class id with a binary form for saved games. Children are not owned.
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
    virtual void Setup() {}   // once, after every manager is initialised
    bool IsInitialized() const { return mInitialized; }
    void AddChild(BFRunnable* child); // a 33rd one is ignored

protected:
    // The phases, in their order; each answers 0 when all is well.
    virtual int InitChildren() { return 0; }
    virtual int InitCreators() { return 0; }
    virtual int InitClasses() { return 0; }
    virtual int InitHandlers() = 0;
    virtual int InitFinish() { return 0; }

    bool mInitialized = false;

private:
    std::vector<BFRunnable*> mChildren; // a manager may stand here twice and is then updated twice
};
