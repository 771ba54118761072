#include "common/code/ui/BFImageRecord.h"

#include "common/code/core/BFBinaryStream.h"

void BFImageRecord::Read(std::istream& in)
{
    constexpr std::size_t kStoredStates = 6;
    ReadBytes(in, width);
    ReadBytes(in, height);
    frames.resize(ReadBytes<std::uint16_t>(in));
    const float w = width, h = height;
    for (BFImageFrame& frame : frames) {
        ReadBytes(in, frame.texture);
        ReadBytes(in, frame.place);
        for (std::size_t state = 0; state < kStoredStates; ++state) {
            frame.isVisibleIn[state] = ReadBytes<std::uint8_t>(in) != 0;
        }
        if (!in) {
            return;
        }
        if (width != 0 && height != 0) { // still in pixels
            frame.texture = {frame.texture.left / w, frame.texture.top / h, frame.texture.right / w,
                             frame.texture.bottom / h};
        }
    }
}
