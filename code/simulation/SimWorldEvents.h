#pragma once

#include <cstdint>

class BFGameMessage;

// What people do to things of the world. Their machines ask; the authority decides and tells all.
class SimWorldEvents {
public:
    static constexpr std::int32_t kNoTarget = 0; // the first object is none of the people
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

    std::int32_t mDesignatedTarget = kNoTarget; // of the script
};
