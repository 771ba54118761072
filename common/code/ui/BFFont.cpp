#include "common/code/ui/BFFont.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFGlyphPage.h"

void BFFont::Read(std::istream& in)
{
    mName.ReadBin(in);
    ReadBytes(in, mCellWidth);
    ReadBytes(in, mCellHeight);
    ReadBytes(in, mSpaceWidth);
    ReadBytes(in, mSpacing);
    mIsFixedWidth = ReadBytes<std::uint8_t>(in) != 0;
    in.ignore(8); // two unused scales
}

std::uint16_t BFFont::GetCharWidth(char character) const
{
    if (mIsFixedWidth) {
        return mCellWidth;
    }
    if (character == ' ') {
        return mSpaceWidth;
    }
    return mPage ? mPage->GetGlyph(character).advance : 0;
}

std::uint16_t BFFont::GetTextWidth(std::string_view text) const
{
    std::size_t width = text.empty() ? 0 : (text.size() - 1) * GetSpacing();
    for (const char character : text) {
        width += GetCharWidth(character);
    }
    return std::uint16_t(width);
}

std::uint16_t BFFont::GetHeight() const
{
    return mIsFixedWidth ? mCellHeight : mPage ? mPage->GetHeight() : std::uint16_t(0);
}

BFArea BFFont::GetGlyphRect(char character) const
{
    return mPage ? mPage->GetGlyph(character).texture : BFArea();
}
