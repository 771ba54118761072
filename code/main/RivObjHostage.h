#pragma once

#include "code/main/RivalryObjective.h"
#include "common/code/framework/BFGameRulesMgr.h"

class SetupFileSpawnAreaEntry;

// A hostage to be found and led to the player's own goal zone.
class RivObjHostage final : public RivalryObjective {
public:
    Kind GetKind() const override { return kHostage; }
    bool Initialize(const BFGameMessage& setup) override;
    void Activate() override;
    void Reset() override;
    bool Update(float seconds) override;
    void OnDone() override;

    bool Owns(std::int32_t object) const override { return object != -1 && object == mHuman; }
    bool MayManipulate(std::uint8_t, std::int32_t) const override { return true; }
    void Manipulate(std::int32_t, std::uint8_t slot) override { mHolder = slot; }
    ObjectiveCue GetStartCue(std::uint8_t slot) const override;
    void PlayerLeft(std::uint8_t slot) override;
    void OnKilled(std::int32_t victim, std::int32_t killer) override;
    void BindHostage(std::int32_t human) override;
    void AddMarkers(std::vector<ObjectiveMarker>& markers) const override;

private:
    bool Spawn() const; // host only
    void LetGo() const;

    const SetupFileSpawnAreaEntry* mArea = nullptr; // belongs to the mission
    std::uint32_t mPoints = 1;
    std::int32_t mHuman = -1;
    std::uint8_t mHolder = kNoPlayerSlot;
    bool mIsAwaited = false; // the host hasn't created the hostage yet
};
