#include "common/code/scene/BFChunkHeader.h"

#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Files.h"

#include <fstream>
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
    std::ifstream file(FindRealPath(path.GetText()), std::ios::binary | std::ios::ate);
    const std::streamoff size = file.tellg();
    if (size < 0) {
        return false;
    }
    std::string content(std::size_t(size), '\0');
    file.seekg(0);
    file.read(content.data(), size);
    in.clear();
    in.str(std::move(content));
    return bool(file);
}
