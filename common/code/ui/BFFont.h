#pragma once

#include "common/code/core/BFString.h"

class BFGlyphPage;
struct BFArea;

// Measures text and provides its glyphs, from the page of the same name. Without a page it draws nothing.
class BFFont {
public:
    BFFont() = default;
    BFFont(const BFString& name, std::uint16_t spaceWidth, std::uint16_t spacing)
        : mName(name), mSpaceWidth(spaceWidth), mSpacing(spacing)
    {
    }
    void Read(std::istream& in);

    const BFString& GetName() const { return mName; }
    BFGlyphPage* GetPage() const { return mPage; }
    void SetPage(BFGlyphPage* page) { mPage = page; }

    // In pixels.
    std::uint16_t GetTextWidth(std::string_view text) const;
    std::uint16_t GetCharWidth(char character) const;
    std::uint16_t GetSpacing() const { return mIsFixedWidth ? 0 : mSpacing; } // between two characters
    std::uint16_t GetHeight() const;
    BFArea GetGlyphRect(char character) const; // area in the texture

private:
    BFString mName;
    std::uint16_t mCellWidth = 0, mCellHeight = 0; // for fixed-width fonts
    std::uint16_t mSpaceWidth = 0, mSpacing = 0;   // for proportional fonts
    bool mIsFixedWidth = false;
    BFGlyphPage* mPage = nullptr;
};
