#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFPlane.h"
#include "common/code/core/BFRef.h"
#include "common/code/scene/BFCamera.h"
#include "common/code/scene/BFLightRegistry.h"

#include <iosfwd>
#include <memory>
#include <optional>

struct BFMaterialProperties;

// The engine's side of the renderer: what cameras and nodes ask of it.
class BFRenderer {
public:
    BFRenderer();
    virtual ~BFRenderer();
    BFRenderer(const BFRenderer&) = delete;
    BFRenderer& operator=(const BFRenderer&) = delete;
    static BFRenderer* Get(); // null where nothing is drawn, as on a server

    void SetView(const BFView& view);
    const BFView& GetViewData() const { return mView; }
    void SetWorldMatrix(const BFMatrix& matrix);
    const BFMatrix& GetWorldMatrix() const { return mWorldMatrix; }
    // While set, the world is drawn through it, as in a mirror.
    void SetBaseMatrix(const std::optional<BFMatrix>& matrix) { mBaseMatrix = matrix; }
    const std::optional<BFMatrix>& GetBaseMatrix() const { return mBaseMatrix; }
    void SetClipPlane(const std::optional<BFPlane>& plane) { mClipPlane = plane; }
    const std::optional<BFPlane>& GetClipPlane() const { return mClipPlane; }

    BFLightRegistry& GetLightRegistry() { return mLightRegistry; }
    virtual bool AllowsSecondaryLights() const { return true; }

    // Nodes change these while they draw what is below them, and put them back.
    bool GetAlternateVision() const { return mAlternateVision; }
    void SetAlternateVision(bool on);
    float GetDrawFade() const { return mDrawFade; } // opacity of all that is drawn
    void SetDrawFade(float fade) { mDrawFade = fade; }
    BFXformObject* GetCurrentNode() const { return mCurrentNode; }
    void SetCurrentNode(BFXformObject* node) { mCurrentNode = node; }

    void AddMemory(int category, std::uint32_t bytes); // 0 level, 1 characters, 2 effects, 3 interface
    std::uint32_t GetMemory(int category) const;

    // Materials in files and copies; each answer is the shared material that looks the same, or null.
    virtual BFRef<BFPCPrimitive> ReadMaterial(std::istream& in) = 0;
    virtual void WriteMaterial(std::ostream& out, const BFPCPrimitive& material) = 0;
    virtual BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive& material) = 0;
    virtual BFRef<BFPCPrimitive>
    ShareMaterial(const BFPCPrimitive& material, const std::optional<BFColor>& colour,
                  const BFMaterialProperties& properties) = 0; // but for these two

    virtual std::unique_ptr<BFDeviceData> CreateDeviceDataFor(BFGeometry& geometry) = 0; // by its kind

protected:
    virtual void OnView(const BFView&) = 0; // tell the device
    virtual void OnWorldMatrix(const BFMatrix& matrix) = 0;
    virtual void OnAlternateVision() {}

private:
    BFView mView;
    BFMatrix mWorldMatrix;
    std::optional<BFMatrix> mBaseMatrix;
    std::optional<BFPlane> mClipPlane;
    BFLightRegistry mLightRegistry;
    bool mAlternateVision = false;
    float mDrawFade = 1;
    BFXformObject* mCurrentNode = nullptr;
    std::array<std::uint32_t, 4> mMemory{};
};
