#include "code/effects/WeatherEffects.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/PlayerInView.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/effects/EffectManager.h"
#include "common/code/effects/ScreenTriggerVolume.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <algorithm>

namespace {

// Water glitters in the light that falls on the wet object.
BFColor GetSplashColour(const BFXformObject& wet)
{
    constexpr float kGlitter = 5, kAlpha = 0.4f;
    BFColor light = {0, 0, 0, 1};
    for (const BFPassEntry& entry : wet.GetPassEntries()) {
        light.AddRGB(entry.light->ColourAt(wet.GetWorld().position));
    }
    light = kGlitter * light;
    return {std::min(light.red, 1.0f), std::min(light.green, 1.0f), std::min(light.blue, 1.0f), kAlpha};
}

bool IsScreenSplit()
{
    return BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen);
}

bool IsSpray(const ParticleEffect* effect)
{
    return effect->mLightKind == ParticleEffect::kWetsLens && effect->IsStarted();
}

} // namespace

void WeatherEffects::RegisterWeatherHandlers()
{
    static constexpr BFHandlerRow<WeatherEffects> kRows[] = {
        {kMsgSetWeather, &WeatherEffects::HandleSetWeather},
        {kMsgSetWeatherDirection, &WeatherEffects::HandleSetWeatherDirection},
    };
    RegisterHandlers(*this, kRows);
}

void WeatherEffects::SetWeather(std::int32_t kind)
{
    const bool isSeen = !ServesOnly();
    const std::int32_t effect = std::max(kind, 0) - 1;
    mWeather = isSeen ? WeatherEffect::Create(effect) : nullptr;
    mSecondWeather = isSeen && IsScreenSplit() ? WeatherEffect::Create(effect) : nullptr;
}

template <class Change> void WeatherEffects::ChangeWeather(const Change& change)
{
    for (const auto& weather : {mWeather.get(), mSecondWeather.get()}) {
        if (weather) {
            change(*weather);
        }
    }
}

WeatherEffect* WeatherEffects::GetWeatherInView() const
{
    return GetPlayerInView() == 1 ? mSecondWeather.get() : mWeather.get();
}

void WeatherEffects::HandleSetWeather(const BFGameMessage& message)
{
    constexpr std::int32_t kKeep = -1;
    constexpr float kLevels[] = {0.33f, 0.67f, 1}; // the density rises above each of these intensities
    std::int32_t kind = kKeep;
    float intensity = 0, wind = 0;
    if (!message.Read(kind, intensity, wind)) {
        return;
    }
    if (kind != kKeep) {
        SetWeather(kind);
    }
    if (intensity > 0) {
        const auto level = std::ranges::count_if(kLevels, [&](float least) { return intensity > least; });
        ChangeWeather([level](WeatherEffect& weather) { weather.SetQuality(int(level)); });
    }
    if (BFVector3 colour; message.Get(3, colour) && colour.x >= 0) {
        ChangeWeather([&colour](WeatherEffect& weather) {
            weather.SetColour({colour.x / 255, colour.y / 255, colour.z / 255, 1});
        });
    }
}

void WeatherEffects::HandleSetWeatherDirection(const BFGameMessage& message)
{
    if (BFVector3 direction; mWeather && message.Read(direction)) {
        ChangeWeather([&direction](WeatherEffect& weather) { weather.SetDirection(direction); });
    }
}

const RainEffect* WeatherEffects::GetRain() const
{
    return mWeather && mWeather->GetKind() == WeatherEffect::kRain
               ? static_cast<const RainEffect*>(mWeather.get())
               : nullptr;
}

BFVector3 WeatherEffects::GetRainDirection() const
{
    return GetRain() ? GetRain()->GetDirection() : BFVector3();
}

void WeatherEffects::UpdateWeather(float seconds, const BFCamera& camera)
{
    if (WeatherEffect* const weather = GetWeatherInView()) {
        weather->Update(seconds, SimPlayerEyes::GetPlayerViewPosition(), camera);
    }
    if (GetPlayerInView() == 0) { // once per frame
        UpdateSplashes(seconds);
    }
}

bool WeatherEffects::IsRainedOn(const SimHuman& human) const
{
    constexpr float kSky = 50;
    BFRayCastResult roof;
    return IsRaining() && human.GetRoom() && human.GetRoom()->mIsOutdoor &&
           !BFSimScene::Get()->CastRay({human.GetViewPoint(), OzeGameConstants::kUp}, roof, kSky, &human,
                                       kPastPeopleRay);
}

