#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/loaders/BFQOBLoader.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

class BFModelManagerTest : public testing::Test {
protected:
    BFModelManagerTest()
    {
        std::filesystem::create_directory("data");
        std::filesystem::copy(GetProgramFolder() + "data/model", "data/model",
                              std::filesystem::copy_options::recursive);
        BFFileSystem::Get().BuildRoots("data/");
    }

    TestFolder mFolder;
    TestLog mLog;
    BFModelManager& mCache = BFModelManager::Get();
};

TEST_F(BFModelManagerTest, LoadsEachFileOnlyOnce)
{
    BFRef<BFModelNode> first = mCache.GetSharedModel("model/frag.qob", {});
    ASSERT_TRUE(first);
    EXPECT_EQ(mCache.GetSharedModel("FRAG.QOB", {}), first);
    EXPECT_EQ(mCache.FindModel("Frag.qob"), first.Get());
    const BFRef<BFModelNode> copy = mCache.GetModelInstance("frag.qob", {}, BFGeometryNode::kShareAll);
    EXPECT_NE(copy, first);
    EXPECT_EQ(copy->GetName(), "frag.qob");
    first = {};
    EXPECT_EQ(mCache.FindModel("frag.qob"), nullptr); // copies aren't cached
    EXPECT_EQ(TestLog::Take(), "");
}

TEST_F(BFModelManagerTest, FirstInstanceIsTheCachedModelItself)
{
    const BFRef<BFModelNode> model = mCache.CreateModel(BFModelNode::kStripped);
    EXPECT_EQ(model->GetName(), "no name");
    model->SetName("Chair");
    mCache.AddModel(*model);
    EXPECT_EQ(mCache.GetModelInstance("chair", {}, 0), model);
    EXPECT_NE(mCache.GetModelInstance("chair", {}, 0), model);
}

TEST_F(BFModelManagerTest, ReportsLoadErrorsAndLeftoverModels)
{
    EXPECT_FALSE(mCache.LoadModel("frag.Qob", {}));
    EXPECT_EQ(TestLog::Take(), "[ERROR | BFModelManager::LoadModel | 360] tried to load file with invalid "
                               "extension. File 'frag.Qob'\n");
    EXPECT_FALSE(mCache.LoadModel("frag.mob", {}));
    EXPECT_EQ(TestLog::Take(), "");
    const BFRef<BFModelNode> model = mCache.LoadModel("frag.qob", {});
    mCache.ReleaseAllModels();
    EXPECT_EQ(TestLog::Take(),
              "[ERROR | BFModelManager::ReleaseAllModels | 557] Models not cleaned up normally...There are 1 "
              "models "
              "left in list.\n[ERROR | BFModelManager::ReleaseAllModels | 565] Model name: \n");
}

} // namespace
