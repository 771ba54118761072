#include "common/code/scene/loaders/BFChunkHeader.h"

#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Files.h"

#include <filesystem>
#include <sstream>

BFChunkHeader ReadChunkHeader(std::istream& in)
{
    BFChunkHeader header;
    ReadBytes(in, header.size);
    ReadBytes(in, header.type);
    header.name.ReadBin(in);
    if (header.name == "Version") {
        ReadBytes(in, header.version);
        header.name.ReadBin(in);
    }
    return header;
}

void SkipBytes(std::istream& in, std::uint64_t count)
{
    if (count > CountBytesLeft(in)) {
        in.setstate(std::ios::failbit);
    } else {
        in.seekg(std::streamoff(count), std::ios::cur);
    }
}

bool OpenModelFile(const BFString& path, std::istringstream& in)
{
    in.clear();
    in.str(LoadFile(path.GetText()));
    std::error_code error; // a mod's folder may forbid access to its files
    return std::filesystem::is_regular_file(FindRealPath(path.GetText()), error);
}