// Finds the rain or, if there is none, a spray around the person.
FirstPersonSplashes::Fall WeatherEffects::FindWater(const SimHuman& human, const BFVector3& point,
                                                    float rainRate) const
{
    if (IsRainedOn(human)) {
        return {GetRainDirection(), rainRate};
    }
    for (const ParticleEffect* const effect :
         OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>()) {
        if (IsSpray(effect)) {
            const std::unique_ptr<ScreenTriggerVolume> volume = BuildTriggerVolume(*effect);
            if (const std::optional<BFVector3> way = volume->Contains(point)) {
                return {*way, volume->mDensity};
            }
        }
    }
    return {};
}

void WeatherEffects::UpdateSplashes(float seconds)
{
    constexpr float kOwnSize = 0.015f, kSize = 0.1f, kReach = 20;
    constexpr std::uint32_t kMostOwn = 32, kMost = 128;
    if (!mOwnSplashes) {
        mOwnSplashes = std::make_unique<FirstPersonSplashes>(kOwnSize, kMostOwn);
        mOtherSplashes = std::make_unique<FirstPersonSplashes>(kSize, kMost);
    }
    mOwnSplashes->Update(seconds);
    mOtherSplashes->Update(seconds);
    const float rate = IsRaining() ? GetRain()->GetLensRate() : 0;
    SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
    const SimHuman* const player = camera ? camera->GetHuman() : nullptr;
    const bool isOwnSeen =
        player && !IsScreenSplit() && camera->GetMode() == SimCamera::kEyes && camera->IsFirstPersonView();
    if (isOwnSeen) {
        const FPWMotionControlMixer& view = camera->GetWeaponView();
        std::vector<FirstPersonSplashes::Point> points;
        const FirstPersonSplashes::Fall fall = FindWater(*player, camera->GetPosition(), rate);
        if (fall.rate > 0) {
            points = FirstPersonSplashes::CollectPoints(view.GetManager(), OzeUIDataMgr::kFPRowCount,
                                                        view.GetNode().GetWorld());
        }
        mOwnSplashes->Follow(points);
        mOwnSplashes->Emit(seconds, points, fall, GetSplashColour(view.GetNode()));
    }
    if (!IsRaining() &&
        std::ranges::none_of(OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>(), IsSpray)) {
        return; // nothing gets wet
    }
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        constexpr float kMore = 10; // times the rate on the player's weapon
        const auto* const human = dynamic_cast<const SimHuman*>(&object);
        if (!human || human->IsDead() || !human->mMixer || !human->mActor ||
            !human->mActor->IsVisibleThisFrame() || (isOwnSeen && player == human) ||
            BFVector3::Distance(human->GetPosition(), SimPlayerEyes::GetPlayerViewPosition()) >= kReach) {
            return;
        }
        if (const auto fall = FindWater(*human, human->GetBoundsCentre(), kMore * rate); fall.rate > 0) {
            const auto points =
                FirstPersonSplashes::CollectPoints(human->mMixer->GetManager(), 1, human->GetPlace());
            mOtherSplashes->Emit(seconds, points, fall, GetSplashColour(*human->mNode));
        }
    });
}

void WeatherEffects::ClearWeather()
{
    mWeather.reset();
    mSecondWeather.reset();
    mOwnSplashes.reset();
    mOtherSplashes.reset();
}

void WeatherEffects::DrawWeather(BFCamera& camera)
{
    if (WeatherEffect* const weather = GetWeatherInView()) {
        weather->Draw(camera);
    }
    if (mOtherSplashes) {
        mOtherSplashes->Draw(camera);
    }
}

void WeatherEffects::DrawOwnSplashes(BFCamera& camera)
{
    if (mOwnSplashes) {
        mOwnSplashes->Draw(camera);
    }
}

void WeatherEffects::WriteWeather(std::ostream& out) const
{
    WriteBytes(out, std::int32_t(mWeather ? mWeather->GetKind() : WeatherEffect::kNone));
    if (mWeather) {
        mWeather->Write(out);
    }
}

void WeatherEffects::ReadWeather(std::istream& in)
{
    const auto kind = ReadBytes<std::int32_t>(in);
    const std::unique_ptr<WeatherEffect> last = std::move(mWeather); // just started by the mission
    mWeather = WeatherEffect::Create(kind);
    mSecondWeather = IsScreenSplit() ? WeatherEffect::Create(kind) : nullptr;
    const std::istream::pos_type start = in.tellg();
    ChangeWeather([&](WeatherEffect& weather) { // both read the same data
        in.seekg(start);
        weather.Read(in);
        if (last && last->GetKind() == kind) {
            weather.SetColour(last->GetColour()); // not saved
        }
    });
}
