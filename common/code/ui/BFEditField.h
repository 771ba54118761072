#pragma once

#include "common/code/ui/BFLabel.h"

// A single-line text field. It notifies its parent with kMsgUiCommand when it is clicked, confirmed or left;
// the parent decides which field is typed into.
class BFEditField : public BFLabel {
public:
    static constexpr std::int32_t kTypingEnded = 10; // used like BFContainer::Command

    BFEditField();
    Type GetComponentType() const override { return kTextEntry; }
    void Read(std::istream& in) override;
    bool HandleMessage(const BFGameMessage& message) override;
    void SetText(const BFString& text) override;
    void SetSelected(bool on) override; // whether it is being typed into
    void OnClick(int x, int y, bool withSound) override;
    void RenderOverlay() override;

    void Suggest(const BFString& text); // typing replaces it, unless the player has clicked the field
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
    int GetRoom() const; // width for text in pixels, without the caret

    bool mScrolls = false; // long text scrolls to the left; otherwise it must fit
    bool mRefusesFileCharacters = false, mTakesDigitsOnly = false;
    bool mIsActive = false;
    bool mIsSuggestion = false;
    std::int16_t mMaximumLength = kNoLimit;
    int mFirstShown = 0; // character index
};
