#pragma once

#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFButtonGroup.h"
#include "common/code/ui/BFContainer.h"
#include "common/code/ui/BFImageRecord.h"

// The top of the tree: the shell file with what its components share, and the stack of open screens, which
// are its children. Those that the file marks are loaded when they are first asked for.
class BFScreen : public BFContainer {
public:
    static BFScreen* Get(); // the first one made; null while there is none

    BFScreen();
    ~BFScreen() override;

    using BFContainer::Initialize;
    int Initialize(const BFString& shellFile, bool headerOnly); // -1 when the file is missing or damaged
    virtual void ReadShell(std::istream& in, bool headerOnly);
    void Read(std::istream& in) override;
    BFComponent* GetChild(std::uint32_t index) override;
    void ResetImageSize() override; // and fits the tree to the display
    virtual void FitToDisplay();    // also after each change of its size
    void Update() override;         // draws the tree, with the text between its two layers
    BFComponent* HitTest(std::int16_t x, std::int16_t y) override; // a modal screen hides all others
    bool HandleMessage(const BFGameMessage& message) override;
    void RestartAnimations(); // all that components share

    std::uint16_t GetDesignWidth() const { return mDesignWidth; }
    std::uint16_t GetDesignHeight() const { return mDesignHeight; }
    // Null when there is none.
    BFAlphaAnimation* GetAnimation(std::size_t index);
    const BFImageRecord* GetImage(std::size_t index) const;
    BFButtonGroup* GetButtonGroup(std::size_t index);

    // False when it is open already. To remember is to link it to the screen that its back key returns to:
    // the one with the given index, or the root.
    bool OpenChild(BFComponent* child, bool remember, std::uint16_t returnTo = kNone);
    bool ShowScreenCentered(BFComponent* child, std::uint16_t returnTo = kNone); // and remembers
    void CloseChild(BFContainer& child, bool announce); // with kMsgScreenClosed, if it was loaded on demand
    void CloseAll();
    void CloseModal();
    void SetLink(std::uint32_t index, std::uint16_t link);
    BFComponent* GetBackScreen(std::uint32_t index); // null without a link
    void UnloadShellScreens(); // those loaded on demand, which come back when they are asked for
    void ReloadOnDemandChildren(std::uint16_t screenToShow);
    // The last one is on top.
    const std::vector<BFRef<BFContainer>>& GetOpenScreens() const { return mOpenScreens; }
    BFContainer* GetModalScreen() const; // the topmost; null when none is open

private:
    void ReadChildren(std::istream& in, bool onDemand);
    BFRef<BFComponent> ReadChildAt(std::istream& in, std::uint32_t index, bool onDemand);
    BFComponent* LoadChild(std::uint32_t index);
    void UpdateLayer(bool isSecond);

    BFString mFilePath;
    std::uint16_t mDesignWidth = 640, mDesignHeight = 480;
    std::vector<BFButtonGroup> mButtonGroups;
    std::vector<BFAlphaAnimation> mAnimations;
    std::vector<BFImageRecord> mImages;
    std::vector<std::uint32_t> mChildOffsets; // in the file
    std::vector<std::uint16_t> mLinks;        // by child, the one to return to
    std::vector<BFRef<BFContainer>> mOpenScreens;
};
