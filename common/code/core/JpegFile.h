#pragma once

#include <cstddef>
#include <iosfwd>
#include <span>

class BFB;
class BFBitmapFile;

void WriteJpeg(std::ostream& out, const BFBitmapFile& picture);
// Accepts only colour pictures of up to 4096 by 4096 pixels. Leaves the image unchanged on failure.
bool ReadJpeg(std::span<const std::byte> data, BFB& image);
