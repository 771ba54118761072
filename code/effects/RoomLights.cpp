#include "code/effects/RoomLights.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kFar = 300; // distance within which objects can block the sun

bool IsBlocked(const BFVector3& from, const BFVector3& to)
{
    const BFSimScene* const scene = BFSimScene::Get();
    return scene && scene->IsSegmentBlocked(from, to);
}

bool IsSun(const BFLight& light)
{
    return light.mKind == BFLight::kSun || light.mKind == BFLight::kDirectional;
}

bool ReachesPoint(const BFLight& light, const BFRoom& room, const BFVector3& point)
{
    return BFVector3::DistanceSquared(light.mPosition, point) < light.mRange * light.mRange &&
           (light.mHomeRoom == &room || !IsBlocked(point, light.mPosition));
}

float GetLuminance(const BFColor& colour)
{
    return 0.299f * colour.red + 0.587f * colour.green + 0.114f * colour.blue;
}

BFLightNode& GetWhiteLight() // for objects in rooms that have no lights
{
    static BFLightNode light;
    light.mKind = BFLightNode::kAmbient;
    return light;
}

} // namespace

void RoomLights::RegisterLightHandlers()
{
    static constexpr BFHandlerRow<RoomLights> kRows[] = {
        {kMsgLightningFlash, &RoomLights::HandleLightningFlash},
    };
    RegisterHandlers(*this, kRows);
}

BFColor RoomLights::SampleRoomLight(const BFRoom& room, const BFVector3& point)
{
    if (room.GetLights().empty()) {
        return {};
    }
    BFColor sum = {0, 0, 0, 1};
    for (const BFLight* const light : room.GetLights()) {
        if (!light->mNode || !light->mFlags[BFLight::kEnabled]) {
            continue;
        }
        if (light->mKind == BFLight::kAmbient ||
            (IsSun(*light) ? !IsBlocked(point, point - kFar * light->mNode->GetDirection())
                           : ReachesPoint(*light, room, point))) {
            light->AccumulateAt(sum, point);
        }
    }
    sum.Normalize();
    return sum;
}

BFColor RoomLights::GetEffectLight(const BFRoom& room, const BFVector3& point)
{
    constexpr float kBrighter = 1.5f;
    BFColor light = kBrighter * SampleRoomLight(room, point);
    light.Normalize();
    return light;
}

bool RoomLights::IsLitBySun(const BFRoom& room, const BFVector3& point)
{
    return std::ranges::any_of(room.GetLights(), [&](const BFLight* light) {
        return light->mKind == BFLight::kSun && light->mFlags[BFLight::kEnabled] && light->mNode &&
               !IsBlocked(point, point - kFar * light->mNode->GetDirection());
    });
}

float RoomLights::SelectObjectLights(const BFRoom& room, const Receiver& receiver, bool& isShaded)
{
    struct Candidate {
        BFLightNode* light;
        float influence;
    };
    std::vector<Candidate> chosen;
    BFLightNode* ambient = room.GetLights().empty() ? &GetWhiteLight() : nullptr;
    if (receiver.looksForSun) {
        isShaded = !IsLitBySun(room, receiver.centre);
    }
    for (const BFLight* const light : room.GetLights()) {
        if (!light->mNode || !light->mFlags[BFLight::kEnabled] || !light->mFlags[BFLight::kLightsStanding]) {
            continue;
        }
        if (light->mKind == BFLight::kAmbient) {
            ambient = light->mNode.Get();
        } else if (IsSun(*light) ? !isShaded : ReachesPoint(*light, room, receiver.centre)) {
            chosen.push_back(
                {light->mNode.Get(), GetLuminance(light->mNode->LightPoint(receiver.centre).colour)});
        }
    }
    std::ranges::stable_sort(chosen, std::ranges::greater(), &Candidate::influence);
    chosen.resize(std::min(chosen.size(), receiver.mostLights));
    BFXformObject& node = receiver.node;
    while (!node.GetPassEntries().empty()) {
        node.RemovePassEntry(*node.GetPassEntries().front().light);
    }
    float brightness = 0;
    for (const Candidate& candidate : chosen) {
        node.AddPassEntry(*candidate.light, 0);
        brightness += candidate.influence;
    }
    if (ambient) {
        node.AddPassEntry(*ambient, 0);
        brightness += GetLuminance(ambient->mAmbient);
    }
    return std::min(brightness, 1.0f);
}

