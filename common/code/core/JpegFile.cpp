/*
 * Converts between JPEG data and pictures in memory with libjpeg, swapping red and blue on the way
 * because the pictures store blue first. Reading goes through Decode, which turns the library's
 * fatal errors into a false result by jumping back out of it. Writing keeps the library's standard
 * error handling and compresses into memory before anything reaches the stream.
 */
#include "common/code/core/JpegFile.h"

#include "common/code/core/BFB.h"
#include "common/code/core/BFBitmapFile.h"

#include <csetjmp>
#include <cstdio> // before jpeglib.h, which needs it
#include <cstdlib>
#include <jpeglib.h>
#include <ostream>

namespace {

constexpr JDIMENSION kLargestSide = 4096;

struct Errors : jpeg_error_mgr { // the library's own handler ends the program
    // The library only knows the base class, but err points to the Errors object in Decode, so the
    // cast back is valid. That function must still be running when the jump happens.
    static void Leave(j_common_ptr jpeg) { std::longjmp(static_cast<Errors*>(jpeg->err)->place, 1); }
    // The standard version prints to stderr.
    static void KeepSilent(j_common_ptr) {}

    std::jmp_buf place;
};

// A longjmp out of the library runs no destructors, so the caller owns everything that has one.
bool Decode(std::span<const std::byte> data, std::vector<std::uint8_t>& pixels, jpeg_decompress_struct& jpeg)
{
    constexpr std::size_t kChannels = 3;
    Errors errors;
    jpeg.err = jpeg_std_error(&errors);
    errors.error_exit = &Errors::Leave;
    errors.output_message = &Errors::KeepSilent;
    jpeg_create_decompress(&jpeg);
    // Returns 0 when first called and 1 when Leave jumps back here, even from deep inside the
    // library.
    if (setjmp(errors.place) != 0) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(data.data()),
                 static_cast<unsigned long>(data.size()));
    jpeg_read_header(&jpeg, TRUE);
    // Checked before any pixels are allocated, which limits them to 3 * 4096 * 4096 bytes, 48 MB.
    // Greyscale and CMYK pictures fail on the number of components.
    const bool isFine = jpeg.num_components == int(kChannels) && jpeg.image_width <= kLargestSide &&
                        jpeg.image_height <= kLargestSide;
    if (isFine) {
        // Has to come after jpeg_read_header, which sets a default, and before decompression
        // starts.
        jpeg.out_color_space = JCS_RGB;
        jpeg_start_decompress(&jpeg);
        // In bytes: a picture 640 pixels wide has rows of 1920.
        const std::size_t width = kChannels * jpeg.output_width;
        pixels.resize(width * jpeg.output_height);
        while (jpeg.output_scanline < jpeg.output_height) {
            // The library advances output_scanline with each row it delivers, which moves this
            // pointer and ends the loop.
            JSAMPROW row = pixels.data() + width * jpeg.output_scanline;
            jpeg_read_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_decompress(&jpeg);
    }
    jpeg_destroy_decompress(&jpeg);
    return isFine;
}

} // namespace

void WriteJpeg(std::ostream& out, const BFBitmapFile& picture)
{
    constexpr int kQuality = 80;
    jpeg_error_mgr errors;
    jpeg_compress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    // Starting from null makes the library allocate the buffer and enlarge it as needed. It
    // belongs to this function afterwards, hence the free at the end.
    unsigned char* data = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &data, &size);
    jpeg.image_width = picture.GetWidth();
    jpeg.image_height = picture.GetHeight();
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    // The defaults depend on the input colour space, so that must be set first. The quality in
    // turn changes the defaults.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, kQuality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    for (std::uint32_t y = 0; y < picture.GetHeight(); ++y) {
        const std::span<const std::uint8_t> colors = picture.GetRow(y);
        // Copied, because the picture is const and the swap works in place.
        std::vector<std::uint8_t> row(colors.begin(), colors.end());
        for (std::size_t x = 0; x < row.size(); x += 3) {
            std::swap(row[x], row[x + 2]); // blue comes first in a bitmap
        }
        JSAMPROW rows[] = {row.data()};
        jpeg_write_scanlines(&jpeg, rows, 1);
    }
    // Writes out what is still buffered; only then are data and size final.
    jpeg_finish_compress(&jpeg);
    out.write(reinterpret_cast<const char*>(data), std::streamsize(size));
    jpeg_destroy_compress(&jpeg);
    std::free(data);
}

bool ReadJpeg(std::span<const std::byte> data, BFB& image)
{
    jpeg_decompress_struct jpeg = {};
    std::vector<std::uint8_t> pixels;
    if (!Decode(data, pixels, jpeg)) {
        return false;
    }
    for (std::size_t i = 0; i < pixels.size(); i += 3) {
        std::swap(pixels[i], pixels[i + 2]); // blue comes first in our images
    }
    // The size is still readable after Decode has destroyed the decompressor, as that frees the
    // library's memory but not the fields of the struct.
    image.SetFromPixels(pixels, jpeg.output_width, jpeg.output_height, 3, BFPixelFormat::R8G8B8);
    return true;
}
