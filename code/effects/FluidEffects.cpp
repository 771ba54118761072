#include "code/effects/FluidEffects.h"

#include "code/effects/OzeEffectsMgr.h"

void FluidEffects::StartStream(BFXformObject& leak, FluidPool::Fluid fluid, BFRoom& room)
{
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    if (const auto* const look =
            dynamic_cast<const ParticleEffectData*>(effects.FindDefinition("pouring_fluid"))) {
        ParticleRequest request(*look);
        request.mPlace = {{}, {1, 0, 0}, &leak, &room};
        request.mIsPooled = false;
        if (ParticleEffect* const stream = effects.CreateEffect(request)) {
            constexpr float kLighter = 0.3f; // a stream this thin is translucent
            const BFColor colour = FluidPool::GetColour(fluid) + BFColor{kLighter, kLighter, kLighter, 0};
            stream->SetColor({colour.red, colour.green, colour.blue, 1});
        }
    }
}

void FluidEffects::SetStreamSpeed(const BFXformObject& leak, float speed)
{
    for (ParticleEffect* const stream : OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>()) {
        if (stream->GetNode() == &leak) {
            stream->SetSpeed(speed);
        }
    }
}

// Prefers the owner's puddle, then a new one, then one that no longer spreads.
FluidPool* FluidEffects::ClaimFluidPool(std::int32_t owner, FluidPool::Fluid fluid, BFRoom& room)
{
    constexpr std::ptrdiff_t kMost = 8; // of each fluid
    const auto find = [&](auto fits) {
        const auto found = std::ranges::find_if(mPuddles, fits);
        return found == mPuddles.end() ? nullptr : found->get();
    };
    const auto isSame = [fluid](const auto& each) { return each->GetFluid() == fluid; };
    FluidPool* pool = find([&](const auto& each) { return each->GetOwner() == owner && isSame(each); });
    if (!pool && std::ranges::count_if(mPuddles, isSame) < kMost) {
        pool = mPuddles.emplace_back(std::make_unique<FluidPool>(fluid)).get();
    }
    if (!pool) {
        pool = find([&](const auto& each) { return !each->IsSpreading() && isSame(each); });
    }
    if (pool) {
        pool->Claim(owner, room);
    }
    return pool;
}

void FluidEffects::FeedPuddle(std::int32_t owner, FluidPool::Fluid fluid, BFRoom& room, float volume,
                              const BFVector3& point, const BFVector3& normal)
{
    constexpr float kShare = 0.25f; // the rest runs off
    if (FluidPool* const pool = ClaimFluidPool(owner, fluid, room)) {
        pool->AddFluid(kShare * volume, point, normal);
    }
}

void FluidEffects::UpdatePuddles(float seconds)
{
    for (const std::unique_ptr<FluidPool>& puddle : mPuddles) {
        puddle->Update(seconds);
    }
}

void FluidEffects::DrawPuddles(BFCamera& camera)
{
    for (const std::unique_ptr<FluidPool>& puddle : mPuddles) {
        puddle->Draw(camera);
    }
}
