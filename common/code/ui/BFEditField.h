#pragma once

#include "common/code/ui/BFLabel.h"

// One line for typing. Its parent is told, with kMsgUiCommand, when it is clicked, confirmed and left; it
// decides who gets the typing.
class BFEditField : public BFLabel {
public:
    static constexpr std::int32_t kTypingEnded = 10; // command

    BFEditField();
    Type GetComponentType() const override { return kTextEntry; }
    void Read(std::istream& in) override;
    bool HandleMessage(const BFGameMessage& message) override;
    void SetText(const BFString& text) override;
    void SetSelected(bool on) override; // it gets the typing now, or no longer
    void OnClick(int x, int y, bool withSound) override;
    void RenderOverlay() override;

    void Suggest(const BFString& text); // which the first letter replaces, unless he clicks into it
    void SetMaximumLength(std::int16_t length) { mMaximumLength = length; }
    std::uint16_t GetTextWidth() const; // in pixels

protected:
    BFString GetShownText() const override;

private:
    static constexpr std::int16_t kNoLimit = -1;

    void SendCommand(std::int32_t command);
    void HandleCharacter(std::int32_t code);
    void RemoveLast();
    void Append(char character);
    bool Accepts(std::int32_t code) const;
    int GetRoom() const; // in pixels, beside the caret

    bool mScrolls = false; // to the left when the text gets too long; else it can't
    bool mRefusesFileCharacters = false, mTakesDigitsOnly = false;
    bool mIsActive = false;
    bool mIsSuggestion = false;
    std::int16_t mMaximumLength = kNoLimit;
    int mFirstShown = 0; // character
};
