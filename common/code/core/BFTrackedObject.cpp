#include "common/code/core/BFTrackedObject.h"

#include "common/code/core/MemoryStatistics.h"

void* BFTrackedObject::operator new(std::size_t size, BFSourceLine where)
{
    void* object = ::operator new(size);
    pellmar::MemoryStatistics::getInstance().addAllocation(object, size, where.file, where.line);
    return object;
}

void BFTrackedObject::operator delete(void* object)
{
    if (object) {
        pellmar::MemoryStatistics::getInstance().removeAllocation(object);
        ::operator delete(object);
    }
}
