#pragma once

#include <cstddef>
#include <ostream>
#include <string_view>

// "memory.log": what the pools hold. Written only when the program was started with "memdump".
class BFMemoryLog {
public:
    static void SetEnabled(bool enabled);
    static bool IsEnabled();
    static std::ostream& Get(); // creates the file on first use

    // "BFMemoryPool<class BFBool>::ExtendPool:BFMemoryPool::ExtendPool BFBool to 2 at 384 total bytes = 1234"
    static void WriteGrowth(std::string_view pool, std::string_view name, std::size_t chunks,
                            std::size_t bytes);
    static void WriteCreation(std::string_view pool, std::size_t bytes);
};
