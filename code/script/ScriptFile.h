#pragma once

#include "common/code/core/BFPooledObject.h"

#include <iosfwd>
#include <memory>
#include <string>
#include <variant>
#include <vector>

using ScriptValue = std::variant<bool, std::int32_t, float, std::string>;

struct ScriptOp {
    enum Code : std::uint8_t {
        kNoOp,
        kPushBool,
        kPushInt,
        kPushFloat,
        kPushString,
        kCallResponse,
        kCallQuery
    };

    Code code = kNoOp;
    std::uint16_t number = 0; // the response or query to call
    ScriptValue value = {};   // the value to push
};

// The ops that run after a trigger, from first to last: there are no jumps.
struct ScriptBlock : BFPooledObject<ScriptBlock> {
    static constexpr BFPoolSettings kPool = {"Script", "Block", 1, 1};
    enum Flag : std::uint8_t { kOnce = 1, kStartsDisabled = 2 };

    std::uint16_t trigger = 0;
    std::int32_t key = -1; // id that the trigger must have, such as a timer's; -1 for any
    std::int32_t group = 0;
    std::uint8_t flags = 0;
    std::vector<ScriptOp> ops;
};

// A mission's compiled script. Reading validates it completely, including the types of all arguments, so
// running it needs no further checks.
class ScriptFile {
public:
    static constexpr std::size_t kMostBytes = 256 * 1024;
    static constexpr std::size_t kMostBlocks = 1024, kMostOps = 512; // ops per block
    static constexpr std::size_t kMostCharacters = 1023;
    static constexpr std::size_t kStackSize = 32;

    bool ReadBin(std::istream& in); // on failure, the script is empty
    void WriteBin(std::ostream& out) const;

    std::vector<std::unique_ptr<ScriptBlock>> mBlocks;
};
