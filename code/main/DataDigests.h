#pragma once

#include "common/code/core/BFString.h"

#include <string_view>
#include <vector>

// Digests of the equipment as it is shipped, by which players see whose game data were changed. The tool that
// makes the data adds each file and saves the list last.
class DataDigests {
public:
    static constexpr const char* kFile = "data/motion/animdata0.bin";

    bool Load(const BFString& path); // false when it is missing or damaged
    bool Save(const BFString& path) const;
    void Add(const BFString& file);
    bool Contains(const BFString& file) const; // with this name and content

private:
    struct Entry {
        std::uint32_t name, content;
        bool operator==(const Entry&) const = default;
    };
    Entry MakeEntry(const BFString& file) const;
    std::string_view GetBytes() const;

    std::uint16_t mHash = 4; // see GetHash
    std::vector<Entry> mEntries;
};
