#pragma once

#include <array>
#include <cstdint>
#include <vector>

class OzeSimController;
class SimHuman;

// Whom the players of this machine see. Rays are costly: of those who are known already only one is examined
// a frame, each in his turn.
class SimSeenPeople {
public:
    void UpdateVisibleHumans(const SimHuman& player, std::size_t view);
    bool SeesEnemies(std::size_t view) const;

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
    void ForgetSeenPeople();

private:
    struct Enemy {
        std::int32_t id;
        int age = -1; // frames since he was last examined; -1: never
        bool isVisible = false;
        bool isInView = true;
    };
    static void TrackEnemies(const SimHuman& player, std::vector<Enemy>& enemies);
    static void ExamineEnemies(const SimHuman& player, std::vector<Enemy>& enemies);

    std::array<std::vector<Enemy>, 2> mEnemies; // by view
    std::array<Crosshair, 2> mCrosshairs;
    unsigned mFrame = 0;
};
