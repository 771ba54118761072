#include "code/main/OzeAdClientMgr.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "common/code/core/BFLog.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "platform/os/Clock.h"

#include <chrono>
#include <thread>

namespace {

constexpr std::uint32_t kLongestWait = 5000; // milliseconds to wait for a session

void Report(const std::string& text)
{
    const std::string frame = '\n' + std::string(78, '*') + '\n';
    BFLog::Printf("%s%s%s", frame.c_str(), text.c_str(), frame.c_str());
}

} // namespace

int OzeAdClientMgr::Initialize(Opener open)
{
    const bool isNorthAmerica = BFGameStateMgr::Get()->GetOptions()->mIsNorthAmerica;
    const std::string product = std::string("corvale_tor_brimwall_pc_") + (isNorthAmerica ? "na" : "eu");
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    mClient = open("offline", product, display.GetWidth(), display.GetHeight());
    if (!mClient) {
        Report("MMT_Initialize: ERROR.  The AdClient library failed to initialize.\n[SKU ID = " + product +
               "]\n");
    }
    mZone = 0;
    const int status = Initialize();
    mInitialized = mInitialized && mClient;
    return status;
}

int OzeAdClientMgr::InitHandlers()
{
    using A = OzeAdClientMgr;
    static constexpr BFHandlerRow<A> kRows[] = {
        {kMsgWindowFocus, &A::HandleFocus},       {kMsgWindowActivation, &A::HandleActivation},
        {kMsgRoundEvent, &A::HandleRoundEvent},   {kMsgEnterAdZone, &A::HandleEnterZone},
        {kMsgStopNetwork, &A::HandleStopNetwork}, {kMsgResetMission, &A::HandleResetMission},
        {kMsgWarmUpWorld, &A::HandleWarmUp},
    };
    return mClient ? RegisterHandlers(*this, kRows) : 0;
}

void OzeAdClientMgr::SetBoards(BoardStep step, void (*reset)())
{
    mStepBoards = step;
    mResetBoards = reset;
}

void OzeAdClientMgr::Release()
{
    if (IsReleased()) {
        return;
    }
    OzeMessageMgr::Get()->UnregisterObject(this);
    mClient.reset();
    BFRunnable::Release();
}

void OzeAdClientMgr::Update()
{
    if (!mClient) {
        return;
    }
    mClient->Pump();
    int status = 0;
    if (!mHasFocus || !mIsActive || !BFGameStateMgr::Get()->IsGameType7() ||
        mClient->PollZone(mZone, status) != 0) {
        return;
    }
    if (status == AdClient::kReady) {
        if (mStepBoards) {
            mStepBoards(*mClient);
        }
    } else if (status != AdClient::kPending && !std::exchange(mHasFailed, true)) {
        Report("MMT_GetZoneHeaders: STATUS. Could not successfully retrieve Zone information.\nm_hZone = " +
               std::to_string(mZone) + "]\n");
    }
}

void OzeAdClientMgr::LeaveSession()
{
    if (mSession.IsEmpty()) {
        return;
    }
    mClient->Flush();
    if (mClient->LeaveSession() == 0) {
        mSession.Clear();
    }
}

void OzeAdClientMgr::EnterSession(const BFString& name)
{
    if (name == mSession) {
        return;
    }
    LeaveSession();
    if (mClient->RequestSession(name.GetText()) == 0) {
        mSession = name;
    }
}

// Asks the service for a session. The mission waits for it, but not longer than kLongestWait.
void OzeAdClientMgr::OpenSession()
{
    LeaveSession();
    AdClient::Handle session = 0;
    int status = AdClient::kPending;
    if (mClient->CreateSession(session) != 0) {
        return;
    }
    const std::uint32_t start = GetTickMs();
    while (mClient->PollSession(session, status) == 0 && status == AdClient::kPending) {
        if (GetTickMs() - start > kLongestWait) {
            mClient->CancelSession(session);
            return;
        }
        mClient->Pump();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (status == AdClient::kReady) {
        mSession = mClient->GetSessionName(session);
    }
}

bool OzeAdClientMgr::CreateZone(const BFString& name)
{
    mZone = 0;
    return mClient->CreateZone(name.GetText(), mZone) == 0;
}

void OzeAdClientMgr::HandleFocus(const BFGameMessage& message)
{
    message.Read(mHasFocus);
}

void OzeAdClientMgr::HandleActivation(const BFGameMessage& message)
{
    message.Read(mIsActive);
}

void OzeAdClientMgr::HandleStopNetwork(const BFGameMessage&)
{
    LeaveSession();
}

void OzeAdClientMgr::HandleRoundEvent(const BFGameMessage& message)
{
    std::int32_t event = 0;
    if (message.Read(event) && event == BFGameStateMgr::kRoundLoading && IsAuthority(kPlayersTeam)) {
        OpenSession();
    }
}

void OzeAdClientMgr::HandleEnterZone(const BFGameMessage& message)
{
    BFString name;
    if (message.Read(name)) {
        EnterSession(name);
    }
}

void OzeAdClientMgr::HandleWarmUp(const BFGameMessage&)
{
    CreateZone(OzeDataMgr::Get()->GetActiveMission().mEnvironment);
}

void OzeAdClientMgr::HandleResetMission(const BFGameMessage&)
{
    mZone = 0;
    if (mResetBoards) {
        mResetBoards();
    }
}
