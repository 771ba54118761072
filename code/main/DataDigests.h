#pragma once

#include "common/code/core/BFString.h"

#include <string_view>
#include <vector>

// Digests of the shipped equipment files, which reveal hosts with modified game data. The tool that builds
// the data adds each file, then saves the list.
class DataDigests {
public:
    static constexpr const char* kFile = "data/motion/animdata0.bin";

    bool Load(const BFString& path); // false if the file is missing or damaged
    bool Save(const BFString& path) const;
    void Add(const BFString& file);
    bool Contains(const BFString& file) const; // a file with this name and content

private:
    struct Entry {
        std::uint32_t name, content;
        bool operator==(const Entry&) const = default;
    };
    Entry MakeEntry(const BFString& file) const;
    std::string_view GetBytes() const;

    std::uint16_t mHash = 4; // selects the hash function, see GetHash
    std::vector<Entry> mEntries;
};
