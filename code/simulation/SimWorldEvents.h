#pragma once

#include <cstdint>

class BFGameMessage;

// Handles the use of objects and scripted events. Machines send requests; the authority informs them all.
class SimWorldEvents {
public:
    static constexpr std::int32_t kNoTarget = 0; // object 0 is never a person
    std::int32_t GetDesignatedTarget() const { return mDesignatedTarget; }
    void SetDesignatedTarget(std::int32_t target) { mDesignatedTarget = target; }

protected:
    SimWorldEvents() = default;
    void RegisterWorldEventHandlers();

private:
    void HandleUseObject(const BFGameMessage& message);
    void HandleSmoothOperateDoor(const BFGameMessage& message);
    void HandleGiveWeaponSet(const BFGameMessage& message);
    void HandleEndStun(const BFGameMessage& message);
    void HandleFreezeWorld(const BFGameMessage& message);
    void HandleSetCinematicObject(const BFGameMessage& message);
    void HandlePlayCameraEntry(const BFGameMessage& message);
    void HandleSynchTimer(const BFGameMessage& message);
    void HandleDesignatedTarget(const BFGameMessage& message);

    std::int32_t mDesignatedTarget = kNoTarget; // set by a script
};
