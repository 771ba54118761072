#include "common/code/core/BFErrorRecord.h"

#include "common/code/core/BFLog.h"

BFErrorRecord::BFErrorRecord(std::string_view method, unsigned line) : mText(nullptr)
{
    if (BFLog* log = BFLog::Get(BFLog::kMain)) {
        BFLog::Lock(BFLog::kMain);
        mText = &log->GetText();
        *mText << "[ERROR | " << method << " | " << line << "] ";
    }
}

BFErrorRecord::~BFErrorRecord()
{
    if (mText) {
        BFLog::Get(BFLog::kMain)->Flush();
        BFLog::Unlock(BFLog::kMain);
    }
}
