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

// Runs a mission's script, which alone decides when a single-player mission ends, and builds the plans of the
// people that the computer controls. Only the host has a script: on other machines, triggers do nothing.
class OzeScriptMgr : public BFRunnable, public BFSingleton<OzeScriptMgr> {
public:
    enum Outcome : std::int32_t { kUndecided, kComplete, kFailed };

    ~OzeScriptMgr() override;

    // If these return false, the manager has no script.
    bool LoadScriptFromFile(const BFString& path);
    bool LoadScriptFromText(std::string_view text); // two letters per byte
    void Reset();                                   // removes the script, but keeps the outcome
    void BindMissionIds();                          // once per mission, after its people and objects exist
    void ClearRunFlags();

    // These replace what the team or human does with the steps of the plan that has this VeskId.
    void BuildFireTeamAIPlan(FireTeamAI& team, const SetupObjectLists& lists, std::int32_t plan);
    void BuildHumanAIPlan(HumanAI& human, const SetupObjectLists& lists, std::int32_t plan);

    // Events, with the id of the object concerned. Blocks that wait for an event run in the next update.
    void TriggerTimerExpiredForGame();
    void TriggerDoorOpened(std::int32_t door);
    void TriggerDoorClosed(std::int32_t door);
    void TriggerMapObjectDestroyed(std::int32_t object);
    void TriggerCameraPathComplete(const SetupFileEntry& path);
    void TriggerEscortInitiated(std::int32_t human);
    void TriggerEscortAborted(std::int32_t human);
    void TriggerSkipCinematic();
    void TriggerFadedToBlack();
    void RunPendingTriggers(); // without waiting for the next update
    void CatchUp();            // also runs the next tick's blocks, which may decide the mission

    // Reports an error of the script or of a plan. Its text must be written to the stream first.
    std::ostream& ErrorStream() { return mErrorText; }
    void ReportScriptError();

    Outcome GetMissionOutcome() const { return mOutcome; }

    // For responses and queries.
    void StopBlock();                                    // ends the running block
    OzeSimController* FindActor(std::int32_t scriptID);  // null for an unknown id, which is reported
    OzeSimController* FindObject(std::int32_t scriptID); // null for an unknown id, which is reported
    void EnableGroup(std::int32_t group, bool isOn);
    void StartTimer(std::int32_t id, float seconds);
    void StopTimer(std::int32_t id);
    // A dedicated server has no screen or camera that reports the end of a fade or flight. This fires the
    // trigger after the same time instead, unless another message of that kind comes first.
    void Foresee(std::uint16_t message, ScriptTrigger trigger, std::int32_t key, float seconds);
    void Forget(std::uint16_t message);
    void DeclareOutcome(Outcome outcome);      // the first one counts
    void ReportMissing(std::int32_t scriptID); // an id that nothing in the mission has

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
        Timer timer; // its id is the trigger's key
    };
    struct Binding {
        bool isActor; // otherwise an object
        std::int32_t scriptID, objectID;
    };
    struct Execution {
        const ScriptBlock& block;
        std::size_t op = 0;
        bool isStopped = false;
    };

    OzeScriptMgr();
    bool IsRunning() const; // false outside the mission and in replays
    void HandleSkip(const BFGameMessage& message);
    void HandleActivation(const BFGameMessage& message);
    bool ReadScript(std::istream& in);
    void FireTrigger(ScriptTrigger trigger, std::int32_t key = -1);
    void FireEscortTrigger(ScriptTrigger trigger, std::int32_t human);
    OzeSimController* FindBound(std::int32_t scriptID, bool isActor);
    std::int32_t FindScriptId(std::int32_t objectID, bool isActor) const; // -1 if the script doesn't know it
    void RunBlock(std::size_t index);
    bool UpdateEnding(float frameTime); // true when the mission has ended
    void UpdateTimers(float frameTime);

    std::shared_ptr<const ScriptFile> mScript; // null if there is none
    std::vector<std::uint8_t> mIsEnabled;      // indexed by block
    std::vector<std::size_t> mPending;         // indices of blocks, without duplicates
    std::vector<Timer> mTimers;
    std::map<std::uint16_t, Foreseen> mForeseen; // keyed by message
    std::vector<Binding> mBindings;
    Execution* mExecution = nullptr; // null unless a block is running
    std::ostringstream mErrorText;

    Outcome mOutcome = kUndecided;
    bool mHasStarted = false, mIsEnding = false; // refer to the mission
    bool mIsBound = false;
    float mEndWait = 0; // in seconds
    float mSinceTick = 0;
};
