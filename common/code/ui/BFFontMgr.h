#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFCounted.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/ui/BFFont.h"
#include "common/code/ui/BFGlyphPage.h"

#include <memory>
#include <vector>

// Where text goes, in pixels.
struct BFTextFrame {
    float width = 0, height = 0; // of what its place is a part of; 0: the viewport
    std::uint16_t clipWidth = 0; // it ends there; 0: at the edge of the screen
};

// Draws text. What is drawn during a frame waits, one batch a page, until FlushText; whatever is drawn after
// that covers it. Places on the screen run from 0 to 1, as for BFComponentModel.
class BFFontMgr : public BFCounted, public BFSingleton<BFFontMgr> {
public:
    int Initialize(int characterLimit); // a frame and page; -1: the page's own
    bool IsInitialized() const { return mInitialized; }
    void LoadFontFile(std::istream& in);     // leaves the stream failed when it is damaged
    bool LoadFontFile(const BFString& path); // with a record that names it
    void AddFont(BFFont font);
    void BindFont(BFFont& font) const; // to the page of its name, for fonts of one's own
    void Clear();

    const BFFont& GetFont(std::size_t index) const; // one that draws nothing when there is none
    BFString FitText(std::string_view text, std::size_t font, std::uint16_t width,
                     std::uint16_t& start) const;

    void DrawText(std::string_view text, float x, float y, const BFColor& colour, const BFFont& font,
                  const BFTextFrame& frame = {});
    bool DrawTextAt(std::string_view text, std::int16_t x, std::int16_t y, const BFColor& colour,
                    const BFFont& font, const BFTextFrame& frame = {}); // in pixels
    void DrawTextWithFont(std::string_view text, float x, float y, const BFColor& colour, std::size_t font,
                          const BFTextFrame& frame = {});
    void FlushText();

    // Writes the letters into a model, from the quad with the given number on.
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
