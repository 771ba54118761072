#pragma once

class BFGameMessage;

// What people do to things of the world. Their machines ask; the authority decides and tells all.
class SimWorldEvents {
protected:
    SimWorldEvents() = default;
    void RegisterWorldEventHandlers();

private:
    void HandleUseObject(const BFGameMessage& message);
    void HandleSmoothOperateDoor(const BFGameMessage& message);
};
