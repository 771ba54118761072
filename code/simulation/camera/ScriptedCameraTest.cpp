#include "code/simulation/camera/ScriptedCamera.h"

#include "code/data/PathSteps.h"
#include "code/script/TestScript.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/TestHuman.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

namespace {

class ScriptedCameraTest : public testing::Test {
protected:
    ScriptedCameraTest()
    {
        EXPECT_TRUE(LoadTestScript(
            AssembleTestScript("block 1 CameraPathComplete \n call CinematicPostProcess \n end")));
    }
    ~ScriptedCameraTest() override
    {
        OzeScriptMgr::Destroy();
        OzeDisplayMgr::Destroy();
    }
    // Each section takes one second.
    template <class Path> void Play(const std::vector<BFVector3>& points)
    {
        auto path = std::make_unique<Path>();
        for (const BFVector3& place : points) {
            CameraPathPoint point;
            point.mPos = place;
            path->AppendPoint(point);
        }
        if constexpr (std::is_same_v<Path, CameraPathSplineStep>) {
            if (points.size() > 1) {
                path->mSpline.SetPoint(1, points[0]); // the first handle lies on its point
            }
        }
        mPlans.push_back(std::make_unique<SetupFilePlanEntry>());
        mPlans.back()->AppendStep(std::move(path));
        mScript.Play(*mPlans.back());
    }
    bool Live(float seconds) // returns whether a path has ended
    {
        constexpr float kFrame = 0.01f;
        TestListener ends({kMsgCinematicEnd});
        for (float time = 0; time < seconds; time += kFrame) {
            mScript.Update(mCamera, kFrame);
        }
        OzeScriptMgr::Get()->RunPendingTriggers();
        return !ends.Take().empty();
    }
    float GetDistance(const BFVector3& point) const
    {
        return BFVector3::Distance(mCamera.GetPosition(), point);
    }

    const BFVector3 mStart = {2, 2, 3}, mMiddle = {6, 2, 3}, mEnd = {10, 2, 3};
    const TestHuman mHuman;
    OzeDisplayMgr& mDisplay = *OzeDisplayMgr::Create();
    OzeScriptMgr& mScripts = *OzeScriptMgr::Create();
    SimCamera mCamera{0};
    std::vector<std::unique_ptr<SetupFilePlanEntry>> mPlans;
    ScriptedCamera mScript;
};

TEST_F(ScriptedCameraTest, PathsTakeTheirSpecifiedTime)
{
    constexpr float kNear = 0.15f;
    const struct {
        const char* name;
        std::vector<BFVector3> points;
        BFVector3 half;
    } kCases[] = {
        {"there", {mStart, mEnd}, mMiddle},
        {"to and fro", {mStart, mEnd, mStart}, mEnd},
        {"it only turns", {mStart, mStart}, mStart},
    };
    for (const auto& c : kCases) {
        for (const bool isCurve : {false, true}) {
            SCOPED_TRACE(std::string(c.name) + (isCurve ? " in a curve" : ""));
            isCurve ? Play<CameraPathSplineStep>(c.points) : Play<CameraPathStep>(c.points);
            const float half = float(c.points.size() - 1) / 2;
            EXPECT_FALSE(Live(half));
            EXPECT_LT(GetDistance(c.half), kNear);
            EXPECT_TRUE(Live(half + 0.1f));
            EXPECT_EQ(mCamera.GetPosition(), c.points.back());
        }
    }
}

TEST_F(ScriptedCameraTest, PathWithOnePointIsShownAtOnce)
{
    Play<CameraPathStep>({mEnd});
    EXPECT_TRUE(Live(0.01f));
    EXPECT_EQ(mCamera.GetPosition(), mEnd);
    Play<CameraPathSplineStep>({mStart});
    EXPECT_TRUE(Live(0.01f));
    EXPECT_EQ(mCamera.GetPosition(), mStart);
}

TEST_F(ScriptedCameraTest, CurveDoesNotCancelARunningLine)
{
    Play<CameraPathStep>({mStart, mMiddle, mEnd});
    Play<CameraPathSplineStep>({mEnd, mStart});
    EXPECT_TRUE(Live(1.1f));
    EXPECT_TRUE(Live(1));
    EXPECT_EQ(mCamera.GetPosition(), mEnd);
}

} // namespace
