#include "common/code/render/BFPCMaterial.h"

#include "common/code/render/TextureProbe.h"

namespace {

using Desc = BFPCMaterialDescEx;

class BFPCMaterialTest : public TextureProbe {
protected:
    BFPCMaterialTest()
    {
        Open();
        WritePicture("wall.bfb", 4, 4, 0xFF804020);
        WritePicture("mask.bfb", 4, 4, 0xFF808080);
    }
    BFRef<BFPCPrimitive> Make(const Desc& desc) { return mRenderer.FindOrCreateMaterial(desc); }
    static int GetKind(const BFRef<BFPCPrimitive>& material)
    {
        return static_cast<const BFPCMaterial&>(*material).GetKind().number;
    }
    BFRef<BFSurface> mWall = Get("wall.bfb"), mMask = Get("mask.bfb");
};

TEST_F(BFPCMaterialTest, SharesMaterialsThatLookTheSame)
{
    Desc plain;
    plain.SetPrimaryTexture(mWall, 1, Desc::kWrap, Desc::kLinearMips);
    const BFRef<BFPCPrimitive> first = Make(plain);
    const struct {
        const char* name;
        void (*change)(Desc& desc);
        bool isShared;
    } kCases[] = {
        {"the same", [](Desc&) {}, true},
        {"words that are switched off", [](Desc& d) { d.mAlphaRef = 9, d.mSrcBlend = Desc::kOne; }, true},
        {"private", [](Desc& d) { d.SetState(Desc::kPrivate, true); }, false},
        {"depth bias", [](Desc& d) { d.mDepthBias = -0.1f; }, false},
        {"depth writes", [](Desc& d) { d.SetState(Desc::kWritesDepth, false); }, false},
        {"filter", [](Desc& d) { d.mPrimaryTexture.filter = Desc::kPoint; }, false},
        {"colour", [](Desc& d) { d.SetState(Desc::kHasColour, true); }, false},
        {"half brightness", [](Desc& d) { d.mExtFlags = Desc::kHalfBright; }, false},
        {"glow", [](Desc& d) { d.mMaterial.mHighlight.colour = 1; }, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        Desc desc = plain;
        c.change(desc);
        EXPECT_EQ(Make(desc).Get() == first.Get(), c.isShared);
    }
    // Without a depth test, the other depth settings don't matter.
    plain.SetDepthState(false, Desc::kDepthAlways, false, 0);
    const BFRef<BFPCPrimitive> flat = Make(plain);
    plain.SetDepthState(false, Desc::kDepthLess, true, 1);
    EXPECT_EQ(Make(plain).Get(), flat.Get());
}

TEST_F(BFPCMaterialTest, SurvivesABinaryRoundTrip)
{
    Desc desc;
    desc.SetPrimaryTexture(mWall, 1, Desc::kMirror, Desc::kBestMips);
    desc.SetSpecMaskTexture(mMask, Desc::kLinear);
    desc.SetSphereEnvTexture(mMask, 0.25f, Desc::kLinear);
    desc.SetBlend(Desc::kOne, Desc::kInvSrcColor);
    desc.SetAlphaTest(true, Desc::kGreater, 7);
    desc.SetState(Desc::kHasColour, true);
    desc.mTextureFlags |= Desc::kRetired; // its data are skipped
    std::stringstream stream;
    EXPECT_TRUE(desc.WriteBinary(stream));
    const std::string bytes = stream.str();
    Desc read;
    EXPECT_TRUE(read.ReadBinary(stream));
    EXPECT_EQ(stream.peek(), EOF);
    EXPECT_EQ(read.mPrimaryTexture.surface, mWall);
    std::stringstream again;
    read.WriteBinary(again);
    EXPECT_EQ(again.str(), bytes);

    // Nodes read and write materials through the renderer.
    desc.mTextureFlags &= ~std::uint32_t(Desc::kRetired);
    const BFRef<BFPCPrimitive> material = Make(desc);
    EXPECT_EQ(GetKind(material), BFPCKind::kPrimarySpecMaskSphereEnv);
    std::stringstream node;
    mRenderer.WriteMaterial(node, *material);
    EXPECT_EQ(mRenderer.ReadMaterial(node).Get(), material.Get());
    std::istringstream cut(bytes.substr(0, 150));
    EXPECT_FALSE(mRenderer.ReadMaterial(cut));
}

TEST_F(BFPCMaterialTest, NewTextureAlsoReplacesItselfAsMask)
{
    for (const bool mirrors : {false, true}) {
        Desc desc;
        desc.SetPrimaryTexture(mWall, 1, Desc::kWrap, Desc::kLinear);
        desc.SetSpecMaskTexture(mWall, Desc::kLinear);
        if (mirrors) {
            desc.SetSphereEnvTexture(mMask, 1, Desc::kLinear);
        }
        const BFRef<BFPCPrimitive> material = Make(desc);
        material->SetPrimaryTexture(mMask.Get());
        material->WriteToDesc(desc);
        EXPECT_EQ(desc.mPrimaryTexture.surface, mMask);
        EXPECT_EQ(desc.mSpecMaskTexture.surface, mirrors ? mWall : mMask);
    }
}

} // namespace
