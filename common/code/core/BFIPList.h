#pragma once

#include <memory>
#include <string>
#include <string_view>

class BFIPListImpl;

// The list of banned players: IPv4 addresses and patterns such as "10.0.*", in a text file with one per line.
class BFIPList {
public:
    BFIPList();
    ~BFIPList();

    void Add(std::string_view pattern); // ignores invalid patterns
    bool Contains(std::string_view address) const;
    bool Load(const std::string& path); // adds to the list
    void Save(const std::string& path) const;

private:
    std::unique_ptr<BFIPListImpl> mImpl;
};
