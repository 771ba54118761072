#pragma once

#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/geometry/BFProjectedMesh.h"
#include "common/code/scene/nodes/BFProjectorNode.h"

// Clips triangles to a projector's volume, for decals, projected lights and shadows. The new triangles have
// coordinates in the projector's texture, and colours that fade if the projector does.
class BFProjectionClipper {
public:
    // Limits of one projection; further triangles are left out.
    static constexpr std::uint32_t kMostVertices = 12000, kMostFaces = 4000;

    explicit BFProjectionClipper(BFProjectorNode& projector) : mProjector(projector) {}

    enum Receivers { // parts of a model to project onto
        kSolid,      // opaque
        kMarked,     // opaque, with kReceivesProjections
        kBlended
    };
    float mFacing = -0.05f; // largest cosine between a triangle's normal and the projector's forward axis
    bool mReversesWinding = false; // needed for triangles with the opposite winding

    // These append to the mesh and return whether anything was added.
    bool ProjectModelToMesh(const BFPolygonalModelBase& model, Receivers receivers, bool inWorld,
                            bool twoSided, BFProjectedMesh& mesh);
    bool ProjectTrianglesToMesh(std::span<const BFTriangle> triangles, const BFTransform& place,
                                bool twoSided, BFProjectedMesh& mesh);
    // These return a new model, or null if nothing is hit. `omissions`: see BFModelGeometry::Omission.
    BFRef<BFPolygonalModelBase> ProjectModel(const BFPolygonalModelBase& model, Receivers receivers,
                                             std::uint32_t omissions);
    BFRef<BFPolygonalModelBase> ProjectTriangles(std::span<const BFTriangle> triangles,
                                                 const BFTransform& place, std::uint32_t omissions);
    // Writes as much as fits into an existing model with a single part.
    bool ProjectModel(const BFPolygonalModelBase& model, Receivers receivers, BFPolygonalModelBase& target);

    // For triangles that are drawn immediately: counts the vertices, three per triangle, then writes them.
    std::uint32_t CountProjectedVertices(const BFPolygonalGeometry& part, const BFTransform& place);
    void WriteToVertexBuffer(std::span<BFProjectedMesh::Vertex> buffer) const;

private:
    void Start(const BFTransform& place);
    void ProjectMeshes(const BFPolygonalModelBase& model, Receivers receivers);
    void ProjectTriangles(std::span<const BFTriangle> triangles, const BFTransform& place);
    BFRef<BFPolygonalModelBase> MakeModel(std::uint32_t omissions) const;
    void ProjectPart(const BFPolygonalGeometry& part);
    void ProjectTriangle(BFTriangle triangle, const BFPlane* plane);
    bool FacesAway(const BFPlane& plane) const;
    float GetIntensity(const BFVector3& point) const;
    bool WriteToMesh(bool twoSided, const BFTransform* world, BFProjectedMesh& mesh) const;
    void WriteToModel(BFPolygonalModelBase& model) const;

    BFProjectorNode& mProjector;
    // The projector in the space of the model that it projects onto.
    BFFrustumPlanes mPlanes;
    BFVector3 mEye, mForward;
    float mScale = 1;
};
