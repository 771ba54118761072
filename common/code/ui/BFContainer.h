#pragma once

#include "common/code/ui/BFComponent.h"

// A component with children: a screen, a panel, a dialog, a list. It owns and draws them, tracks which one
// has the focus, and forwards messages. A screen handles the clicks on its buttons in HandleMessage:
//
//     const BFComponent* const clicked = FromMessage(message, 0); // of kMsgUiClicked
//     if (clicked && clicked->GetName() == "OK") { ... }
class BFContainer : public BFComponent {
public:
    enum Command : std::int32_t { // first payload of kMsgUiCommand, then those noted; widgets define more
        kNavigate = 1,            // int direction 0 to 3
        kActivate = 5,            // object component
        kTextConfirmed = 6,
        kStep = 7 // int direction, int 0
    };

    ~BFContainer() override; // destroys its children first
    Type GetComponentType() const override { return kContainer; }
    BFContainer* AsContainer() override { return this; }

    void Initialize() override; // hides it until the record is read
    void Read(std::istream& in) override;
    void Unsubscribe() override; // overrides must call it
    bool HandleMessage(const BFGameMessage& message) override;
    void LeaveTree() override;

    virtual void Open();  // creates the drawing resources and shows the container
    virtual void Close(); // also clears the pressed and highlighted states
    virtual void OnShow() {}
    virtual void ReturnToLinked(); // closes the container and shows the screen that opened it

    std::uint32_t GetChildCount() const { return std::uint32_t(mChildren.size()); }
    BFComponent* GetChild(std::uint32_t index) override;
    BFComponent* FindChildByName(std::string_view name) const override; // case-sensitive
    std::uint32_t AddChild(BFRef<BFComponent> child) override;          // returns its index
    void BringToFront(const BFComponent& child);
    void ClickComponent(std::uint32_t index); // without a sound

    BFComponent* GetFocusedChild() const override { return mFocusedChild.Get(); }
    void SetFocusedChild(BFComponent* child) override; // a disabled child clears the focus
    bool FindFirstFocusable(std::uint32_t& index) const;
    BFComponent* GetActiveChild() const { return mActiveChild.Get(); } // receives typed characters
    void SetActiveChild(BFComponent* child);
    void SetEditTarget(BFComponent* child);
    BFComponent* GetEditTarget() const { return mEditTarget.Get(); }
    void FocusNextEditable(); // the next focusable child, wrapping around

    // These act on the container itself, then on all children.
    void SetPosition(std::int16_t x, std::int16_t y) override;
    void MoveBy(std::int16_t dx, std::int16_t dy) override;
    void UpdateAbsolutePosition() override;
    void SavePosition() override;
    void RestoreSavedPosition() override;
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override;
    BFComponent* HitTest(std::int16_t x, std::int16_t y) override;
    void SetVisible(bool on) override;
    void SetEnabled(bool on) override;
    void SetState(std::uint16_t state) override;
    void OnHide() override;
    void CreateResources() override;
    void ReleaseResources() override;
    void ResetImageSize() override;
    void RestartAnimation() override;
    void Update() override;
    virtual void UpdateChildren();

protected:
    template <class Action> void ForEachChild(Action action) const
    {
        for (std::size_t i = 0; i < mChildren.size(); ++i) { // the action may add children
            if (mChildren[i]) {
                action(*mChildren[i]);
            }
        }
    }
    // Returns null and fails the stream if the record is invalid.
    BFRef<BFComponent> ReadChild(std::istream& in, std::uint8_t kind, std::uint16_t id);
    void SetChildCount(std::uint32_t count); // drops all children and creates empty slots
    void DropChild(std::uint32_t index);

    std::vector<BFRef<BFComponent>> mChildren; // null for children that the root has unloaded
    std::vector<std::uint16_t> mDrawOrder;     // the last one is on top
    bool mBubbleUp = false;                    // clicks and some commands go to the parent
    bool mForwardToLinked = false;             // clicks go to the screen that this one was opened from

private:
    bool FocusFrom(std::uint32_t index);

    BFRef<BFComponent> mFocusedChild;
    BFRef<BFComponent> mActiveChild;
    BFRef<BFComponent> mEditTarget;
};
