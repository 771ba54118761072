// Collects the triangles that a sphere touches, by material. Decals and splashes are placed on them.
#include "common/code/simcore/BFSimScene.h"
#include "platform/physics/PhysMesh.h"

#include <algorithm>

namespace {

using Surface = BFSimScene::Surface;

struct SurfaceCollector : PhysHitCollector {
    SurfaceCollector(const BFSimRoom* only, std::size_t most) : room(only), mostMaterials(most)
    {
        mLimit = 0;
    }

    bool AcceptObject(const PhysCollidable& object) override
    {
        return !object.IsPhantom() && !(object.GetFilterWord() & kOpening) &&
               (!room || GetLayer(object.GetFilterWord()) == kRoomLayer);
    }
    void AddHit(const PhysHit& hit) override
    {
        if (hit.triangle < 0) {
            return;
        }
        const auto& mesh = *static_cast<const PhysMesh*>(hit.leaf);
        const std::uint16_t word = mesh.GetSurfaceWord(hit.subpart, 1);
        if (room && word >> 8 != room->mIndex) {
            return;
        }
        auto surface = std::ranges::find(surfaces, std::uint32_t(word & 0xFF), &Surface::material);
        if (surface == surfaces.end()) {
            if (surfaces.size() == mostMaterials) {
                return;
            }
            surface = surfaces.insert(surface, {std::uint32_t(word & 0xFF), {}});
        }
        std::array<BFVector3, 3> corners = mesh.GetTriangle(hit.triangle);
        for (BFVector3& corner : corners) {
            corner = hit.leafAt.position + hit.leafAt.rotation.Rotate(corner);
        }
        surface->triangles.push_back({corners[0], corners[1], corners[2]});
    }

    const BFSimRoom* room;
    std::size_t mostMaterials;
    std::vector<Surface> surfaces;
};

} // namespace

std::vector<Surface> BFSimScene::CollectSurfacesInSphere(const BFSimRoom* room, const BFSphere& sphere,
                                                         std::size_t mostMaterials) const
{
    SurfaceCollector collector(room, mostMaterials);
    if (mWorld) {
        mWorld->GetClosestPoints(sphere, collector);
    }
    return std::move(collector.surfaces);
}

std::vector<Surface> BFSimScene::CollectSurfacesOfBodies(std::span<PhysBody* const> bodies,
                                                         const BFSphere& sphere,
                                                         std::size_t mostMaterials) const
{
    SurfaceCollector collector(nullptr, mostMaterials);
    for (PhysBody* const body : bodies) {
        if (mWorld) {
            mWorld->GetClosestPoints(sphere, collector, body);
        }
    }
    return std::move(collector.surfaces);
}
