#include "common/code/effects/AnimatedTextureEffect.h"

#include "common/code/framework/TestClock.h"
#include "common/code/framework/TestManagers.h"
#include "common/code/render/TextureProbe.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"

#include <bit>

namespace {

class AnimatedTextureEffectTest : public TextureProbe {};

TEST_F(AnimatedTextureEffectTest, BothTexturesOfAPartShowTheirOwnFrames)
{
    using Desc = BFPCMaterialDescEx;
    Open();
    const TestManagers managers;
    const TestClock clock;
    BFPolygonalGeometry part(3, 1, BFModelGeometry::kNoFacePlanes);
    Desc look;
    look.mTextureFlags = Desc::kPrimary | Desc::kFirstBlend;
    part.SetMaterial(mRenderer.FindOrCreateMaterial(look).Get());
    struct Animation {
        Desc::Slot slot;
        int frameTime; // milliseconds
        std::array<const char*, 2> frames;
    };
    static constexpr Animation kAnimations[] = {{Desc::kPrimary, 100, {"a.bfb", "b.bfb"}},
                                                {Desc::kFirstBlend, 150, {"c.bfb", "d.bfb"}}};
    for (const Animation& animation : kAnimations) {
        BFBProperties image;
        image.mFlags[BFBProperties::kHasFrames] = 1;
        image.mFramePeriod = float(2 * animation.frameTime) / 1000;
        for (const char* const frame : animation.frames) {
            WritePicture(frame, 4, 4, 0xFFFFFFFF);
            image.mFrames.push_back(frame);
        }
        part.AttachEffect(std::make_unique<AnimatedTextureEffect>(part, animation.slot, image));
    }
    for (int time = 25; time < 1000; time += 50) {
        TestClock::Wait(time == 25 ? 25 : 50);
        part.UpdateAttachedEffects();
        part.GetMaterial()->WriteToDesc(look);
        for (const auto& [slot, frameTime, frames] : kAnimations) {
            EXPECT_EQ(look.GetTexture(slot).surface, Get(frames[std::size_t(time / frameTime % 2)])) << time;
        }
    }
}

TEST_F(AnimatedTextureEffectTest, OnlyTheTextureItselfScrolls)
{
    using Desc = BFPCMaterialDescEx;
    Open();
    const TestManagers managers;
    const TestClock clock;
    BFBProperties image;
    image.mFlags[BFBProperties::kIsAnimated] = 1;
    image.mOther[0] = std::bit_cast<std::uint32_t>(0.5f);
    const struct {
        std::uint32_t textures;
        Desc::Slot scrolling;
        std::size_t set;
    } kCases[] = {{Desc::kPrimary, Desc::kPrimary, 0},
                  {Desc::kPrimary | Desc::kDarkmap, Desc::kPrimary, 1},
                  {Desc::kPrimary | Desc::kFirstBlend, Desc::kFirstBlend, 1}};
    for (const auto& c : kCases) {
        BFPolygonalGeometry part(3, 1, BFModelGeometry::kNoFacePlanes);
        part.SetTextureSetCount(2);
        Desc look;
        look.mTextureFlags = c.textures;
        part.SetMaterial(mRenderer.FindOrCreateMaterial(look).Get());
        part.AttachEffect(std::make_unique<AnimatedTextureEffect>(part, c.scrolling, image));
        TestClock::Wait(100);
        part.UpdateAttachedEffects();
        for (const std::size_t set : {0, 1}) {
            EXPECT_EQ(part.Get<kTextureSets>()[set][0].x != 0, set == c.set) << c.textures;
        }
    }
}

} // namespace
