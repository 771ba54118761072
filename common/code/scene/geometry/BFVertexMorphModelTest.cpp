#include "common/code/scene/geometry/BFVertexMorphModel.h"

#include "common/code/core/BFBinaryStream.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

// Reads a record with one target, which moves one vertex along x and another along y.
BFMorphBuffer ReadBuffer(std::uint16_t firstVertex)
{
    std::stringstream stream;
    WriteBytes(stream, std::array<std::uint32_t, 2>{0, 1});
    BFString("wave").WriteBin(stream);
    WriteBytes(stream, std::array<std::uint16_t, 3>{2, firstVertex, 1});
    WriteBytes(stream, std::array{MorphDelta{4096, 0, 0}, MorphDelta{0, -8192, 0}});
    WriteBytes(stream, std::array<std::uint16_t, 3>{2, 1, firstVertex});
    BFMorphBuffer buffer;
    EXPECT_TRUE(buffer.ReadRecord(stream));
    return buffer;
}

std::shared_ptr<MorphMotion> MakeMotion(LoopMode loop)
{
    auto motion = std::make_shared<MorphMotion>();
    motion->curves = {MorphCurve(MorphCurve::kLinear, {{0, 0, 0, 0}, {10, 0, 0, 1}}), MorphCurve()};
    motion->curves[0].mTargetIndex = 0;
    motion->curves[0].mLoop = loop;
    return motion;
}

} // namespace

TEST(BFVertexMorphModel, MovesItsVertices)
{
    const struct {
        LoopMode loop;
        float time, weight, moved;
    } kCases[] = {
        {LoopMode::Loop, 25, 1, 0.5f}, {LoopMode::PingPong, 15, 1, 0.5f},  {LoopMode::PingPong, 8, 1, 0.8f},
        {LoopMode::Once, 99, 1, 1},    {LoopMode::Once, 99, 0.25f, 0.25f}, {LoopMode::Once, -1, 1, 0},
    };
    for (const auto& c : kCases) {
        BFVertexMorphModel model;
        model.BuildCube(1);
        ASSERT_TRUE(model.FinishMorphSetup(ReadBuffer(7)));
        model.Update(1); // no effect without a motion
        model.SetMorphMotion(MakeMotion(c.loop));
        model.SetSkinnedModelPair(c.weight, 1);
        model.Update(3);
        const std::uint32_t before = model.GetVertexPool()->revision.GetNumber();
        model.Update(c.time);
        EXPECT_NE(model.GetVertexPool()->revision.GetNumber(), before);
        EXPECT_NEAR(model.GetPositions()[7].x, 1 + c.moved, 1e-3) << c.time;
        EXPECT_NEAR(model.GetPositions()[1].y, -1 - 2 * c.moved, 1e-3) << c.time;
        EXPECT_EQ(model.GetPositions()[0], BFVector3(-1, -1, -1));
    }
}

TEST(BFVertexMorphModel, CopiesHaveTheirOwnTime)
{
    BFVertexMorphModel model;
    model.BuildCube(1);
    ASSERT_TRUE(model.FinishMorphSetup(ReadBuffer(7)));
    model.SetMorphMotion(MakeMotion(LoopMode::Once));
    const BFRef<BFGeometryNode> node = model.Clone(BFGeometryNode::kShareAll & ~(1u << kPoolLink));
    auto& copy = static_cast<BFVertexMorphModel&>(*node);
    copy.mTiming.speed = 2;
    model.Update(2);
    copy.Update(2);
    EXPECT_NEAR(model.GetPositions()[7].x, 1.2f, 1e-3);
    EXPECT_NEAR(copy.GetPositions()[7].x, 1.4f, 1e-3);
}

TEST(BFVertexMorphModel, RejectsTargetsOfOtherModels)
{
    BFVertexMorphModel model;
    model.BuildCube(1);
    EXPECT_FALSE(model.FinishMorphSetup(ReadBuffer(8)));
    model.SetMorphMotion(MakeMotion(LoopMode::Once));
    model.Update(5);
    EXPECT_EQ(model.GetPositions()[7], BFVector3(1, 1, 1));
}
