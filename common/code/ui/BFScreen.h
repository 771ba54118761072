#pragma once

#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFButtonGroup.h"
#include "common/code/ui/BFContainer.h"
#include "common/code/ui/BFImageRecord.h"

// The root of the component tree. It reads the shell file, owns what components share, and keeps the stack of
// open screens, which are its children. Children marked in the file are loaded on first use.
class BFScreen : public BFContainer {
public:
    static BFScreen* Get(); // the first one created, or null

    BFScreen();
    ~BFScreen() override;

    using BFContainer::Initialize;
    int Initialize(const BFString& shellFile, bool headerOnly); // -1 when the file is missing or damaged
    virtual void ReadShell(std::istream& in, bool headerOnly);
    void Read(std::istream& in) override;
    BFComponent* GetChild(std::uint32_t index) override;
    void ResetImageSize() override; // also fits the tree to the display
    virtual void FitToDisplay();    // called again when the display size changes
    void Update() override;         // draws both passes, with the text in between
    BFComponent* HitTest(std::int16_t x, std::int16_t y) override; // only a modal screen, if one is open
    bool HandleMessage(const BFGameMessage& message) override;
    void RestartAnimations(); // all shared ones

    std::uint16_t GetDesignWidth() const { return mDesignWidth; }
    std::uint16_t GetDesignHeight() const { return mDesignHeight; }
    // These return null if there is none.
    BFAlphaAnimation* GetAnimation(std::size_t index);
    const BFImageRecord* GetImage(std::size_t index) const;
    BFButtonGroup* GetButtonGroup(std::size_t index);

    // Returns false if it is already open. With `remember`, its back key returns to the screen with the given
    // index, by default the root.
    bool OpenChild(BFComponent* child, bool remember, std::uint16_t returnTo = kNone);
    bool ShowScreenCentered(BFComponent* child, std::uint16_t returnTo = kNone); // remembers `returnTo`
    void CloseChild(BFContainer& child, bool announce); // posts kMsgScreenClosed if it was loaded on demand
    void CloseAll();
    void CloseModal();
    void SetLink(std::uint32_t index, std::uint16_t link);
    BFComponent* GetBackScreen(std::uint32_t index); // null without a link
    void UnloadShellScreens();                       // those loaded on demand; GetChild loads them again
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
    std::vector<std::uint32_t> mChildOffsets; // file position of each child
    std::vector<std::uint16_t> mLinks;        // by child: the screen to return to
    std::vector<BFRef<BFContainer>> mOpenScreens;
};
