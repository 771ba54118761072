// Pictures of the screen in numbered files.
#include "common/code/framework/display/BFDisplayMgr.h"

#include "common/code/core/BFBitmapFile.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/render/BFDirect3DRenderer.h"

#include <cstdio> // before jpeglib.h, which needs it
#include <filesystem>
#include <fstream>
#include <jpeglib.h>

namespace {

constexpr int kLastNumber = 98; // is written again and again once all are taken
constexpr int kQuality = 80;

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

void WriteJpeg(std::ostream& out, const BFBitmapFile& picture)
{
    jpeg_error_mgr errors;
    jpeg_compress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* data = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &data, &size);
    jpeg.image_width = picture.GetWidth();
    jpeg.image_height = picture.GetHeight();
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, kQuality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    for (std::uint32_t y = 0; y < picture.GetHeight(); ++y) {
        const std::span<const std::uint8_t> colors = picture.GetRow(y);
        std::vector<std::uint8_t> row(colors.begin(), colors.end());
        for (std::size_t x = 0; x < row.size(); x += 3) {
            std::swap(row[x], row[x + 2]); // blue comes first in a bitmap
        }
        JSAMPROW rows[] = {row.data()};
        jpeg_write_scanlines(&jpeg, rows, 1);
    }
    jpeg_finish_compress(&jpeg);
    out.write(reinterpret_cast<const char*>(data), std::streamsize(size));
    jpeg_destroy_compress(&jpeg);
    std::free(data);
}

} // namespace

bool BFDisplayMgr::CaptureScreen(BFBitmapFile& picture) const
{
    if (!mRenderer) {
        return false;
    }
    const int width = mRenderer->GetBackBufferWidth(), height = mRenderer->GetBackBufferHeight();
    const std::uint32_t columns = (std::uint32_t(width) + 3) / 4 * 4; // the picture has a multiple of 4
    std::vector<std::uint8_t> pixels(std::size_t(columns) * std::uint32_t(height) * 4);
    gfx::Device& device = mRenderer->GetDevice();
    if (device.Read(*device.GetBackBuffer(), nullptr, pixels.data(), columns * 4, true) != gfx::Result::Ok) {
        return false;
    }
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
