#include "code/online/OzeThread.h"

#include <chrono>
#include <system_error>

bool OzeThread::Start()
{
    if (mThread.joinable()) {
        return false;
    }
    mIsFinished = false;
    try {
        mThread = std::jthread([this](const std::stop_token& stop) {
            mResult = Run(stop);
            mIsFinished = true;
        });
    } catch (const std::system_error&) {
        return false;
    }
    return true;
}

bool OzeThread::Restart()
{
    Join();
    return Start();
}

void OzeThread::Join()
{
    mThread.request_stop();
    if (mThread.joinable()) {
        mThread.join();
    }
}

void OzeThread::Pause(const std::stop_token& stop)
{
    constexpr std::chrono::milliseconds kPiece(10);
    constexpr int kPieces = 10;
    for (int i = 0; i < kPieces; ++i) {
        std::this_thread::sleep_for(kPiece);
        if (stop.stop_requested()) {
            return;
        }
    }
}
