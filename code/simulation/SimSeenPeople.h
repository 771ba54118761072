#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/ui/BFArea.h"

#include <array>
#include <cstdint>
#include <vector>

class OzeSimController;
class SimDoor;
class SimHuman;

// Whom the players of this machine see. Rays are costly: of those who are known already only one is examined
// a frame, each in his turn.
class SimSeenPeople {
public:
    static constexpr std::size_t kPoints = 6; // of a body
    struct Enemy {
        std::int32_t id;
        float distance;
        int age = -1; // frames since he was last examined; -1: never
        std::array<bool, kPoints> points{};
        bool isVisible = false; // one of them is
        bool isInView = true;
        BFArea area{}; // on the screen, in pixels
    };
    void UpdateVisibleHumans(const SimHuman& player, std::size_t view);
    const std::vector<Enemy>& GetTrackedHumans(std::size_t view) const { return mEnemies.at(view); }
    // How far the nearest visible one is from the middle of the screen, in parts of its size.
    float GetTargetDistance(std::size_t view) const { return mTargetDistances.at(view); }

    struct Crosshair {
        std::int32_t human = -1;
        float distance = -1;
        bool isFriend = false;
    };
    // Whatever is there; only of a person the answer is kept, for some frames.
    OzeSimController* GetHumanUnderCrosshair(const SimHuman& player);
    const Crosshair& GetCrosshair(std::size_t view) const { return mCrosshairs.at(view); }

    // His sensor shows everybody who lives near the player.
    static void NotifyHumansNearPlayer();

protected:
    SimSeenPeople() { ForgetSeenPeople(); }
    void ForgetSeenPeople();

private:
    void TrackEnemies(const SimHuman& player, std::vector<Enemy>& enemies) const;
    static void ExamineEnemies(const SimHuman& player, std::vector<Enemy>& enemies);

    std::array<std::vector<Enemy>, 2> mEnemies; // by view
    std::array<float, 2> mTargetDistances;
    std::array<Crosshair, 2> mCrosshairs;
    unsigned mFrame = 0;
};
