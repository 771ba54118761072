#pragma once

#include <atomic>
#include <thread>

// A thread that is asked to stop, never killed. Derived classes must call Join in their destructors.
class OzeThread {
public:
    OzeThread() = default;
    virtual ~OzeThread() = default;
    OzeThread(const OzeThread&) = delete;
    OzeThread& operator=(const OzeThread&) = delete;

    bool Start(); // false if it was already started or can't be created
    bool Restart();
    void RequestStop() { mThread.request_stop(); }
    bool IsFinished() const { return mIsFinished; }
    int GetResult() const { return mResult; } // once it is finished

protected:
    virtual int Run(const std::stop_token& stop) = 0;
    static void Pause(const std::stop_token& stop); // between two steps; returns early after a stop request
    void Join();

private:
    std::atomic<bool> mIsFinished = false;
    int mResult = 0;
    std::jthread mThread;
};
