#pragma once

#include <cstddef>
#include <iosfwd>
#include <string_view>

// Records memory use in "memory.log" if the game was started with "memdump".
class BFMemoryLog {
public:
    static void SetEnabled(bool enabled);
    static bool IsEnabled();
    static std::ostream& Get(); // creates the file on first use

    // Each writes one line that ends with the virtual memory in use, such as "HandleMain:Main: Memory at
    // start = 1234".
    static void Write(std::string_view writer, std::string_view event);
    static void WriteGrowth(std::string_view pool, std::string_view name, std::size_t chunks,
                            std::size_t bytes);
    static void WriteCreation(std::string_view pool, std::size_t bytes);
};
