#include "tools/makedata/maps/LevelLight.h"

#include "common/code/core/BFMath.h"

#include <cmath>

namespace {

constexpr float kFar = 1000;
constexpr BFColor kOpenAir = {0.5f, 0.46f, 0.44f, 1},
                  kIndoors = {0.34f, 0.32f, 0.3f, 1}; // reflected by walls

// Where a ray enters a box, as a multiple of "way"; kFar if it misses.
float GetEntry(const BFBox& box, const BFVector3& from, const BFVector3& way)
{
    float first = 0, last = kFar;
    const auto clip = [&](float start, float step, float low, float high) {
        if (std::abs(step) < 1e-6f) {
            last = start < low || start > high ? -1 : last;
            return;
        }
        const float a = (low - start) / step, b = (high - start) / step;
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
    };
    clip(from.x, way.x, box.min.x, box.max.x);
    clip(from.y, way.y, box.min.y, box.max.y);
    clip(from.z, way.z, box.min.z, box.max.z);
    return first < last ? first : kFar;
}

float GetWayOut(const BFBox& box, const BFVector3& from, const BFVector3& way)
{
    float distance = kFar;
    const auto clip = [&](float start, float step, float low, float high) {
        if (std::abs(step) > 1e-6f) {
            distance = std::min(distance, ((step > 0 ? high : low) - start) / step);
        }
    };
    clip(from.x, way.x, box.min.x, box.max.x);
    clip(from.y, way.y, box.min.y, box.max.y);
    clip(from.z, way.z, box.min.z, box.max.z);
    return std::max(distance, 0.0f);
}

} // namespace

LevelLight::LevelLight(const Level& level) : mLevel(level)
{
    for (const LevelRoom& room : level.mRooms) {
        Space& space = mSpaces.emplace_back(Space{&room, {}, {}});
        AddObstacles(space);
        AddGaps(space);
    }
    for (const LevelLamp& light : level.mLights) {
        if (light.mIsSun) {
            mSun = light.mAt.GetNormalized();
        }
    }
}

void LevelLight::AddObstacles(Space& space) const
{
    constexpr std::uint16_t kSeeThrough = 4;
    for (const LevelBlock& block : mLevel.GetBlocks(*space.room)) {
        if (mLevel.GetSurface(block.mSurface).mClass & kSeeThrough) {
            continue;
        }
        space.obstacles.push_back({block.GetBox(), {}, {block.GetBox()}});
    }
    for (const LevelPlace& place : mLevel.GetPlaces(*space.room)) {
        const std::vector<BFBox>& parts = mLevel.GetThing(place).mModel.solids;
        if (!parts.empty()) {
            space.obstacles.push_back({place.Place(GetBounds(parts)), place, parts});
        }
    }
}

void LevelLight::AddGaps(Space& space) const
{
    const auto add = [&space](std::span<const BFVector3> corners, const LevelRoom* next) {
        constexpr float kThickness = 0.1f; // gives flat gaps a volume
        BFBox box;
        box.SetFromPoints(corners);
        space.gaps.push_back({Widen(box, kThickness), next});
    };
    const LevelRoom& room = *space.room;
    for (const LevelOpening& opening : mLevel.GetOpenings(room)) {
        if (opening.mDoor.IsEmpty()) {
            const BFString& next =
                opening.mFirstRoom == room.mName ? opening.mSecondRoom : opening.mFirstRoom;
            add(opening.GetCorners(), &*std::ranges::find(mLevel.mRooms, next, &LevelRoom::mName));
        }
    }
    for (const LevelPane& pane : mLevel.GetPanes(room)) {
        if (mLevel.GetSurface(pane.mSurface).mGlows) {
            const Panel panel = pane.GetPanel(room);
            add(std::array{panel.corner, panel.corner + panel.across + panel.up}, nullptr);
        }
    }
}

BFColor LevelLight::GetAt(const LevelRoom& room, const BFVector3& position, const BFVector3& normal) const
{
    BFColor sum = {0, 0, 0, 1};
    for (int turn = 0; turn < kTurns; turn += 2) {
        sum.AddRGB(GetScattered(room, position, normal, turn));
    }
    BFColor light = sum.Scale(2.0f / kTurns);
    light.AddRGB(GetStraight(room, position, normal));
    light.alpha = 1;
    return light;
}

BFColor LevelLight::GetAround(const LevelRoom& room, const BFVector3& position) const
{
    constexpr std::array<BFVector3, 6> kSides = {
        {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}};
    BFColor sum = {0, 0, 0, 1};
    for (const BFVector3& side : kSides) {
        for (int turn = 0; turn < kTurns; ++turn) {
            sum.AddRGB(GetScattered(room, position, side, turn));
        }
    }
    BFColor light = sum.Scale(1.0f / (kSides.size() * kTurns));
    light.alpha = 1;
    return light;
}

bool LevelLight::HasLightning(const LevelRoom& room) const
{
    return std::ranges::any_of(mLevel.mLights, [&room](const LevelLamp& lamp) {
        return lamp.mIsLightning && lamp.mRoom == room.mName;
    });
}

