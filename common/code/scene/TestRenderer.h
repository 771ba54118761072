/*
 * Test doubles for the renderer and for a node in the scene. TestRenderer keeps three materials
 * and the last world matrix handed to the device. TestLeaf adds an entry to a log owned by the
 * test on each Draw, with the fade taken from the current renderer, so a renderer must exist
 * before a leaf is drawn.
 */
#pragma once

#include "common/code/render/BFPCPrimitive.h"
#include "common/code/scene/BFDeviceData.h"
#include "common/code/scene/BFModelNode.h"
#include "common/code/scene/BFRenderer.h"

#include <istream>

// A renderer that draws nothing. In its files a material is one byte.
class TestRenderer : public BFRenderer {
public:
    BFRef<BFPCPrimitive> ReadMaterial(std::istream& in) override
    {
        // The remainder keeps every byte in range: 4 gives material 1.
        return mMaterials[std::size_t(in.get()) % 3];
    }
    void WriteMaterial(std::ostream& out, const BFPCPrimitive& material) override
    {
        // Writes the position in mMaterials, so the three materials come back as the same objects
        // when read. One from elsewhere is written as 3, which reads back as material 0.
        out.put(
            char(std::ranges::find(mMaterials, &material, &BFRef<BFPCPrimitive>::Get) - mMaterials.begin()));
    }
    // Whatever is asked for, the answer is the first material, so a test can tell a shared one by
    // its address.
    BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive&) override { return mMaterials[0]; }

    std::array<BFRef<BFPCPrimitive>, 3> mMaterials = {MakeMaterial(), MakeMaterial(), MakeMaterial()};
    // What the device would get, with the base matrix already multiplied in.
    BFMatrix mDeviceWorld;

protected:
    void OnView(const BFView&) override {}
    void OnWorldMatrix(const BFMatrix& matrix) override { mDeviceWorld = matrix; }

private:
    static BFRef<BFPCPrimitive> MakeMaterial() { return BFRef<BFPCPrimitive>::Take(new BFPCPrimitive); }
};

// A node that writes down how it is drawn.
class TestLeaf : public BFXformObject {
public:
    struct Drawing {
        const TestLeaf* leaf;
        BFVector3 position;
        float fade;
        std::size_t lights;
        BFCamera::PlaneMask planes;
    };

    // The leaf keeps a reference to the log, which has to outlive it and its clones.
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
        // The clone writes to the same log; the leaf pointer in each entry tells the two apart.
        auto copy = BFRef<TestLeaf>::Take(new TestLeaf(mLog));
        copy->CopyTransform(*this);
        return copy;
    }

private:
    std::vector<Drawing>& mLog;
};
