#pragma once

#include "common/code/core/BFLog.h"

#include <string>
#include <utility>

// For tests: captures what is written to the main log, for as long as the object exists.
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
