#pragma once

#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/geometry/BFProjectedMesh.h"
#include "common/code/scene/nodes/BFProjectorNode.h"

// Cuts out of the world what the picture of a projector falls on: decals, projected lights and shadows. The
// new triangles carry the picture's coordinates, and colours that fade as the projector says.
class BFProjectionClipper {
public:
    // Of one projection; the rest is left out.
    static constexpr std::uint32_t kMostVertices = 12000, kMostFaces = 4000;

    explicit BFProjectionClipper(BFProjectorNode& projector) : mProjector(projector) {}

    enum Receivers { // parts of a model
        kSolid,      // that nothing shines through
        kMarked,     // of these the ones that are meant for projections
        kBlended
    };
    float mFacing = -0.05f; // how far a triangle must face the projector: the cosine to its forward axis
    bool mReversesWinding = false; // for triangles that are given the wrong way round

    // These add to the mesh and answer whether there was anything to add.
    bool ProjectModelToMesh(const BFPolygonalModelBase& model, Receivers receivers, bool inWorld,
                            bool twoSided, BFProjectedMesh& mesh);
    bool ProjectTrianglesToMesh(std::span<const BFTriangle> triangles, const BFTransform& place,
                                bool twoSided, BFProjectedMesh& mesh);
    // A new model; null when the picture falls on nothing. It lacks the data that are named as omissions.
    BFRef<BFPolygonalModelBase> ProjectModel(const BFPolygonalModelBase& model, Receivers receivers,
                                             std::uint32_t omissions);
    BFRef<BFPolygonalModelBase> ProjectTriangles(std::span<const BFTriangle> triangles,
                                                 const BFTransform& place, std::uint32_t omissions);
    // Into one that is there, as far as its only part has room.
    bool ProjectModel(const BFPolygonalModelBase& model, Receivers receivers, BFPolygonalModelBase& target);

    // For triangles that are drawn at once: the number of vertices, and then these, three a triangle.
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
    // Of the projector, in the frame of what it falls on.
    BFFrustumPlanes mPlanes;
    BFVector3 mEye, mForward;
    float mScale = 1;
};
