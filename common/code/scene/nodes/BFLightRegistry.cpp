/*
 * Keeps track of which lights are active, with a reference count and a snapshot of the colours,
 * position and direction of each. Activate takes an entry from mFree and moves it to one of the
 * lists; the last Release, or Clear, moves it back. TransformToModelSpace then derives the model
 * space values from the snapshot. Entries point to their lights without owning them, so a light
 * must outlive its entry.
 */
#include "common/code/scene/nodes/BFLightRegistry.h"

#include "common/code/scene/nodes/BFProjectorNode.h"

void BFLightRegistry::Activate(BFLightNode& light, std::uint32_t option)
{
    if (!light.mEnabled) {
        return;
    }
    if (Entry* entry = Find(light)) {
        // The snapshot isn't renewed and the light stays in its present list, whatever the option
        // says.
        ++entry->refCount;
        return;
    }
    if (mFree.empty()) {
        mFree.emplace_back();
    }
    const float diffuse = light.mIntensity * light.mDiffuseScale;
    // Assigning a whole new entry also resets the count to 1 and clears the old model space
    // values.
    mFree.front() = {.light = &light,
                     .ambient = light.mAmbient.Scale(light.mIntensity * light.mAmbientScale),
                     .diffuse = light.mDiffuse.Scale(diffuse),
                     .specular = light.mSpecular.Scale(diffuse),
                     .position = light.GetWorld().position,
                     .direction = light.GetDirection()};
    const ListKind kind = option == 1                              ? kSecondary
                          : light.mKind == BFLightNode::kProjected ? kProjected
                                                                   : kDynamic;
    // Splicing moves the list node itself, so nothing is allocated and pointers returned by Find
    // stay valid.
    mLists[kind].splice(mLists[kind].end(), mFree, mFree.begin());
}

void BFLightRegistry::Release(const BFLightNode& light)
{
    for (std::list<Entry>& list : mLists) {
        const auto entry = std::ranges::find(list, &light, &Entry::light);
        if (entry != list.end()) {
            if (--entry->refCount == 0) {
                mFree.splice(mFree.begin(), list, entry);
            }
            return;
        }
    }
}

BFLightRegistry::Entry* BFLightRegistry::Find(const BFLightNode& light)
{
    for (std::list<Entry>& list : mLists) {
        const auto entry = std::ranges::find(list, &light, &Entry::light);
        if (entry != list.end()) {
            return &*entry;
        }
    }
    return nullptr;
}

void BFLightRegistry::Clear()
{
    // Counts are ignored here; a later Release of one of these lights finds nothing and does
    // nothing.
    for (std::list<Entry>& list : mLists) {
        mFree.splice(mFree.end(), list);
    }
}

BFColor BFLightRegistry::GetAmbientColour() const
{
    BFColor sum = {0, 0, 0, 1};
    for (const Entry& entry : mLists[kDynamic]) {
        if (entry.light->mKind == BFLightNode::kAmbient) {
            sum.AddRGB(entry.ambient);
        }
    }
    return sum;
}

void BFLightRegistry::TransformToModelSpace(const BFTransform& model)
{
    // Secondary lights get no model space values.
    for (const ListKind kind : {kDynamic, kProjected}) {
        for (Entry& entry : mLists[kind]) {
            entry.modelPosition = model.ToLocalPoint(entry.position);
            entry.modelDirection = model.ToLocalVector(entry.direction);
            // The cast relies on Activate, which puts only lights of kind kProjected in this list.
            // Half the width serves as the radius.
            const float range = kind == kDynamic ? entry.light->mRange
                                                 : static_cast<BFProjectorNode*>(entry.light)->mWidth / 2;
            entry.modelRange = range / model.scale;
        }
    }
}
