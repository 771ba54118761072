#include "tools/makedata/interface/Interface.h"

#include "common/code/core/BFB.h"
#include "common/code/core/BFBinaryStream.h"

#include <sstream>

bool MakeInterface(const DataFolders& folders)
{
    return MakeShell(folders) && MakeStrings(folders) && MakeFonts(folders) && MakeBackgrounds(folders);
}

std::string MakeImage(std::uint32_t width, std::uint32_t height, const std::vector<std::uint32_t>& argb)
{
    constexpr std::uint32_t kVersion = 1, kBits = 8; // kBits: per channel
    std::ostringstream out;
    for (const std::uint32_t value : {kVersion, width, height, kBits, kBits, kBits, kBits}) {
        WriteBytes(out, value);
    }
    for (const std::uint32_t pixel : argb) {
        WriteBytes(out, __builtin_bswap32(pixel)); // alpha comes first
    }
    // The game would have to generate missing mip levels while loading, which is slow, so the file has them.
    BFB image;
    std::istringstream in(out.str());
    image.ReadBinary(in);
    for (std::uint32_t level = 1; level <= image.GetLevelCount(); ++level) {
        out.write(reinterpret_cast<const char*>(image.GetLevel(level).data()),
                  std::streamsize(image.GetLevel(level).size()));
    }
    return out.str();
}
