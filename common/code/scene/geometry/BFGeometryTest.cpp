/*
 * Tests geometry channels, their binary form, and the meshes built on them for grids and
 * particles. The first tests cover colours, texture sets and sharing on single pieces of geometry.
 * The round trip then writes particles to memory and reads them back, both intact and after
 * damage. The last two check the exact vertices and strip indices of small grids, and what a
 * particle mesh hands to a test renderer.
 */
#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/geometry/BFDynamicMesh.h"
#include "common/code/scene/geometry/BFPolygonalGeometry.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gmock/gmock.h>
#include <sstream>

using testing::Each;
using testing::ElementsAre;

TEST(BFGeometry, PacksColours)
{
    // Components are limited to 0 to 1 and rounded: 0.5 * 255 = 127.5 becomes 0x80, 1.5 becomes
    // 0xFF and -0.2 becomes 0.
    const struct {
        BFColor colour;
        std::uint32_t packed;
    } kCases[] = {
        {{1, 0.5f, 0, 1}, 0xFFFF8000},
        {{1.5f, -0.2f, 0.5f, 1}, 0xFFFF0080},
        {{0, 0, 1, 0.5f}, 0x800000FF},
    };
    const auto material = BFRef<TestMaterial>::Take(new TestMaterial);
    BFPolygonalGeometry geometry(2, 0, 0);
    geometry.SetMaterial(material.Get());
    for (const auto& c : kCases) {
        geometry.SetColor(c.colour);
        EXPECT_THAT(geometry.Get<kPackedColours>(), Each(c.packed));
        // Spoils one of the two packed colours, so the next check passes only if
        // UpdateVertexColours rebuilds it from the unpacked ones.
        geometry.Get<kPackedColours>()[1] = 0;
        geometry.UpdateVertexColours();
        EXPECT_THAT(geometry.Get<kPackedColours>(), Each(c.packed));
    }
    // The last case left 0x800000FF, of which only the alpha may change.
    geometry.SetAlpha(1);
    EXPECT_THAT(geometry.Get<kPackedColours>(), Each(0xFF0000FF));
    material->mHasDarkmap = true; // contains all lighting
    geometry.UpdateVertexColours();
    EXPECT_THAT(geometry.Get<kPackedColours>(), Each(0xFFFFFFFF));
}

TEST(BFGeometry, HoldsTextureSets)
{
    BFDynamicGeometry geometry;
    geometry.SetVertexCount(4);
    geometry.SetTextureSetCount(3);
    // Vertex 3 and set 2 are the last valid ones of four vertices and three sets, so the next call
    // is just one set too far.
    geometry.SetVertexUV(3, {1, 2}, 2);
    geometry.SetVertexUV(3, {1, 2}, 3); // no such set
    EXPECT_EQ(geometry.Get<kTextureSets>()[2][3], BFVector2(1, 2));
    // A new vertex must lengthen the existing sets too; set 1 is one that was never written to.
    geometry.SetVertexCount(5);
    EXPECT_EQ(geometry.Get<kTextureSets>()[1].size(), 5u);
    geometry.SetTextureSetCount(0);
    EXPECT_FALSE(geometry.HasChannel(kTextureSets));
}

TEST(BFGeometry, CopySharesRequestedChannels)
{
    BFPolygonalGeometry source(2, 0, 0);
    // Only the bit for normals is set, so the copy gets its own colours.
    const BFRef<BFGeometry> copy = source.Copy(1u << kNormals);
    EXPECT_NE(copy->GetSerial(), source.GetSerial());
    // The source changes after the copy was made. The new normal and its revision must show in the
    // copy, while the new colour must not.
    source.Get<kNormals>()[0] = {1, 0, 0};
    source.MarkChanged(kNormals);
    source.SetColor({0, 0, 0, 1});
    EXPECT_EQ(copy->Get<kNormals>()[0], BFVector3(1, 0, 0));
    EXPECT_EQ(copy->GetRevision(kNormals), source.GetRevision(kNormals));
    EXPECT_NE(copy->Get<kPackedColours>()[0], source.Get<kPackedColours>()[0]);
    // Neither geometry has this channel, and a missing channel reports revision 0.
    EXPECT_EQ(copy->GetRevision(kFirstWords), 0u);
}

