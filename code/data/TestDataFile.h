/*
 * Lets tests load a data file from a string, by way of test.xml, and get its binary form as one.
 */
#pragma once

#include "common/code/core/records/BFDataFile.h"
#include "platform/os/TestFolder.h"

// For tests with a TestFolder.
inline bool LoadText(BFDataFile& file, const std::string& text)
{
    TestFolder::Write("test.xml", text);
    return file.Load("test.xml");
}
inline std::string GetBytes(const BFDataFile& file)
{
    std::ostringstream out;
    file.WriteBin(out);
    return out.str();
}
