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

// Base of everything that the interface shows: menus, buttons, the panels of the HUD. The shell file lists
// the components, and each reads its own record.
//
// To add a kind, write a small class and add a row to a factory table (see BFComponentFactory.h):
//
//     class BFGauge : public BFComponent { // or BFContainer, if it has children
//     public:
//         void Read(std::istream& in) override; // BFComponent::Read, then its own fields
//         void BuildGeometry() override;        // only if it draws more than its image: WriteQuad
//         void RenderOverlay() override;        // text, through BFFontMgr
//         void Subscribe() override;            // to game messages: RegisterHandlers(*this, kRows)
//         void Unsubscribe() override;          // UnregisterHandlers(*this, kRows)
//     };
//
// Positions and sizes are in pixels. The shell file gives them for its design screen, usually 640 x 480;
// Align adapts them to the display.
class BFComponent : public BFStreamable {
public:
    enum Flag : std::uint16_t { // stored in the shell file, like Style
        kVisible = 1,
        kEnabled = 2,
        kHighlighted = 4, // only while enabled
        kFocusable = 8,
        kInSecondPass = 0x10,   // drawn over the text of the first pass
        kOverChildren = 0x20,   // drawn after its children
        kFrozen = 0x40,         // neither updated nor drawn
        kIgnoresPointer = 0x80, // neither highlighted nor clicked
        kPressed = 0x100,
        kRepeats = 0x200, // repeats its click while held down
        kModal = 0x400,
        kHasQuad = 0x800,
        kBlends = 0x1000,
        kTestsAlpha = 0x2000,
        kTakesKeys = 0x4000, // receives keys instead of its screen
        kWrapsToTop = 0x8000 // moves to the top if it would lie below its parent
    };
    enum Style : std::uint32_t {
        kRight = 2, // horizontal; 0 and 1 are left
        kCentred = 3,
        kBottom = 8, // vertical; otherwise top
        kMiddle = 0xC,
        kAutoAlign = 0x10,
        kUpperCase = 0x20,
        kDraggable = 0x40,
        kFrameByState = 0x200, // draws only the frame whose index is the state
        kHasQuadToo = 0x400,
        kToggles = 0x800,
        kShadow = 0x1000, // behind the text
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
    static constexpr std::uint16_t kNone = 0xFFFF; // no image, colour or child
    static constexpr std::uint32_t kNoString = 0xFFFFFFFF;
    static constexpr std::uint32_t kSilent = 14; // stands for no click sound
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

    // Called in this order after construction. An invalid record fails the stream, which the file's reader
    // checks at the end; in between, only loops over counts need to check it.
    virtual void Initialize() { Subscribe(); }
    virtual void Read(std::istream& in);
    virtual void Subscribe() {}
    virtual void Unsubscribe() {}
    // Interface messages, such as clicks, go directly from one component to another. Returns true if handled.
    virtual bool HandleMessage(const BFGameMessage&) { return false; }
    static BFComponent* FromMessage(const BFGameMessage& message, std::size_t index); // null for other types
    void JoinTree(BFComponent* parent, std::uint16_t id);
    virtual void LeaveTree(); // messages may still refer to the component

    BFComponent* GetParent() const { return mParent; }
    std::uint16_t GetId() const { return mId; } // index among its parent's children
    const BFString& GetName() const { return mName; }
    std::uint32_t GetUserValue() const { return mUserValue; }
    virtual void SetUserValue(std::uint32_t value) { mUserValue = value; }
    std::uint16_t GetAuxValue() const { return mAuxValue; }
    bool IsLoadedOnDemand() const { return mLoadedOnDemand; } // the root may unload it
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
    void SetStyle(std::uint32_t bits, bool on); // an alignment replaces the previous one on its axis
    void SetTextAlignment(int kind);            // 0 right, 1 left, 2 centred, -1 none
    virtual void OnFocusChanged(bool) {}
    virtual void OnHide() {}
    virtual void OnScreenActivated() {} // called for the lowest open screen
    virtual void OnClick(int /*x*/, int /*y*/, bool /*withSound*/) {}
    void Click() { OnClick(mPosition.x, mPosition.y, false); }
    virtual bool FollowsPointer() const { return false; } // clicked on each pointer movement while held down
    virtual bool OnArrowKey(int /*direction*/) { return false; } // as in kNavigate; returns true if used
    virtual Cursor GetCursor() const { return kArrowCursor; }
    void HideAfterFade();

    // Text.
    virtual void SetText(const BFString&) {}
    virtual void SetTextId(std::uint32_t) {}
    const BFString& GetTooltip() const { return mTooltip; }
    void SetTooltip(const BFString& text) { mTooltip = text; }
    void SetTooltipId(std::uint32_t id);

