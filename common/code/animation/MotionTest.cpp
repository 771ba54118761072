#include "common/code/animation/Motion.h"
#include "common/code/animation/MotionLoader.h"
#include "common/code/core/BFBinaryStream.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

struct Owner : MotionEventContext {
    mutable std::vector<std::uint16_t> heard;
};
struct TestEvent : MotionEvent {
    void Fire(MotionEventContext& owner, const MotionState&) const override
    {
        static_cast<Owner&>(owner).heard.push_back(mFrame);
    }
};
struct TestEvents : MotionEventMaker {
    std::unique_ptr<MotionEvent> Create(std::uint16_t, const BFString& entry) const override
    {
        return entry == "known" ? std::make_unique<TestEvent>() : nullptr;
    }
};

// One bone that moves by 1 in each of the first 20 frames and by 2 in the others.
std::unique_ptr<DisplacementMotion> MakeMotion()
{
    auto motion = std::make_unique<DisplacementMotion>();
    motion->mName = "walk";
    motion->mId = 5;
    motion->mFrameCount = 31;
    motion->mKeys = {{0, 10}, {10, 10}, {20, 10}, {30, 1}};
    motion->mRotations.resize(4);
    motion->mRotations[1].SetFromAxisAngle({0, 0, 1}, 1);
    motion->mChannelWeights = {0.5f};
    motion->SetKeyDisplacements({{1, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    for (const std::uint16_t frame : std::array<std::uint16_t, 3>{1, 12, 30}) {
        motion->mEvents.push_back(std::make_unique<TestEvent>());
        motion->mEvents.back()->mFrame = frame;
    }
    return motion;
}

struct Play {
    const char* name;
    MotionBlendRequest request;
    std::vector<float> steps;
    float frame;
    std::vector<std::uint16_t> events;
};
const Play kPlays[] = {
    {"stays at its end", {.startFrame = 10}, {50, 50}, 30, {12, 30}},
    {"begins anew", {.startFrame = 29, .loops = true}, {3}, 2, {30, 1}},
    {"goes back", {.startFrame = 15, .isForward = false}, {5, 20}, 0, {12, 1}},
    {"goes back and round", {.startFrame = 2, .loops = true, .isForward = false}, {4}, 28, {1, 30}},
    {"stops on its way", {.stopFrame = 14}, {8, 8, 8}, 14, {1, 12}},
    {"cannot stop behind its start", {.stopFrame = 5, .startFrame = 10}, {50}, 30, {12, 30}},
    {"three rounds",
     {.loopCount = 3, .loops = true, .countsLoops = true},
     {30, 30, 30, 30},
     30,
     {1, 12, 30, 1, 12, 30, 1, 12, 30}},
    {"one round is none", {.loopCount = 1, .loops = true, .countsLoops = true}, {50}, 30, {1, 12, 30}},
    {"twice as fast", {.speed = 2}, {5}, 10, {1}},
};

TEST(Motion, FollowsItsBlendRequest)
{
    const auto motion = MakeMotion();
    for (const Play& play : kPlays) {
        SCOPED_TRACE(play.name);
        Owner owner;
        MotionState state;
        state.Set(state.kStartPending);
        state.SetFromRequest(play.request);
        for (const float step : play.steps) {
            motion->Advance(step, state, &owner);
        }
        EXPECT_FLOAT_EQ(state.frame, play.frame);
        EXPECT_EQ(owner.heard, play.events);
    }
}

TEST(Motion, RootVelocityRespectsTheAxisMask)
{
    const auto motion = MakeMotion();
    MotionState state;
    state.Set(state.kStartPending);
    state.SetFromRequest({.startFrame = 15, .axisMask = 1});
    motion->Advance(10, state, nullptr); // half of the frames are in the faster part
    EXPECT_EQ(motion->GetRootVelocity(state, 2), BFVector3(3, 0, 0));
    BFVector3 place;
    EXPECT_TRUE(motion->GetChannelTranslation(place, state, 0));
    EXPECT_EQ(place, BFVector3());
    state.axisMask = 0;
    EXPECT_TRUE(motion->GetChannelTranslation(place, state, 0));
    EXPECT_EQ(place, BFVector3(30, 0, 0));
    EXPECT_EQ(motion->GetRootVelocity(state, 2), BFVector3());
}

std::string MakeSet(int count)
{
    std::ostringstream out;
    WriteBytes(out, Motion::kFileVersion);
    WriteBytes(out, count);
    for (int i = 0; i < count; ++i) {
        WriteBytes(out, std::uint32_t(Motion::kDisplacement));
        WriteBytes(out, std::uint16_t(2));
        for (const char* const event : {"known", "unknown"}) {
            WriteBytes(out, std::uint16_t(7));
            BFString(event).WriteBin(out);
        }
        WriteBytes(out, std::uint32_t(0x50));
        const auto motion = MakeMotion();
        motion->mId = std::uint16_t(i + 3);
        motion->WriteBin(out);
    }
    return out.str();
}

TEST(MotionLoader, ReadsBackAWrittenSet)
{
    MotionTable table(10);
    std::istringstream in(MakeSet(1));
    const TestEvents events;
    ASSERT_TRUE(MotionLoader::ReadMotionSet(in, table, &events));
    ASSERT_TRUE(table[3]);
    const Motion& motion = *table[3];
    EXPECT_EQ(motion.mName, "walk");
    EXPECT_EQ(motion.mEventMask, 0x50u);
    ASSERT_EQ(motion.mEvents.size(), 1u); // the other event's name is unknown
    EXPECT_EQ(motion.mEvents[0]->mFrame, 7);
    EXPECT_EQ(motion.mKeys.size(), 4u);
    EXPECT_FLOAT_EQ(motion.mRotations[1].z, MakeMotion()->mRotations[1].z);
    EXPECT_EQ(static_cast<const DisplacementMotion&>(motion).GetTotalDisplacement(1), BFVector3(40, 0, 0));
}

TEST(MotionLoader, DropsIncompleteMotions)
{
    const std::string whole = MakeSet(2);
    for (const std::size_t length : {whole.size() - 1, whole.size() * 3 / 4, whole.size() / 2 + 20}) {
        MotionTable table(10);
        std::istringstream in(whole.substr(0, length));
        MotionLoader::ReadMotionSet(in, table, nullptr);
        EXPECT_TRUE(table[3]) << length;
        EXPECT_FALSE(table[4]) << length;
    }
    MotionTable small(4); // too small for the second motion
    std::istringstream in(whole);
    EXPECT_TRUE(MotionLoader::ReadMotionSet(in, small, nullptr));
    EXPECT_TRUE(small[3]);
}

} // namespace
