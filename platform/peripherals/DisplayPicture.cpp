/*
 * Turns a page of objects into a picture with one bit per pixel. Paint starts from a blank picture
 * and goes through the visible objects in page order, so later ones lie on top. Texts and bars
 * only add dark pixels, while icons overwrite both colours. All of them draw through
 * DisplayPicture::Set, which clips at the display's edges; texts are also clipped to their own
 * width. Icon files are read at first use and then kept by the painter.
 */
#include "platform/peripherals/DisplayPicture.h"

#include <libg15render.h>

#include <algorithm>
#include <fstream>
#include <iterator>

namespace {

using Object = KeyboardDisplay::Object;

constexpr std::uint32_t kMsPerPoint = 100; // scrolling speed of texts
constexpr int kGap = 12;                   // pixels before a scrolling text repeats

// The small font lacks Latin-1's last letter, and has symbols in place of its control characters.
std::uint8_t ToFontLetter(char letter)
{
    // Where char is signed, letters above 0x7F would otherwise become negative indices into the
    // font.
    const auto code = std::uint8_t(letter);
    const bool isSign = code < 0x20 || (code >= 0x7F && code < 0xA0);
    return isSign ? ' ' : code == 0xFF ? 'y' : code;
}

int GetWidth(const g15font& font, const std::string& text)
{
    int width = 0;
    for (const char letter : text) {
        // Uses the same replacement as PaintLetters, so that the measured width matches the
        // painted one.
        width += font.glyph[ToFontLetter(letter)].width;
    }
    return width;
}

// The library's own functions don't clip at a right edge.
void PaintLetters(const g15font& font, const Object& text, int start, DisplayPicture& picture)
{
    const bool isWhole = text.kind == KeyboardDisplay::Kind::StaticText; // no partial letters
    int left = start;
    for (const char letter : text.text) {
        const g15glyph& glyph = font.glyph[ToFontLetter(letter)];
        // With a width of 25, a letter 5 pixels wide at 22 ends a static text, as 27 is too far. A
        // scrolling text still paints its first three columns.
        if (left + (isWhole ? glyph.width : 0) > text.width) {
            return;
        }
        // Each glyph row fills whole bytes: 5 pixels take one byte, 9 take two.
        const int rowSize = (glyph.width + 7) / 8;
        for (int y = 0; y < int(font.font_height); ++y) {
            // Skips the columns that have scrolled out on the left: at -3, painting begins with
            // column 3.
            for (int x = std::max(0, -left); x < std::min(int(glyph.width), text.width - left); ++x) {
                if ((glyph.buffer[y * rowSize + x / 8] & 0x80 >> x % 8) != 0) {
                    picture.Set(text.x + left + x, text.y + y);
                }
            }
        }
        left += glyph.width;
    }
}

void PaintText(const Object& text, std::uint32_t tick, DisplayPicture& picture)
{
    const g15font* const font = g15r_requestG15DefaultFont(G15_TEXT_SMALL);
    if (!font) {
        return;
    }
    const int width = GetWidth(*font, text.text);
    if (text.kind == KeyboardDisplay::Kind::StaticText || width <= text.width) {
        PaintLetters(*font, text, 0, picture);
        return;
    }
    // A text 40 pixels wide repeats every 52. At tick 700 it has moved by 7, so the copies start
    // at -7 and 45; at tick 5200 the first is back at 0.
    const int moved = int(tick / kMsPerPoint % std::uint32_t(width + kGap));
    PaintLetters(*font, text, -moved, picture);
    PaintLetters(*font, text, width + kGap - moved, picture);
}

void PaintBar(const Object& bar, DisplayPicture& picture)
{
    for (int y = 0; y < bar.height; ++y) {
        // Rounds down: a bar of 160 pixels filled to 0.5 darkens columns 0 to 79.
        for (int x = 0; x < int(float(bar.width) * bar.fill); ++x) {
            picture.Set(bar.x + x, bar.y + y);
        }
    }
}

// Reads the first picture of an icon file. Unless it has two colours, black before white, the icon is empty.
DisplayPicture ReadIcon(const std::string& file)
{
    std::ifstream in(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(in), {}};
    // Reads a number with its lowest byte first. Bytes past the end of the file count as 0, so a
    // missing file gives a colour depth of 0 and thus an empty icon.
    const auto read = [&](std::size_t at, int size) {
        std::size_t number = 0;
        for (int i = 0; i < size; ++i) {
            number |= at + i < bytes.size() ? std::size_t(std::uint8_t(bytes[at + i])) << 8 * i : 0;
        }
        return number;
    };
    constexpr std::size_t kHeaders = 40 + 8; // the picture's header and its palette
    // The first directory entry holds the picture's offset at byte 18. The stored height covers
    // the colours and the mask below them, hence the half.
    const std::size_t start = read(18, 4), width = read(start + 4, 4), height = read(start + 8, 4) / 2;
    DisplayPicture icon;
    // Checking the size here also keeps the products below small.
    if (read(start + 14, 2) != 1 || width > DisplayPicture::kWidth || height > DisplayPicture::kHeight) {
        return icon;
    }
    // Rows are padded to four bytes: 32 pixels take 4 bytes, 33 take 8.
    const std::size_t rowSize = (width + 31) / 32 * 4, end = start + kHeaders + rowSize * height;
    // A file that ends before its last row leaves the icon empty rather than partly drawn.
    for (std::size_t y = 0; end <= bytes.size() && y < height; ++y) { // bottom row first
        for (std::size_t x = 0; x < width; ++x) {
            if ((read(end - (y + 1) * rowSize + x / 8, 1) & 0x80 >> x % 8) == 0) {
                icon.Set(int(x), int(y));
            }
        }
    }
    return icon;
}

// Opaque: the icon's white pixels also overwrite the picture.
void PaintIcon(const Object& bitmap, const DisplayPicture& icon, DisplayPicture& picture)
{
    // Where the object is larger than the icon, IsDark returns false and the area turns white.
    for (int y = 0; y < bitmap.height; ++y) {
        for (int x = 0; x < bitmap.width; ++x) {
            picture.Set(bitmap.x + x, bitmap.y + y, icon.IsDark(x, y));
        }
    }
}

} // namespace

