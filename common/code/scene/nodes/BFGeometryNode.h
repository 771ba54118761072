#pragma once

#include "common/code/core/BFString.h"
#include "common/code/scene/geometry/BFGeometry.h"
#include "common/code/scene/nodes/BFXformObject.h"

// A named attachment point of a model.
struct BFHelperPoint {
    BFString name;
    BFVector3 position{}; // in model space
    BFQuaternion orientation{};
    BFXformObject* owner = nullptr;
};

// Data that the simulation attaches to a node, such as its collision shape. Destroyed with the node.
class BFNodeData {
public:
    virtual ~BFNodeData() = default;
    virtual std::unique_ptr<BFNodeData> Clone(BFGeometryNode& node) const = 0; // `node`: owner of the copy
};

// A visible node: pieces of geometry, each with its own material.
class BFGeometryNode : public BFXformObject {
public:
    // Masks of the data that a copy shares, with one bit per BFChannelType.
    static constexpr std::uint32_t kShareNothing = 0, kShareAll = ~0u;
    static constexpr std::uint32_t kShareAllButColours = ~(1u << kColours | 1u << kPackedColours);

    BFGeometryNode* AsGeometryNode() override { return this; }
    virtual BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) = 0;

    const BFString& GetName() const { return mName; }
    void SetName(const BFString& name) { mName = name; }
    std::vector<BFHelperPoint>& GetHelperPoints() { return mHelperPoints; }
    // These return the index of the first matching helper point, or -1.
    int FindPartIndex(std::string_view name) const;
    int FindPartContaining(std::string_view text) const;
    BFNodeData* GetNodeData() const { return mNodeData.get(); }
    void SetNodeData(std::unique_ptr<BFNodeData> data) { mNodeData = std::move(data); }

    std::uint32_t GetSubMeshCount() const { return std::uint32_t(mSubMeshes.size()); }
    BFGeometry* GetSubMesh(std::uint32_t index) const { return mSubMeshes[index].Get(); }
    BFGeometry* FindSubMeshBySerial(std::uint16_t serial) const;             // null if there is none
    void SetSubMesh(std::uint32_t index, const BFRef<BFGeometry>& geometry); // replaces the one at that index
    virtual void InsertSubMesh(std::uint32_t index, const BFRef<BFGeometry>& geometry);
    void AddSubMesh(const BFRef<BFGeometry>& geometry) { InsertSubMesh(GetSubMeshCount(), geometry); }
    virtual void RemoveSubMesh(const BFGeometry& geometry);
    virtual BFRef<BFGeometry> NewGeometry() const = 0; // empty, of the kind that this node uses

    virtual void SetSubMeshColour(std::uint32_t index, const BFColor& colour);
    void SetSubMeshAlpha(std::uint32_t index, float alpha);
    void ApplyToAllSubMeshes(const BFColor& colour);
    // Geometry with its own colour keeps it unless forced.
    virtual void ApplyColour(const BFColor& colour, bool force);
    void NormalizeColours();
    void MarkColoursChanged();
    void SetSubMeshFlag24(bool on); // sets mIsDynamic
    void SetSubMeshFlag25(bool on); // sets mIsLitByLights
    virtual void RemoveSubMeshPassEntries(const BFLightNode& light);

    void SetVersion(std::int32_t version) override;
    std::uint32_t SetSortedDraw(bool on, bool propagate) override;
    std::uint32_t SetBatchedDraw(bool on, bool propagate) override;
    std::uint32_t SetDrawGroup(std::uint32_t group, bool propagate) override;
    void RefreshMaterial() override;
    void UpdateVertexColours() override;

    BFBox GetLocalBox() override;
    void ResetTransform() override;
    void ComputeWorldTransform() override;
    virtual void ComputeLocalSphere();
    BFSphere SphereToWorld(const BFSphere& sphere) const;

    void Draw(BFCamera& camera, int category) override;
    void DrawImmediate(BFCamera& camera, int category) override;
    bool IntersectRay(const BFRay& ray, BFRayPick& pick) override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

protected:
    explicit BFGeometryNode(BFNodeType type) : BFXformObject(type) {}

    void CopyGeometryNode(const BFGeometryNode& source, std::uint32_t shareMask);
    void ComputeWorldBounds() override { SetWorldSphere(SphereToWorld(GetLocalSphere())); }
    virtual bool IsDrawn(const BFGeometry&) const { return true; }
    void DrawSubMesh(BFGeometry& geometry, BFCamera& camera, bool sorted, int category);
    virtual void AdoptSubMesh(BFGeometry& geometry); // becomes its owner and creates its device data

    std::vector<BFRef<BFGeometry>> mSubMeshes;

private:
    BFString mName;
    std::vector<BFHelperPoint> mHelperPoints;
    std::unique_ptr<BFNodeData> mNodeData;
};
