#include "tools/makedata/maps/LevelPanels.h"

namespace {

bool IsOnBorder(const BFBox& room, const BFVector3& point)
{
    const BFVector3 low = point - room.min, high = room.max - point;
    return IsNearlyZero(low.x * low.y * low.z * high.x * high.y * high.z);
}

Panel TurnRound(const Panel& panel) // the result faces the other way
{
    return {panel.corner + panel.across, -panel.across, panel.up};
}

// Textures continue from panel to panel. If the size is 0, the texture covers the whole panel once.
void PlacePicture(Panel& panel, float size)
{
    if (size > 0) {
        const float across = panel.across.Length(), up = panel.up.Length();
        panel.textureStart = {panel.corner.Dot(panel.across) / across / size,
                              -panel.corner.Dot(panel.up) / up / size};
        panel.textureSize = {across / size, up / size};
    } else {
        panel.textureStart = {0, 1};
    }
}

RoomPanel MakePanel(const Panel& panel, const LevelSurface& surface, bool isWalkable)
{
    RoomPanel made = {panel, &surface, isWalkable, true, {}};
    PlacePicture(made.panel, surface.mSize);
    return made;
}

// Cuts at the edges of the holes, from 0 to 1 along the side.
std::vector<float> GetCuts(const RoomPanel& of, const BFVector3& side)
{
    const float length = side.Length();
    std::vector<float> cuts = {0, 1};
    for (const BFBox& hole : of.holes) {
        for (const BFVector3& corner : {hole.min, hole.max}) {
            const float cut = (corner - of.panel.corner).Dot(side) / (length * length);
            if (cut > 0 && cut < 1) {
                cuts.push_back(cut);
            }
        }
    }
    TidyCuts(cuts);
    return cuts;
}

} // namespace

void RoomPanel::AddTo(Mesh& mesh) const
{
    const auto isHole = [this](const BFVector3& point) {
        return std::ranges::any_of(holes, [&](const BFBox& hole) { return hole.Contains(point); });
    };
    AddPanel(mesh, panel, GetCuts(*this, panel.across), GetCuts(*this, panel.up), isHole, BFColor());
}

std::vector<RoomPanel> GetPanels(const Level& level, const LevelRoom& room)
{
    const BFBox box = room.GetBox();
    std::vector<BFBox> openings;
    for (const LevelOpening& opening : level.GetOpenings(room)) {
        openings.emplace_back().SetFromPoints(opening.GetCorners());
    }
    std::vector<RoomPanel> panels;
    for (const Panel& side : GetSides(box)) {
        const Panel inner = TurnRound(side);
        const float up = inner.GetNormal().z;
        if (up > -0.5f || !room.mIsOutdoor) {
            const BFString& surface = up > 0.5f ? room.mFloor : up < -0.5f ? room.mCeiling : room.mWall;
            panels.push_back(MakePanel(inner, level.GetSurface(surface), up > 0.5f));
            panels.back().holes = openings; // all, so that the edges of the sides match
        }
    }
    for (const LevelPatch& patch : level.GetPatches(room)) {
        panels.push_back(MakePanel(patch.GetPanel(), level.GetSurface(patch.mSurface), true));
    }
    for (const LevelBlock& block : level.GetBlocks(room)) {
        for (const Panel& side : GetSides(block.GetBox())) {
            const bool isTop = side.GetNormal().z > 0.5f;
            const BFString& surface = isTop && !block.mTop.IsEmpty() ? block.mTop : block.mSurface;
            if (!IsOnBorder(box, side.corner + (side.across + side.up) / 2)) { // hidden at the room's border
                RoomPanel& panel = panels.emplace_back(
                    MakePanel(side, level.GetSurface(surface), isTop && block.mIsWalkable));
                panel.isSolid = block.mIsSolid;
            }
        }
    }
    return panels;
}
