#pragma once

#include "code/shell/hud/HUDStatus.h"
#include "common/code/ui/BFContainer.h"

class BFLabel;
template <class T> struct BFHandlerRow;

// Base of all panels of the head-up display. The player chooses two colours for them, and can switch them
// off. A panel draws numbered pieces of its picture, and shows texts in its children:
//
//     void Refresh() override { ShowText(kRounds, std::to_string(GetStatus().weapon.rounds)); }
//     void DrawPieces() override { PutPiece(kIcon, {0, 0, 36, 36}, GetForegroundColor()); }
class HUDPanel : public BFContainer {
public:
    explicit HUDPanel(std::uint32_t mostPieces = 1) : mMostPieces(mostPieces) {}

    void Read(std::istream& in) override;
    void Subscribe() override;
    void Unsubscribe() override;
    void Update() override;
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override;
    std::uint32_t GetFrameCount() const final { return mMostPieces; }
    void BuildGeometry() final;
    BFColor GetColor() const override { return mBackground; }

    virtual bool IsWanted() const { return true; }         // some panels decide on their own visibility
    static bool IsScreenSplit();                           // whether there are two views, one below the other
    static std::size_t GetViewOf(const BFComponent& part); // 1: the lower one of a split screen

protected:
    static constexpr std::uint16_t kUsualColour = 0x2000, kAlertColour = 0x2011, kFriendColour = 0x2012,
                                   kCorvaleColour = 0x2013, kNeutralColour = 0x2014;
    struct Box { // in pixels, from the panel's corner
        float x, y, width, height;
    };
    // A gauge is an icon with a bar beside it.
    static constexpr Box kIconPlace = {0, 0, 36, 36}, kBarPlace = {0, 0, 123, 27};
    static constexpr Box GetFillPlace(float part) { return {34, 10, 85 * std::clamp(part, 0.0f, 1.0f), 15}; }

    virtual void Refresh() {} // called each frame before drawing, while visible
    virtual void DrawPieces() { DrawBackground(); }

    std::size_t GetView() const { return GetViewOf(*this); }
    const HUDStatus& GetStatus() const { return HUDStatus::Get(GetView()); }
    // Returns null if there is no human. Consecutive failures are logged only once.
    SimHuman* GetSimHumanForPanel(std::string_view panel, unsigned line, std::string_view toldName) const;
    // True if the message's first value is this view's human, or a human that no longer exists.
    bool IsForPlayer(const BFGameMessage& message) const;
    BFColor GetForegroundColor() const;
    BFColor GetBackgroundColor() const;
    static BFColor GetTableColour(std::uint16_t id);
    static void DrawName(const BFString& name, float x, float y, const BFColor& colour); // centred at x, y
    void FillView();     // resizes the panel to its view
    void PutTextPlate(); // behind the first child's text, to keep it readable on any background
    void DrawBackground() { PutPiece(0, {0, 0, float(mWidth), float(mHeight)}, GetBackgroundColor()); }
    enum Flip : std::uint8_t { kPlain, kMirrored = 1, kUpsideDown = 2 };
    void PutPiece(std::size_t piece, const Box& place, const BFColor& colour, int flip = kPlain);
    static constexpr std::uint32_t kFrameQuads = 10;
    void PutFrame(const Box& inside, float farEdge, const BFColor& colour);       // uses pieces 0 to 8
    void PutQuad(const BFArea& texture, const Box& place, const BFColor& colour); // texture from 0 to 1
    bool HasPicture() const { return !mImageName.IsEmpty() && mImageWidth != 0; } // 0 for a missing file
    BFArea GetPiece(std::size_t piece) const;        // empty when the shell file lacks it
    BFVector2 GetPieceSize(std::size_t piece) const; // in pixels
    void ShowText(std::uint32_t child, const BFString& text) { ShowText(child, text, GetForegroundColor()); }
    void ShowText(std::uint32_t child, const BFString& text, const BFColor& colour);
    BFLabel* GetLabel(std::uint32_t child); // null when the shell file lacks it

private:
    static const BFHandlerRow<HUDPanel> kRows[5];
    void HandleForeground(const BFGameMessage& message);
    void HandleBackground(const BFGameMessage& message);
    void HandleForegroundAlpha(const BFGameMessage& message);
    void HandleBackgroundAlpha(const BFGameMessage& message);
    void HandleToggle(const BFGameMessage&) { mIsOn = !mIsOn; }

    std::uint32_t mMostPieces, mPieces = 0;
    bool mIsOn = true;
    mutable bool mMissesHuman = false;
    BFColor mForeground, mBackground;
    float mForegroundAlpha = 1, mBackgroundAlpha = 0.4f;
};
