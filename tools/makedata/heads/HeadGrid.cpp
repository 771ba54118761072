#include "tools/makedata/heads/HeadGrid.h"

#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"

#include <algorithm>
#include <cmath>

constinit const Form<HeadSlit> HeadSlit::kForm = {
    .fields{
        {"at", Into<&HeadSlit::mAt>},
        {"wide", Into<&HeadSlit::mWide>},
        {"up", Into<&HeadSlit::mUp>},
        {"down", Into<&HeadSlit::mDown>},
        {"tilt", Into<&HeadSlit::mTilt>},
        {"deep", Into<&HeadSlit::mDeep>},
    },
    .unknown = kUnknownNames,
};

namespace {

constexpr float kReach = 0.1f;      // approximate radius of a head
constexpr float kBrow = 0.105f;     // above this height, the rays fan out up to the crown
constexpr float kNeckEnd = -0.165f; // hidden in the collar
constexpr float kEdge = 0.0002f;    // distance between the depth of a slit and its edges
constexpr float kBend = 0.024f;     // distance over which rows bend round a slit

// Columns are denser in the face than at the back.
float GetAngle(int column)
{
    const float part = float(column) / HeadGrid::kColumns;
    return kBFPi * (0.5f * part + 0.5f * part * part * part);
}

float GetRise(float height, bool isFront) // angle of the rays above the horizontal
{
    if (height > kBrow) {
        return (height - kBrow) / kReach;
    }
    if (!isFront) {
        return 0;
    }
    constexpr float kNose = 0.05f, kChin = -0.045f, kThroat = -0.1f, kMost = 0.7f, kOfNose = 0.3f;
    return height > kNose   ? -kOfNose * GetStep(kBrow, kNose, height)
           : height > kChin ? -std::lerp(kMost, kOfNose, (height - kChin) / (kNose - kChin))
                            : -kMost * GetStep(kThroat - 0.04f, kThroat + 0.04f, height);
}

BFVector3 Normalize(const BFVector3& way) // precise even for very short vectors
{
    return way / std::max(std::sqrt(way.LengthSquared()), 1e-20f);
}

// How far along a slit, from -1 in one corner to 1 in the other.
float GetPart(const HeadSlit& slit, float angle)
{
    if (angle > kBFPi / 2) {
        return 9; // no slits at the back
    }
    return slit.GetPart(std::hypot(slit.mAt.x, slit.mAt.y) * std::sin(angle));
}

float GetMiddle(const HeadSlit& slit, float part) // height of its middle line, relative to mAt
{
    return slit.mTilt * std::clamp(part, -1.0f, 1.0f) * GetStep(2.5f, 1, std::abs(part)) / 2;
}

} // namespace

float HeadSlit::GetOpening(float part)
{
    return std::pow(std::max(1 - part * part, 0.0f), 0.6f);
}

HeadGrid::HeadGrid(const Clay& clay, std::vector<HeadSlit> slits) : mClay(clay), mSlits(std::move(slits))
{
    AddRows();
    AlignSlits();
    const std::vector<BFVector3> places = PlaceAll(mSlits);
    for (std::size_t r = 0; r < mRows.size(); ++r) {
        const Row& row = mRows[r];
        for (int column = 0; column <= kColumns; ++column) {
            HeadCorner& corner = mCorners.emplace_back();
            corner.position = places[mCorners.size() - 1];
            corner.picture = {float(column) / kColumns, row.picture};
            const auto isInSlit = [&](int c) {
                return row.slit >= 0 && std::abs(GetPart(mSlits[std::size_t(row.slit)], GetAngle(c))) < 1;
            };
            corner.crease = std::uint8_t(isInSlit(column) ? 3 * row.slit + row.side + 2 : 0);
            corner.isSlitEnd =
                row.side == 0 && !isInSlit(column) && (isInSlit(column + 1) || isInSlit(column - 1));
            corner.isBelow = row.height < mSlits.back().mAt.z;
        }
    }
    const std::vector<BFVector3> normals = FindNormals(places, GetFaces());
    for (std::size_t i = 0; i < mCorners.size(); ++i) {
        mCorners[i].normal = normals[i];
    }
}

