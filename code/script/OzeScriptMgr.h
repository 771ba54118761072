#pragma once

#include "common/code/core/BFString.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <map>
#include <memory>
#include <sstream>
#include <vector>

class BFGameMessage;
class FireTeamAI;
class HumanAI;
class OzeSimController;
class ScriptFile;
class SetupFileEntry;
class SetupObjectLists;
enum class ScriptTrigger : std::uint16_t;
struct ScriptBlock;

// Runs a mission's script, the only thing that ends a mission of a single player, and builds the plans of the
// computer's people. Only the host has a script: elsewhere the triggers do nothing.
class OzeScriptMgr : public BFRunnable, public BFSingleton<OzeScriptMgr> {
public:
    enum Outcome : std::int32_t { kUndecided, kComplete, kFailed };

    ~OzeScriptMgr() override;

    // False leaves the manager without a script.
    bool LoadScriptFromFile(const BFString& path);
    bool LoadScriptFromText(std::string_view text); // two letters a byte
    void Reset();                                   // no script; the outcome stays
    void BindMissionIds();                          // once a mission, when its people and things exist
    void ClearRunFlags();

    // From the steps of the plan with that VeskId, in place of what the team or human did so far.
    void BuildFireTeamAIPlan(FireTeamAI& team, const SetupObjectLists& lists, std::int32_t plan);
    void BuildHumanAIPlan(HumanAI& human, const SetupObjectLists& lists, std::int32_t plan);

    // What has happened, to the object with that id. The blocks that wait for it run with the next update.
    void TriggerTimerExpiredForGame();
    void TriggerDoorOpened(std::int32_t door);
    void TriggerDoorClosed(std::int32_t door);
    void TriggerMapObjectDestroyed(std::int32_t object);
    void TriggerCameraPathComplete(const SetupFileEntry& path);
    void TriggerEscortInitiated(std::int32_t human);
    void TriggerEscortAborted(std::int32_t human);
    void TriggerSkipCinematic();
    void TriggerFadedToBlack();
    void RunPendingTriggers(); // now
    void CatchUp();            // also those of the next second: is it decided by now?

    // An error of the script or of a plan: first its text, then the report.
    std::ostream& ErrorStream() { return mErrorText; }
    void ReportScriptError();

    Outcome GetMissionOutcome() const { return mOutcome; }

    // For the responses.
    void StopBlock();                                    // that runs
    OzeSimController* FindActor(std::int32_t scriptID);  // reported, and null, when there is none
    OzeSimController* FindObject(std::int32_t scriptID); // the same for things
    void EnableGroup(std::int32_t group, bool isOn);
    void StartTimer(std::int32_t id, float seconds);
    void StopTimer(std::int32_t id);
    // A server has no screen that tells it when all is black or a flight is over: it waits as long after the
    // message that began it, unless another of that kind comes first.
    void Foresee(std::uint16_t message, ScriptTrigger trigger, std::int32_t key, float seconds);
    void Forget(std::uint16_t message);
    void DeclareOutcome(Outcome outcome);      // the first one counts
    void ReportMissing(std::int32_t scriptID); // nothing in the mission has it

    void Update() override;
    void Notify(std::int32_t what) override;
    void ReadBin(std::istream& in) override; // in OzeScriptMgrSave.cpp
    void WriteBin(std::ostream& out) const override;
    const char* GetName() const override { return "Script"; }
    std::uint16_t GetClassID() const override { return 38; }

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeScriptMgr>;
    struct Timer {
        std::int32_t id;
        float secondsLeft;
    };
    struct Foreseen {
        ScriptTrigger trigger;
        Timer timer; // with its key
    };
    struct Binding {
        bool isActor; // else a thing
        std::int32_t scriptID, objectID;
    };
    struct Execution {
        const ScriptBlock& block;
        std::size_t op = 0;
        bool isStopped = false;
    };

    OzeScriptMgr();
    bool IsRunning() const; // not before and after the mission, nor in a replay
    void HandleSkip(const BFGameMessage& message);
    void HandleActivation(const BFGameMessage& message);
    bool ReadScript(std::istream& in);
    void FireTrigger(ScriptTrigger trigger, std::int32_t key = -1);
    void FireEscortTrigger(ScriptTrigger trigger, std::int32_t human);
    OzeSimController* FindBound(std::int32_t scriptID, bool isActor);
    std::int32_t FindScriptId(std::int32_t objectID, bool isActor) const; // -1: the script does not know it
    void RunBlock(std::size_t index);
    bool UpdateEnding(float frameTime); // true when the mission has ended
    void UpdateTimers(float frameTime);

    std::shared_ptr<const ScriptFile> mScript; // null for none
    std::vector<std::uint8_t> mIsEnabled;      // by block
    std::vector<std::size_t> mPending;         // blocks, each once
    std::vector<Timer> mTimers;
    std::map<std::uint16_t, Foreseen> mForeseen; // by message
    std::vector<Binding> mBindings;
    Execution* mExecution = nullptr; // while a block runs
    std::ostringstream mErrorText;

    Outcome mOutcome = kUndecided;
    bool mHasStarted = false, mIsEnding = false; // the mission
    bool mIsBound = false;
    float mEndWait = 0; // in seconds
    float mSinceTick = 0;
};
