#include "tools/makedata/maps/LightMap.h"

#include <cmath>

namespace {

constexpr std::uint32_t kSize = 512, kBorder = 1;
constexpr float kDensity = 9.5f; // pixels per unit

// A grid of sample points, the outer ones of which lie on the edges of a panel.
struct Grid {
    Grid(const Panel& of, std::uint32_t columnCount, std::uint32_t rowCount)
        : panel(of), columns(columnCount), rows(rowCount), normal(of.GetNormal())
    {
    }
    BFVector3 GetPoint(float column, float row) const // slightly inside, as no light reaches the very corner
    {
        const auto part = [](float at, std::uint32_t count) {
            return std::clamp(at, 0.25f, float(count) - 1.25f) / float(count - 1);
        };
        return panel.corner + part(column, columns) * panel.across + part(row, rows) * panel.up;
    }

    const Panel& panel;
    std::uint32_t columns, rows;
    BFVector3 normal;
};

// Takes four samples for each pixel, so that the edges of shadows are smooth.
std::vector<BFColor> GetStraight(const Grid& grid, const LevelLight& light, const LevelRoom& room,
                                 bool isByLightning)
{
    constexpr std::array<BFVector2, 4> kPoints = {
        {{-0.4f, -0.1f}, {0.1f, -0.4f}, {0.4f, 0.1f}, {-0.1f, 0.4f}}};
    std::vector<BFColor> colours;
    for (std::uint32_t row = 0; row < grid.rows; ++row) {
        for (std::uint32_t column = 0; column < grid.columns; ++column) {
            BFColor sum = {0, 0, 0, 1};
            for (const BFVector2& point : kPoints) {
                sum.AddRGB(light.GetStraight(room,
                                             grid.GetPoint(float(column) + point.x, float(row) + point.y),
                                             grid.normal, isByLightning));
            }
            colours.push_back(sum.Scale(1.0f / kPoints.size()));
        }
    }
    return colours;
}

// Each pixel samples some of the directions; the average with its neighbours covers them all.
std::vector<BFColor> GetScattered(const Grid& grid, const LevelLight& light, const LevelRoom& room)
{
    static constexpr std::uint32_t kSide = 4; // width of a group of neighbours
    static_assert(kSide * kSide == LevelLight::kTurns);
    std::vector<BFColor> seen, colours;
    for (std::uint32_t row = 0; row < grid.rows; ++row) {
        for (std::uint32_t column = 0; column < grid.columns; ++column) {
            seen.push_back(light.GetScattered(room, grid.GetPoint(float(column), float(row)), grid.normal,
                                              int(row % kSide * kSide + column % kSide)));
        }
    }
    const auto getFirst = [](std::uint32_t at, std::uint32_t count) {
        return std::min(at - std::min(at, kSide / 2), count - std::min(count, kSide));
    };
    for (std::uint32_t row = 0; row < grid.rows; ++row) {
        for (std::uint32_t column = 0; column < grid.columns; ++column) {
            const std::uint32_t top = getFirst(row, grid.rows), left = getFirst(column, grid.columns);
            BFColor sum = {0, 0, 0, 1};
            float count = 0;
            for (std::uint32_t y = top; y < std::min(top + kSide, grid.rows); ++y) {
                for (std::uint32_t x = left; x < std::min(left + kSide, grid.columns); ++x, ++count) {
                    sum.AddRGB(seen[y * grid.columns + x]);
                }
            }
            colours.push_back(sum.Scale(1 / count));
        }
    }
    return colours;
}

BFPixel ToPixel(const BFColor& colour) // 255 makes a texture twice as bright
{
    const auto toByte = [](float part) {
        return std::uint8_t(std::lround(std::clamp(part * 127.5f, 0.0f, 255.0f)));
    };
    return {255, toByte(colour.blue), toByte(colour.green), toByte(colour.red)};
}

} // namespace

LightMap::LightMap(const LevelLight& light, const BFString& texture)
    : mLight(light), mTexture(texture), mPicture{kSize, kSize, std::vector<BFPixel>(kSize * kSize)},
      mLightningPicture(mPicture)
{
}

void LightMap::Paint(const LevelRoom& room, Panel& panel)
{
    const auto getCount = [](const BFVector3& side) {
        return std::clamp(std::uint32_t(std::lround(side.Length() * kDensity)) + 1, 2u, kSize - 2 * kBorder);
    };
    const Grid grid(panel, getCount(panel.across), getCount(panel.up));
    // With borders and even sizes, neighbouring panels stay apart when the game halves the picture.
    const auto getSpace = [](std::uint32_t count) { return (count + 2 * kBorder + 1) / 2 * 2; };
    const std::uint32_t width = getSpace(grid.columns), height = getSpace(grid.rows);
    Shelf* shelf = FindShelf(width, height);
    if (!shelf) {
        mIsFull = true;
        return;
    }
    const std::vector<BFColor> straight = GetStraight(grid, mLight, room, false),
                               scattered = GetScattered(grid, mLight, room),
                               lightning = mLight.HasLightning(room) ? GetStraight(grid, mLight, room, true)
                                                                     : std::vector<BFColor>();
    for (std::uint32_t y = 0; y < height; ++y) {
        for (std::uint32_t x = 0; x < width; ++x) { // borders repeat the outer pixels
            const std::uint32_t row = std::clamp(y, kBorder, grid.rows) - kBorder,
                                column = std::clamp(x, kBorder, grid.columns) - kBorder;
            const std::size_t i = row * grid.columns + column;
            const std::size_t pixel = (shelf->top + y) * kSize + shelf->used + x;
            const BFColor usual = straight[i] + scattered[i];
            mPicture.pixels[pixel] = ToPixel(usual);
            if (!lightning.empty()) {
                mLightningPicture.pixels[pixel] = ToPixel(usual + lightning[i]);
            }
        }
    }
    const auto toPart = [](float pixels) { return pixels / kSize; };
    panel.lightStart = {toPart(float(shelf->used + kBorder) + 0.5f),
                        toPart(float(shelf->top + kBorder) + 0.5f)};
    panel.lightSize = {toPart(float(grid.columns - 1)), toPart(float(grid.rows - 1))};
    shelf->used += width;
}

LightMap::Shelf* LightMap::FindShelf(std::uint32_t width, std::uint32_t height)
{
    for (Shelf& shelf : mShelves) {
        if (height <= shelf.height && height * 4 >= shelf.height * 3 && shelf.used + width <= kSize) {
            return &shelf;
        }
    }
    const std::uint32_t top = mShelves.empty() ? 0 : mShelves.back().top + mShelves.back().height;
    if (top + height > kSize) { // no space for a new shelf, so any that is high enough will do
        const auto shelf = std::ranges::find_if(
            mShelves, [&](const Shelf& each) { return height <= each.height && each.used + width <= kSize; });
        return shelf == mShelves.end() ? nullptr : &*shelf;
    }
    return &mShelves.emplace_back(Shelf{top, height, 0});
}
