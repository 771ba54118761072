#include "common/code/ui/BFGlyphPage.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>

namespace {

struct StoredGlyph { // in pixels
    std::uint8_t unused, advance;
    std::uint16_t left, top, right, bottom;
};

float ToTexture(std::uint16_t pixel, float size)
{
    const float place = size > 0 ? (float(pixel) + 0.5f / size) / size : 0;
    return std::min(place, 1.0f);
}

} // namespace

void BFGlyphPage::Read(std::istream& in)
{
    mName.ReadBin(in);
    mTextureFile.ReadBin(in);
    in.ignore(2); // skipped fields are unused
    ReadBytes(in, mHeight);
    in.ignore(4);
    const auto columns = ReadBytes<std::uint16_t>(in), rows = ReadBytes<std::uint16_t>(in);
    in.ignore(8);
    const auto width = ReadBytes<float>(in), height = ReadBytes<float>(in);
    in.ignore(4);
    ReadBytes(in, mFirstCharacter);
    in.ignore(2);
    ReadBytes(in, mOffsetX);
    ReadBytes(in, mOffsetY);
    ReadBytes(in, mCharacterLimit);

    const std::size_t count = std::size_t(columns) * rows;
    if (!in || count == 0 || count * sizeof(StoredGlyph) > CountBytesLeft(in)) {
        return in.setstate(std::ios::failbit);
    }
    std::vector<StoredGlyph> stored(count);
    ReadItems(in, std::span(stored));
    mGlyphs.resize(count);
    std::ranges::transform(stored, mGlyphs.begin(), [width, height](const StoredGlyph& glyph) {
        return Glyph{glyph.advance,
                     {ToTexture(glyph.left, width), ToTexture(glyph.top, height),
                      ToTexture(glyph.right, width), ToTexture(glyph.bottom, height)}};
    });
}

void BFGlyphPage::CreateModel(std::uint32_t mostCharacters)
{
    mModel.SetUp(mostCharacters, {.texture = mTextureFile, .blends = true});
}

const BFGlyphPage::Glyph& BFGlyphPage::GetGlyph(char character) const
{
    const std::size_t index = std::size_t(std::uint8_t(character)) - mFirstCharacter;
    return mGlyphs[index < mGlyphs.size() ? index : 0];
}
