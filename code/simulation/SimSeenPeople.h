#pragma once

#include <array>
#include <cstdint>
#include <vector>

class OzeSimController;
class SimHuman;

// Tracks which enemies the local players see. Raycasts are expensive: new enemies are tested at once, but
// only one known enemy per frame, in turn.
class SimSeenPeople {
public:
    void UpdateVisibleHumans(const SimHuman& player, std::size_t view);
    bool SeesEnemies(std::size_t view) const;

    struct Crosshair {
        std::int32_t human = -1;
        float distance = -1;
        bool isFriend = false;
    };
    // Returns any object, not only people. The ray is cast every five frames. In between, returns the person
    // found last, or null if the last ray hit something else.
    OzeSimController* GetHumanUnderCrosshair(const SimHuman& player);
    const Crosshair& GetCrosshair(std::size_t view) const { return mCrosshairs.at(view); }

    // Marks the living people near a player on that player's sensor.
    static void NotifyHumansNearPlayer();

protected:
    void ForgetSeenPeople();

private:
    struct Enemy {
        std::int32_t id;
        int age = -1; // frames since the last test; -1: never tested
        bool isVisible = false;
        bool isInView = true;
    };
    static void TrackEnemies(const SimHuman& player, std::vector<Enemy>& enemies);
    static void ExamineEnemies(const SimHuman& player, std::vector<Enemy>& enemies);

    std::array<std::vector<Enemy>, 2> mEnemies; // one list per view
    std::array<Crosshair, 2> mCrosshairs;
    unsigned mFrame = 0;
};
