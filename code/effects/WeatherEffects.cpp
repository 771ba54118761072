#include "code/effects/WeatherEffects.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/nodes/Actor.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/ui/OzeUIDataMgr.h"

static constexpr BFColor kSplashColour = {0.75f, 0.75f, 0.75f, 0.4f};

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
    const bool isSeen = !BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe);
    mWeather = isSeen ? WeatherEffect::Create(kind - 1) : nullptr;
}

void WeatherEffects::HandleSetWeather(const BFGameMessage& message)
{
    constexpr std::int32_t kKeep = -1;
    constexpr float kLevels[] = {0.33f, 0.67f, 1}; // intensities above which it is denser
    std::int32_t kind = kKeep;
    float intensity = 0, wind = 0;
    if (!message.Read(kind, intensity, wind)) {
        return;
    }
    if (kind != kKeep) {
        SetWeather(kind);
    }
    if (mWeather && intensity > 0) {
        mWeather->SetQuality(
            int(std::ranges::count_if(kLevels, [&](float level) { return intensity > level; })));
    }
    BFVector3 colour;
    if (mWeather && message.Get(3, colour) && colour.x >= 0) {
        mWeather->SetColour({colour.x / 255, colour.y / 255, colour.z / 255, 1});
    }
}

void WeatherEffects::HandleSetWeatherDirection(const BFGameMessage& message)
{
    if (BFVector3 direction; mWeather && message.Read(direction)) {
        mWeather->SetDirection(direction);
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
    if (mWeather) {
        mWeather->Update(seconds, SimPlayerEyes::GetPlayerViewPosition(), camera);
    }
    if (IsRaining()) {
        UpdateSplashes(seconds);
    }
}

void WeatherEffects::UpdateSplashes(float seconds)
{
    constexpr float kOwnSize = 0.015f, kSize = 0.1f, kReach = 20;
    constexpr std::uint32_t kMostOwn = 32, kMost = 128;
    if (!mOwnSplashes) {
        mOwnSplashes = std::make_unique<FirstPersonSplashes>(kOwnSize, kMostOwn);
        mOtherSplashes = std::make_unique<FirstPersonSplashes>(kSize, kMost);
    }
    const auto isInRain = [](const SimHuman* human) {
        return human && !human->IsDead() && human->GetRoom() && human->GetRoom()->mIsOutdoor;
    };
    const float rate = GetRain()->GetLensRate();
    std::vector<FirstPersonSplashes::Point> points;
    SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
    const bool isOwnSeen = camera && camera->GetMode() == SimCamera::kEyes && camera->IsFirstPersonView();
    if (isOwnSeen && isInRain(camera->GetHuman())) {
        const FPWMotionControlMixer& view = camera->GetWeaponView();
        FirstPersonSplashes::CollectPoints(view.GetManager(), OzeUIDataMgr::kFPRowCount,
                                           view.GetNode().GetWorld(), points);
    }
    mOwnSplashes->Update(seconds, points, GetRainDirection(), rate);

    points.clear();
    float people = 0;
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        const auto* const human = dynamic_cast<const SimHuman*>(&object);
        if (isInRain(human) && human->mMixer && human->mActor && human->mActor->IsVisibleThisFrame() &&
            BFVector3::Distance(human->GetPosition(), SimPlayerEyes::GetPlayerViewPosition()) < kReach &&
            !(isOwnSeen && camera->GetHuman() == human)) {
            FirstPersonSplashes::CollectPoints(human->mMixer->GetManager(), 1, human->GetPlace(), points);
            ++people;
        }
    });
    constexpr float kMore = 10; // than on what is held
    mOtherSplashes->Update(seconds, points, GetRainDirection(), kMore * rate * people);
}

void WeatherEffects::ClearWeather()
{
    mWeather.reset();
    mOwnSplashes.reset();
    mOtherSplashes.reset();
}

void WeatherEffects::DrawWeather(BFCamera& camera)
{
    if (mWeather) {
        mWeather->Draw(camera);
    }
    if (IsRaining() && mOtherSplashes) {
        mOtherSplashes->Draw(camera, kSplashColour);
    }
}

void WeatherEffects::DrawOwnSplashes(BFCamera& camera)
{
    if (IsRaining() && mOwnSplashes) {
        mOwnSplashes->Draw(camera, kSplashColour);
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
    mWeather = WeatherEffect::Create(ReadBytes<std::int32_t>(in));
    if (mWeather) {
        mWeather->Read(in);
    }
}
