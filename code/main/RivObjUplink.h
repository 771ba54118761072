#pragma once

#include "code/main/RivalryObjective.h"
#include "common/code/framework/BFGameRulesMgr.h"

#include <array>

// Each side has a terminal. For a while after its upload, the side can take over the mainframe. The other
// side can switch the terminal off.
class RivObjUplink final : public RivalryObjective {
public:
    Kind GetKind() const override { return kUplink; }
    bool Initialize(const BFGameMessage& setup) override;
    void Activate() override;
    void Reset() override;
    bool Update(float seconds) override;
    void OnDone() override;

    bool Owns(std::int32_t object) const override;
    bool MayManipulate(std::uint8_t slot, std::int32_t object) const override;
    void Manipulate(std::int32_t object, std::uint8_t slot) override;
    ObjectiveCue GetStartCue(std::uint8_t slot) const override;
    void PlayerLeft(std::uint8_t slot) override;
    void SendState() const override;
    void ReceiveState(const BFGameMessage& message) override;
    void AddMarkers(std::vector<ObjectiveMarker>& markers) const override;

private:
    struct Station {
        void Take(std::uint8_t slot);
        void Clear();

        std::int32_t object = -1;
        std::uint8_t holder = kNoPlayerSlot;
        WorkClock upload;
        WorkClock hold; // how long a finished upload stays valid
    };

    void UpdateTerminal(std::size_t index, float seconds);
    void Complete();

    std::array<Station, 2> mTerminals; // the first side's and the second's
    Station mMainframe;
    std::uint32_t mMainframePoints = 0, mTerminalPoints = 0;
};
