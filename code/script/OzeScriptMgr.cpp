#include "code/script/OzeScriptMgr.h"

#include "code/data/MissionFile.h"
#include "code/data/UserProfile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/ScriptCalls.h"
#include "code/script/ScriptLog.h"
#include "code/script/ScriptTable.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFLog.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFScreenFader.h"
#include "platform/os/Files.h"

#include <array>
#include <fstream>

namespace {

// Saves a win at once, as the player may quit before the debriefing. A map that leads to another only counts
// as won if the mission ends there.
void KeepCampaignWin(bool hasEnded)
{
    SinglePlayerChoice& choice = OzeRulesMgr::Get()->mChoice;
    if (!choice.mIsCampaign || !BFGameStateMgr::Get()->IsGameMode1()) { // matches keep the old choice
        return;
    }
    OzeDataMgr& data = *OzeDataMgr::Get();
    if (hasEnded != BFFileSystem::Get().Exists(data.GetActiveMission().mMissionTransition)) {
        return;
    }
    UserProfile& profile = data.GetUserProfile();
    const auto mission = std::uint32_t(choice.mNumber) - 1;
    if (!profile.IsMissionCompleted(mission)) {
        choice.mRow = SinglePlayerChoice::kNewest; // the mission that this win unlocks
    }
    profile.SetMissionCompleted(mission, OzeRulesMgr::Get()->mDifficultyLevel);
    data.SaveUserProfile();
}

} // namespace

OzeScriptMgr::OzeScriptMgr()
{
    BFLog::Create(BFLog::kScript)->OpenFile("ScriptErrors.txt");
}

OzeScriptMgr::~OzeScriptMgr()
{
    BFScreenFader::SetCoveredCallback({});
    OzeMessageMgr::Get()->UnregisterObject(this);
}

// Loading.

bool OzeScriptMgr::LoadScriptFromFile(const BFString& path)
{
    mOutcome = kUndecided;
    Reset();
    ClearRunFlags();
    std::ifstream file(FindRealPath(path.GetText()), std::ios::binary);
    if (!file) {
        BFErrorRecord("OzeScriptMgr::LoadScriptFromFile") << "Could not open file" << path << '\n';
        return false;
    }
    if (!ReadScript(file)) {
        BFErrorRecord("OzeScriptMgr::LoadScriptFromFile") << "Failed to read script from:" << path << '\n';
        return false;
    }
    return true;
}

bool OzeScriptMgr::LoadScriptFromText(std::string_view text)
{
    mOutcome = kUndecided;
    Reset();
    ClearRunFlags();
    std::string bytes;
    for (std::size_t i = 0; i + 1 < text.size(); i += 2) {
        bytes += char((text[i] - 'A') + 16 * (text[i + 1] - 'A'));
    }
    std::istringstream in(bytes);
    return ReadScript(in);
}

bool OzeScriptMgr::ReadScript(std::istream& in)
{
    auto script = std::make_shared<ScriptFile>();
    if (!script->ReadBin(in)) {
        return false;
    }
    for (const auto& block : script->mBlocks) {
        mIsEnabled.push_back(!(block->flags & ScriptBlock::kStartsDisabled));
    }
    mScript = std::move(script);
    return true;
}

void OzeScriptMgr::Reset()
{
    mScript.reset();
    mIsEnabled.clear();
    mPending.clear();
    mTimers.clear();
    mForeseen.clear();
    mBindings.clear();
    mIsBound = false;
}

void OzeScriptMgr::ClearRunFlags()
{
    mHasStarted = mIsEnding = false;
    mSinceTick = mEndWait = 0;
}

void OzeScriptMgr::Notify(std::int32_t what)
{
    BFRunnable::Notify(what);
    Reset();
    ClearRunFlags();
}

// Updates.

bool OzeScriptMgr::IsRunning() const
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    return mScript && state.IsGameType7() && !state.GetJournalInputStream();
}

void OzeScriptMgr::Update()
{
    if (!IsRunning() || IsHeld()) { // the player has opened the menu in this frame
        return;
    }
    BindMissionIds();
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    if (UpdateEnding(frameTime)) {
        return;
    }
    if (!std::exchange(mHasStarted, true)) {
        FireTrigger(ScriptTrigger::kMissionStarted);
    }
    UpdateTimers(frameTime);
    RunPendingTriggers();
}

bool OzeScriptMgr::UpdateEnding(float frameTime)
{
    mEndWait -= frameTime;
    if (!mIsEnding || mEndWait > 0) {
        return false;
    }
    mIsEnding = false;
    BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (state.IsMultiplayerOrMode5()) {
        OzeRulesMgr::Get()->SetMissionOutcome(mOutcome);
        return false;
    }
    if (mOutcome == kComplete) {
        KeepCampaignWin(true);
    }
    state.PushState();
    PostToLocalSlot(kMsgSetGameState,
                    BFGameStateMgr::ReplaceGameType(state.GetStateValue(), BFGameStateMgr::kTypeEnded));
    return true;
}

void OzeScriptMgr::UpdateTimers(float frameTime)
{
    const auto run = [&](Timer& timer, ScriptTrigger trigger) {
        timer.secondsLeft -= frameTime;
        if (timer.secondsLeft <= 0) {
            FireTrigger(trigger, timer.id);
        }
    };
    for (Timer& timer : mTimers) {
        run(timer, ScriptTrigger::kTimerExpired);
    }
    for (auto& [message, event] : mForeseen) {
        run(event.timer, event.trigger);
    }
    std::erase_if(mTimers, [](const Timer& timer) { return timer.secondsLeft <= 0; });
    std::erase_if(mForeseen, [](const auto& item) { return item.second.timer.secondsLeft <= 0; });
    mSinceTick += frameTime;
    if (mSinceTick >= 1) {
        mSinceTick = 0;
        FireTrigger(ScriptTrigger::kTick);
    }
}