TEST(BFGeometry, SurvivesABinaryRoundTrip)
{
    BFParticleGeometry particles(1);
    particles.SetVertexCount(3);
    // Fewer than the three particles, so that the draw count and the vertex count can't be
    // confused after reading.
    particles.mDrawCount = 2;
    particles.Get<kParticleRotations>()[2].r0 = {0, 1, 0};
    std::stringstream stream;
    ASSERT_TRUE(particles.WriteBinary(stream));
    const std::string bytes = stream.str();

    BFParticleGeometry read;
    ASSERT_TRUE(read.ReadBinary(stream));
    EXPECT_EQ(read.GetForm(), 1u);
    EXPECT_EQ(read.mDrawCount, 2u);
    EXPECT_FALSE(read.HasChannel(kParticleSpins)); // only used by the default form
    EXPECT_EQ(read.Get<kParticleRotations>()[2].r0, BFVector3(0, 1, 0));

    // Tries prefixes of 0, 7, 14 and so on bytes, all shorter than the whole. Each must be
    // refused, wherever the cut falls.
    for (std::size_t size = 0; size < bytes.size(); size += 7) { // truncated file
        std::istringstream cut(bytes.substr(0, size));
        EXPECT_FALSE(BFParticleGeometry().ReadBinary(cut)) << size;
    }
    // The low byte of the draw count lies 18 bytes before the end. Putting 4 there exceeds the
    // three particles. A change to what is written after it must adjust this offset.
    const std::size_t drawCount = bytes.size() - 18;
    std::istringstream damaged(bytes.substr(0, drawCount) + '\x04' + bytes.substr(drawCount + 1));
    EXPECT_FALSE(BFParticleGeometry().ReadBinary(damaged)); // more to draw than there are particles

    particles.RemoveChannel(kParticleSizes); // required by its form
    std::stringstream incomplete;
    // Writing doesn't check for required channels, so the refusal has to come from the reader.
    ASSERT_TRUE(particles.WriteBinary(incomplete));
    EXPECT_FALSE(BFParticleGeometry().ReadBinary(incomplete));

    BFTriParticleGeometry splinters(6, 1);
    splinters.mDrawCount = 2;
    std::stringstream tooMany;
    ASSERT_TRUE(splinters.WriteBinary(tooMany));
    EXPECT_FALSE(BFTriParticleGeometry().ReadBinary(tooMany));
}

TEST(BFDynamicMesh, BuildsGrids)
{
    const BFDynamicMesh::TextureArea whole[1];
    BFDynamicMesh quads;
    // Two cells side by side fill the unit square. A quad is stored as two opposite corners, so
    // four vertices are enough: (0, 0) with (0.5, 1), then (0.5, 0) with (1, 1).
    quads.BuildGrid({0, 0}, {1, 1}, 2, 1, whole);
    EXPECT_THAT(quads.GetSubMesh(0)->Get<kPositions>(),
                ElementsAre(BFVector3(0, 0, 0.01f), BFVector3(0.5f, 1, 0.01f), BFVector3(0.5f, 0, 0.01f),
                            BFVector3(1, 1, 0.01f)));
    EXPECT_THAT(quads.GetSubMesh(0)->Get<kTextureSets>()[0],
                ElementsAre(BFVector2(0, 0), BFVector2(0.5f, 1), BFVector2(0.5f, 0), BFVector2(1, 1)));
    EXPECT_THAT(quads.GetSubMesh(0)->Get<kPackedColours>(), Each(0xFFFFFFFF));

    BFDynamicMeshEx strip;
    // Here the cells share vertices: three columns of two make six. The empty list of texture
    // areas leaves out the texture sets.
    strip.BuildStripGrid({0, 0}, {1, 1}, 2, 1, {});
    EXPECT_EQ(strip.GetSubMesh(0)->GetVertexCount(), 6u);
    EXPECT_FALSE(strip.GetSubMesh(0)->HasChannel(kTextureSets));
    // The cells are 0 2 1 3 and 2 4 3 5. The repeated 3 and 2 between them add triangles without
    // area, which join both into one strip of 4 + 2 + 4 = 10 indices.
    EXPECT_THAT(strip.GetSubMesh(0)->Get<kStripIndices>(), ElementsAre(0, 2, 1, 3, 3, 2, 2, 4, 3, 5));
    EXPECT_THAT(strip.GetSubMesh(0)->Get<kStripLengths>(), ElementsAre(10));
}

TEST(BFParticleMesh, ParticlesIgnoreTheNodesTransform)
{
    TestRenderer renderer;
    BFCamera camera;
    // With culling off, an empty result can only come from the draw count.
    camera.mCulling = false;
    BFParticleMesh mesh;
    mesh.AddSubMesh(mesh.NewGeometry());
    mesh.SetPosition({5, 0, 0});
    mesh.UpdateTransform();
    mesh.Draw(camera, 2);
    EXPECT_TRUE(renderer.mDrawn.empty()); // no live particles
    mesh.SetDrawCount(1);
    mesh.Draw(camera, 2);
    // The drawing is expected with a default transform although the node stands at x = 5, which
    // its world transform must still report.
    EXPECT_THAT(renderer.mDrawn, ElementsAre(TestDrawing{mesh.GetSubMesh(0), false, {}, 0}));
    EXPECT_EQ(mesh.GetWorld().position, BFVector3(5, 0, 0));
}
