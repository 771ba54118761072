#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"
#include "common/code/ui/BFArea.h"

#include <array>
#include <memory>
#include <vector>

class BFAlphaAnimation;
class BFComponentModel;
class BFContainer;
class BFGameMessage;
struct BFImageRecord;

// Base of everything that the interface shows: menus, their buttons, the panels of the running game. The
// shell file says which components there are; each reads its own record there.
//
// A new kind is one small class and one row of a factory table (see BFComponentFactory.h):
//
//     class BFGauge : public BFComponent { // or BFContainer, when it has parts of its own
//     public:
//         void Read(std::istream& in) override; // BFComponent::Read, then its own fields
//         void BuildGeometry() override;        // only when it draws more than its image: WriteQuad
//         void RenderOverlay() override;        // text, through BFFontMgr
//         void Subscribe() override;            // for messages of the game: RegisterHandlers(*this, kRows)
//         void Unsubscribe() override;          // UnregisterHandlers(*this, kRows)
//     };
//
// Positions and sizes are pixels of the design screen, 640 x 480 unless the shell file says otherwise.
class BFComponent : public BFStreamable {
public:
    enum Flag : std::uint16_t { // stored in the shell file, like Style
        kVisible = 1,
        kEnabled = 2,
        kHighlighted = 4, // only while enabled
        kFocusable = 8,
        kInSecondPass = 0x10,   // over the text of the others
        kOverChildren = 0x20,   // drawn after them
        kFrozen = 0x40,         // neither updated nor drawn
        kIgnoresPointer = 0x80, // and clicks
        kPressed = 0x100,
        kRepeats = 0x200, // clicks again and again while it is held down
        kModal = 0x400,
        kHasQuad = 0x800,
        kBlends = 0x1000,
        kTestsAlpha = 0x2000,
        kTakesKeys = 0x4000, // before its container
        kWrapsToTop = 0x8000 // when it lies below its parent
    };
    enum Style : std::uint32_t {
        kRight = 2, // across; 1 and nothing are left
        kCentred = 3,
        kBottom = 8, // top without
        kMiddle = 0xC,
        kAutoAlign = 0x10,
        kUpperCase = 0x20,
        kDraggable = 0x40,
        kFrameByState = 0x200, // shows only the frame with the number of the state
        kHasQuadToo = 0x400,
        kToggles = 0x800,
        kShadow = 0x1000, // of text
        kHitByText = 0x8000,
        kEmptyWhenHidden = 0x100000,
        kColourByFrame = 0x200000,
        kColourByState = 0x8000000,
        kNeverHit = 0x80000000
    };
    enum Type { kPlain, kContainer, kButton, kLabel, kTextEntry, kComboBox, kTable };
    struct Point {
        std::int16_t x = 0, y = 0;
    };
    static constexpr std::uint16_t kNone = 0xFFFF; // no image, colour, child
    static constexpr std::uint32_t kNoString = 0xFFFFFFFF;
    static constexpr std::uint32_t kSilent = 14; // as click sound
    enum Cursor { kArrowCursor = 0, kBusyCursor = 11 };
    static constexpr const char* kWhiteTexture = "white.bfb";
    static constexpr BFColor kNoColour = {0, 0, 0, 0};
    static constexpr std::uint16_t kClassID = 53;

    BFComponent();
    ~BFComponent() override;
    std::uint16_t GetClassID() const override { return kClassID; }
    virtual Type GetComponentType() const { return kPlain; }
    virtual BFContainer* AsContainer() { return nullptr; } // null unless it is one
    bool IsContainer() { return AsContainer() != nullptr; }

    // The factory makes it, then come Initialize and Read. A record that makes no sense fails the stream;
    // whoever opened the file notices, so nobody needs to ask in between unless for counts.
    virtual void Initialize() { Subscribe(); }
    virtual void Read(std::istream& in);
    virtual void Subscribe() {}
    virtual void Unsubscribe() {}
    // Messages within the interface, such as clicks, go from component to component. True: it was handled.
    virtual bool HandleMessage(const BFGameMessage&) { return false; }
    static BFComponent* FromMessage(const BFGameMessage& message, std::size_t index); // null: it has none
    void JoinTree(BFComponent* parent, std::uint16_t id);
    virtual void LeaveTree(); // messages may still hold it

    BFComponent* GetParent() const { return mParent; }
    std::uint16_t GetId() const { return mId; } // the number among its parent's children
    const BFString& GetName() const { return mName; }
    std::uint32_t GetUserValue() const { return mUserValue; }
    virtual void SetUserValue(std::uint32_t value) { mUserValue = value; }
    std::uint16_t GetAuxValue() const { return mAuxValue; }
    bool IsLoadedOnDemand() const { return mLoadedOnDemand; } // by the root, which may unload it
    void SetLoadedOnDemand(bool on) { mLoadedOnDemand = on; }

    // State.
    bool Has(Flag flag) const { return mFlags & flag; }
    bool HasStyle(Style bits) const { return (mStyle & bits) == bits; }
    bool IsVisible() const { return Has(kVisible); }
    bool IsEnabled() const { return Has(kEnabled); }
    virtual void SetFlag(std::uint16_t mask, bool on);
    virtual void SetVisible(bool on) { SetFlag(kVisible, on); }
    virtual void SetHighlighted(bool on);
    virtual void SetEnabled(bool on);
    virtual void SetSelected(bool) {}
    std::uint16_t GetState() const { return mState; }
    virtual void SetState(std::uint16_t state) { mState = state; }
    void SetStyle(std::uint32_t bits, bool on); // an alignment replaces the other one of its direction
    void SetTextAlignment(int kind);            // 0 right, 1 left, 2 centred, -1 none
    virtual void OnFocusChanged(bool) {}
    virtual void OnHide() {}
    virtual void OnScreenActivated() {} // of the bottom one of the open screens
    virtual void OnClick(int /*x*/, int /*y*/, bool /*withSound*/) {}
    void Click() { OnClick(mPosition.x, mPosition.y, false); }
    virtual bool FollowsPointer() const
    {
        return false;
    } // clicked with each of its movements while held down
    virtual bool OnArrowKey(int /*direction*/) { return false; } // as in kNavigate; true: it had a use for it
    virtual Cursor GetCursor() const { return kArrowCursor; }
    void HideAfterFade();

