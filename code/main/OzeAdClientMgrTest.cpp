#include "code/main/OzeAdClientMgr.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/TestGameData.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "platform/os/Clock.h"

#include <gtest/gtest.h>

namespace {

// A scripted service that records its calls.
struct Service {
    std::string calls;
    int sessionStatus = AdClient::kReady;
    int zoneStatus = AdClient::kReady;
    std::uint32_t now = 0;
};
Service gService;

class ScriptedClient final : public AdClient {
public:
    void Pump() override { gService.now += 1000; }
    void Flush() override { gService.calls += "flush "; }
    int RequestSession(const std::string& name) override
    {
        gService.calls += "enter " + name + ' ';
        return 0;
    }
    int LeaveSession() override
    {
        gService.calls += "leave ";
        return 0;
    }
    int CreateSession(Handle& session) override
    {
        gService.calls += "open ";
        session = 1;
        return 0;
    }
    int PollSession(Handle, int& status) override
    {
        status = gService.sessionStatus;
        return 0;
    }
    void CancelSession(Handle) override { gService.calls += "cancel "; }
    std::string GetSessionName(Handle) const override { return "found"; }
    int CreateZone(const std::string& name, Handle& zone) override
    {
        zone = name == "yard.env" ? 4 : 0;
        return 0;
    }
    int PollZone(Handle, int& status) override
    {
        status = gService.zoneStatus;
        return 0;
    }
    int RequestTarget(const std::string&, Handle&) override { return -1; }
    int PollTarget(Handle, int&) override { return -1; }
    int ReportImpression(Handle, const Impression&) override { return -1; }
    int RequestMedia(Handle, Handle&) override { return -1; }
    int PollMedia(Handle, int&) override { return -1; }
    int DownloadMedia(Handle) override { return -1; }
    int GetMediaBytes(Handle, std::span<const std::byte>&) override { return -1; }
    int GetMediaType(Handle) const override { return 0; }
    void MarkMediaUsed(Handle) override {}
};

class OzeAdClientMgrTest : public testing::Test {
protected:
    OzeAdClientMgrTest()
    {
        gService = {};
        SetTickSource([] { return gService.now; });
        BFGameStateMgr::Get()->GetOptions()->mIsNorthAmerica = true; // whatever the system's language is
        mGame.Start();
        BFDisplayMgr::Instance();
        OzeAdClientMgr::Create()->Initialize(
            [](std::string_view, std::string_view product, int, int) -> std::unique_ptr<AdClient> {
                EXPECT_EQ(product, "corvale_tor_brimwall_pc_na");
                return std::make_unique<ScriptedClient>();
            });
        TestLog::Take();
    }
    ~OzeAdClientMgrTest() override
    {
        OzeAdClientMgr::Destroy();
        BFDisplayMgr::Destroy();
        SetTickSource(nullptr);
    }

    template <class T> std::string Tell(std::uint16_t id, T value) // returns the calls to the service
    {
        PostToLocalSlot(id, value);
        return std::exchange(gService.calls, {});
    }

    TestGameData mGame; // without the flow of the game, which acts on the same messages
};

TEST_F(OzeAdClientMgrTest, SessionsFollowTheGame)
{
    EXPECT_EQ(Tell(kMsgEnterAdZone, "yard"), "enter yard ");
    EXPECT_EQ(Tell(kMsgEnterAdZone, "yard"), "");
    EXPECT_EQ(Tell(kMsgEnterAdZone, "docks"), "flush leave enter docks ");
    EXPECT_EQ(Tell(kMsgRoundEvent, BFGameStateMgr::kRoundReset), "");
    EXPECT_EQ(Tell(kMsgRoundEvent, BFGameStateMgr::kRoundLoading), "flush leave open ");
    EXPECT_EQ(OzeAdClientMgr::Get()->GetSession(), "found");
    gService.sessionStatus = AdClient::kPending;
    EXPECT_EQ(Tell(kMsgRoundEvent, BFGameStateMgr::kRoundLoading), "flush leave open cancel ");
    EXPECT_EQ(OzeAdClientMgr::Get()->GetSession(), "");
    EXPECT_EQ(Tell(kMsgStopNetwork, 0), "");
}

TEST_F(OzeAdClientMgrTest, BoardsAreUpdatedWhileTheZoneIsReady)
{
    static int steps;
    steps = 0;
    OzeAdClientMgr& manager = *OzeAdClientMgr::Get();
    manager.SetBoards([](AdClient&) { ++steps; }, [] { steps = -1; });
    OzeDataMgr::Get()->GetActiveMission().mEnvironment = "yard.env";
    Tell(kMsgWarmUpWorld, 0);
    manager.Update();
    EXPECT_EQ(steps, 0); // no mission is played
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    manager.Update();
    EXPECT_EQ(steps, 1);
    gService.zoneStatus = 3;
    manager.Update();
    manager.Update();
    EXPECT_EQ(steps, 1);
    const std::string frame = '\n' + std::string(78, '*') + '\n';
    EXPECT_EQ(TestLog::Take(),
              frame +
                  "MMT_GetZoneHeaders: STATUS. Could not successfully retrieve Zone information.\n"
                  "m_hZone = 4]\n" +
                  frame);
    Tell(kMsgResetMission, 0);
    EXPECT_EQ(steps, -1);
}

} // namespace
