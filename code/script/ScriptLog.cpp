#include "code/script/ScriptLog.h"

#include "common/code/core/BFLog.h"

void WriteScriptLog(std::string_view line)
{
    if (BFLog* const log = BFLog::Get(BFLog::kScript)) {
        BFLog::Lock(BFLog::kScript);
        log->GetText() << line << '\n';
        log->Flush();
        BFLog::Unlock(BFLog::kScript);
    }
}