BFColor LevelLight::GetStraight(const LevelRoom& room, const BFVector3& position, const BFVector3& normal,
                                bool isByLightning) const
{
    BFColor sum = {0, 0, 0, 1};
    const BFVector3 start = position + normal * 0.01f;
    for (const LevelLamp& lamp : mLevel.mLights) {
        if (lamp.mIsLightning != isByLightning) {
            continue;
        }
        const BFVector3 way = lamp.mIsSun ? mSun * 100 : lamp.mAt - start;
        const float slope = way.GetNormalized().Dot(normal);
        const float near = std::max(0.0f, 1 - way.Length() / lamp.mRange);
        const float strength = slope * (lamp.mIsSun ? 1 : near * near) * lamp.mPower;
        if (strength > 0.002f && Reaches(room, start, way, lamp.mIsSun)) {
            sum.AddRGB(strength * lamp.GetColour());
        }
    }
    return sum;
}

BFColor LevelLight::GetScattered(const LevelRoom& room, const BFVector3& position, const BFVector3& normal,
                                 int turn) const
{
    constexpr int kLooks = 6;
    constexpr float kGolden = 2.399963f;
    const auto [side, ahead] = BasisFromVector(normal);
    const BFVector3 start = position + normal * 0.02f;
    BFColor sum = {0, 0, 0, 1};
    for (int i = 0; i < kLooks; ++i) { // evenly on a disc, then projected up to the hemisphere
        const int number = i * kTurns + turn;
        const float out = (float(number) + 0.5f) / (kLooks * kTurns);
        const auto [sin, cos] = SinCos(kGolden * float(number));
        sum.AddRGB(
            Look(room, start, std::sqrt(out) * (cos * side + sin * ahead) + std::sqrt(1 - out) * normal));
    }
    return sum.Scale(1.0f / kLooks);
}

float LevelLight::GetDistance(const Space& space, const BFVector3& from, const BFVector3& way)
{
    float nearest = kFar;
    for (const Obstacle& obstacle : space.obstacles) {
        if (GetEntry(obstacle.bounds, from, way) >= nearest) {
            continue;
        }
        const BFVector3 start = obstacle.place.TurnBack(from - obstacle.place.mAt),
                        ahead = obstacle.place.TurnBack(way);
        for (const BFBox& part : obstacle.parts) {
            nearest = std::min(nearest, GetEntry(part, start, ahead));
        }
    }
    return nearest;
}

LevelLight::Exit LevelLight::FindExit(const Space& space, const BFVector3& from, const BFVector3& way)
{
    const BFBox box = space.room->GetBox();
    if (!box.Contains(from)) { // such as points above a wall
        return {kFar, true, nullptr};
    }
    const float distance = GetWayOut(box, from, way);
    const BFVector3 end = from + distance * way;
    if (space.room->mIsOutdoor && end.z > box.max.z - 0.001f) {
        return {distance, true, nullptr};
    }
    const auto gap =
        std::ranges::find_if(space.gaps, [&](const Gap& each) { return each.box.Contains(end); });
    return gap == space.gaps.end() ? Exit{distance, false, nullptr} : Exit{distance, !gap->next, gap->next};
}

bool LevelLight::Reaches(const LevelRoom& room, BFVector3 from, BFVector3 way, bool isSun) const
{
    constexpr int kMostRooms = 3;
    const LevelRoom* next = &room;
    for (int i = 0; i < kMostRooms && next; ++i) {
        const Space& space = GetSpace(*next);
        const Exit exit = FindExit(space, from, way);
        if (GetDistance(space, from, way) < (exit.isOutside ? 1 : std::min(exit.distance, 1.0f))) {
            return false;
        }
        if (exit.distance >= 1 || exit.isOutside) {
            return exit.distance >= 1 || isSun;
        }
        from += exit.distance * way;
        way = (1 - exit.distance) * way;
        next = exit.next;
    }
    return false;
}

BFColor LevelLight::Look(const LevelRoom& room, const BFVector3& from, const BFVector3& direction) const
{
    constexpr float kNear = 1; // nearer surfaces scatter less light, which darkens the surroundings of things
    const Space& space = GetSpace(room);
    const Exit exit = FindExit(space, from, direction);
    const float distance = GetDistance(space, from, direction);
    const auto getWall = [&](const LevelRoom& of, float away) {
        return (of.mIsOutdoor ? kOpenAir : kIndoors).Scale(away * away / (away * away + kNear * kNear));
    };
    if (distance < exit.distance) {
        return getWall(room, distance);
    }
    return exit.isOutside ? GetSky(direction)
           : exit.next    ? getWall(*exit.next, kFar)
                          : getWall(room, exit.distance);
}

// A clear morning: cool above, pale at the horizon and warm round the sun.
BFColor LevelLight::GetSky(const BFVector3& direction) const
{
    constexpr BFColor kAbove = {0.44f, 0.54f, 0.74f, 1}, kHorizon = {0.82f, 0.76f, 0.72f, 1},
                      kGlow = {0.7f, 0.45f, 0.2f, 1};
    const float height = std::clamp(direction.z * 1.5f, 0.0f, 1.0f);
    BFColor sky = kAbove.Scale(height);
    sky.AddRGB(kHorizon.Scale(1 - height));
    const float towardsSun = std::max(0.0f, direction.Dot(mSun));
    sky.AddRGB(kGlow.Scale(std::pow(towardsSun, 8.0f)));
    return sky;
}
