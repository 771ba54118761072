#pragma once

#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/BFTextWrap.h"

#include <optional>

// Shows text: a single line, columns, or wrapped lines, which can scroll.
class BFLabel : public BFTextComponent {
public:
    static constexpr Style kScrolls = Style(0x100);
    static constexpr Style kOwnsLetters = kHasQuadToo; // its model holds the glyphs; its image is the font
    static constexpr Style kDeepShadow = Style(0x2000);
    static constexpr Style kWraps = Style(0x400000);
    static constexpr Style kHasColumns = Style(0x2000000); // separated by tabs
    static constexpr Style kIsSecret = Style(0x4000000);   // shows asterisks

    Type GetComponentType() const override { return kLabel; }
    void Read(std::istream& in) override;
    void SetText(const BFString& text) override;
    void SetTextColour(const BFColor& colour) { mNormalColour = colour; } // while the label is enabled
    void OnClick(int x, int y, bool withSound) override;

    void Render() override;
    void RenderOverlay() override;
    std::uint32_t GetFrameCount() const override;

    // These scroll by lines and enable each scroll button only while it has an effect.
    void ScrollDown(BFComponent* up, BFComponent* down);
    void ScrollUp(BFComponent* up, BFComponent* down);
    void ScrollToTop(BFComponent* up, BFComponent* down);
    void ScrollToBottom(BFComponent* up, BFComponent* down);
    void UpdateScrollButtons(BFComponent* up, BFComponent* down) const;

    int GetLineHeight() const;
    int GetTextHeight() const; // all lines together
    int GetTextWidth() const;  // measured as a single line
    bool IsCut() const;        // whether the label or one of its columns is too narrow

protected:
    virtual BFString GetShownText() const;
    BFColor GetTextColour() const;
    void DrawLines(std::string_view text);
    Point PlaceLine(std::string_view text, std::size_t column = 0) const;

private:
    struct Column {
        std::uint16_t nextPosition = 0x7FFF; // where the next column starts
        std::uint16_t end = kNone;           // index into the text
    };

    BFString SplitAtTabs(const BFString& text);
    template <class Action> void ForEachCell(std::string_view text, Action action) const;
    int GetScrollLimit() const;
    void ScrollTo(int line, BFComponent* up, BFComponent* down);
    void DrawLine(std::string_view text, Point place, int clipWidth = 0);
    void DrawLetters(std::string_view text, Point at, const BFColor& colour, int clipWidth) override;

    std::optional<std::array<Column, 9>> mColumns;
    std::vector<BFTextLine> mLines;
    int mFirstLine = 0;
    std::uint32_t mLetterCount = 0; // letters in its own model
    BFColor mDrawColour;            // updated every frame
    BFColor mNormalColour, mHighlightColour;
    BFColor mDisabledColour = {128 / 255.0f, 128 / 255.0f, 128 / 255.0f, 1};
};
