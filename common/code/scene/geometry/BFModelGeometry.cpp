/*
 * Adds the optional channels and the attached effects to geometry used in models. The effects are
 * owned here, copied along with the geometry and run in the order they were attached.
 */
#include "common/code/scene/geometry/BFModelGeometry.h"

BFModelGeometry::BFModelGeometry(Kind kind, std::uint32_t omissions) : BFGeometry(kind, kModelGeometry)
{
    static constexpr std::pair<Omission, BFChannelType> kChannels[] = {
        {kNoNormals, kNormals},
        {kNoColours, kColours},
        {kNoPackedColours, kPackedColours},
        {kNoFacePlanes, kFacePlanes},
    };
    // kNoFaces has no entry because faces are not added here in any case.
    for (const auto& [omission, type] : kChannels) {
        if (!(omissions & omission)) {
            AddChannel(type);
        }
    }
}

BFModelGeometry::BFModelGeometry(const BFModelGeometry& source, std::uint32_t shareMask)
    : BFGeometry(source, shareMask), mOptions(source.mOptions)
{
    for (const std::unique_ptr<BFGeometryEffect>& effect : source.mEffects) {
        // CopyTo receives an object whose derived part isn't constructed yet, so it may keep the
        // reference but not rely on that part. A null result is dropped by AttachEffect.
        AttachEffect(effect->CopyTo(*this));
    }
}

void BFModelGeometry::AttachEffect(std::unique_ptr<BFGeometryEffect> effect)
{
    if (effect) {
        mEffects.push_back(std::move(effect));
    }
}

std::unique_ptr<BFGeometryEffect> BFModelGeometry::DetachEffect(const BFGeometryEffect& effect)
{
    // Compares addresses, not contents.
    const auto place = std::ranges::find(mEffects, &effect, &std::unique_ptr<BFGeometryEffect>::get);
    if (place == mEffects.end()) {
        return nullptr;
    }
    // Ownership passes to the caller, so an effect that detaches itself lives on only while the
    // returned pointer is held.
    std::unique_ptr<BFGeometryEffect> detached = std::move(*place);
    mEffects.erase(place);
    return detached;
}

void BFModelGeometry::UpdateAttachedEffects()
{
    for (std::size_t i = 0; i < mEffects.size();) {
        const std::size_t count = mEffects.size();
        mEffects[i]->Update();
        i += mEffects.size() == count; // if an effect detaches itself, the next one moves up
    }
}
