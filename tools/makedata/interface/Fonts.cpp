#include "tools/makedata/interface/Interface.h"

#include "common/code/core/records/FieldValue.h"
#include "tools/makedata/Bytes.h"

#include <cstdio>
#include <ft2build.h>
#include FT_FREETYPE_H

namespace {

constexpr const char* kFontFolder = "/usr/share/fonts/truetype/dejavu/"; // package fonts-dejavu-core
constexpr std::uint32_t kFirst = 32, kColumns = 16;

// Symbols in places without a letter. They are as wide as two spaces, so that text after them stays aligned.
constexpr struct {
    std::uint32_t place;
    FT_ULong letter;
} kSigns[] = {{0x80, 0x25B6}, {0x81, 0x25B2}, {0x82, 0x25BC}, {0x86, 0x2605}}; // own player; up, down; rank

// The letters of one font, drawn into equal cells.
struct GlyphSheet {
    std::uint32_t cellWidth = 0, cellHeight = 0, rows = 0;
    std::uint32_t width = 0, height = 0;
    std::vector<std::uint8_t> advances;
    std::vector<std::uint32_t> pixels; // white; the alpha is the letter's coverage

    std::uint32_t GetLeft(std::size_t glyph) const { return std::uint32_t(glyph % kColumns) * cellWidth; }
    std::uint32_t GetTop(std::size_t glyph) const { return std::uint32_t(glyph / kColumns) * cellHeight; }
};

int ToPixels(FT_Pos value)
{
    return int(value + 63) >> 6;
}

int CountRowsOfAccent(const FT_Bitmap& bitmap) // rows above the gap between accent and letter; 0: no accent
{
    for (int row = 0; row < int(bitmap.rows); ++row) {
        const std::uint8_t* const pixels = bitmap.buffer + row * bitmap.pitch;
        if (std::all_of(pixels, pixels + bitmap.width, [](std::uint8_t cover) { return cover == 0; })) {
            return row;
        }
    }
    return 0;
}

class FontFile {
public:
    explicit FontFile(const std::string& path)
    {
        if (FT_Init_FreeType(&mLibrary) == 0) {
            FT_New_Face(mLibrary, path.c_str(), 0, &mFace);
        }
    }
    ~FontFile() { FT_Done_FreeType(mLibrary); } // frees its faces, too
    FontFile(const FontFile&) = delete;
    FontFile& operator=(const FontFile&) = delete;

    bool IsOpen() const { return mFace != nullptr; }
    GlyphSheet Draw(std::uint32_t size, std::uint32_t last) const;

private:
    void Load(std::uint32_t place, std::uint32_t size, FT_Int32 flags) const;
    void DrawLetter(GlyphSheet& sheet, std::size_t glyph, int baseline) const;

