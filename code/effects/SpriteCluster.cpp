#include "code/effects/SpriteCluster.h"

#include "common/code/core/BFMath.h"
#include "common/code/core/BFRandom.h"

SpriteCluster::SpriteCluster()
{
    mSprites.SetMaterial(mLook.GetAt(0));
}

void SpriteCluster::Place(Flame& flame) const
{
    constexpr float kSpread = 0.02f, kShortest = 0.1f, kLongest = 1;
    BFRandom& random = BFRandom::GetShared();
    flame.life = random.GetFloatInRange(kShortest, kLongest);
    flame.speed = random.GetFloatInRange(0.2f, 0.3f);
    flame.angle = random.GetFloatInRange(0, kBFPi);
    flame.spin = random.GetFloatInRange(1.16f, 1.36f) - (random.GetBool() ? 1.0f : 0.0f);
    flame.position = mPosition + BFVector3{random.GetFloatInRange(-kSpread, kSpread),
                                           random.GetFloatInRange(-kSpread, kSpread), 0};
}

void SpriteCluster::Attach(const BFRef<BFXformObject>& node)
{
    mNode = node;
    mPosition = node->GetWorld().position;
    mTimeLeft = -1;
    for (Flame& flame : mFlames) {
        Place(flame);
    }
}

void SpriteCluster::Release()
{
    mNode = {};
    mSprites.SetCount(0);
}

void SpriteCluster::Update(float seconds)
{
    if (!mNode) {
        return;
    }
    if (mTimeLeft >= 0) {
        mTimeLeft -= seconds;
        if (mTimeLeft <= 0) {
            Release();
            return;
        }
    }
    const BFVector3 moved = mNode->GetWorld().position - mPosition;
    mPosition += moved;
    for (Flame& flame : mFlames) {
        flame.position += moved + BFVector3{0, 0, seconds * flame.speed};
        flame.angle += seconds * flame.spin;
        flame.life -= seconds;
        if (flame.life < 0) {
            Place(flame);
        }
    }
}

void SpriteCluster::Draw(BFCamera& camera)
{
    constexpr float kSize = 0.05f, kStrength = 0.75f, kFade = 0.1f;
    if (!mNode) {
        return;
    }
    for (std::uint32_t i = 0; i < kCount; ++i) {
        const Flame& flame = mFlames[i];
        const float alpha = kStrength * std::min(flame.life / kFade, 1.0f);
        mSprites.SetSprite(i, flame.position, kSize, {1, 1, 1, alpha}, flame.angle);
    }
    mSprites.SetCount(kCount);
    mSprites.Draw(camera);
}
