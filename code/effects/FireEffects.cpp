#include "code/effects/FireEffects.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFBinaryExchange.h"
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

FireRecord& FireEffects::GetFire(const SimHuman& human)
{
    FireRecord* fire = FindFire(human.GetObjectID());
    if (!fire) {
        fire = FindFire(-1);
        fire = fire ? fire : mFires.emplace_back(std::make_unique<FireRecord>()).get();
        fire->Bind(human);
    }
    return *fire;
}

void FireEffects::SetOnFire(const SimHuman& human)
{
    constexpr std::size_t kChest = 9, kArms[] = {6, 2}, kLegs[] = {20, 13};
    if (ServesOnly()) { // nothing would end the flames there
        return;
    }
    FireRecord& fire = GetFire(human);
    BFRandom& random = BFRandom::GetShared();
    fire.IgniteBurnPoint(kChest, 20);
    fire.IgniteBurnPoint(kArms[random.GetIntInRange(0, 1)], 18);
    fire.IgniteBurnPoint(kLegs[random.GetIntInRange(0, 1)], 21);
}

void FireEffects::ExchangeFires(BFBinaryExchange& stream)
{
    constexpr std::uint32_t kSmallestFire = 96; // bytes
    std::vector<std::int32_t> burning;
    for (const std::unique_ptr<FireRecord>& fire : mFires) {
        if (fire->GetHuman() >= 0) {
            burning.push_back(fire->GetHuman());
        }
    }
    burning.resize(stream.Count(burning.size(), kSmallestFire));
    for (std::int32_t& id : burning) {
        stream(id);
        const SimHuman* const human = SimQueries::GetSimHumanFromID(id);
        FireRecord skipped; // the flames of dead people, who are missing in a loaded game
        (human && human->IsInWorld() ? GetFire(*human) : skipped).Exchange(stream);
    }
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
