#pragma once

#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/framework/BFTimer.h"

class BFGameMessage;

// The game clock, which stops while the game is held, and the system clock, which doesn't.
class BFClockMgr : public BFRunnable, public BFSingleton<BFClockMgr> {
public:
    BFTimer& GetGameTimer() { return mGameTimer; }
    BFTimer& GetSystemTimer() { return mSystemTimer; }
    float GetTime() const { return mGameTimer.GetTime(); } // game time in seconds
    float GetFrameTime() const { return mGameTimer.GetFrameTime(); }

    void SendTimers(std::uint64_t machines); // does nothing unless this machine is the authority
    void SendTimersToMachine(std::uint8_t machine);

    int Initialize() override;
    void Update() override;
    void Hold() override;
    void Unhold() override;
    void Notify(std::int32_t what) override;
    const char* GetName() const override { return "Clock"; }
    std::uint16_t GetClassID() const override { return 50; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<BFClockMgr>;

    BFClockMgr() = default;
    void HandleClockState(const BFGameMessage& message);

    BFTimer mGameTimer;
    BFTimer mSystemTimer;
};
