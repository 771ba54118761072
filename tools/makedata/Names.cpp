#include "tools/makedata/Names.h"

#include "common/code/core/BFLog.h"

#include <cstdio>
#include <cstdlib>

void EndForUnknown(const char* kind, std::string_view name)
{
    std::fprintf(stderr, "makedata: there is no %s \"%.*s\"\n", kind, int(name.size()), name.data());
    std::_Exit(1);
}

void EndForErrors()
{
    BFLog::Create(BFLog::kMain)->SetCallback([](const std::string&) { std::_Exit(1); });
}
