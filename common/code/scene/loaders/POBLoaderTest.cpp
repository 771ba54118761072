#include "common/code/scene/loaders/POBLoader.h"

#include "common/code/animation/BFAnimatedXform.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/loaders/ANMLoader.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/loaders/BFMorphMotionReader.h"
#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/scene/view/TestRenderer.h"
#include "platform/os/TestFolder.h"
#include "tools/makedata/Bytes.h"

#include <gmock/gmock.h>

namespace {

constexpr std::uint32_t kReference = 46, kGroup = 47, kEmitter = 51, kRetired = 52, kOpaque = 63;

std::string MakeGroup(const BFString& name, const std::vector<std::string>& children,
                      const std::string& rest = {}, std::uint32_t kind = kGroup)
{
    std::string body = Bytes(BFString(), std::array<float, 12>{2, 0, 0, 0, 2, 0, 0, 0, 2, 1, 2, 3},
                             std::uint32_t(children.size()));
    for (const std::string& child : children) {
        body += child;
    }
    return Chunk(kind, 1, name, body + rest);
}

std::string MakeReference(const BFString& model, bool isShared)
{
    return Chunk(kReference, 1, model, Bytes(std::uint8_t(isShared)));
}

TEST(POBLoader, ReadsTreesOfNodes)
{
    TestLog log;
    const BFRef<BFModelNode> chair = BFModelManager::Get().CreateModel(BFModelNode::kIndexed);
    chair->SetName("chair");
    BFModelManager::Get().AddModel(*chair);
    const std::string broken = MakeGroup("broken", {}, Bytes(std::uint8_t(0)));
    const std::string smoke = Chunk(kEmitter, 2, "smoke", std::string(293, '\0')); // without particles
    const std::string tree = MakeGroup(
        "root",
        {MakeReference("chair", true), Chunk(99, 1, "odd", "1234"), Chunk(kRetired, 1, "old", "12") + "12345",
         MakeReference("chair", false), MakeGroup("leg", {}, Bytes(std::uint8_t(1), broken)), smoke},
        Bytes(std::uint8_t(0)));
    std::istringstream in(tree + "end");
    const BFRef<BFGroupNode> root = POBLoader().LoadNode(in, 6, {}, 0, nullptr);
    ASSERT_TRUE(root);
    EXPECT_THAT(TestLog::Take(), testing::EndsWith("] Unsupported object found: odd\n"));
    EXPECT_EQ(in.str().substr(std::size_t(in.tellg())), "end");
    ASSERT_EQ(root->GetChildren().size(), 4u);
    EXPECT_EQ(root->GetChildren()[0].Get(), chair.Get());
    EXPECT_TRUE(chair->IsShared());
    EXPECT_NE(root->GetChildren()[1].Get(), chair.Get());
    EXPECT_EQ(root->GetLocal().scale, 2);
    EXPECT_EQ(root->GetLocal().position, BFVector3(1, 2, 3));
    EXPECT_EQ(root->FindFirstEmitter(false), root->GetChildren()[3].Get());
    const BFGroupNode* leg = root->GetChildren()[2]->AsGroup();
    ASSERT_TRUE(leg->GetAttachedNode());
    EXPECT_EQ(leg->GetAttachedNode()->GetName(), "broken");
    EXPECT_EQ(leg->GetAttachedNode()->GetParent(), root.Get());

    in.str(MakeGroup("plain", {}) + "end"); // before version 6 there is no flag after the children
    EXPECT_TRUE(POBLoader().LoadNode(in, 5, {}, 0, nullptr));
    EXPECT_EQ(in.str().substr(std::size_t(in.tellg())), "end");
}

TEST(POBLoader, SharedModelIsPlacedInEachOfItsGroups)
{
    const BFRef<BFModelNode> crate = BFModelManager::Get().CreateModel(BFModelNode::kIndexed);
    crate->SetName("crate");
    BFModelManager::Get().AddModel(*crate);
    std::vector<BFRef<BFGroupNode>> groups;
    for (const bool isShared : {false, true, false}) {
        std::istringstream in(MakeGroup("pile", {MakeReference("crate", isShared)}));
        groups.push_back(POBLoader().LoadNode(in, 5, {}, 0, nullptr));
        groups.back()->SetPosition({10.0f * float(groups.size()), 0, 0});
        groups.back()->UpdateTransform();
        for (const BFRef<BFGroupNode>& group : groups) {
            EXPECT_EQ(group->FindFirstModel(true)->GetWorld().position, group->GetWorld().position);
        }
    }
}

TEST(POBLoader, OpaqueGroupDisablesBlendingInItsModel)
{
    TestRenderer renderer;
    const BFRef<BFModelNode> glass = BFModelManager::Get().CreateModel(BFModelNode::kIndexed);
    glass->SetName("glass");
    BFModelManager::Get().AddModel(*glass);
    static_cast<BFPolygonalModelBase&>(*glass).BuildCube(1);
    BFPCMaterialDescEx desc;
    desc.SetState(desc.kBlends, true);
    glass->GetSubMesh(0)->SetMaterial(renderer.FindOrCreateMaterial(desc).Get());
    std::istringstream in(MakeGroup("window", {MakeReference("glass", true)}, {}, kOpaque));
    ASSERT_TRUE(POBLoader().LoadNode(in, 5, {}, 0, nullptr));
    EXPECT_FALSE(glass->GetSubMesh(0)->GetMaterial()->Has(BFPCPrimitive::kBlends));
}

TEST(ANMLoader, ReplacesTheTracksOfNodes)
{
    TestFolder folder;
    TestLog log;
    std::ostringstream settings;
    BFAnimatedXform().WriteSettings(settings);
    const auto makeTrack = [&](const BFString& node) { // moves the node along the x axis
        return Chunk(0, 2, node, settings.str() + Bytes(1u, 1u, 3u, 0u, 0.5f, BFVector3(7, 0, 0), 0u));
    };
    TestFolder::Write("data/open.anm",
                      Bytes(BFString("BeginANM1.0"), 0u, 0u, 2u, makeTrack("door"), makeTrack("hatch")));
    BFFileSystem::Get().BuildRoots("data/");
    BFGroupNode root;
    const auto door = BFRef<BFAnimatedXform>::Take(new BFAnimatedXform);
    door->SetName("Door_Left");
    root.AddChild(door);
    EXPECT_FALSE(ANMLoader::Load("open.anm", root));
    EXPECT_THAT(TestLog::Take(), testing::EndsWith("] Couldn't find animation node [hatch]\n"));
    door->Update(1);
    EXPECT_EQ(door->GetLocal().position, BFVector3(7, 0, 0));
}

TEST(BFMorphMotionReader, NamesTheMotionAfterItsFile)
{
    TestFolder folder;
    TestFolder::Write("face/blink.mtm", Bytes(std::uint16_t(1), std::uint8_t(2), std::uint16_t(1), 0u, 1u,
                                              std::uint8_t(3), 1u, std::array{0.5f, 1.0f}));
    const std::shared_ptr<MorphMotion> motion = BFMorphMotionReader::Load("face/blink.mtm", 9, false);
    ASSERT_TRUE(motion);
    EXPECT_EQ(motion->name, "blink");
    EXPECT_EQ(motion->id, 9);
    ASSERT_EQ(motion->curves.size(), 1u);
    EXPECT_EQ(motion->curves[0].mTargetIndex, 3);
    EXPECT_FALSE(BFMorphMotionReader::Load("face/wink.mtm", 9, false));
}

} // namespace
