#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFVector4.h"

#include <cstdint>
#include <vector>

class BFGameMessage;
class BFSimRoom;
class BFString;
class SimHuman;

// What people throw, launch and lay down. Their machines ask; the authority makes the thing for all.
class SimThrows {
public:
    // Both answer the object's id; the files are those of projectiles and of hand-held items.
    static std::int32_t LaunchProjectile(const BFString& file, const BFVector3& start,
                                         const BFVector3& velocity, std::int32_t owner,
                                         const BFSimRoom& room);
    static std::int32_t PlaceItem(const BFString& file, const BFVector3& position,
                                  const BFQuaternion& orientation, std::int32_t owner, std::int32_t target,
                                  float fuse);

    // Where it would fly if somebody threw what he has at hand now: false when it hits nothing in its time.
    bool PredictThrowArc(const SimHuman& human, BFVector3* end = nullptr);
    const std::vector<BFVector4>& GetThrowArc() const { return mArc; } // the last one that was asked for

    // The player who aims a throw: he sees its way.
    void SetFocusObject(const SimHuman& human);
    void ClearFocusObject();

protected:
    SimThrows() = default;
    void RegisterThrowHandlers();
    void UpdateThrowArc();

private:
    void HandleRequestLaunch(const BFGameMessage& message);
    void HandleRequestPlace(const BFGameMessage& message);
    void HandleFuseDoor(const BFGameMessage& message);

    std::int32_t mFocus = -1;
    std::vector<BFVector4> mArc; // the last value is the length of the way there, or the part of it to a hit
};
