#pragma once

#include "code/effects/FirstPersonSplashes.h"
#include "code/effects/WeatherEffect.h"

class BFGameMessage;
class SimHuman;

// The weather of the mission.
class WeatherEffects {
public:
    void SetWeather(std::int32_t kind); // 1 rain, 2 snow; else none
    const RainEffect* GetRain() const;  // or null
    bool IsRaining() const { return GetRain(); }
    BFVector3 GetRainDirection() const; // zero when it does not rain
    bool IsRainedOn(const SimHuman& human) const;

protected:
    void RegisterWeatherHandlers();
    void UpdateWeather(float seconds, const BFCamera& camera); // for each view
    void DrawWeather(BFCamera& camera);                        // last, over what one sees through
    void DrawOwnSplashes(BFCamera& camera);                    // on what the player holds
    void ClearWeather();
    void WriteWeather(std::ostream& out) const;
    void ReadWeather(std::istream& in);

private:
    void HandleSetWeather(const BFGameMessage& message);
    void HandleSetWeatherDirection(const BFGameMessage& message);
    FirstPersonSplashes::Fall FindWater(const SimHuman& human, const BFVector3& point, float rainRate) const;
    void UpdateSplashes(float seconds);

    template <class Change> void ChangeWeather(const Change& change);
    WeatherEffect* GetWeatherInView() const;

    std::unique_ptr<WeatherEffect> mWeather,
        mSecondWeather; // the latter round the other player of a split screen
    // On what the player holds, and on people. Made for a mission's first picture.
    std::unique_ptr<FirstPersonSplashes> mOwnSplashes, mOtherSplashes;
};
