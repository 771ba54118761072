#pragma once

#include "code/effects/FirstPersonSplashes.h"
#include "code/effects/WeatherEffect.h"

class BFGameMessage;
class SimHuman;

// Rain or snow during a mission, and the splashes of water on weapons and people.
class WeatherEffects {
public:
    void SetWeather(std::int32_t kind); // 1 rain, 2 snow; else none
    const RainEffect* GetRain() const;  // null if it does not rain
    bool IsRaining() const { return GetRain(); }
    BFVector3 GetRainDirection() const; // zero if it does not rain
    bool IsRainedOn(const SimHuman& human) const;

protected:
    void RegisterWeatherHandlers();
    void UpdateWeather(float seconds, const BFCamera& camera); // once per view
    void DrawWeather(BFCamera& camera);                        // last, over transparent objects
    void DrawOwnSplashes(BFCamera& camera);                    // drops that hit the player's weapon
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

    std::unique_ptr<WeatherEffect> mWeather, mSecondWeather; // the second one is for a split screen
    // Splashes on the player's weapon and on other people. Created for a mission's first frame.
    std::unique_ptr<FirstPersonSplashes> mOwnSplashes, mOtherSplashes;
};
