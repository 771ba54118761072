#pragma once

#include "common/code/core/BFCriticalSection.h"

#include <cstdint>
#include <fstream>
#include <sstream>
#include <string>

// A numbered log channel. Text streamed into it is held until Flush, which copies it to the channel's file,
// to standard error and to a callback.
class BFLog {
public:
    static constexpr std::uint16_t kMain = 0;
    static constexpr std::uint16_t kNetwork = 1;
    static constexpr std::uint16_t kScript = 2;
    using Callback = void (*)(const std::string& text);

    static BFLog* Create(std::uint16_t number); // replaces an existing channel of that number
    static BFLog* Get(std::uint16_t number);    // null before Create
    static void Lock(std::uint16_t number);
    static void Unlock(std::uint16_t number);
    static void Printf(const char* format, ...) __attribute__((format(printf, 1, 2))); // uses the main log

    int OpenFile(const std::string& path); // 0 on success; an existing file is emptied
    void SetFileEnabled(bool enabled);     // the file stays open
    bool HasEcho() const { return mEcho; }
    void SetEcho(bool echo) { mEcho = echo; }
    void SetCallback(Callback callback) { mCallback = callback; }
    std::ostream& GetText() { return mText; }
    void Flush();

private:
    std::ostringstream mText;
    std::ofstream mFile;
    bool mFileEnabled = false;
    bool mEcho = true;
    Callback mCallback = nullptr;
    BFCriticalSection mLock;
};
