#include "common/code/simcore/HavokReader.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/records/TestLog.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::HasSubstr;

TEST(HavokReader, ReadsBackWrittenRecordsWithScaledLengths)
{
    std::stringstream file;
    HavokWriter writer(file);
    writer.Write(PhysBox({0.5f, 1, 2}));
    writer.Write(PhysCapsule({0, 0, 1}, {0, 0, 3}, 0.25f));
    PhysBodyInfo written;
    written.position = {1, 2, 3};
    written.mass = 4;
    written.friction = 0.9f;
    written.angularDamping = 0.2f;
    written.motion = PhysMotion::BoxInertia;
    const auto start = file.tellp();
    writer.WriteRigidBody(written);
    EXPECT_EQ(file.tellp() - start, 162);
    PhysRagdollInfo ragdoll{};
    ragdoll.pivotInA = {0, 0, 1};
    ragdoll.twistInB = {1, 0, 0};
    ragdoll.limits = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f};
    writer.Write(HavokConstraint{ragdoll});
    PhysHingeInfo hinge;
    hinge.axleInA = {0, 0, 1};
    hinge.perpInA = {1, 0, 0};
    hinge.maxAngle = 1.5f;
    writer.Write(HavokConstraint{hinge});

    HavokReader reader(file);
    BFRef<PhysShape> box, capsule;
    ASSERT_TRUE(reader.Read(box, 2) && reader.Read(capsule, 2));
    EXPECT_EQ(static_cast<PhysBox&>(*box).GetHalf(), (BFVector3{1, 2, 4}));
    EXPECT_EQ(static_cast<PhysCapsule&>(*capsule).GetPointB(), (BFVector3{0, 0, 6}));
    EXPECT_EQ(static_cast<PhysCapsule&>(*capsule).GetRadius(), 0.5f);
    PhysBodyInfo body;
    ASSERT_TRUE(reader.ReadRigidBody(body, box.Get(), 2));
    EXPECT_EQ(body.position, (BFVector3{2, 4, 6}));
    EXPECT_EQ(body.mass, 8);
    EXPECT_EQ(body.friction, 0.5f) << "the file's value is ignored";
    EXPECT_EQ(body.angularDamping, 0.2f);
    EXPECT_EQ(body.motion, PhysMotion::BoxInertia);
    HavokConstraint joint;
    ASSERT_TRUE(reader.Read(joint, 2));
    EXPECT_EQ(std::get<PhysRagdollInfo>(joint.mForm).pivotInA, (BFVector3{0, 0, 2}));
    EXPECT_EQ(std::get<PhysRagdollInfo>(joint.mForm).twistInB, (BFVector3{1, 0, 0}));
    EXPECT_EQ(std::get<PhysRagdollInfo>(joint.mForm).limits, ragdoll.limits);
    ASSERT_TRUE(reader.Read(joint, 2));
    EXPECT_EQ(std::get<PhysHingeInfo>(joint.mForm).maxAngle, 1.5f);
}

TEST(HavokReader, RejectsUnknownKinds)
{
    TestLog log;
    std::stringstream file;
    WriteBytes(file, std::int32_t(4));
    WriteBytes(file, std::int32_t(5));
    WriteBytes(file, std::int32_t(0));
    HavokReader reader(file);
    BFRef<PhysShape> shape;
    EXPECT_FALSE(reader.Read(shape, 1));
    EXPECT_FALSE(shape);
    EXPECT_THAT(TestLog::Take(), HasSubstr("Unknown shape type"));
    HavokConstraint joint;
    EXPECT_FALSE(reader.Read(joint, 1));
    EXPECT_THAT(TestLog::Take(), HasSubstr("Unknown constraint type"));
}

} // namespace