void DisplayPicture::Set(int x, int y, bool isDark)
{
    if (x >= 0 && x < kWidth && y >= 0 && y < kHeight) {
        // For x = 10 and y = 1 the point is 170, which is bit 0x20 of byte 21.
        const int point = y * kWidth + x;
        const auto bit = std::byte(0x80 >> point % 8);
        std::byte& points = mBytes[std::size_t(point / 8)];
        points = isDark ? points | bit : points & ~bit;
    }
}

bool DisplayPicture::IsDark(int x, int y) const
{
    const int point = y * kWidth + x;
    // The range is checked before the array is read, as the point may lie outside it.
    return x >= 0 && x < kWidth && y >= 0 && y < kHeight &&
           (mBytes[std::size_t(point / 8)] & std::byte(0x80 >> point % 8)) != std::byte{};
}

DisplayPicture DisplayPainter::Paint(const std::vector<Object>& page, std::uint32_t tick)
{
    DisplayPicture picture;
    for (const Object& object : page) {
        if (!object.visible) {
            continue;
        }
        if (object.kind == KeyboardDisplay::Kind::Bar) {
            PaintBar(object, picture);
        } else if (object.kind == KeyboardDisplay::Kind::Bitmap) {
            PaintIcon(object, GetIcon(object.text), picture);
        } else {
            PaintText(object, tick, picture);
        }
    }
    return picture;
}

const DisplayPicture& DisplayPainter::GetIcon(const std::string& file)
{
    // A file that can't be read is remembered as an empty icon too, so it isn't opened again every
    // frame.
    const auto [icon, isNew] = mIcons.try_emplace(file);
    if (isNew) {
        icon->second = ReadIcon(file);
    }
    return icon->second;
}
