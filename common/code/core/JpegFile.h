#pragma once

#include <cstddef>
#include <iosfwd>
#include <span>

class BFB;
class BFBitmapFile;

void WriteJpeg(std::ostream& out, const BFBitmapFile& picture);
// False, and the image unchanged, for anything but a colour picture of at most 4096 by 4096 pixels.
bool ReadJpeg(std::span<const std::byte> data, BFB& image);