    // Placement.
    Point GetPosition() const { return mPosition; }
    Point GetRelativePosition() const { return mRelative; }
    void SetRelativePosition(Point place) { mRelative = place; } // takes effect in UpdateAbsolutePosition
    std::uint16_t GetWidth() const { return mWidth; }
    std::uint16_t GetHeight() const { return mHeight; }
    void SetSize(std::uint16_t width, std::uint16_t height) { mWidth = width, mHeight = height; }
    const BFArea& GetScreenRect() const { return mScreenRect; }
    bool IsShown() const; // visible like all of its ancestors, and part of the open tree
    virtual void SetPosition(std::int16_t x, std::int16_t y) { mPosition = {x, y}; }
    virtual void MoveBy(std::int16_t dx, std::int16_t dy);
    virtual void MoveRelativeBy(std::int16_t dx, std::int16_t dy); // skips axes that would become 0 or less
    virtual void OnChildMoved(BFComponent&) {}
    virtual void UpdateAbsolutePosition();
    virtual void SavePosition() { mSavedPosition = mPosition; }
    virtual void RestoreSavedPosition();
    virtual void Align(std::uint16_t areaWidth, std::uint16_t areaHeight);
    virtual void UpdateScreenRect();
    void PlaceOnDesignScreen(); // relates the screen rect to the design screen, not the viewport
    virtual BFComponent* HitTest(std::int16_t x, std::int16_t y);
    virtual bool ContainsLocalPoint(std::int16_t x, std::int16_t y) const;

    // Children; only containers have any.
    virtual BFComponent* GetFocusedChild() const { return nullptr; }
    virtual void SetFocusedChild(BFComponent*) {}
    virtual BFComponent* FindChildByName(std::string_view) const { return nullptr; }
    virtual BFComponent* GetChild(std::uint32_t) { return nullptr; }
    virtual std::uint32_t AddChild(BFRef<BFComponent>) { return 0; }

    // Drawing. The model exists while the screen is open; its quads are rewritten every frame.
    virtual void CreateResources();
    virtual void ReleaseResources();
    virtual void ResetImageSize(); // 32 x 32 if the image size is unknown
    virtual void Update();         // places and draws it
    virtual void Render();
    virtual void RenderOverlay() {}
    virtual void BuildGeometry();
    virtual std::uint32_t GetFrameCount() const;   // quads to reserve in the model
    virtual void SetTexture(const BFString& file); // sets up the model
    void ChangeTexture(const BFString& file, bool load);
    virtual void RestartAnimation();
    BFAlphaAnimation* GetAnimation() const { return mAnimation; }

    virtual void SetColorId(std::uint16_t id) { mColorId = id; }
    virtual BFColor GetColor() const;
    virtual BFColor GetDrawColor() const { return GetColor(); }
    BFColor GetListColor(std::size_t index) const; // from its colour list; GetColor if that is empty

protected:
    void SetUpModel(std::uint32_t quads, const BFString& texture);
    // Colours the quad's two corners; without a second colour, both get the first. Transparent black as the
    // first leaves them unchanged.
    void WriteQuad(std::uint32_t quad, const BFArea& screen, const BFArea& texture, const BFColor& colour,
                   const BFColor& second = kNoColour);
    void SendClick(); // notifies the parent

    std::unique_ptr<BFComponentModel> mModel;
    BFComponent* mParent = nullptr;
    BFAlphaAnimation* mAnimation = nullptr; // shared, owned by the root
    std::uint16_t mFlags = kVisible | kEnabled | kBlends | kTestsAlpha;
    std::uint16_t mState = 0; // for buttons, a BFButton::State
    std::uint32_t mStyle = 0x800000;
    std::uint32_t mUserValue = 0;
    Point mRelative; // relative to the parent's position
    Point mAnchor;   // used by Align
    Point mPosition; // position on the screen
    Point mSavedPosition;
    std::uint16_t mWidth = 0, mHeight = 0;
    BFArea mScreenRect;
    std::uint16_t mId = kNone;
    std::uint16_t mAuxValue = 0;
    std::uint32_t mClickSound = kSilent;
    std::uint32_t mTooltipId = kNoString;
    const BFImageRecord* mImage = nullptr; // owned by the root; null: a single quad
    std::uint16_t mColorId = kNone;
    bool mResourcesCreated = false;
    bool mLoadedOnDemand = false;
    bool mHoldAnimation = false; // mAnimation doesn't fade its image
    std::array<std::uint8_t, 4> mTint = {255, 255, 255, 255};
    std::vector<BFArea> mExtraRects;           // pieces of the texture, in texels
    std::vector<std::uint16_t> mFrameColorIds; // by frame or by state
    BFString mImageName, mTooltip, mName;
    std::uint16_t mImageWidth = 0, mImageHeight = 0; // texture size in pixels

private:
    void ReadAnimation(std::istream& in);
    void ReadImage(std::istream& in);
    void PlaceOnScreen(float width, float height);
};
