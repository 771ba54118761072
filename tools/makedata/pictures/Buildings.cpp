#include "tools/makedata/pictures/Buildings.h"

#include <cmath>
#include <numbers>

Buildings::Buildings(Chance& chance, int width, int height, float ground, float size, float lampShare)
    : walls(width, height), windows(width, height), lamps(width, height), mChance(chance), mGround(ground),
      mSize(size), mLampShare(lampShare), mEnd(float(width))
{
}

void Buildings::FillRow()
{
    constexpr float kBank = 12, kSlit = 8;
    Box(0, 0, mEnd / mSize, kBank);
    for (float next = -40; next < mEnd;) {
        const float width = mChance(90, 260), height = mChance(70, 170), kind = mChance(0, 1);
        mLeft = next;
        mRight = 0;
        if (kind < 0.36f) {
            AddHall(width, height * 0.7f);
        } else if (kind < 0.74f) {
            AddStore(width * 0.7f, height * 1.2f);
        } else if (kind < 0.82f) {
            AddGasHolder();
        } else if (kind < 0.91f) {
            AddWaterTower(mChance(190, 240));
        } else {
            AddCrane(mChance(230, 330));
        }
        if (mChance.IsBelow(0.45f)) {
            mLeft = next + width * 0.3f * mSize;
            AddChimney(mChance(230, 400));
        }
        next += width * mChance(0.75f, 1.15f) * mSize;
        if (std::abs(next - mRight) < kSlit * mSize) {
            next = mRight - 1; // prevents a bright line between the two
        }
    }
}

void Buildings::Line(BFVector2 a, BFVector2 b, float thickness)
{
    const float scale = thickness / 2 / std::hypot(b.x - a.x, b.y - a.y);
    const float x = (b.y - a.y) * scale, y = (a.x - b.x) * scale;
    Fill({a.x + x, a.y + y}, {b.x + x, b.y + y}, {b.x - x, b.y - y}, {a.x - x, a.y - y});
}

void Buildings::AddWindows(float left, float bottom, float right, float top)
{
    constexpr float kWidth = 9, kHeight = 15, kPitch = 19, kStorey = 31;
    const float margin = std::fmod(right - left, kPitch) / 2 + (kPitch - kWidth) / 2;
    for (float y = top; y - kHeight > bottom; y -= kStorey) {
        const bool isBusy = mChance.IsBelow(mLampShare * 2);
        for (float x = left + margin; x + kWidth < right; x += kPitch) {
            Mask& mask = isBusy && mChance.IsBelow(0.5f) ? lamps : windows;
            const BFVector2 a = Place({x, y}), b = Place({x + kWidth, y - kHeight});
            mask.Box(a.x, a.y, b.x, b.y);
        }
    }
}

void Buildings::AddHall(float width, float height)
{
    constexpr float kTooth = 46, kRoof = 24;
    const float count = std::max(std::round(width / kTooth), 2.0f);
    for (float x = 0; x < count * kTooth; x += kTooth) { // roof lights look to the north, away from the sun
        Fill({x, height - 1}, {x, height + kRoof}, {x, height + kRoof}, {x + kTooth, height - 1});
    }
    Box(0, 0, count * kTooth, height);
    AddWindows(0, 20, count * kTooth, height - 16);
}

void Buildings::AddStore(float width, float height)
{
    Box(0, 0, width, height);
    if (const float gable = mChance(0.12f, 0.3f) * width; mChance.IsBelow(0.6f)) {
        Gable(-4, width + 4, height - 1, height + gable);
        Box(width * 0.7f, height, width * 0.7f + 9, height + gable * 1.1f);
    } else { // a flat roof with a hut and a mast
        Box(-3, height - 1, width + 3, height + 5);
        Box(width * 0.2f, height, width * 0.42f, height + 26);
        Line({width * 0.8f, height}, {width * 0.8f, height + 60}, 2);
    }
    AddWindows(0, 18, width, height - 14);
}

void Buildings::AddChimney(float height)
{
    constexpr float kMiddle = 15, kFoot = 15, kHead = 9;
    Fill({kMiddle - kFoot, 0}, {kMiddle - kHead, height}, {kMiddle + kHead, height}, {kMiddle + kFoot, 0});
    Box(kMiddle - kHead * 1.35f, height - 15, kMiddle + kHead * 1.35f, height - 7);
    Box(kMiddle - kHead * 1.2f, height - 3, kMiddle + kHead * 1.2f, height + 2);
    if (mChance.IsBelow(0.55f)) {
        smoke.push_back(Place({kMiddle, height}));
    }
}

void Buildings::AddGasHolder()
{
    constexpr float kWidth = 150, kHeight = 170, kLine = 3;
    constexpr int kPosts = 9;
    for (int i = 0; i < kPosts; ++i) { // the posts stand in a circle
        const float x = kWidth / 2 * (1 - std::cos(std::numbers::pi_v<float> * float(i) / (kPosts - 1)));
        Line({x, 0}, {x, kHeight}, kLine);
    }
    for (const float level : {0.34f, 0.67f, 1.0f}) {
        Box(0, level * kHeight - kLine, kWidth, level * kHeight);
    }
    const float lid = kHeight * mChance(0.4f, 0.6f);
    Fill({5, lid - 8}, {45, lid}, {kWidth - 45, lid}, {kWidth - 5, lid - 8});
    Box(5, 0, kWidth - 5, lid - 7);
}

void Buildings::AddWaterTower(float height)
{
    constexpr float kWidth = 66, kMiddle = kWidth / 2, kTank = 52, kLine = 4;
    const float under = height - kTank, storey = under / 3;
    Box(0, under, kWidth, height);
    Gable(-4, kWidth + 4, height - 1, height + 24);
    Fill({0, under + 1}, {kWidth, under + 1}, {kMiddle + 6, under - 16}, {kMiddle - 6, under - 16});
    for (const float side : {-1.0f, 0.0f, 1.0f}) { // the legs
        Line({kMiddle + side * 25, under}, {kMiddle + side * 33, 0}, kLine);
    }
    for (int i = 0; i < 3; ++i) {
        const float y = storey * float(i);
        Line({8, y}, {kWidth - 6, y + storey}, kLine / 2);
        Line({kWidth - 8, y}, {6, y + storey}, kLine / 2);
    }
}

void Buildings::AddCrane(float height)
{
    constexpr float kLine = 3, kHalf = 6, kTop = 26;
    const float arm = height * mChance(0.55f, 0.8f), tip = mChance.IsBelow(0.5f) ? arm : -arm,
                back = tip * -0.3f;
    for (const float x : {-kHalf, kHalf}) {
        Line({x, 0}, {x, height + kTop}, kLine);
    }
    for (float y = 0; y < height; y += 14) {
        Line({kHalf, y}, {-kHalf, y + 14}, kLine / 2);
    }
    Line({back, height}, {tip, height}, kLine);
    Line({back, height - 9}, {tip, height - 9}, kLine / 2);
    for (const float end : {back, tip}) {
        Line({0, height + kTop}, {end * 0.8f, height}, kLine / 2);
    }
    Box(back - 8, height - 20, back + 8, height);                       // the counterweight
    Line({tip * 0.7f, height}, {tip * 0.7f, height * 0.6f}, kLine / 2); // the rope
}
