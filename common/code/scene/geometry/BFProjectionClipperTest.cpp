/*
 * Checks which pieces of a triangle a projector keeps, mostly by their total area. Project sends
 * one triangle through the clipper into an emptied mesh, while the later tests project a whole
 * model or fill one mesh with repeated calls. The expected areas follow from the size of the
 * projector's footprint on the surface below it.
 */
#include "common/code/scene/geometry/BFProjectionClipper.h"

#include <gmock/gmock.h>

namespace {

using testing::Each;
using testing::Field;

// A projector 5 above the floor looks down, with a range of 10.
struct ProjectionClipperTest : testing::Test {
    ProjectionClipperTest()
    {
        // A quarter turn around y points the forward axis, x, down to -z.
        projector.SetOrientation(BFQuaternion().SetFromAxisAngle({0, 1, 0}, kBFPi / 2));
        projector.SetPosition({0, 0, 5});
        projector.mProjection = BFProjectorNode::kOrthographic;
        projector.mWidth = projector.mHeight = 2;
        projector.mNear = 0.1f;
        projector.mFar = 10;
        projector.mClips = true;
        projector.UpdateTransform();
    }

    bool Project(const BFTriangle& triangle, bool twoSided = false)
    {
        // Tests change the projector before they call this. The mesh must be emptied because the
        // clipper appends to it; Clear keeps hasBases, so a test can set that beforehand.
        projector.UpdateTransform();
        mesh.Clear();
        return clipper.ProjectTrianglesToMesh({&triangle, 1}, {}, twoSided, mesh);
    }

    BFProjectorNode projector;
    BFProjectionClipper clipper{projector};
    BFProjectedMesh mesh;
};

// Half of a square floor, facing up. The projection lies within the square.
const BFTriangle kFloor = {{-9, -9, 0}, {9, -9, 0}, {-9, 9, 0}};

float Area(const BFProjectedMesh& mesh)
{
    float area = 0;
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
        const BFVector3& a = mesh.vertices[mesh.indices[i]].position;
        area += (mesh.vertices[mesh.indices[i + 1]].position - a)
                    .Cross(mesh.vertices[mesh.indices[i + 2]].position - a)
                    .Length() /
                2;
    }
    return area;
}

} // namespace

// The orthographic footprint is 2 by 2, half of which is 2. In perspective it grows with distance
// and is 10 by 10 on the floor, 5 below, so half is 50. The spherical one is 12 by 12, half of
// which is 72.
TEST_F(ProjectionClipperTest, ClipsTrianglesToTheVolume)
{
    // Starts at x = 5, but the footprint ends at 1.
    const BFTriangle kSide = {{5, -9, 0}, {9, -9, 0}, {5, 9, 0}};
    // Lies 11 below the projector, past its range of 10.
    const BFTriangle kBeyond = {{-9, -9, -6}, {9, -9, -6}, {-9, 9, -6}};
    // Swapping two corners turns the normal down, away from the projector.
    const BFTriangle kFromBelow = {kFloor.a, kFloor.c, kFloor.b};
    const struct {
        const char* name;
        BFProjectorNode::Projection projection;
        BFTriangle triangle;
        float area; // half of the projection: the triangle's long edge runs through its centre
    } kCases[] = {
        {"orthographic", BFProjectorNode::kOrthographic, kFloor, 2},
        {"perspective", BFProjectorNode::kPerspective, kFloor, 50},
        {"spherical", BFProjectorNode::kSpherical, kFloor, 72},
        {"beside", BFProjectorNode::kOrthographic, kSide, 0},
        {"beyond", BFProjectorNode::kPerspective, kBeyond, 0},
        {"from below", BFProjectorNode::kOrthographic, kFromBelow, 0},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        projector.mProjection = c.projection;
        projector.mWidth = projector.mHeight = c.projection == BFProjectorNode::kSpherical ? 12 : 2;
        EXPECT_EQ(Project(c.triangle), c.area > 0);
        EXPECT_NEAR(Area(mesh), c.area, 1e-2);
        for (const BFProjectedMesh::Vertex& vertex : mesh.vertices) {
            EXPECT_NEAR(vertex.texture.x, 0.5f, 0.5001f);
            EXPECT_NEAR(vertex.texture.y, 0.5f, 0.5001f);
        }
    }
}

