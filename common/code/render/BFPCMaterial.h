#pragma once

#include "common/code/render/BFPCKind.h"
#include "common/code/render/BFPCShaderManager.h"
#include "common/code/render/BFPCWater.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/render/material/BFPCPrimitive.h"

// A drawable material: its description, and the kind that draws it.
class BFPCMaterial final : public BFPCPrimitive {
public:
    BFPCMaterial(const BFPCKind& kind, const BFPCMaterialDescEx& desc);
    ~BFPCMaterial() override;
    static std::span<const BFPCShaderManager::Create> GetKinds(); // factory functions, by kind number

    const BFPCKind& GetKind() const { return mKind; }
    const BFPCMaterialDescEx& GetDesc() const { return mDesc; }
    const BFPCWater& GetWater() const { return mWater; }
    bool IsSkinned() const { return !mKind.surface.vertices.fogged && mKind.surface.lit; }

    BFSurface* GetPrimaryTexture() const override;
    const BFString* GetPropertyText() const override;
    bool IsAnimated() const override;
    bool HasDarkmap() const override { return mKind.Holds(BFPCMaterialDesc::kDarkmap); }
    bool NeedsTangents() const
    {
        return mKind.Holds(BFPCMaterialDesc::kNormal) && mKind.number != BFPCKind::kWater;
    }
    void WriteToDesc(BFPCMaterialDescEx& desc) const override;
    bool Matches(const BFPCMaterialDescEx& desc) const override;

    void SetPrimaryTexture(BFSurface* texture) override;
    void SetColor(const BFColor& color) override { mDesc.mTint = color; }
    void SetAlphaReference(std::uint8_t reference) { mDesc.mAlphaRef = reference; }
    void SetBumpMatrix(const std::array<float, 4>& matrix) override { mDesc.mBumpMatrix = matrix; }
    void SetLuminanceScale(float scale) override { mDesc.mLuminanceScale = scale; }
    void SetLuminanceOffset(float offset) override { mDesc.mLuminanceOffset = offset; }

    void Draw(BFPCBatch& batch, int category) const override;

private:
    const BFPCKind& mKind;
    BFPCMaterialDescEx mDesc; // without textures that the kind doesn't use
    BFPCWater mWater;
};
