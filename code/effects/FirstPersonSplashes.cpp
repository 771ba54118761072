#include "code/effects/FirstPersonSplashes.h"

#include "common/code/animation/MotionManager.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/OzeGameConstants.h"

#include <cmath>

FirstPersonSplashes::FirstPersonSplashes(float size, std::uint32_t capacity)
    : mSize(size), mLook("water_splash.bfb", EffectFrames::kInSpace), mMesh(SpriteMesh::kFlat, capacity)
{
    mMesh.SetMaterial(mLook.GetAt(0));
}

std::vector<FirstPersonSplashes::Point>
FirstPersonSplashes::CollectPoints(const MotionManager& models, std::size_t rows, const BFTransform& place)
{
    std::vector<Point> points;
    const auto collect = [&](const BFSkinnedModel& model, std::size_t entry, std::size_t row) {
        for (std::size_t i = 0; i < model.GetAttachmentPoints().size(); ++i) {
            if (model.GetAttachmentPoints()[i].name.View().starts_with("splash_attachment")) {
                const BonePlace point = models.GetAttachmentPlace({entry, i}, row);
                points.push_back({place.TransformPoint(point.translation),
                                  place.TransformVector(point.rotation.Rotate(OzeGameConstants::kUp))});
            }
        }
    };
    for (std::size_t row = 0; row < rows; ++row) {
        for (std::size_t entry = 0; const BFSkinnedModel* const model = models.GetCharacter(row, entry);
             ++entry) {
            collect(*model, entry, row);
        }
    }
    return points;
}

void FirstPersonSplashes::Update(float seconds)
{
    constexpr float kLifetime = 0.08f;
    for (Splash& splash : mSplashes) {
        splash.age += seconds;
    }
    std::erase_if(mSplashes, [](const Splash& splash) { return splash.age >= kLifetime; });
}

void FirstPersonSplashes::Follow(std::span<const Point> points)
{
    std::erase_if(mSplashes, [&](const Splash& splash) { return splash.point >= points.size(); });
    for (Splash& splash : mSplashes) {
        splash.place = points[splash.point].place;
    }
}

void FirstPersonSplashes::Emit(float seconds, std::span<const Point> points, const Fall& fall,
                               const BFColor& colour)
{
    constexpr float kOpen = 0.5f; // cosine of the greatest angle at which a surface faces the water
    std::vector<std::size_t> open;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (-points[i].up.GetNormalized().Dot(fall.direction) >= kOpen) {
            open.push_back(i);
        }
    }
    BFRandom& random = BFRandom::GetShared();
    // Rounds at random, so that many people can share the capacity.
    for (float due = 2 * fall.rate * seconds + random.GetFloat(); due >= 1; --due) {
        if (!open.empty() && mSplashes.size() < mMesh.GetCapacity()) {
            const std::size_t point = open[std::size_t(random.GetIntInRange(0, int(open.size()) - 1))];
            mSplashes.push_back({points[point].place, point, 0, random.GetFloatInRange(0, kBFPi), colour});
        }
    }
}

void FirstPersonSplashes::Draw(BFCamera& camera)
{
    for (std::uint32_t i = 0; i < mSplashes.size(); ++i) {
        const Splash& splash = mSplashes[i];
        mMesh.SetSprite(i, splash.place, mSize, splash.colour, splash.angle);
    }
    mMesh.SetCount(std::uint32_t(mSplashes.size()));
    mMesh.Draw(camera);
}
