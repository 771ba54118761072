#pragma once

#include "common/code/ui/BFInterfaceSound.h"
#include "common/code/ui/BFTextComponent.h"

struct BFButtonGroup;

// A clickable component with a label. It notifies its parent of clicks, and its look depends on its state.
class BFButton : public BFTextComponent {
public:
    enum State : std::uint16_t {
        kNormalState,
        kHighlightedState, // highlighted by the pointer or the focus
        kSelectedState,    // selected in its group, or toggled on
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
    void SetFlag(std::uint16_t mask, bool on) override; // also updates the state
    void SetVisible(bool on) override;                  // fades if its animation is a kFadeNotice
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
    BFColor GetStateColour(std::size_t state) const; // label colour

protected:
    BFColor mLabelColour;
    BFColor mFaceColour = kNoColour;

private:
    bool TakesClicks() const;
    template <class ColourOf> BFColor GetColourNow(ColourOf colourOf) const;

    BFButtonGroup* mGroup = nullptr; // owned by the root
    bool mFadesColours = false;      // between normal and highlighted
    std::array<std::uint16_t, 6> mStateColourIds;
};