    FT_Library mLibrary = nullptr;
    FT_Face mFace = nullptr;
};

void FontFile::Load(std::uint32_t place, std::uint32_t size, FT_Int32 flags) const
{
    const auto sign = std::ranges::find(kSigns, place, [](const auto& one) { return one.place; });
    if (sign == std::end(kSigns)) {
        FT_Load_Char(mFace, place, flags);
        return;
    }
    FT_Load_Char(mFace, ' ', FT_LOAD_TARGET_LIGHT);
    const int room = 2 * ToPixels(mFace->glyph->advance.x);
    for (std::uint32_t smaller = size; smaller > 0; --smaller) {
        FT_Set_Pixel_Sizes(mFace, 0, smaller);
        FT_Load_Char(mFace, sign->letter, flags);
        if (ToPixels(mFace->glyph->advance.x) <= room) {
            break;
        }
    }
    mFace->glyph->advance.x = room * 64;
    FT_Set_Pixel_Sizes(mFace, 0, size);
}

GlyphSheet FontFile::Draw(std::uint32_t size, std::uint32_t last) const
{
    FT_Set_Pixel_Sizes(mFace, 0, size);
    const int baseline = ToPixels(mFace->size->metrics.ascender);

    GlyphSheet sheet;
    for (std::uint32_t letter = kFirst; letter <= last; ++letter) {
        Load(letter, size, FT_LOAD_TARGET_LIGHT);
        sheet.advances.push_back(std::uint8_t(ToPixels(mFace->glyph->advance.x)));
    }
    sheet.rows = std::uint32_t((sheet.advances.size() + kColumns - 1) / kColumns);
    sheet.cellWidth = *std::ranges::max_element(sheet.advances) + 1u; // a gap, because textures are filtered
    sheet.cellHeight = std::uint32_t(baseline - (int(mFace->size->metrics.descender) >> 6)) + 1;
    sheet.width = std::bit_ceil(sheet.cellWidth * kColumns);
    sheet.height = std::bit_ceil(sheet.cellHeight * sheet.rows);
    sheet.pixels.assign(std::size_t(sheet.width) * sheet.height, 0x00FFFFFF);
    for (std::size_t glyph = 0; glyph < sheet.advances.size(); ++glyph) {
        Load(kFirst + std::uint32_t(glyph), size, FT_LOAD_RENDER | FT_LOAD_TARGET_LIGHT);
        DrawLetter(sheet, glyph, baseline);
    }
    return sheet;
}

void FontFile::DrawLetter(GlyphSheet& sheet, std::size_t glyph, int baseline) const
{
    const FT_GlyphSlot letter = mFace->glyph;
    const FT_Bitmap& bitmap = letter->bitmap;
    const int width = sheet.advances[glyph], height = int(sheet.cellHeight) - 1;
    const int excess = std::max(letter->bitmap_top - baseline, 0); // accents of capitals move down
    const int accentRows = excess > 0 ? CountRowsOfAccent(bitmap) : 0;
    for (int row = 0; row < int(bitmap.rows); ++row) {
        for (int column = 0; column < int(bitmap.width); ++column) {
            const int x = column + letter->bitmap_left;
            const int y = row + baseline - letter->bitmap_top + (row < accentRows ? excess : 0);
            if (x >= 0 && x < width && y >= 0 && y < height) {
                const std::uint32_t cover = bitmap.buffer[row * bitmap.pitch + column];
                const std::size_t line = sheet.GetTop(glyph) + std::size_t(y);
                const std::size_t place = line * sheet.width + sheet.GetLeft(glyph) + std::size_t(x);
                sheet.pixels[place] |= cover << 24; // the gap must not erase an accent moved into it
            }
        }
    }
}

void WritePage(std::ostream& out, const BFString& name, const BFString& texture, const GlyphSheet& sheet)
{
    constexpr std::uint16_t kCharactersPerFrame = 4096;
    const auto put = [&out](auto... values) { (WriteBytes(out, std::uint16_t(values)), ...); };
    name.WriteBin(out);
    texture.WriteBin(out);
    const std::uint32_t lineHeight = sheet.cellHeight - 1;
    put(0, lineHeight, 0, 0, kColumns, sheet.rows, 0, 0, 0, 0);
    WriteBytes(out, float(sheet.width));
    WriteBytes(out, float(sheet.height));
    put(0, 0, kFirst, 0, 0, 0, kCharactersPerFrame);
    for (std::size_t glyph = 0; glyph < std::size_t(kColumns) * sheet.rows; ++glyph) {
        const std::uint8_t advance = glyph < sheet.advances.size() ? sheet.advances[glyph] : std::uint8_t(0);
        const std::uint32_t left = sheet.GetLeft(glyph), top = sheet.GetTop(glyph);
        WriteBytes(out, std::uint8_t(0));
        WriteBytes(out, advance);
        put(left, top, left + advance, top + lineHeight);
    }
}

} // namespace

bool MakeFonts(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const source = ParseSource(folders.from / "sample-src/fonts.xml", "Fonts", document);
    if (!source) {
        return false;
    }
    std::ostringstream pages, fonts;
    for (const BFXMLTag& tag : source->Children()) {
        const FontFile file(kFontFolder + std::string(GetText(tag, "file").View()));
        if (!file.IsOpen()) {
            std::fprintf(stderr, "no font %s%s\n", kFontFolder, GetText(tag, "file").GetText());
            return false;
        }
        const GlyphSheet sheet = file.Draw(std::uint32_t(ParseInt(GetText(tag, "size"))),
                                           std::uint32_t(ParseInt(GetText(tag, "last"))));
        const BFString name = GetText(tag, "name"), texture = "page_" + name + ".bfb";
        if (!WriteDataFile(folders.to / "shell/fonts" / texture.GetText(),
                           MakeImage(sheet.width, sheet.height, sheet.pixels))) {
            return false;
        }
        WritePage(pages, name, texture, sheet);
        name.WriteBin(fonts);
        const auto spacing = std::uint16_t(ParseInt(GetText(tag, "spacing", "0")));
        // Cell width and height, for fixed-width fonts only; then the width of a space.
        WriteBytes(fonts, std::array<std::uint16_t, 4>{0, 0, sheet.advances[0], spacing});
        WriteBytes(fonts, std::uint8_t(0));
        WriteBytes(fonts, std::array{1.0f, 1.0f});
    }
    const auto count = source->GetChildCount();
    return WriteDataFile(folders.to / "shell/font.bfres",
                         Bytes(BFString("Fonts"), std::uint32_t(1), count, pages.str(), count, fonts.str()));
}
