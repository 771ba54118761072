#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFVector4.h"

#include <array>
#include <cstdint>
#include <vector>

class BFGameMessage;
class BFSimRoom;
class BFString;
class SimHuman;

// Handles thrown, launched and placed items. Machines send requests; the authority creates the objects.
class SimThrows {
public:
    // Both return the new object's id. The first takes a projectile's file, the second a hand-held item's.
    static std::int32_t LaunchProjectile(const BFString& file, const BFVector3& start,
                                         const BFVector3& velocity, std::int32_t owner,
                                         const BFSimRoom& room);
    static std::int32_t PlaceItem(const BFString& file, const BFVector3& position,
                                  const BFQuaternion& orientation, std::int32_t owner, std::int32_t target,
                                  float fuse);

    // While a local player aims a throw, its predicted path is shown.
    void SetFocusObject(const SimHuman& human);
    void ClearFocusObject(const SimHuman& human);
    const std::vector<BFVector4>& GetThrowArc(const SimHuman& human) const { return GetAim(human).arc; }

protected:
    SimThrows() = default;
    void RegisterThrowHandlers();
    void UpdateThrowArcs();
    void ShowThrowArc(std::size_t view) const; // in the view that is drawn next
    void ForgetThrowArcs() { mAims = {}; }

private:
    void HandleRequestLaunch(const BFGameMessage& message);
    void HandleRequestPlace(const BFGameMessage& message);
    void HandleFuseDoor(const BFGameMessage& message);

    struct Aim {
        std::int32_t human = -1;
        // w is the distance from the previous point or, at a hit, the completed fraction of the step.
        std::vector<BFVector4> arc;
        bool hits = false; // the path ends at an obstacle
    };
    static Aim PredictThrowArc(const SimHuman& human);
    const Aim& GetAim(const SimHuman& human) const;

    std::array<Aim, 2> mAims; // one per player
};
