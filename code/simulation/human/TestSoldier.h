#pragma once

#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "platform/input/InputProbe.h"

#include <cmath>
#include <numbers>
#include <set>

// For tests: controls the player's soldier with keyboard and mouse. On the way, the soldier shoots at visible
// enemies, opens doors and frees captives.
class TestSoldier {
public:
    enum Key { kFire, kSquadHold = 0x05, kForward = 0x11, kGrenade = 0x1D, kUse = 0x39 }; // scan codes

    explicit TestSoldier(const InputProbe& input) : mInput(input) {}

    static const SimHuman* GetHuman()
    {
        return SimQueries::GetSimHumanFromID(OzeStateMgr::Get()->GetPlayer(0).mObjectID);
    }

    // Walks towards a point for one frame, looking at it. Returns whether the soldier has arrived.
    bool GoTo(const BFVector3& point, bool fights = true)
    {
        constexpr float kThere = 0.5f, kCountsPerRadian = 350; // metres; mouse counts per radian
        const SimHuman* const human = GetHuman();
        if (!human || human->IsDead()) {
            Rest();
            return false;
        }
        const SimHuman* const enemy = fights ? FindEnemy(*human) : nullptr;
        const BFVector3 way = (enemy ? enemy->GetTargetPoint() : point) - human->GetViewPoint();
        const BFVector3 view = human->GetViewDirection();
        const float turn = std::remainder(std::atan2(way.y, way.x) - std::atan2(view.y, view.x),
                                          2 * std::numbers::pi_v<float>);
        const float tilt = std::atan2(way.z, std::hypot(way.x, way.y)) - std::asin(view.z);
        mInput.Move(int(-turn * kCountsPerRadian), int(-tilt * kCountsPerRadian));

        const bool isThere = !enemy && std::hypot(way.x, way.y) < kThere, isAimed = std::abs(turn) < 0.1f;
        const bool isBeat = ++mFrames % 8 < 4; // short bursts and single presses
        Hold(kForward, !enemy && !isThere && isAimed);
        Hold(kUse, !enemy && isBeat && CanUse(*human));
        Hold(kFire, enemy && isBeat && isAimed);
        return isThere;
    }

    void Hold(Key key, bool on)
    {
        if (mHeld.contains(key) == on) {
            return;
        }
        on ? void(mHeld.insert(key)) : void(mHeld.erase(key));
        key == kFire ? mInput.Button(SDL_BUTTON_LEFT, on) : mInput.Key(key, on);
    }

    void Rest() // releases all keys
    {
        for (const Key key : {kFire, kSquadHold, kForward, kGrenade, kUse}) {
            Hold(key, false);
        }
    }

private:
    static const SimHuman* FindEnemy(const SimHuman& human) // the nearest in sight
    {
        const SimHuman* nearest = nullptr;
        const auto getDistance = [&human](const SimHuman& other) {
            return BFVector3::DistanceSquared(human.GetPosition(), other.GetPosition());
        };
        for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
            const auto* const other = dynamic_cast<const SimHuman*>(object.Get());
            if (other && other->GetStatusFlag() && !other->IsDead() &&
                SimQueries::HasLineOfSight(human, other->GetTargetPoint()) &&
                (!nearest || getDistance(*other) < getDistance(*nearest))) {
                nearest = other;
            }
        }
        return nearest;
    }

    static bool CanUse(const SimHuman& human) // a closed door or a captive in view
    {
        const OzeSimController* const thing = SimQueries::FindInteractionTarget(human);
        const auto* const door = dynamic_cast<const SimDoor*>(thing);
        return thing && (door ? std::abs(door->GetOpeningAngle()) < 0.1f : thing->IsUsable());
    }

    const InputProbe& mInput;
    std::set<int> mHeld;
    int mFrames = 0;
};