    // Texts.
    virtual void SetText(const BFString&) {}
    virtual void SetTextId(std::uint32_t) {}
    const BFString& GetTooltip() const { return mTooltip; }
    void SetTooltip(const BFString& text) { mTooltip = text; }
    void SetTooltipId(std::uint32_t id);

    // Place.
    Point GetPosition() const { return mPosition; }
    Point GetRelativePosition() const { return mRelative; }
    void SetRelativePosition(Point place) { mRelative = place; } // UpdateAbsolutePosition takes it over
    std::uint16_t GetWidth() const { return mWidth; }
    std::uint16_t GetHeight() const { return mHeight; }
    void SetSize(std::uint16_t width, std::uint16_t height) { mWidth = width, mHeight = height; }
    const BFArea& GetScreenRect() const { return mScreenRect; }
    bool IsShown() const; // it and all that it is part of
    virtual void SetPosition(std::int16_t x, std::int16_t y) { mPosition = {x, y}; }
    virtual void MoveBy(std::int16_t dx, std::int16_t dy);
    virtual void MoveRelativeBy(std::int16_t dx, std::int16_t dy); // never to 0 or beyond
    virtual void OnChildMoved(BFComponent&) {}
    virtual void UpdateAbsolutePosition();
    virtual void SavePosition() { mSavedPosition = mPosition; }
    virtual void RestoreSavedPosition();
    virtual void Align(std::uint16_t areaWidth, std::uint16_t areaHeight);
    virtual void UpdateScreenRect();
    void PlaceOnDesignScreen(); // the screen area as a part of the design screen, not of the viewport
    virtual BFComponent* HitTest(std::int16_t x, std::int16_t y);
    virtual bool ContainsLocalPoint(std::int16_t x, std::int16_t y) const;

    // Children; only containers have any.
    virtual BFComponent* GetFocusedChild() const { return nullptr; }
    virtual void SetFocusedChild(BFComponent*) {}
    virtual BFComponent* FindChildByName(std::string_view) const { return nullptr; }
    virtual BFComponent* GetChild(std::uint32_t) { return nullptr; }
    virtual std::uint32_t AddChild(BFRef<BFComponent>) { return 0; }

    // Drawing. The model exists while its screen is open; its quads are written in every frame.
    virtual void CreateResources();
    virtual void ReleaseResources();
    virtual void ResetImageSize(); // what has none counts as 32 x 32
    virtual void Update();         // places and draws it
    virtual void Render();
    virtual void RenderOverlay() {}
    virtual void BuildGeometry();
    virtual std::uint32_t GetFrameCount() const;   // quads that the model has room for
    virtual void SetTexture(const BFString& file); // sets the model up
    void ChangeTexture(const BFString& file, bool load);
    virtual void RestartAnimation();
    BFAlphaAnimation* GetAnimation() const { return mAnimation; }

    virtual void SetColorId(std::uint16_t id) { mColorId = id; }
    virtual BFColor GetColor() const;
    virtual BFColor GetDrawColor() const { return GetColor(); }
    BFColor GetListColor(std::size_t index) const; // of its colour list; its own when that is empty

protected:
    void SetUpModel(std::uint32_t quads, const BFString& texture);
    // The colours are those of the two corners. Transparent black is no colour: the corners keep theirs.
    void WriteQuad(std::uint32_t quad, const BFArea& screen, const BFArea& texture, const BFColor& colour,
                   const BFColor& second = kNoColour);
    void SendClick(); // to the parent

    std::unique_ptr<BFComponentModel> mModel;
    BFComponent* mParent = nullptr;
    BFAlphaAnimation* mAnimation = nullptr; // of the shell, shared
    std::uint16_t mFlags = kVisible | kEnabled | kBlends | kTestsAlpha;
    std::uint16_t mState = 0; // of buttons: normal, highlighted, selected, disabled, pressed, 2 and 3
    std::uint32_t mStyle = 0x800000;
    std::uint32_t mUserValue = 0;
    Point mRelative; // to the parent
    Point mAnchor;   // for Align
    Point mPosition; // on the screen
    Point mSavedPosition;
    std::uint16_t mWidth = 0, mHeight = 0;
    BFArea mScreenRect;
    std::uint16_t mId = kNone;
    std::uint16_t mAuxValue = 0;
    std::uint32_t mClickSound = kSilent;
    std::uint32_t mTooltipId = kNoString;
    const BFImageRecord* mImage = nullptr; // of the shell; without one it's a single quad
    std::uint16_t mColorId = kNone;
    bool mResourcesCreated = false;
    bool mLoadedOnDemand = false;
    bool mHoldAnimation = false; // is not faded by it
    std::array<std::uint8_t, 4> mTint = {255, 255, 255, 255};
    std::vector<BFArea> mExtraRects;           // pieces of the texture, in texels
    std::vector<std::uint16_t> mFrameColorIds; // by frame or by state
    BFString mImageName, mTooltip, mName;
    std::uint16_t mImageWidth = 0, mImageHeight = 0; // of the texture in pixels

private:
    void ReadAnimation(std::istream& in);
    void ReadImage(std::istream& in);
    void PlaceOnScreen(float width, float height);
};
