#pragma once

#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/HUDPanel.h"

// Draws one piece of its picture, as large as the panel. Subclasses choose the piece.
class HUDIcon : public HUDPanel {
protected:
    virtual std::size_t ChoosePiece() const { return 1; }
    void DrawPieces() override
    {
        PutPiece(ChoosePiece(), {0, 0, float(mWidth), float(mHeight)}, GetForegroundColor());
    }
};

class HUDFireModeIcon : public HUDIcon {
    std::size_t ChoosePiece() const override { return 1 + std::min(GetStatus().weapon.fireMode, 2u); }
};

class HUDStanceIcon : public HUDIcon {
    std::size_t ChoosePiece() const override;
};

class HUDTeamModeIcon : public HUDIcon { // assault or recon
    std::size_t ChoosePiece() const override;
};

class HUDEventIcon : public HUDIcon {}; // shown while the player is in gas

// Shown while the player speaks into the microphone.
class HUDStatusIcon : public HUDIcon {
public:
    void Subscribe() override;
    void Unsubscribe() override;

private:
    static const BFHandlerRow<HUDStatusIcon> kRows[3];
    void HandleTalk(const BFGameMessage& message);
    void HandleProcessed(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage&) { SetVisible(false); }
};

// An award for the best player of a match in one respect.
class HUDAwardIcon : public HUDIcon {
public:
    using Kind = OzeStateMgr::AwardKind;
    explicit HUDAwardIcon(Kind kind, std::string_view name) : mKind(kind), mPanelName(name) {}
    bool IsWanted() const override; // the viewed player holds the award

protected:
    void DrawPieces() override; // leaves no gaps between visible awards

private:
    Kind mKind;
    std::string_view mPanelName;
};

struct MPIronManIcon : HUDAwardIcon {
    MPIronManIcon() : HUDAwardIcon(OzeStateMgr::kLongestLife, "MPIronManIcon") {}
};

struct MPSharpShooterIcon : HUDAwardIcon {
    MPSharpShooterIcon() : HUDAwardIcon(OzeStateMgr::kSteadyHand, "MPSharpShooterIcon") {}
};

struct MPPurpleHeartIcon : HUDAwardIcon {
    MPPurpleHeartIcon() : HUDAwardIcon(OzeStateMgr::kMostShotAt, "MPPurpleHeartIcon") {}
};
