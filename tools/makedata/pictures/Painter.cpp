#include "tools/makedata/pictures/Painter.h"

#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <charconv>
#include <numbers>

constinit const Form<PictureLayer> PictureLayer::kForm = {
    .fields{
        {"shape", Into<&PictureLayer::mShape>},   {"color", Into<&PictureLayer::mColor, HexColor>},
        {"amount", Into<&PictureLayer::mAmount>}, {"relief", Into<&PictureLayer::mRelief>},
        {"fade", Into<&PictureLayer::mFade>},     {"columns", Into<&PictureLayer::mColumns>},
        {"rows", Into<&PictureLayer::mRows>},     {"shift", Into<&PictureLayer::mShift>},
        {"vary", Into<&PictureLayer::mVary>},     {"detail", Into<&PictureLayer::mDetail>},
        {"from", Into<&PictureLayer::mFrom>},     {"to", Into<&PictureLayer::mTo>},
        {"x", Into<&PictureLayer::mX>},           {"y", Into<&PictureLayer::mY>},
        {"width", Into<&PictureLayer::mWidth>},   {"height", Into<&PictureLayer::mHeight>},
        {"edge", Into<&PictureLayer::mEdge>},     {"gap", Into<&PictureLayer::mGap>},
        {"points", Into<&PictureLayer::mPoints>}, {"text", Into<&PictureLayer::mText>},
        {"thin", Into<&PictureLayer::mThin>},     {"seed", Into<&PictureLayer::mSeed>},
        {"fray", Into<&PictureLayer::mFray>},
    },
    .unknown = kUnknownAttributes,
};

void HexColor::Parse(const BFString& text, BFVector3& color)
{
    int rgb = 0;
    const char* const end = text.GetText() + text.GetLength();
    if (text.GetLength() != 6 || std::from_chars(text.GetText(), end, rgb, 16).ptr != end) {
        EndForUnknown("colour", text.View());
    }
    color = {float(rgb >> 16), float(rgb >> 8 & 255), float(rgb & 255)};
}

BFPixel MakePixel(const BFVector3& colour)
{
    const auto part = [](float value) { return std::uint8_t(std::clamp(value, 0.0f, 255.0f)); };
    return {255, part(colour.z), part(colour.y), part(colour.x)};
}

namespace {

constexpr const char* kFont = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf";

// A random number from 0 to 1 that is always the same for a place and seed.
float GetRandom(int x, int y, int seed)
{
    std::uint32_t n =
        std::uint32_t(x) * 0x9E3779B1 ^ std::uint32_t(y) * 0x85EBCA77 ^ std::uint32_t(seed) * 0xC2B2AE3D;
    n = (n ^ n >> 15) * 0x2C1B3C6D;
    n = (n ^ n >> 12) * 0x297A2D39;
    return float((n ^ n >> 15) & 0xFFFFFF) / 0xFFFFFF;
}

float GetNoise(const PictureLayer& layer, float x, float y)
{
    float sum = 0, weight = 0, level = 1;
    int columns = int(layer.mColumns), rows = int(layer.mRows);
    for (int i = 0; i < layer.mDetail; ++i, columns *= 2, rows *= 2, level /= 2) {
        const auto height = [&](int column, int row) { // wraps round, so that the texture tiles
            return GetRandom(column % columns, row % rows, layer.mSeed + i);
        };
        sum += level * GetHills(x * float(columns), y * float(rows), height);
        weight += level;
    }
    return sum / weight;
}

// How far a point lies inside an outline, which may be concave; negative outside.
float GetDepth(const std::vector<BFVector2>& outline, const BFVector2& point)
{
    float nearest = 1e9f;
    bool isInside = false;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const BFVector2 &a = outline[i], &b = outline[(i + 1) % outline.size()];
        const float alongX = b.x - a.x, alongY = b.y - a.y, toX = point.x - a.x, toY = point.y - a.y;
        const float t =
            std::clamp((toX * alongX + toY * alongY) / (alongX * alongX + alongY * alongY), 0.0f, 1.0f);
        nearest = std::min(nearest, std::hypot(toX - t * alongX, toY - t * alongY));
        if ((a.y > point.y) != (b.y > point.y) && toX < alongX * toY / alongY) {
            isInside = !isInside;
        }
    }
    return isInside ? nearest : -nearest;
}

