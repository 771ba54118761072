#include "common/code/simcore/BFSimScene.h"

BFSimScene::FoundCover BFSimScene::FindCoverAgainst(BFSimRoom& room, const BFVector3& seeker,
                                                    const BFVector3& threat, float radius,
                                                    float minDistance) const
{
    if (BFSimCoverPoint* const here = room.FindCoverAgainst(seeker, threat, radius, minDistance)) {
        return {&room, here};
    }
    for (const BFSimPortal* const portal : room.mPortals) {
        BFSimRoom* const other = portal->GetOtherRoom(&room);
        if (other && portal->CrossesGround(threat, seeker)) {
            if (BFSimCoverPoint* const there = other->FindCoverAgainst(seeker, threat, radius, minDistance)) {
                return {other, there};
            }
        }
    }
    return {};
}

BFSimScene::FoundCover BFSimScene::FindNearestCover(const BFVector3& point, BFSimRoom& room,
                                                    const BFVector3* threat, float radius) const
{
    constexpr float kRing = 7.5f;
    if (radius <= 0) {
        return {};
    }
    if (BFSimCoverPoint* const here = room.FindNearestCover(point, threat, radius)) {
        return {&room, here};
    }
    for (float ring = 0; ring < radius; ring += kRing) {
        for (const BFSimPortal* const portal : room.mPortals) {
            BFSimRoom* const other = portal->GetOtherRoom(&room);
            if (other && portal->IsWithin(point, ring)) {
                if (BFSimCoverPoint* const there = other->FindNearestCover(point, threat, radius)) {
                    return {other, there};
                }
            }
        }
    }
    return {};
}

std::vector<BFSimScene::FoundCover> BFSimScene::CollectCover(const BFVector3& point, BFSimRoom& room,
                                                             const BFVector3* threat, float radius,
                                                             std::size_t limit) const
{
    std::vector<FoundCover> found;
    room.CollectCover(point, threat, radius, limit, found);
    for (const BFSimPortal* const portal : room.mPortals) {
        BFSimRoom* const other = portal->GetOtherRoom(&room);
        if (other && found.size() < limit && portal->IsWithin(point, radius)) {
            other->CollectCover(point, threat, radius, limit, found);
        }
    }
    return found;
}

int BFSimScene::ScoreCover(const BFVector3& point, BFSimRoom& room, std::span<const BFVector3> threats,
                           float radius, BFCoverList& best) const
{
    int entered = room.ScoreCover(point, threats, radius, best);
    for (BFSimRoom* const other : room.mNeighbours) {
        const bool isNear = std::ranges::any_of(room.mPortals, [&](const BFSimPortal* portal) {
            return portal->GetOtherRoom(&room) == other && portal->IsWithin(point, radius);
        });
        entered += isNear && other != &room ? other->ScoreCover(point, threats, radius, best) : 0;
    }
    return entered;
}

bool BFSimScene::HasCoverFor(const BFVector3& point, BFSimRoom& room, const BFVector3& threat, float radius,
                             BFCoverList& best) const
{
    return room.ScoreCover(point, {&threat, 1}, radius, best) > 0;
}
