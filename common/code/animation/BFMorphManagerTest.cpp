#include "common/code/animation/BFMorphManager.h"
#include "common/code/animation/CharacterLoader.h"
#include "common/code/animation/TestPeopleData.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/loaders/BFMorphMotionReader.h"

#include <list>

namespace {

// Faces of the sample data, which can blink.
class BFMorphManagerTest : public testing::Test {
protected:
    struct Face {
        Face()
        {
            BFString rootBone;
            CharacterLoader loader(1);
            loader.mSharesModels = false;
            model = loader.LoadCharacterCHR("head.chr", rootBone);
            manager.SetModels({model, model});
        }
        float GetMove(float time) // displacement of the vertex that moves most
        {
            manager.Update(time);
            float most = 0;
            for (const MorphDelta& delta : model->GetMorph()) {
                most = std::max(most, ToVector(delta).Length());
            }
            return most;
        }

        BFRef<BFSkinnedModel> model;
        BFMorphManager manager;
    };

    TestPeopleData mData;
    std::shared_ptr<const MorphMotion> mBlink = BFMorphMotionReader::Load("blink.mtm", 1, true);
};

TEST_F(BFMorphManagerTest, PlaysMotionsByPriorityAndHoldsExpressions)
{
    Face face;
    ASSERT_TRUE(mBlink && face.model);
    EXPECT_TRUE(face.manager.PlayMorphMotion(mBlink, 5, 1, 2));
    EXPECT_FALSE(face.manager.PlayMorphMotion(mBlink, 5, 3, 1));
    EXPECT_TRUE(face.manager.PlayMorphMotion(mBlink, 5, 2, 0)); // another part of the face
    float most = 0;
    for (int frame = 0; frame < 60; ++frame) {
        most = std::max(most, face.GetMove(5 + float(frame) / 60));
    }
    EXPECT_GT(most, 0.002f);
    EXPECT_EQ(face.GetMove(10), 0);

    face.manager.SetChannel(face.manager.FindTarget("Blink"), 1);
    const float closed = face.GetMove(11);
    EXPECT_GT(closed, 0.002f);
    EXPECT_EQ(face.GetMove(12), closed);
    face.manager.RemoveChannel(face.manager.FindTarget("Blink"));
    EXPECT_EQ(face.GetMove(13), 0);
}

TEST_F(BFMorphManagerTest, PlaysDamagedMotions)
{
    Face face;
    MorphMotion motion;
    motion.curves = {MorphCurve(FloatCurve::kLinear, {{9600, 0, 0, 1}, {4800, 0, 0, 1}})}; // unordered
    motion.curves[0].mTargetIndex = 0;
    EXPECT_TRUE(face.manager.PlayMorphMotion(std::make_shared<MorphMotion>(motion), 5, 1, 0));
    EXPECT_GT(face.GetMove(5.5f), 0);
    EXPECT_EQ(face.GetMove(7), 0);
}

TEST_F(BFMorphManagerTest, ReportsAMissingMotionOnce)
{
    Face face;
    const MorphMotionTable motions = {nullptr, mBlink, nullptr};
    face.manager.SetMotions(motions);
    const TestLog log;
    EXPECT_TRUE(face.manager.PlayMorphMotionById(1, 0, 2, 0));
    EXPECT_FALSE(face.manager.PlayMorphMotionById(2, 0, 4, 0));
    EXPECT_NE(TestLog::Take().find("Could not find motion 2 .\n"), std::string::npos);
    EXPECT_FALSE(face.manager.PlayMorphMotionById(2, 0, 4, 0));
    EXPECT_EQ(TestLog::Take(), "");
}

TEST_F(BFMorphManagerTest, OnlyAFewFacesSpeakAtOnce)
{
    constexpr BFMorphManager::Viseme kWord[] = {{0x70, 0}, {0x50, 80}, {0x38, 100}, {0xD0, 60}, {0x70, 0}};
    std::list<Face> faces(BFMorphManager::kMostAtOnce + 1);
    for (Face& face : faces) {
        EXPECT_TRUE(face.manager.PlayLipSync(kWord, 0, 1));
    }
    for (Face& face : faces) {
        EXPECT_EQ(face.GetMove(0.15f) > 0, &face != &faces.back());
    }

    for (Face& face : faces) { // a nearer face takes precedence over earlier ones
        face.manager.SetLOD(&face == &faces.back() ? 0 : 1);
        EXPECT_TRUE(face.manager.PlayLipSync(kWord, 0, 1));
    }
    Face& near = faces.back();
    EXPECT_GT(near.GetMove(0.15f), 0);
    near.manager.SetChannel(near.manager.FindTarget("Blink"), 0); // a new expression ends the speech
    EXPECT_EQ(near.GetMove(0.15f), 0);
}

} // namespace
