#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFString.h"
#include "common/code/scene/BFXformObject.h"

// A named place of a model where something can be attached.
struct BFHelperPoint {
    BFString name;
    BFVector3 position{}; // in the frame of the model
    BFQuaternion orientation{};
    BFXformObject* owner = nullptr;
};

// What group nodes ask of the models below them.
class BFModelNode : public BFXformObject {
public:
    BFModelNode* AsModel() override { return this; }

    const BFString& GetName() const { return mName; }
    std::vector<BFHelperPoint>& GetHelperPoints() { return mHelperPoints; }

    virtual std::uint32_t GetSubMeshCount() const = 0;
    virtual BFSceneNode* GetSubMesh(std::uint32_t index) = 0;
    virtual void SetSubMeshColour(std::uint32_t index, const BFColor& colour) = 0;
    virtual BFTriangle GetTriangle(std::uint32_t subMesh,
                                   std::uint32_t face) = 0; // in the frame of the model

    virtual void ApplyColour(const BFColor& colour, bool force) = 0;
    virtual void NormalizeColours() = 0;
    virtual void MarkColoursChanged() = 0;
    virtual void SetSubMeshFlag25(bool on) = 0; // lit by the lights around it, not by baked colours
    virtual bool AreVariantsActive() const = 0;
    virtual void ToggleVariants() = 0; // all sub-meshes exchange their looks with the second set

protected:
    BFModelNode() : BFXformObject(kModelNode) {}

    BFString mName;
    std::vector<BFHelperPoint> mHelperPoints;
};
