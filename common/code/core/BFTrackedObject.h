#pragma once

#include <cstddef>

struct BFSourceLine {
    static BFSourceLine Here(const char* file = __builtin_FILE(), unsigned line = __builtin_LINE())
    {
        return {file, line};
    }

    const char* file;
    unsigned line;
};

// Base of classes whose objects the memory report lists with the line that created them:
// new (BFSourceLine::Here()) Something.
class BFTrackedObject {
public:
    static void* operator new(std::size_t size, BFSourceLine where);
    static void operator delete(void* object);
    static void operator delete(void* object, BFSourceLine) { operator delete(object); } // constructor threw
};
