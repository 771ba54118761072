#pragma once

#include "code/script/ScriptFile.h"
#include "common/code/core/BFVector3.h"

#include <span>

// The arguments of a response or query. Their types were checked when the script was loaded.
class ScriptArguments {
public:
    explicit ScriptArguments(std::span<const ScriptValue> values) : mValues(values) {}
    bool GetBool(std::size_t index) const { return std::get<bool>(mValues[index]); }
    std::int32_t GetInt(std::size_t index) const { return std::get<std::int32_t>(mValues[index]); }
    float GetFloat(std::size_t index) const { return std::get<float>(mValues[index]); }
    const std::string& GetString(std::size_t index) const { return std::get<std::string>(mValues[index]); }
    BFVector3 GetVector(std::size_t index) const // three floats
    {
        return {GetFloat(index), GetFloat(index + 1), GetFloat(index + 2)};
    }

private:
    std::span<const ScriptValue> mValues;
};

// These run a response or query by its number in ScriptTable.h.
void RunScriptResponse(std::uint16_t number, ScriptArguments arguments);
ScriptValue AnswerScriptQuery(std::uint16_t number, ScriptArguments arguments);