void OzeScriptMgr::CatchUp()
{
    if (IsRunning() && mHasStarted) {
        mSinceTick = 0;
        FireTrigger(ScriptTrigger::kTick);
        RunPendingTriggers();
    }
}

void OzeScriptMgr::DeclareOutcome(Outcome outcome)
{
    constexpr float kSilence = 6; // in seconds; the same delay as with music
    if (mOutcome != kUndecided) {
        return;
    }
    mOutcome = outcome;
    mIsEnding = true;
    TellRecorder(kMsgRoundWon, std::int32_t(outcome)); // outcomes have the same numbers as the sides
    SndMgr* const sound = SndMgr::Get();
    mEndWait = sound ? sound->PlayEndMusic(outcome == kComplete) : kSilence;
    if (outcome == kComplete) {
        KeepCampaignWin(false);
    } else { // stops the transition to the next map
        SendMessageToTeamMask1(kPlayersTeam, kMsgCancelSynchTimer);
    }
}

// Execution.

void OzeScriptMgr::RunPendingTriggers()
{
    const std::vector<std::size_t> blocks = std::exchange(mPending, {});
    const auto script = mScript;
    for (const std::size_t block : blocks) {
        if (script == mScript && mIsEnabled[block]) { // an earlier block may have reset or disabled it
            RunBlock(block);
        }
    }
}

void OzeScriptMgr::RunBlock(std::size_t index)
{
    const auto script = mScript; // keeps the script alive if an op resets the manager
    const ScriptBlock& block = *script->mBlocks[index];
    std::array<ScriptValue, ScriptFile::kStackSize> stack;
    std::size_t size = 0;
    Execution execution{block};
    mExecution = &execution;
    const auto takeArguments = [&](const ScriptWord& word) {
        size -= word.arguments.size();
        return ScriptArguments({stack.data() + size, word.arguments.size()});
    };
    for (; execution.op < block.ops.size() && !execution.isStopped && script == mScript; ++execution.op) {
        const ScriptOp& op = block.ops[execution.op];
        if (op.code == ScriptOp::kCallResponse) {
            constexpr std::uint16_t kLastOfMachine = 4; // responses up to this one would flood the log
            const ScriptWord& word = *FindScriptWord(kScriptResponses, op.number);
            if (op.number > kLastOfMachine) {
                WriteScriptLog("RESPONSE " + std::string(word.name) + " has fired.");
            }
            RunScriptResponse(op.number, takeArguments(word));
        } else if (op.code == ScriptOp::kCallQuery) {
            ScriptValue answer =
                AnswerScriptQuery(op.number, takeArguments(*FindScriptWord(kScriptQueries, op.number)));
            stack[size++] = std::move(answer);
        } else if (op.code != ScriptOp::kNoOp) {
            stack[size++] = op.value;
        }
    }
    mExecution = nullptr;
    if (!execution.isStopped && script == mScript && (block.flags & ScriptBlock::kOnce)) {
        mIsEnabled[index] = false;
    }
}

void OzeScriptMgr::StopBlock()
{
    if (mExecution) {
        mExecution->isStopped = true;
    }
}

void OzeScriptMgr::EnableGroup(std::int32_t group, bool isOn)
{
    for (std::size_t i = 0; i < mIsEnabled.size(); ++i) {
        if (mScript->mBlocks[i]->group == group) {
            mIsEnabled[i] = isOn;
        }
    }
}

void OzeScriptMgr::StartTimer(std::int32_t id, float seconds)
{
    StopTimer(id);
    mTimers.push_back({id, seconds});
}

void OzeScriptMgr::StopTimer(std::int32_t id)
{
    std::erase_if(mTimers, [id](const Timer& timer) { return timer.id == id; });
}

void OzeScriptMgr::Foresee(std::uint16_t message, ScriptTrigger trigger, std::int32_t key, float seconds)
{
    mForeseen[message] = {trigger, {key, seconds}};
}

void OzeScriptMgr::Forget(std::uint16_t message)
{
    mForeseen.erase(message);
}

// Errors.

void OzeScriptMgr::ReportMissing(std::int32_t scriptID)
{
    const ScriptOp& op = mExecution->block.ops[mExecution->op];
    const ScriptWord& word = *(op.code == ScriptOp::kCallQuery ? FindScriptWord(kScriptQueries, op.number)
                                                               : FindScriptWord(kScriptResponses, op.number));
    mErrorText << scriptID << " not found for response " << word.name << '.';
    ReportScriptError();
}

void OzeScriptMgr::ReportScriptError()
{
    std::ostringstream text;
    if (!mExecution) {
        text << "No executing Block: ";
    } else {
        static constexpr std::array kOps = {"NoOp",       "PushBool",     "PushInt",  "PushFloat",
                                            "PushString", "CallResponse", "CallQuery"};
        const auto& [block, index, isStopped] = *mExecution;
        text << "Block in Group ID: " << block.group << " Executing Op: " << index;
        if (index >= block.ops.size()) {
            text << "(NULL Op): ";
        } else {
            const ScriptOp& op = block.ops[index];
            text << '(' << kOps[op.code];
            if (op.code >= ScriptOp::kCallResponse) {
                text << '(' << op.number << ')';
            }
            text << "): ";
        }
    }
    text << mErrorText.str();
    WriteScriptLog(text.str());
    mErrorText.str({});
}
