#include "platform/physics/PhysImpl.h"

#include <algorithm>

PhysCollidable::PhysCollidable(PhysShape* shape, std::uint32_t filterWord, bool isPhantom)
    : mShape(shape), mFilterWord(filterWord), mIsPhantom(isPhantom)
{
}

PhysCollidable::~PhysCollidable() = default;

PhysTransform PhysCollidable::GetTransform() const
{
    return FromBt(mImpl->GetFrame());
}

BFBox PhysCollidable::GetBox() const
{
    return mImpl->GetBounds().ToBox();
}

void PhysCollidable::SetProperty(std::uint32_t key, void* value)
{
    if (key == 0) {
        mOwner = value;
        mHasOwner = true;
        return;
    }
    const auto found = std::ranges::find(mProperties, key, &std::pair<std::uint32_t, void*>::first);
    if (found != mProperties.end()) {
        found->second = value;
    } else {
        mProperties.emplace_back(key, value);
    }
}

void PhysCollidable::RemoveProperty(std::uint32_t key)
{
    if (key == 0) {
        mOwner = nullptr;
        mHasOwner = false;
    }
    std::erase_if(mProperties, [key](const auto& property) { return property.first == key; });
}

bool PhysCollidable::HasProperty(std::uint32_t key) const
{
    return key == 0 ? mHasOwner
                    : std::ranges::count(mProperties, key, &std::pair<std::uint32_t, void*>::first) > 0;
}

void* PhysCollidable::FindProperty(std::uint32_t key) const
{
    const auto found = std::ranges::find(mProperties, key, &std::pair<std::uint32_t, void*>::first);
    return found == mProperties.end() ? nullptr : found->second;
}

void PhysCollidable::SetFilterWord(std::uint32_t word)
{
    if (word != mFilterWord) {
        mFilterWord = word;
        PhysRefreshPairs(*this);
    }
}

void PhysRefreshPairs(PhysCollidable& object)
{
    if (object.GetWorld() && !object.IsPhantom()) {
        object.GetWorld()->GetImpl().world.refreshBroadphaseProxy(
            BodyImpl(static_cast<PhysBody&>(object)).body.get());
    }
}

void PhysWakeNeighbours(const PhysBody& body)
{
    if (!body.GetWorld()) {
        return;
    }
    const btBroadphaseProxy* const proxy = BodyImpl(body).body->getBroadphaseHandle();
    const btBroadphasePairArray& pairs =
        body.GetWorld()->GetImpl().world.getPairCache()->getOverlappingPairArray();
    for (int i = 0; i < pairs.size(); ++i) {
        if (pairs[i].m_pProxy0 == proxy || pairs[i].m_pProxy1 == proxy) {
            GetBody(pairs[i].m_pProxy0 == proxy ? pairs[i].m_pProxy1 : pairs[i].m_pProxy0).Activate();
        }
    }
}