void HeadGrid::AddRow(float height, float weight, int slit, int side)
{
    const float picture = mRows.empty() ? 0 : mRows.back().picture + weight;
    mRows.push_back({height, slit, side, picture});
}

void HeadGrid::AddRows()
{
    constexpr float kDome = 0.008f, kFace = 0.0022f, kNeck = 0.006f; // distance between rows
    constexpr float kCrown = kBrow + kReach * kBFPi / 2, kFaceEnd = -0.05f;
    float height = kCrown;
    for (; height > kBrow; height -= kDome) {
        AddRow(height, 0.6f * kDome);
    }
    for (height = kBrow; height > kFaceEnd; height -= kFace) {
        const auto slit = std::ranges::find_if(
            mSlits, [height](const HeadSlit& s) { return std::abs(s.mAt.z - height) <= kFace / 2; });
        if (slit == mSlits.end()) {
            AddRow(height, kFace);
            continue;
        }
        const float picture = 0.0006f + (slit->mUp + slit->mDown) / 2; // height between the edges
        const int number = int(slit - mSlits.begin());
        AddRow(slit->mAt.z + kEdge, kFace, number, 1);
        AddRow(slit->mAt.z, picture, number, 0);
        AddRow(slit->mAt.z - kEdge, picture, number, -1);
    }
    for (; height > kNeckEnd; height -= kNeck) {
        AddRow(height, 0.5f * kNeck);
    }
    for (Row& row : mRows) {
        row.picture /= mRows.back().picture;
    }
}

BFVector3 HeadGrid::Look(float height, int column) const
{
    const float angle = GetAngle(column), front = (1 + std::cos(angle)) / 2;
    const float rise = std::lerp(GetRise(height, false), GetRise(height, true), front);
    const BFVector3 level = {std::cos(angle), std::sin(angle), 0};
    const BFVector3 way = std::cos(rise) * level + BFVector3(0, 0, std::sin(rise));
    const BFVector3 pivot =
        height > kBrow ? BFVector3(0, 0, kBrow) + kReach * way : BFVector3(0, 0, height) + kReach * level;
    return mClay.FindSurface(pivot + kReach * way, pivot - 0.95f * kReach * way);
}

// Measures how much higher or lower than intended the rays meet the face at each slit.
void HeadGrid::AlignSlits()
{
    constexpr int kTries = 4;
    for (const HeadSlit& slit : mSlits) {
        std::vector<float>& errors = mErrors.emplace_back();
        for (int column = 0; column <= kColumns; ++column) {
            const float height = slit.mAt.z + GetMiddle(slit, GetPart(slit, GetAngle(column)));
            float error = 0;
            for (int i = 0; i < kTries && GetAngle(column) < kBFPi / 2; ++i) {
                error += Look(height - error, column).z - height;
            }
            errors.push_back(error);
        }
    }
}

BFVector3 HeadGrid::Place(const Row& row, int column, const std::vector<HeadSlit>& slits) const
{
    const float angle = GetAngle(column);
    float height = row.height, depth = 0;
    for (std::size_t i = 0; i < slits.size(); ++i) {
        const HeadSlit& slit = slits[i];
        const float part = GetPart(slit, angle), above = row.height - slit.mAt.z;
        const float near = 1 - std::clamp((std::abs(above) - kEdge) / kBend, 0.0f, 1.0f);
        const float open = HeadSlit::GetOpening(part);
        height += near * (GetMiddle(slit, part) - mErrors[i][std::size_t(column)]);
        if (int(i) == row.slit && row.side == 0) {
            height += open * (slit.mUp - slit.mDown) / 2;
            depth = std::abs(part) < 1 ? slit.mDeep * std::sqrt(open) : 0;
        } else {
            height += near * open * (above > 0 ? slit.mUp : -slit.mDown);
        }
    }
    const BFVector3 place = Look(height, column);
    return place - depth * BFVector3(std::cos(angle), std::sin(angle), 0);
}

