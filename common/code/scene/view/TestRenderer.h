#pragma once

#include "common/code/render/BFPCMaterial.h"
#include "common/code/scene/geometry/BFDeviceData.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <istream>

// A recorded draw call.
struct TestDrawing {
    const BFSceneNode* geometry;
    bool queued;
    BFVector3 position; // translation of the world matrix
    std::size_t lights;

    friend bool operator==(const TestDrawing&, const TestDrawing&) = default;
};

class TestDeviceData : public BFDeviceData {
public:
    TestDeviceData(BFGeometry& geometry, std::vector<TestDrawing>& log) : BFDeviceData(geometry), mLog(log) {}
    void Draw(BFCamera& camera, int) override { Log(camera, false); }
    void DrawQueued(BFCamera& camera, int) override { Log(camera, true); }
    void Refresh() override {}

private:
    void Log(const BFCamera& camera, bool queued)
    {
        mLog.push_back(
            {GetOwner(), queued, BFRenderer::Get()->GetWorldMatrix().r3.XYZ(), camera.GetLights().size()});
    }

    std::vector<TestDrawing>& mLog;
};

class TestMaterial : public BFPCPrimitive {
public:
    using BFPCPrimitive::mColor;
    using BFPCPrimitive::mMaterial;
    using BFPCPrimitive::mStateFlags;
    BFSurface* mTexture = nullptr; // never dereferenced
    const BFString* mPropertyText = nullptr;
    bool mHasDarkmap = false;

    BFSurface* GetPrimaryTexture() const override { return mTexture; }
    const BFString* GetPropertyText() const override { return mPropertyText; }
    bool HasDarkmap() const override { return mHasDarkmap; }
};

// Creates no textures.
class TestSurfaceManager : public BFSurfaceManager {
protected:
    BFRef<BFSurface> CreateTextureFromFile(const BFString&, const BFString&, Type) override { return {}; }
    BFRef<BFSurface> CreateCubeTexture(const BFString&, const Faces&, Type) override { return {}; }
    void ReloadTexture(BFSurface&) override {}
    BFRef<BFSurface> CreateProcedural(const BFString&, std::uint32_t, const BFVector3&, Type) override
    {
        return {};
    }
    BFRef<BFSurface> CreateScratch(std::uint32_t, std::uint32_t, std::uint32_t, Type, Format,
                                   std::uint32_t) override
    {
        return {};
    }
    BFRef<BFSurface> CreateRenderTargetSurface(std::uint32_t, std::uint32_t, bool, Type, Format) override
    {
        return {};
    }
};

// A renderer that only records draw calls. It stores a material as one byte.
class TestRenderer : public BFRenderer {
public:
    TestRenderer() { mSurfaceManager = std::make_unique<TestSurfaceManager>(); }
    BFRef<BFPCPrimitive> FindOrCreateMaterial(const BFPCMaterialDescEx& desc) override
    {
        return mShaderManager.GetShader(desc);
    }
    BFRef<BFPCPrimitive> ReadMaterial(std::istream& in) override
    {
        return mMaterials[std::size_t(in.get()) % 3];
    }
    void WriteMaterial(std::ostream& out, const BFPCPrimitive& material) override
    {
        out.put(
            char(std::ranges::find(mMaterials, &material, &BFRef<BFPCPrimitive>::Get) - mMaterials.begin()));
    }
    BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive&) override { return mMaterials[0]; }
    BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive&, const std::optional<BFColor>& colour,
                                       const BFMaterialProperties& properties) override
    {
        auto material = BFRef<TestMaterial>::Take(new TestMaterial);
        if (colour) {
            material->mStateFlags |= BFPCPrimitive::kHasColour;
        }
        material->mColor = colour.value_or(BFColor());
        material->mMaterial = properties;
        return material;
    }
    std::unique_ptr<BFDeviceData> CreateDeviceDataFor(BFGeometry& geometry) override
    {
        return std::make_unique<TestDeviceData>(geometry, mDrawn);
    }

    BFPCShaderManager mShaderManager{BFPCMaterial::GetKinds()};
    std::array<BFRef<BFPCPrimitive>, 3> mMaterials = {MakeMaterial(), MakeMaterial(), MakeMaterial()};
    BFMatrix mDeviceWorld;
    std::vector<TestDrawing> mDrawn;

protected:
    void OnView(const BFView&) override {}
    void OnWorldMatrix(const BFMatrix& matrix) override { mDeviceWorld = matrix; }

private:
    static BFRef<BFPCPrimitive> MakeMaterial() { return BFRef<BFPCPrimitive>::Take(new BFPCPrimitive); }
};

// A node that records how it is drawn.
class TestLeaf : public BFXformObject {
public:
    struct Drawing {
        const TestLeaf* leaf;
        BFVector3 position;
        float fade;
        std::size_t lights;
        BFCamera::PlaneMask planes;
    };

    explicit TestLeaf(std::vector<Drawing>& log, const BFVector3& position = {}, float radius = 1) : mLog(log)
    {
        SetPosition(position);
        SetLocalSphere({{}, radius});
    }
    void Draw(BFCamera& camera, int) override
    {
        mLog.push_back({this, GetWorld().position, BFRenderer::Get()->GetDrawFade(),
                        camera.GetLights().size(), camera.GetActivePlanes()});
    }
    BFRef<BFXformObject> CloneForTree() override
    {
        auto copy = BFRef<TestLeaf>::Take(new TestLeaf(mLog));
        copy->CopyTransform(*this);
        return copy;
    }

private:
    std::vector<Drawing>& mLog;
};