// How much a layer covers each pixel.
class Brush {
public:
    Brush(const PictureLayer& layer, int width, int height)
        : mLayer(layer), mWidth(float(width)), mHeight(float(height))
    {
        const char* next = layer.mPoints.GetText();
        const char* const end = next + layer.mPoints.GetLength();
        for (BFVector2 point; next < end; ++next) {
            next = std::from_chars(next, end, point.x).ptr + 1;
            next = std::from_chars(next, end, point.y).ptr;
            mOutline.push_back(
                {point.x * layer.mPointUnit.x * mWidth, point.y * layer.mPointUnit.y * mHeight});
        }
        if (layer.mShape == PictureLayer::Shape::Text) {
            DrawText();
        }
    }

    float operator()(int column, int row)
    {
        const float x = (float(column) + 0.5f) / mWidth, y = (float(row) + 0.5f) / mHeight;
        using enum PictureLayer::Shape;
        switch (mLayer.mShape) {
        case Noise:
            return GetStep(mLayer.mFrom, mLayer.mTo,
                           GetNoise(mLayer, x + (0.5f - mLayer.mX), y + (mLayer.mY - 0.5f)) -
                               GetLoss({x * mWidth, y * mHeight}));
        case Cracks: // where the noise is near its middle value
            return 1 - GetStep(mLayer.mFrom, mLayer.mTo, std::abs(GetNoise(mLayer, x, y) - 0.5f));
        case Tiles:
            return GetTile(x, y);
        case Stones:
            return GetStone(x, y);
        case Box:
            return GetInside(std::min(mLayer.mWidth * mWidth / 2 - std::abs(x - mLayer.mX) * mWidth,
                                      mLayer.mHeight * mHeight / 2 - std::abs(y - mLayer.mY) * mHeight));
        case Spot: {
            const float distance =
                std::hypot((x - mLayer.mX) / mLayer.mWidth, (y - mLayer.mY) / mLayer.mHeight) * 2;
            return GetInside((1 - distance) * mLayer.mWidth * mWidth / 2);
        }
        case Right:
            return std::clamp((x - mLayer.mFrom) / (mLayer.mTo - mLayer.mFrom), 0.0f, 1.0f);
        case Down:
            return std::clamp((y - mLayer.mFrom) / (mLayer.mTo - mLayer.mFrom), 0.0f, 1.0f);
        case Polygon:
            return GetInside(GetDepth(mOutline, {x * mWidth, y * mHeight}));
        case Text:
            return mText[std::size_t(row) * std::size_t(mWidth) + std::size_t(column)];
        default:
            return 1;
        }
    }

private:
    float GetInside(float depth) const // depth in pixels
    {
        const float whole = GetStep(0, mLayer.mEdge, depth);
        return mLayer.mGap == 0 ? whole
                                : whole * (1 - GetStep(mLayer.mGap, mLayer.mGap + mLayer.mEdge, depth));
    }

    // A Voronoi pattern: a pixel belongs to the stone whose middle is nearest. Layers with equal columns and
    // rows have the same stones, whatever their seeds.
    float GetStone(float x, float y) const
    {
        const int columns = int(mLayer.mColumns), rows = int(mLayer.mRows);
        const int left = int(x * mLayer.mColumns), top = int(y * mLayer.mRows);
        float nearest = 1e9f, next = nearest, cover = 0;
        for (int row = top - 1; row <= top + 1; ++row) {
            for (int column = left - 1; column <= left + 1; ++column) {
                const auto getRandom = [&](int seed) { // wraps round, so that the texture tiles
                    return GetRandom((column + columns) % columns, (row + rows) % rows, seed);
                };
                const BFVector2 middle = {(float(column) + getRandom(-1)) * mWidth / mLayer.mColumns,
                                          (float(row) + getRandom(-2)) * mHeight / mLayer.mRows};
                const float distance = std::hypot(middle.x - x * mWidth, middle.y - y * mHeight);
                if (distance < nearest) {
                    next = std::exchange(nearest, distance);
                    const bool isThere = getRandom(-3) >= GetLoss(middle);
                    cover = isThere ? 1 - mLayer.mVary * getRandom(mLayer.mSeed) : 0;
                } else {
                    next = std::min(next, distance);
                }
            }
        }
        return cover * GetStep(mLayer.mGap / 2, mLayer.mGap / 2 + mLayer.mEdge, (next - nearest) / 2);
    }