std::vector<BFVector3> HeadGrid::PlaceAll(const std::vector<HeadSlit>& slits) const
{
    std::vector<BFVector3> places;
    for (const Row& row : mRows) {
        for (int column = 0; column <= kColumns; ++column) {
            places.push_back(Place(row, column, slits));
            if (column == 0 || column == kColumns) {
                places.back().y = 0;
            }
        }
    }
    return places;
}

std::vector<BFVector3> HeadGrid::Reopen(std::size_t slit, float up, float down) const
{
    std::vector<HeadSlit> slits = mSlits;
    slits[slit].mUp = up;
    slits[slit].mDown = down;
    return PlaceAll(slits);
}

std::vector<std::array<int, 3>> HeadGrid::GetFaces() const
{
    std::vector<std::array<int, 3>> faces;
    for (int row = 0; row + 1 < GetRows(); ++row) {
        for (int column = 0; column < kColumns; ++column) {
            const int a = row * (kColumns + 1) + column, b = a + 1, c = a + kColumns + 1, d = c + 1;
            if (row > 0) {
                faces.push_back({a, c, b});
            }
            faces.push_back({row > 0 ? b : 0, c, d}); // the first row is a single point
        }
    }
    return faces;
}

std::vector<BFVector3> HeadGrid::FindNormals(const std::vector<BFVector3>& places,
                                             const std::vector<std::array<int, 3>>& faces)
{
    std::vector<BFVector3> normals(places.size());
    for (const auto& [a, b, c] : faces) {
        const BFVector3& from = places[std::size_t(a)];
        const BFVector3 normal = (places[std::size_t(b)] - from).Cross(places[std::size_t(c)] - from);
        for (const int corner : {a, b, c}) {
            normals[std::size_t(corner)] += normal;
        }
    }
    for (std::size_t i = 0; i < normals.size(); ++i) {
        const auto column = int(i) % (kColumns + 1);
        normals[i].y = column == 0 || column == kColumns ? 0 : normals[i].y; // the other half mirrors it
        normals[i] = i <= kColumns ? BFVector3(0, 0, 1) : Normalize(normals[i]);
    }
    return normals;
}

std::vector<BFVector3> HeadGrid::Soften(std::vector<BFVector3> normals, int rounds)
{
    constexpr int kRow = kColumns + 1;
    for (int round = 0; round < rounds; ++round) {
        const std::vector<BFVector3> before = normals;
        for (int i = kRow; i + kRow < int(normals.size()); ++i) {
            const int column = i % kRow;
            BFVector3 left = before[std::size_t(column > 0 ? i - 1 : i + 1)];
            BFVector3 right = before[std::size_t(column < kColumns ? i + 1 : i - 1)];
            left.y = column > 0 ? left.y : -left.y; // mirrored from the other half
            right.y = column < kColumns ? right.y : -right.y;
            normals[std::size_t(i)] = Normalize(left + right + before[std::size_t(i - kRow)] +
                                                before[std::size_t(i + kRow)] + before[std::size_t(i)]);
        }
    }
    return normals;
}

BFVector2 HeadGrid::FindPlace(const BFVector2& picture) const
{
    const auto below = std::ranges::upper_bound(mRows, picture.y, {}, &Row::picture);
    const auto last = std::clamp<std::ptrdiff_t>(below - mRows.begin(), 1, GetRows() - 1);
    const Row &from = mRows[std::size_t(last - 1)], &to = mRows[std::size_t(last)];
    const float part = std::clamp((picture.y - from.picture) / (to.picture - from.picture), 0.0f, 1.0f);
    return {picture.x * kColumns, float(last - 1) + part};
}