void RoomLights::SetUpRoomLights()
{
    ClearRoomLights();
    FindFlashRooms();
    mIsFlashing = true; // the last mission, or the saved game, may have ended during a flash
    mFlashEnd = 0;      // ends the flash in the next frame
    StartLamps();
    for (const auto& switcher : BFMapScene::Get()->mSwitchers) { // still timed by the last mission's clock
        switcher->Start(BFClockMgr::Get()->GetTime());
    }
}

void RoomLights::UpdateRoomLights()
{
    constexpr float kMilliseconds = 1000;
    for (AnimatedLightEffect& lamp : mLamps) {
        lamp.Update(kMilliseconds * BFClockMgr::Get()->GetTime());
    }
    UpdateSky();
}

void RoomLights::StartLamps()
{
    for (const std::unique_ptr<BFLight>& light : BFMapScene::Get()->GetLights()) {
        light->SetEnabled(light->mFlags[BFLight::kEnabled]); // also shows or hides the lamp that it names
        if (AnimatedLightEffect::IsNeededBy(*light)) {
            const EffectPlace place = {light->mPosition, {}, nullptr, light->mHomeRoom};
            mLamps.emplace_back(*light, AnimatedLightEffect::HasHalo(*light)
                                            ? OzeEffectsMgr::Get()->AddHalo("light_halo_general", place)
                                            : nullptr);
        }
    }
}

void RoomLights::FindFlashRooms()
{
    const BFMapScene& scene = *BFMapScene::Get();
    for (const std::unique_ptr<BFRoom>& room : scene.GetRooms()) {
        const bool isSwitched = std::ranges::any_of(scene.mSwitchers, [&](const auto& switcher) {
            return std::ranges::count(switcher->mRooms, room.get()) > 0;
        });
        if (room->mIsLitByLightning && !isSwitched) {
            mFlashRooms.push_back(room.get());
        }
    }
}

void RoomLights::ClearRoomLights()
{
    mLamps.clear();
    mFlashRooms.clear();
    mIsFlashing = false;
    mNextSunTest = 0;
}

void RoomLights::HandleLightningFlash(const BFGameMessage& message)
{
    std::uint8_t kind = 0;
    std::int8_t definition = 0;
    BFMapScene* const scene = BFMapScene::Get();
    if (message.Read(kind, definition) && scene && scene->mSky) {
        mIsFlashing = true;
        mFlashEnd = BFClockMgr::Get()->GetTime() + scene->mSky->Strike(kind, definition);
        FlashRooms(true);
    }
}

void RoomLights::FlashRooms(bool on) const
{
    for (BFRoom* const room : mFlashRooms) {
        room->SetLightState(on);
    }
}

void RoomLights::UpdateSky()
{
    constexpr float kBright = 0.4f, kSunPeriod = 0.1f;
    constexpr std::size_t kPlayers = 2; // a split screen has two
    const BFMapScene* const scene = BFMapScene::Get();
    if (!scene) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    if (mIsFlashing) {
        mIsFlashing = scene->mSky && now < mFlashEnd;
        FlashRooms(mIsFlashing && scene->mSky->GetFlashBrightness() > kBright);
    }
    if (scene->mSky && now >= mNextSunTest) {
        for (std::size_t player = 0; player < kPlayers; ++player) {
            if (const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player)) {
                const BFVector3& eye = camera->GetPosition();
                scene->mSky->SetSunOcclusion(IsBlocked(eye, eye + kFar * scene->mSky->GetSunDirection()),
                                             mNextSunTest == 0, player);
            }
        }
        mNextSunTest = now + kSunPeriod;
    }
}
