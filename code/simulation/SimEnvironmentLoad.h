#pragma once

class BFGameMessage;

// Loads the environment of a mission: the map, sky, fog, weather and light, then the cover points.
class SimEnvironmentLoad {
public:
    float GetSpottingDistance() const { return mSpottingDistance; } // how far people can see
    bool IsNight() const { return mIsNight; }

protected:
    SimEnvironmentLoad() = default;
    void RegisterEnvironmentHandlers();

private:
    void HandleLoadEnvironment(const BFGameMessage& message);
    void HandleSpottingDistance(const BFGameMessage& message);
    void HandleNight(const BFGameMessage& message);
    void HandleSky(const BFGameMessage& message);
    void HandleFog(const BFGameMessage& message);
    static void RegisterCoverPoints();
    static void RegisterCornerZones();

    float mSpottingDistance = 75;
    bool mIsNight = false;
};
