#pragma once

#include <cstddef>
#include <source_location>

// Base of classes whose objects the memory report lists with the line that made them. Make them with
// new: std::make_unique would leave its own line there.
class BFTrackedObject {
public:
    static void* operator new(std::size_t size, std::source_location where = std::source_location::current());
    static void operator delete(void* object);
};
