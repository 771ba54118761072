#pragma once

#include "code/main/RivalryObjective.h"
#include "common/code/framework/BFGameRulesMgr.h"

// A bomb that one side wants to set off and the other one to defuse. The last player to work on it scores,
// unless the other side undoes that in time.
class RivObjBomb final : public RivalryObjective {
public:
    Kind GetKind() const override { return kBomb; }
    bool AllowsSeveral() const override { return true; }
    bool Initialize(const BFGameMessage& setup) override;
    void Activate() override;
    void Reset() override;
    bool Update(float seconds) override;
    void OnDone() override;

    bool Owns(std::int32_t object) const override { return object == mObject; }
    bool MayManipulate(std::uint8_t slot, std::int32_t object) const override;
    void Manipulate(std::int32_t object, std::uint8_t slot) override;
    ObjectiveCue GetStartCue(std::uint8_t slot) const override;
    void PlayerLeft(std::uint8_t slot) override;
    void AddMarkers(std::vector<ObjectiveMarker>& markers) const override;

private:
    void Complete();
    void GoOff() const;

    std::int32_t mObject = -1;
    std::uint8_t mHolder = kNoPlayerSlot;
    WorkClock mClock;
};