    // How much noise and stones thin out: 1 outside their outline, if they have one.
    float GetLoss(const BFVector2& point) const
    {
        return mOutline.empty() ? 0 : 1 - GetStep(0, mLayer.mFray, GetDepth(mOutline, point));
    }

    float GetTile(float x, float y) const
    {
        const float down = y * mLayer.mRows;
        const int row = int(down);
        const float across = x * mLayer.mColumns + (row % 2 != 0 ? mLayer.mShift : 0);
        const int column = int(across) % int(mLayer.mColumns);
        const float u = across - std::floor(across), v = down - std::floor(down);
        const float border = std::min(std::min(u, 1 - u) * mWidth / mLayer.mColumns,
                                      std::min(v, 1 - v) * mHeight / mLayer.mRows);
        return GetStep(mLayer.mGap / 2, mLayer.mGap / 2 + mLayer.mEdge, border) *
               (1 - mLayer.mVary * GetRandom(column, row, mLayer.mSeed));
    }

    // Draws the text centred at mX and mY, and mHeight high.
    void DrawText()
    {
        mText.resize(std::size_t(mWidth * mHeight));
        FT_Library library = nullptr;
        FT_Face face = nullptr;
        if (FT_Init_FreeType(&library) != 0 || FT_New_Face(library, kFont, 0, &face) != 0) {
            return;
        }
        FT_Set_Pixel_Sizes(face, 0, FT_UInt(mLayer.mHeight * mHeight));
        FT_Pos length = 0;
        for (const char letter : mLayer.mText.View()) {
            FT_Load_Char(face, FT_ULong(letter), FT_LOAD_DEFAULT);
            length += face->glyph->advance.x >> 6;
        }
        int pen = int(mLayer.mX * mWidth) - int(length) / 2;
        const int line = int((mLayer.mY + mLayer.mHeight * 0.36f) * mHeight);
        for (const char letter : mLayer.mText.View()) {
            FT_Load_Char(face, FT_ULong(letter), FT_LOAD_RENDER);
            const FT_GlyphSlot glyph = face->glyph;
            for (int row = 0; row < int(glyph->bitmap.rows); ++row) {
                for (int column = 0; column < int(glyph->bitmap.width); ++column) {
                    const int x = pen + glyph->bitmap_left + column, y = line - glyph->bitmap_top + row;
                    if (x >= 0 && x < int(mWidth) && y >= 0 && y < int(mHeight)) {
                        mText[std::size_t(y) * std::size_t(mWidth) + std::size_t(x)] +=
                            float(glyph->bitmap.buffer[row * glyph->bitmap.pitch + column]) / 255;
                    }
                }
            }
            pen += int(glyph->advance.x >> 6);
        }
        FT_Done_FreeType(library);
    }

    const PictureLayer& mLayer;
    float mWidth, mHeight;
    std::vector<BFVector2> mOutline;
    std::vector<float> mText;
};

} // namespace

PaintedPicture Paint(const std::vector<PictureLayer>& layers, std::uint32_t width, std::uint32_t height)
{
    const std::size_t count = std::size_t(width) * height;
    std::vector<BFVector3> colors(count);
    std::vector<float> relief(count), alpha(count, 1);
    for (const PictureLayer& layer : layers) {
        Brush brush(layer, int(width), int(height));
        for (std::size_t i = 0; i < count; ++i) {
            const float cover = brush(int(i % width), int(i / width));
            const float hidden = cover * layer.mAmount;
            colors[i] += hidden * (layer.mColor - colors[i]);
            relief[i] += cover * layer.mRelief - hidden * relief[i];
            alpha[i] = layer.mThin != 0 ? alpha[i] * (1 - layer.mThin * cover)
                                        : std::lerp(alpha[i], 1 - layer.mFade, cover);
        }
    }

    PaintedPicture picture = {width, height, {}};
    for (std::size_t i = 0; i < count; ++i) { // lit from the top left
        const std::size_t right = i / width * width + (i + 1) % width;
        const float slope = relief[right] + relief[(i + width) % count] - 2 * relief[i];
        const BFVector3 color = colors[i] * (1 + slope / std::sqrt(1 + slope * slope) * 0.6f);
        const auto toByte = [](float value) {
            return std::uint8_t(std::lround(std::clamp(value, 0.0f, 255.0f)));
        };
        picture.pixels.push_back({toByte(alpha[i] * 255), toByte(color.z), toByte(color.y), toByte(color.x)});
    }
    picture.relief = std::move(relief);
    return picture;
}
