#pragma once

#include "common/code/ui/BFInterfaceSound.h"
#include "common/code/ui/BFTextComponent.h"

struct BFButtonGroup;

// Tells its parent when it is clicked. Its face is that of the component in the state that it is in; on the
// face stands its label.
class BFButton : public BFTextComponent {
public:
    enum State : std::uint16_t {
        kNormalState,
        kHighlightedState, // by the pointer or the focus
        kSelectedState,    // of its group, or switched on
        kDisabledState,
        kPressedState,
        kSelectedDisabledState
    };

    BFButton();
    Type GetComponentType() const override { return kButton; }
    void Initialize() override;
    void Read(std::istream& in) override;
    void LeaveTree() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void OnClick(int x, int y, bool withSound) override;
    void OnFocusChanged(bool gained) override;
    void SetFlag(std::uint16_t mask, bool on) override; // changes the state too
    void SetVisible(bool on) override;                  // fades, when its animation does that
    void SetHighlighted(bool on) override;
    void SetClickSound(std::uint32_t kind) { mClickSound = kind; }
    void PlayClickSound() const { PlayInterfaceSound(mClickSound); }

    void ReleaseResources() override;
    void UpdateScreenRect() override;
    void RenderOverlay() override { DrawLabel(); }
    BFColor GetDrawColor() const override { return mFaceColour; }
    bool ContainsLocalPoint(std::int16_t x, std::int16_t y) const override;

    void DrawLabel();
    virtual void UpdateLabelColour();
    BFColor GetCurrentStateColour() const { return GetStateColour(mState); }
    BFColor GetStateColour(std::size_t state) const; // of the label

protected:
    BFColor mLabelColour;
    BFColor mFaceColour = kNoColour;

private:
    bool TakesClicks() const;
    template <class ColourOf> BFColor GetColourNow(ColourOf colourOf) const;

    BFButtonGroup* mGroup = nullptr; // of the root
    bool mFadesColours = false;      // between normal and highlighted
    std::array<std::uint16_t, 6> mStateColourIds;
};
