#include "common/code/scene/view/BFSortedDrawQueue.h"

#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFRenderer.h"

#include <algorithm>
#include <span>
#include <tuple>

namespace {

constexpr std::size_t kMostLights = 20; // per item

} // namespace

void BFSortedDrawQueue::Add(const BFCamera& camera, BFSceneNode& geometry, BFXformObject& node, int category)
{
    if (mUsed == mItems.size()) {
        mItems.emplace_back();
        mOrder.emplace_back();
    }
    BFQueuedDraw& item = mItems[mUsed];
    item.instance.emplace(geometry, node, category);
    item.alternateVision = BFRenderer::Get()->GetAlternateVision();
    item.lights.clear();
    for (const BFPassEntry& entry : camera.GetLights()) {
        if (item.lights.size() < kMostLights) {
            item.lights.push_back({entry.light, entry.option == 1 ? 0 : entry.option});
        }
    }
    const BFSphere& sphere = geometry.GetWorldSphere();
    mOrder[mUsed] = {geometry.GetQueuePriority(),
                     BFVector3::Distance(camera.GetSceneEye(), sphere.center) - sphere.radius,
                     std::uint32_t(mUsed)};
    ++mUsed;
}

void BFSortedDrawQueue::Flush(BFCamera& camera)
{
    const std::span order(mOrder.data(), mUsed);
    std::ranges::sort(order, [](const Place& a, const Place& b) {
        return std::tie(b.priority, b.distance, a.index) < std::tie(a.priority, a.distance, b.index);
    });
    for (const Place& place : order) {
        Draw(mItems[place.index], camera);
    }
    mUsed = 0;
}

void BFSortedDrawQueue::Draw(const BFQueuedDraw& item, BFCamera& camera)
{
    BFRenderer& renderer = *BFRenderer::Get();
    const bool alternateVision = renderer.GetAlternateVision();
    renderer.SetAlternateVision(item.alternateVision);
    // Projected lights need a separate pass, which only immediate drawing has. Here they act as point lights.
    std::uint32_t projecting = 0;
    for (std::size_t i = 0; i < item.lights.size(); ++i) {
        BFLightNode& light = *item.lights[i].light;
        if (light.mKind == BFLightNode::kProjected) {
            light.mKind = BFLightNode::kPoint;
            projecting |= 1u << i;
        }
        camera.PushLight(item.lights[i]);
    }
    item.instance->Draw(camera);
    for (std::size_t i = item.lights.size(); i-- > 0;) {
        camera.PopLight();
        if (projecting >> i & 1) {
            item.lights[i].light->mKind = BFLightNode::kProjected;
        }
    }
    renderer.SetAlternateVision(alternateVision);
}
