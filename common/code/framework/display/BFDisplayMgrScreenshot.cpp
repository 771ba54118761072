// Screenshots in numbered files.
#include "common/code/framework/display/BFDisplayMgr.h"

#include "common/code/core/BFBitmapFile.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/JpegFile.h"
#include "common/code/render/BFDirect3DRenderer.h"

#include <filesystem>
#include <fstream>

namespace {

constexpr int kLastNumber = 98; // overwritten once all numbers are used

bool gSavesBitmaps = false;

void HandleScreenshot(const BFConsoleVariable*, int, const char* const*)
{
    gSavesBitmaps = !gSavesBitmaps;
    BFConsole::Get().Printf("%s", gSavesBitmaps ? "ScreenShots are BMP's" : "ScreenShots are JPG's");
}

const BFConsoleCommand kScreenshot("screenshot", HandleScreenshot);

std::string FindFreeName()
{
    const char* const extension = gSavesBitmaps ? ".bmp" : ".jpg";
    for (int number = 0;; ++number) {
        const std::string name = "ScreenShot" + std::to_string(number) + extension;
        if (number == kLastNumber || !std::filesystem::exists(name)) {
            return name;
        }
    }
}

// Repeats the last drawn column up to the padded width.
void FillBeyond(std::span<std::uint8_t> pixels, std::size_t width, std::size_t columns)
{
    constexpr std::size_t kPixel = 4;
    for (std::size_t row = 0; row < pixels.size(); row += columns * kPixel) {
        for (std::size_t byte = width * kPixel; byte < columns * kPixel; ++byte) {
            pixels[row + byte] = pixels[row + byte - kPixel];
        }
    }
}

} // namespace

bool BFDisplayMgr::CaptureScreen(BFBitmapFile& picture) const
{
    if (!mRenderer) {
        return false;
    }
    const int width = mRenderer->GetBackBufferWidth(), height = mRenderer->GetBackBufferHeight();
    const std::uint32_t columns = (std::uint32_t(width) + 3) / 4 * 4; // padded to a multiple of 4
    std::vector<std::uint8_t> pixels(std::size_t(columns) * std::uint32_t(height) * 4);
    gfx::Device& device = mRenderer->GetDevice();
    if (device.Read(*device.GetBackBuffer(), nullptr, pixels.data(), columns * 4, true) != gfx::Result::Ok) {
        return false;
    }
    FillBeyond(pixels, std::size_t(width), columns);
    picture.SetFromPixels(pixels, columns, std::uint32_t(height), columns * 4);
    return true;
}

bool BFDisplayMgr::TakeScreenshot() const
{
    BFBitmapFile picture;
    if (!CaptureScreen(picture)) {
        return false;
    }
    const std::string name = FindFreeName();
    std::ofstream file(name, std::ios::binary);
    if (gSavesBitmaps) {
        picture.WriteBin(file);
    } else {
        WriteJpeg(file, picture);
    }
    if (!file.flush()) {
        BFErrorRecord("BFDisplayMgr::TakeScreenshot") << "can't open " << name << '\n';
        return false;
    }
    return true;
}
