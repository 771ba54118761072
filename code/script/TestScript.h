#pragma once

#include "code/script/OzeScriptMgr.h"
#include "code/script/ScriptAssembler.h"

#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

inline std::string AssembleTestScript(const std::string& text)
{
    std::istringstream source(text);
    ScriptFile script;
    std::string error;
    EXPECT_TRUE(AssembleScript(source, script, error)) << error;
    std::ostringstream bytes;
    script.WriteBin(bytes);
    return bytes.str();
}

inline bool LoadTestScript(const std::string& bytes)
{
    std::ofstream("test.rsc", std::ios::binary) << bytes;
    return OzeScriptMgr::Get()->LoadScriptFromFile("test.rsc");
}
