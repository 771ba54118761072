#pragma once

#include "common/code/core/BFString.h"

#include <climits>
#include <variant>
#include <vector>

class BFXMLTag;

// An option as its file knows it.
struct BFOption {
    const char* name;
    std::variant<bool*, int*, float*, BFString*> value;
    int lowest = INT_MIN, highest = INT_MAX; // whole numbers beyond are read as the nearest that counts
    bool isSecret = false;                   // a text that the file keeps encrypted
};

// Options that share a tag of the options file, one attribute each.
class BFOptionGroup {
public:
    virtual ~BFOptionGroup() = default;

    void Load(const BFXMLTag& tag); // an option without an attribute keeps its value
    void Save(BFXMLTag& tag);
    void TakeChanges(BFOptionGroup& before, BFOptionGroup& now); // of the same kind

protected:
    virtual std::vector<BFOption> GetOptions() = 0; // in the order of the file
};
