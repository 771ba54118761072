#include "common/code/core/BFClassDescriptor.h"

#include "common/code/core/MemoryStatistics.h"

BFClassDescriptor::BFClassDescriptor(std::uint32_t growthFactor, std::string name, const std::string& group)
    : mGrowthFactor(growthFactor), mName(std::move(name))
{
    pellmar::MemoryStatistics::getInstance().addPool(*this, group);
}

BFClassDescriptor::~BFClassDescriptor()
{
    pellmar::MemoryStatistics::getInstance().removePool(*this);
}
