#pragma once

#include "common/code/core/BFString.h"
#include "common/code/ui/BFArea.h"
#include "common/code/ui/BFComponentModel.h"

#include <vector>

// The glyphs of one font in a texture.
class BFGlyphPage {
public:
    struct Glyph {
        std::uint8_t advance = 255; // pixels
        BFArea texture;             // from 0 to 1
    };

    void Read(std::istream& in);
    void CreateModel(std::uint32_t mostCharacters);

    const BFString& GetName() const { return mName; }
    std::uint16_t GetHeight() const { return mHeight; }   // line height
    std::uint16_t GetOffsetX() const { return mOffsetX; } // pixels, added to all text
    std::uint16_t GetOffsetY() const { return mOffsetY; }
    std::uint16_t GetCharacterLimit() const { return mCharacterLimit; } // per frame
    const Glyph& GetGlyph(char character) const; // the first one replaces missing glyphs
    BFComponentModel& GetModel() { return mModel; }

    std::uint32_t mQueued = 0; // characters in this frame

private:
    BFString mName, mTextureFile;
    std::uint16_t mHeight = 0;
    std::uint16_t mFirstCharacter = 0;
    std::uint16_t mOffsetX = 0, mOffsetY = 0;
    std::uint16_t mCharacterLimit = 0;
    std::vector<Glyph> mGlyphs = std::vector<Glyph>(1); // never empty
    BFComponentModel mModel;
};
