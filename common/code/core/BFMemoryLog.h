#pragma once

#include <cstddef>
#include <iosfwd>
#include <string_view>

// "memory.log": what the program holds. Written only when it was started with "memdump".
class BFMemoryLog {
public:
    static void SetEnabled(bool enabled);
    static bool IsEnabled();
    static std::ostream& Get(); // creates the file on first use

    // These write one line, such as "HandleMain:Main: Memory at start = 1234", which ends with the virtual
    // memory in use.
    static void Write(std::string_view writer, std::string_view event);
    static void WriteGrowth(std::string_view pool, std::string_view name, std::size_t chunks,
                            std::size_t bytes);
    static void WriteCreation(std::string_view pool, std::size_t bytes);
};
