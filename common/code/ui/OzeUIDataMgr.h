#pragma once

#include "common/code/animation/MotionLoader.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

// What all people share for as long as the program runs: their skeletons and motions.
class OzeUIDataMgr : public BFRunnable, public BFSingleton<OzeUIDataMgr> {
public:
    int Initialize() override;
    const char* GetName() const override { return "Data Manager"; }
    std::uint16_t GetClassID() const override { return 0x1A; }

    void SetMotionEvents(const MotionEventMaker& events) { mMotionEvents = &events; } // before Initialize
    const MotionTable& GetHumanMotions() const { return mHumanMotions; }

protected:
    int InitHandlers() override { return 0; }

private:
    friend class BFSingleton<OzeUIDataMgr>;
    OzeUIDataMgr() = default;

    const MotionEventMaker* mMotionEvents = nullptr;
    MotionTable mHumanMotions;
};
