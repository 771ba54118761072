#pragma once

#include "common/code/core/BFString.h"

#include <climits>
#include <variant>
#include <vector>

class BFXMLTag;

// Describes an option and how the options file stores it.
struct BFOption {
    const char* name;
    std::variant<bool*, int*, float*, BFString*> value;
    int lowest = INT_MIN, highest = INT_MAX; // integers outside are clamped when read
    bool isSecret = false;                   // a string that the file stores encrypted
};

// Options that are stored as attributes of the same XML tag.
class BFOptionGroup {
public:
    virtual ~BFOptionGroup() = default;

    void Load(const BFXMLTag& tag); // options without an attribute keep their values
    void Save(BFXMLTag& tag);
    void TakeChanges(BFOptionGroup& before, BFOptionGroup& now); // both must have this class

protected:
    virtual std::vector<BFOption> GetOptions() = 0; // in file order
};
