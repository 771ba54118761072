#pragma once

#include "common/code/core/BFLog.h"

#include <string>
#include <utility>

// For tests: what is written to the main log, until the test ends.
class TestLog {
public:
    TestLog() : mHadEcho(!BFLog::Get(BFLog::kMain) || BFLog::Get(BFLog::kMain)->HasEcho())
    {
        BFLog* const log = BFLog::Create(BFLog::kMain);
        log->SetEcho(false);
        log->SetCallback([](const std::string& text) { sText += text; });
    }
    ~TestLog()
    {
        BFLog::Create(BFLog::kMain)->SetEcho(mHadEcho);
        sText.clear();
    }
    TestLog(const TestLog&) = delete;
    TestLog& operator=(const TestLog&) = delete;

    static std::string Take() { return std::exchange(sText, {}); }

private:
    static inline std::string sText;
    bool mHadEcho;
};
