#include "code/effects/FireEffects.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/ServesOnly.h"

void FireEffects::SetUpFires()
{
    constexpr std::size_t kClusters = 4;
    while (mClusters.size() < kClusters) {
        mClusters.push_back(std::make_unique<SpriteCluster>());
    }
}

FireRecord* FireEffects::FindFire(std::int32_t human) const
{
    const auto found =
        std::ranges::find_if(mFires, [human](const auto& fire) { return fire->GetHuman() == human; });
    return found == mFires.end() ? nullptr : found->get();
}

void FireEffects::SetOnFire(const SimHuman& human)
{
    constexpr std::size_t kChest = 9, kArms[] = {6, 2}, kLegs[] = {20, 13};
    if (ServesOnly()) { // nothing would end the flames there
        return;
    }
    FireRecord* fire = FindFire(human.GetObjectID());
    if (!fire) {
        fire = FindFire(-1);
        fire = fire ? fire : mFires.emplace_back(std::make_unique<FireRecord>()).get();
        fire->Bind(human);
    }
    BFRandom& random = BFRandom::GetShared();
    fire->IgniteBurnPoint(kChest, 20);
    fire->IgniteBurnPoint(kArms[random.GetIntInRange(0, 1)], 18);
    fire->IgniteBurnPoint(kLegs[random.GetIntInRange(0, 1)], 21);
}

void FireEffects::BurnThing(BFXformObject& node, BFRoom* room, float seconds)
{
    constexpr float kMilliseconds = 1000, kFadeTime = 2000, kLarger = 2;
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    if (const auto* const look =
            dynamic_cast<const ParticleEffectData*>(effects.FindDefinition("Fire_character"))) {
        ParticleRequest request(*look);
        request.mPlace = {{}, {0, 0, 1}, &node, room};
        request.mIsPooled = request.mIsLooping = false;
        request.mScale *= kLarger;
        request.mDuration = kMilliseconds * seconds;
        request.mFade = kFadeTime;
        request.mKeepsOrientation = true; // flames rise, however the node is turned
        effects.CreateEffect(request);
    }
}

void FireEffects::PutOut(const SimHuman& human)
{
    if (FireRecord* const fire = FindFire(human.GetObjectID())) {
        fire->Release();
    }
}

void FireEffects::AttachSpriteCluster(const BFRef<BFXformObject>& node)
{
    const auto free =
        std::ranges::find_if(mClusters, [](const auto& cluster) { return !cluster->IsInUse(); });
    if (free != mClusters.end()) {
        (*free)->Attach(node);
    }
}

void FireEffects::SetSpriteClusterValue(const BFXformObject& node, float seconds)
{
    for (const std::unique_ptr<SpriteCluster>& cluster : mClusters) {
        if (cluster->IsOn(node)) {
            cluster->SetTimeLeft(seconds);
        }
    }
}

void FireEffects::UpdateFires(float seconds)
{
    for (const std::unique_ptr<FireRecord>& fire : mFires) {
        if (fire->GetHuman() >= 0) {
            fire->Update(seconds);
        }
    }
    for (const std::unique_ptr<SpriteCluster>& cluster : mClusters) {
        cluster->Update(seconds);
    }
}

void FireEffects::DrawFires(BFCamera& camera)
{
    for (const std::unique_ptr<SpriteCluster>& cluster : mClusters) {
        cluster->Draw(camera);
    }
}

void FireEffects::ClearFires()
{
    for (const std::unique_ptr<FireRecord>& fire : mFires) {
        fire->Release();
    }
    for (const std::unique_ptr<SpriteCluster>& cluster : mClusters) {
        cluster->Release();
    }
}
