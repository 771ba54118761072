#pragma once

#include "common/code/ui/BFComponent.h"

class BFFont;

// Base of buttons and labels: a text, aligned according to the style.
class BFTextComponent : public BFComponent {
public:
    const BFString& GetText() const { return mText; }
    void SetText(const BFString& text) override; // becomes upper case if the style says so
    void SetTextId(std::uint32_t id) override;

protected:
    void ReadText(std::istream& in); // also reads the font; text in the record itself keeps its case
    const BFFont& GetFont() const;

    // The top left corner of a text of this size. The inset counts from the edge that the text is aligned to.
    Point PlaceText(int width, int height, Point inset) const;
    // Draws a black shadow `shadow` pixels down and right; 0: none. A `clipWidth` of 0 clips nothing.
    void DrawText(std::string_view text, Point at, const BFColor& colour, int shadow, int clipWidth = 0);

    virtual void DrawLetters(std::string_view text, Point at, const BFColor& colour, int clipWidth);

    BFString mText;
    Point mInset;

private:
    std::uint16_t mLabelFont = 0;
};
