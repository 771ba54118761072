#include "common/code/core/records/DataRecord.h"

#include "common/code/core/BFErrorRecord.h"

void UnknownNames::Report(const char* text, const BFString& name) const
{
    if (text) {
        BFErrorRecord(method) << text << name << '\n';
    }
}
