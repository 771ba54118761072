#include "tools/makedata/LevelPanels.h"

namespace {

bool IsOnBorder(const BFBox& room, const BFVector3& point)
{
    const BFVector3 low = point - room.min, high = room.max - point;
    return IsNearlyZero(low.x * low.y * low.z * high.x * high.y * high.z);
}

Panel TurnRound(const Panel& panel) // to be seen from the other side
{
    return {panel.corner + panel.across, -panel.across, panel.up};
}

// Pictures go on from panel to panel. Without a size one picture covers the whole panel.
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
    RoomPanel made = {panel, &surface, isWalkable, {}};
    PlacePicture(made.panel, surface.mSize);
    return made;
}

} // namespace

std::vector<float> RoomPanel::GetCuts(const BFVector3& side, float longest) const
{
    const float length = side.Length();
    const int steps = std::max(1, int(std::ceil(length / longest - 0.01f)));
    std::vector<float> cuts;
    for (int i = 0; i <= steps; ++i) {
        cuts.push_back(float(i) / float(steps));
    }
    for (const BFBox& hole : holes) {
        for (const BFVector3& corner : {hole.min, hole.max}) {
            const float cut = (corner - panel.corner).Dot(side) / (length * length);
            if (cut > 0 && cut < 1) {
                cuts.push_back(cut);
            }
        }
    }
    std::ranges::sort(cuts);
    const auto isSame = [](float a, float b) { return b - a < 0.001f; };
    cuts.erase(std::unique(cuts.begin(), cuts.end(), isSame), cuts.end());
    return cuts;
}

bool RoomPanel::IsHole(const BFVector3& point) const
{
    return std::ranges::any_of(holes, [&](const BFBox& hole) { return hole.Contains(point); });
}

std::vector<RoomPanel> GetPanels(const Level& level, const LevelRoom& room)
{
    const BFBox box = room.GetBox();
    const std::vector<LevelBlock> blocks = level.GetBlocks(room);
    std::vector<RoomPanel> panels;
    for (const Panel& side : GetSides(box)) {
        const Panel inner = TurnRound(side);
        const float up = inner.GetNormal().z;
        if (up > 0.5f) {
            RoomPanel& floor = panels.emplace_back(MakePanel(inner, level.GetSurface(room.mFloor), true));
            for (const LevelBlock& block : blocks) {
                floor.holes.push_back(block.GetBox());
            }
        } else if (up < -0.5f) {
            if (!room.mIsOutdoor) {
                panels.push_back(MakePanel(inner, level.GetSurface(room.mCeiling), false));
            }
        } else {
            RoomPanel& wall = panels.emplace_back(MakePanel(inner, level.GetSurface(room.mWall), false));
            for (const LevelOpening& opening : level.GetOpenings(room)) {
                const std::array<BFVector3, 4> corners = opening.GetCorners();
                if (IsNearlyZero(wall.panel.GetNormal().Dot(corners[0] - inner.corner))) {
                    wall.holes.emplace_back().SetFromPoints(corners);
                }
            }
        }
    }
    for (const LevelBlock& block : blocks) {
        for (const Panel& side : GetSides(block.GetBox())) {
            const bool isTop = side.GetNormal().z > 0.5f;
            if (!IsOnBorder(box, side.corner + (side.across + side.up) / 2)) { // else nobody gets there
                panels.push_back(
                    MakePanel(side, level.GetSurface(block.mSurface), isTop && block.mIsWalkable));
            }
        }
    }
    return panels;
}
