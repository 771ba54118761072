#pragma once

#include "common/code/core/BFString.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "platform/peripherals/AdClient.h"

class BFGameMessage;

// Connects the game to an advertising service: joins its sessions, names the zone of the current mission, and
// lets the boards in the world fetch their pictures once the zone is ready. Without a service it does
// nothing.
class OzeAdClientMgr : public BFRunnable, public BFSingleton<OzeAdClientMgr> {
public:
    using Opener = decltype(&AdClient::Open);
    using BoardStep = void (*)(AdClient& client);

    using BFRunnable::Initialize;
    int Initialize(Opener open);

    // For the simulation: step runs each frame while the zone is ready, and reset when the mission ends.
    void SetBoards(BoardStep step, void (*reset)());

    const BFString& GetSession() const { return mSession; } // name; empty while no session is open

    void Update() override;
    void Release() override;
    const char* GetName() const override { return "AdClient"; }
    std::uint16_t GetClassID() const override { return 35; }

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeAdClientMgr>;
    OzeAdClientMgr() = default;
    void LeaveSession();
    void EnterSession(const BFString& name);
    void OpenSession();
    bool CreateZone(const BFString& name);

    void HandleFocus(const BFGameMessage& message);
    void HandleActivation(const BFGameMessage& message);
    void HandleStopNetwork(const BFGameMessage& message);
    void HandleRoundEvent(const BFGameMessage& message);
    void HandleEnterZone(const BFGameMessage& message);
    void HandleWarmUp(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage& message);

    std::unique_ptr<AdClient> mClient; // null without a service
    BFString mSession;
    AdClient::Handle mZone = 0;
    BoardStep mStepBoards = nullptr;
    void (*mResetBoards)() = nullptr;
    bool mHasFocus = true;
    bool mIsActive = true;
    bool mHasFailed = false; // a zone has failed, which is logged only once
};
