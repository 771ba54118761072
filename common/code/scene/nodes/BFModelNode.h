#pragma once

#include "common/code/core/BFIntersect.h"
#include "common/code/scene/nodes/BFGeometryNode.h"

// A model from a file. Each part can have a variant for the other light state of its room; all parts switch
// at once.
class BFModelNode : public BFGeometryNode {
public:
    // Identifies the classes in files and in the model cache.
    enum Code : std::uint32_t { kIndexed = 1, kStripped = 5, kSkinned = 13, kMorphing = 21 };
    static constexpr std::uint32_t kPlainDrawGroup = 3; // has no variants and stays white

    ~BFModelNode() override;
    BFModelNode* AsModel() override { return this; }
    virtual Code GetCode() const = 0;
    BFRef<BFXformObject> CloneForTree() override;
    void WriteKind(std::ostream& out) override;

    virtual BFTriangle GetTriangle(std::uint32_t subMesh,
                                   std::uint32_t face) const = 0; // in model space
    void InsertSubMesh(std::uint32_t index, const BFRef<BFGeometry>& geometry) override;
    void RemoveSubMesh(const BFGeometry& geometry) override;
    void ApplyColour(const BFColor& colour, bool force) override;
    void RemoveSubMeshPassEntries(const BFLightNode& light) override;

    void BuildVariants();
    BFGeometry* GetVariant(std::uint32_t index) const { return mVariants[index].geometry.Get(); } // or null
    BFPCPrimitive* GetVariantMaterial(std::uint32_t index) const;
    void SetVariantMaterial(std::uint32_t index, const BFRef<BFPCPrimitive>& material);
    bool HasVariants() const { return !mVariants.empty(); }
    bool AreVariantsActive() const { return mAreVariantsActive; }
    void ToggleVariants();
    void UseVariants(bool use)
    {
        if (use != mAreVariantsActive) {
            ToggleVariants();
        }
    }

    void Draw(BFCamera& camera, int category) override;
    void DrawImmediate(BFCamera&, int) override {}
    bool IsCulledBy(BFCamera& camera);

    bool mCastsShadow = false;

protected:
    BFModelNode();

    void CopyModel(const BFModelNode& source, std::uint32_t shareMask);
    void Recycle() override;

private:
    struct Variant { // replaces the part's geometry, or only its material
        BFRef<BFGeometry> geometry;
        BFRef<BFPCPrimitive> material;
    };
    Variant BuildVariant(const BFGeometry& part);
    void DrawPart(BFGeometry& part, BFCamera& camera, bool sorted, int category);

    std::vector<Variant> mVariants; // one per part after BuildVariants
    bool mAreVariantsActive = false;
};

// Registers a class of models with its code in files. Each class has a static instance.
class BFModelKind {
public:
    using Make = BFRef<BFModelNode> (*)();

    BFModelKind(BFModelNode::Code code, Make make);
    static BFRef<BFModelNode> Create(std::uint32_t code); // null for an unknown code
};