TEST_F(ProjectionClipperTest, KeepsWholeTrianglesWithoutClipping)
{
    projector.mClips = false;
    EXPECT_TRUE(Project(kFloor));
    // The whole triangle has 18 * 18 / 2 = 162. The one after it is still refused, since all its
    // corners lie outside the same plane.
    EXPECT_NEAR(Area(mesh), 162, 1e-2);
    EXPECT_FALSE(Project({{5, -9, 0}, {9, -9, 0}, {5, 9, 0}}));
}

TEST_F(ProjectionClipperTest, FadesWithDistance)
{
    projector.mFades = true;
    // With the near distance at 0, the floor is 5 of 10 away. The intensity is 1 - 0.5, which
    // makes both alpha and red 0x80.
    projector.mNear = 0;
    projector.mDiffuse = {1, 0, 0, 1};
    EXPECT_TRUE(Project(kFloor));
    EXPECT_THAT(mesh.vertices, Each(Field(&BFProjectedMesh::Vertex::colour, 0x80800000)));
}

TEST_F(ProjectionClipperTest, BackFacesHaveTheirOwnBases)
{
    mesh.hasBases = true;
    EXPECT_TRUE(Project(kFloor, true));
    // The second half of the vertices are copies for the back faces, in the same order as the
    // first.
    const std::size_t half = mesh.vertices.size() / 2;
    ASSERT_EQ(mesh.bases.size(), 2 * half);
    EXPECT_EQ(mesh.bases[0].tangent, mesh.bases[half].binormal);
    EXPECT_NEAR(std::abs(mesh.bases[0].tangent.Dot(projector.GetWorld().rotation.r2)), 1,
                1e-4); // along the texture's width
    // Front and back cover 2 each.
    EXPECT_NEAR(Area(mesh), 4, 1e-3);
}

// The cube reaches from -1 to 1 in its own space. Scaled by 2, its top lies at z = 2 and covers
// the whole 2 by 2 footprint, so the area is 4. The upright sides are edge-on and the bottom faces
// away, so they add nothing.
TEST_F(ProjectionClipperTest, ProjectsOntoTransformedModels)
{
    BFPolygonalModelBase model;
    model.BuildCube(1);
    model.SetPosition({0.5f, 0, 0});
    model.SetScale(2);
    model.UpdateTransform();
    projector.UpdateTransform();
    EXPECT_TRUE(clipper.ProjectModelToMesh(model, BFProjectionClipper::kSolid, true, false, mesh));
    EXPECT_NEAR(Area(mesh), 4, 1e-2);
    for (const BFProjectedMesh::Vertex& vertex : mesh.vertices) {
        EXPECT_NEAR(vertex.position.z, 2, 1e-4);
        EXPECT_LE(std::abs(vertex.position.x), 1.001f);
    }
    EXPECT_FALSE(clipper.ProjectModelToMesh(model, BFProjectionClipper::kMarked, true, false, mesh));

    const BFRef<BFPolygonalModelBase> decal = clipper.ProjectModel(model, BFProjectionClipper::kSolid, 0);
    ASSERT_TRUE(decal);
    EXPECT_TRUE(decal->HasSoundIndices());
    EXPECT_NEAR(decal->GetLocalBox().min.z, 1, 1e-4); // in the model's space
    const BFTriangle face = decal->GetTriangle(0, 0);
    EXPECT_GT((face.b - face.a).Cross(face.c - face.a).z, 0); // faces up like the side below it
    // From here the projector looks down, away from the cube.
    projector.SetPosition({0, 0, -50});
    projector.UpdateTransform();
    EXPECT_FALSE(clipper.ProjectModel(model, BFProjectionClipper::kSolid, 0));

    const std::uint32_t count = clipper.CountProjectedVertices(decal->GetPart(0), {});
    EXPECT_EQ(count, 0u);
}

TEST_F(ProjectionClipperTest, DropsTrianglesBeyondTheLimits)
{
    projector.mClips = false;
    // Unclipped triangles take 3 vertices each, so 4000 of them reach both limits at once, with
    // 12000 vertices.
    const std::vector<BFTriangle> floors(BFProjectionClipper::kMostFaces + 1, kFloor);
    EXPECT_TRUE(clipper.ProjectTrianglesToMesh(floors, {}, false, mesh));
    EXPECT_EQ(mesh.indices.size(), 3 * BFProjectionClipper::kMostFaces);
    for (int i = 0; i < 9; ++i) {
        clipper.ProjectTrianglesToMesh(floors, {}, false, mesh);
    }
    // Five calls give 60000 vertices. A sixth would make 72000, more than 65536, so it and the
    // later ones add nothing.
    EXPECT_EQ(mesh.vertices.size(), 5 * BFProjectionClipper::kMostVertices); // limited by 16-bit indices
}
