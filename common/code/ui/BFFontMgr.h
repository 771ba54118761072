#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFCounted.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/ui/BFFont.h"
#include "common/code/ui/BFGlyphPage.h"

#include <memory>
#include <vector>

// The area that text is drawn in, in pixels.
struct BFTextFrame {
    float width = 0, height = 0; // area that coordinates refer to; 0: the viewport
    std::uint16_t clipWidth = 0; // cuts off text beyond this width; 0: only at the edge of the screen
};

// Draws text. It is queued, one batch per glyph page, until FlushText; anything drawn after that covers it.
// Screen coordinates run from 0 to 1, as in BFComponentModel.
class BFFontMgr : public BFCounted, public BFSingleton<BFFontMgr> {
public:
    int Initialize(int characterLimit); // per frame and page; -1: the page's own limit
    bool IsInitialized() const { return mInitialized; }
    void LoadFontFile(std::istream& in);     // fails the stream if the file is damaged
    bool LoadFontFile(const BFString& path); // also records errors with the path
    void AddFont(BFFont font);
    void BindFont(BFFont& font) const; // uses the page of the same name; for fonts kept elsewhere
    void Clear();

    const BFFont& GetFont(std::size_t index) const; // an empty font if there is none
    BFString FitText(std::string_view text, std::size_t font, std::uint16_t width,
                     std::uint16_t& start) const;

    void DrawText(std::string_view text, float x, float y, const BFColor& colour, const BFFont& font,
                  const BFTextFrame& frame = {});
    bool DrawTextAt(std::string_view text, std::int16_t x, std::int16_t y, const BFColor& colour,
                    const BFFont& font, const BFTextFrame& frame = {}); // in pixels
    void DrawTextWithFont(std::string_view text, float x, float y, const BFColor& colour, std::size_t font,
                          const BFTextFrame& frame = {});
    void FlushText();

    // Writes the glyphs into a model, starting at quad number `count`, which is advanced.
    static void FillModel(std::uint32_t& count, std::uint32_t limit, BFComponentModel& model,
                          std::string_view text, float x, float y, const BFColor& colour, const BFFont& font,
                          const BFTextFrame& frame = {});

private:
    friend class BFSingleton<BFFontMgr>;
    BFFontMgr() = default;

    std::uint32_t GetLimit(const BFGlyphPage& page) const;

    std::vector<std::unique_ptr<BFGlyphPage>> mPages;
    std::vector<BFFont> mFonts;
    int mCharacterLimit = -1;
    bool mInitialized = false;
};
