#pragma once

#include "common/code/ui/BFComponent.h"

class BFFont;

// What buttons and labels have in common: a text, aligned by the style.
class BFTextComponent : public BFComponent {
public:
    const BFString& GetText() const { return mText; }
    void SetText(const BFString& text) override; // in capitals, when the style asks for them
    void SetTextId(std::uint32_t id) override;

protected:
    void ReadText(std::istream& in); // and its font; a text in the record itself keeps its letters
    const BFFont& GetFont() const;

    // Where a text of this size begins. The inset counts from the edge at which the text is aligned.
    Point PlaceText(int width, int height, Point inset) const;
    // The shadow is black and so many pixels lower and further right; 0: none. A width of 0 clips nothing.
    void DrawText(std::string_view text, Point at, const BFColor& colour, int shadow, int clipWidth = 0);

    virtual void DrawLetters(std::string_view text, Point at, const BFColor& colour, int clipWidth);

    BFString mText;
    Point mInset;

private:
    std::uint16_t mLabelFont = 0;
};
