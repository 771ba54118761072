#pragma once

#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/HUDPanel.h"

// One piece of its picture, as large as the panel. Which one, the kinds tell.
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

class HUDTeamModeIcon : public HUDIcon { // whether the squad storms ahead or stays unseen
    std::size_t ChoosePiece() const override;
};

class HUDEventIcon : public HUDIcon {}; // in gas

// Somebody speaks to the squad.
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

// The best players of a match, each in something.
class HUDAwardIcon : public HUDIcon {
public:
    using Kind = OzeStateMgr::AwardKind;
    explicit HUDAwardIcon(Kind kind, std::string_view name) : mKind(kind), mPanelName(name) {}
    bool IsWanted() const override; // the viewed player is it

protected:
    void DrawPieces() override; // without gaps between those that are seen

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
