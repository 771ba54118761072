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

void FirstPersonSplashes::CollectPoints(const MotionManager& models, std::size_t rows,
                                        const BFTransform& place, std::vector<Point>& points)
{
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
}

void FirstPersonSplashes::Update(float seconds, std::span<const Point> points, const BFVector3& direction,
                                 float rate)
{
    constexpr float kLifetime = 0.08f, kOpen = 0.5f; // the cosine between a surface and what falls
    for (Splash& splash : mSplashes) {
        splash.age += seconds;
    }
    std::erase_if(mSplashes, [](const Splash& splash) { return splash.age >= kLifetime; });

    std::vector<BFVector3> open;
    for (const Point& point : points) {
        if (-point.up.GetNormalized().Dot(direction) >= kOpen) {
            open.push_back(point.place);
        }
    }
    mDue += 2 * rate * seconds;
    BFRandom& random = BFRandom::GetShared();
    for (; mDue >= 1; --mDue) {
        if (!open.empty() && mSplashes.size() < mMesh.GetCapacity()) {
            const auto where = std::size_t(random.GetIntInRange(0, int(open.size()) - 1));
            mSplashes.push_back({open[where], 0, random.GetFloatInRange(0, kBFPi)});
        }
    }
}

void FirstPersonSplashes::Draw(BFCamera& camera, const BFColor& colour)
{
    for (std::uint32_t i = 0; i < mSplashes.size(); ++i) {
        mMesh.SetSprite(i, mSplashes[i].place, mSize, colour, mSplashes[i].angle);
    }
    mMesh.SetCount(std::uint32_t(mSplashes.size()));
    mMesh.Draw(camera);
}
