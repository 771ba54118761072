#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/script/ScriptCalls.h"
#include "code/script/ScriptMatch.h"
#include "code/script/ScriptPeople.h"
#include "code/script/ScriptReferences.h"
#include "code/script/ScriptScene.h"
#include "code/script/ScriptTable.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

using Arguments = ScriptArguments;

struct Response {
    std::uint16_t number;
    void (*run)(Arguments);
};

OzeScriptMgr& Manager()
{
    return *OzeScriptMgr::Get();
}

void Require(Arguments arguments)
{
    if (!arguments.GetBool(0)) {
        Manager().StopBlock();
    }
}

template <std::uint16_t kMessage> void ChangeObjective(Arguments arguments)
{
    const std::int32_t key = arguments.GetInt(0);
    if (OzeDataMgr::Get()->GetActiveMission().mObjectives.Find(key)) {
        TellAll(kMessage, key);
    } else {
        Manager().ReportMissing(key);
    }
}

// Responses that only send a message. The first argument is the id of the actor or object.
template <std::uint16_t kMessage> void TellActor(Arguments arguments)
{
    TellAboutActor(kMessage, arguments.GetInt(0));
}

template <std::uint16_t kMessage> void TellObject(Arguments arguments)
{
    TellAboutObject(kMessage, arguments.GetInt(0));
}

template <std::uint16_t kOn, std::uint16_t kOff> void SwitchObject(Arguments arguments)
{
    TellAboutObject(arguments.GetBool(1) ? kOn : kOff, arguments.GetInt(0));
}

// Plays a sound and starts a timer that expires with it. The last arguments are the timer's id and seconds.
template <void (*kPlay)(Arguments), std::size_t kTimer> void PlayWithTimer(Arguments arguments)
{
    kPlay(arguments);
    Manager().StartTimer(arguments.GetInt(kTimer), arguments.GetFloat(kTimer + 1));
}

void PlayStreamEmitter(Arguments arguments)
{
    TellAll(kMsgPlayStreamEmitter, arguments.GetVector(0), BFString(arguments.GetString(3)), 0.0f);
}

void ChangeTransition(Arguments arguments)
{
    const bool starts = arguments.GetBool(0) && Manager().GetMissionOutcome() != OzeScriptMgr::kFailed;
    TellAll(starts ? kMsgStartSynchTimer : kMsgCancelSynchTimer);
}

constexpr Response kRun[] = {
    {1, Require},
    {2, [](Arguments a) { Manager().EnableGroup(a.GetInt(0), a.GetBool(1)); }},
    {3, [](Arguments a) { Manager().StartTimer(a.GetInt(0), a.GetFloat(1)); }},
    {4, [](Arguments a) { Manager().StopTimer(a.GetInt(0)); }},
    {5, [](Arguments) { Manager().DeclareOutcome(OzeScriptMgr::kComplete); }},
    {6, [](Arguments) { Manager().DeclareOutcome(OzeScriptMgr::kFailed); }},
    {7, ChangeTransition},
    {8, [](Arguments a) { OzeRulesMgr::Get()->SetGameTimer(a.GetInt(0)); }},
    {9, ChangeObjective<kMsgAddObjective>},
    {10, ChangeObjective<kMsgRemoveObjective>},
    {11, ChangeObjective<kMsgCompleteObjective>},
    {12, ChangeObjective<kMsgFailObjective>},
    {13, ExecuteConsoleLine},
    {14, [](Arguments a) { TellAll(kMsgSetInsertionZone, a.GetInt(0)); }},
    {15, [](Arguments a) { TellAll(kMsgSetCounter, 0, a.GetInt(0)); }},
    {16, TellActor<kMsgSetDesignatedTarget>},

    {20, SpawnTeam},
    {21, SetTeamPlan},
    {22, SetActorPlan},
    {23, [](Arguments a) { SwitchTeamAI(a, true); }},
    {24, [](Arguments a) { SwitchTeamAI(a, false); }},
    {25, ToggleAIAwareness},
    {26, DisableSquadAI},
    {27, FireAtLocation},
    {28, TeamChaseTarget},
    {29, PlatoonChaseTarget},
    {30, TeamPushTarget},
    {31, SetHostageState},
    {32, SetInvincibility},
    {33, [](Arguments a) { TellAboutActor(kMsgReplenishInventory, a.GetInt(0), std::uint8_t(a.GetInt(1))); }},
    {34, [](Arguments a) { TellAboutActor(kMsgGiveWeaponSet, a.GetInt(0), BFString(a.GetString(1))); }},
    {35, TeleportActor},
    {36, [](Arguments a) { TellAboutActor(a.GetBool(1) ? kMsgEnterWorld : kMsgLeaveWorld, a.GetInt(0)); }},
    {37, SwitchObject<kMsgEnterWorld, kMsgLeaveWorld>},
    {38,
     [](Arguments a) {
         TellAboutActor(kMsgPlayBodyMotion, a.GetInt(0), std::uint16_t(a.GetInt(1)), a.GetBool(2),
                        a.GetBool(3));
     }},
    {39, [](Arguments a) { TellAboutActor(kMsgSetCinematicObject, a.GetInt(0), a.GetBool(1)); }},
    {40, TogglePlatoonCinematic},

    {50, SwitchObject<kMsgLockDoor, kMsgUnlockDoor>},
    {51, FuseDoor},
    {52,
     [](Arguments a) { TellAboutObject(kMsgPlayObjectAnimation, a.GetInt(0), BFString(a.GetString(1))); }},
    {53, SwitchObject<kMsgStartObjectAnimating, kMsgStopObjectAnimating>},
    {54, TellObject<kMsgDestroyObject>},
    {55, TellObject<kMsgRaiseTarget>},
    {56, [](Arguments a) { TellAboutObject(kMsgFurlRope, a.GetInt(0), a.GetBool(1)); }},
    {57, TellObject<kMsgHelicopterStartShooting>},
    {58, TellObject<kMsgHelicopterStopShooting>},
    {59, [](Arguments a) { TellAboutObject(kMsgHelicopterTarget, a.GetInt(0), a.GetVector(1)); }},
    {60, BoardHelicopter},
    {61, TellObject<kMsgContinueHelicopterPath>},
    {62, [](Arguments a) { SetSecurityCamera(kMsgSetSecurityCameraState, a); }},
    {63, [](Arguments a) { SetSecurityCamera(kMsgSetCameraBlind, a); }},
    {64, StartEffect},
    {65, MoveZone},
    {66, SetZoneFlags},
    {67, SlideDownRope},

    {70, AssignMPGoalZone},
    {71, AddRivalryBomb},
    {72, AddRivalryUplink},
    {73, AddRivalryHostage},
    {74, AddCaptureObject},
    {75, [](Arguments) { OzeRulesMgr::Get()->CreateGoalMarkers(); }},
    {76, [](Arguments a) { OzeRulesMgr::Get()->SetObjectiveInterval(a.GetFloat(0), a.GetFloat(1)); }},

    {80, [](Arguments) { TellAll(kMsgCinematicBegin); }},
    {81, [](Arguments) { TellAll(kMsgCinematicEnd); }},
    {82, SetCinematic},
    {83, PlayCameraPath},
    {84,
     [](Arguments a) {
         const auto [x, y, z] = a.GetVector(0);
         TellAll(kMsgCameraRotate, x, y, z, a.GetFloat(3), a.GetFloat(4));
     }},
    {85, [](Arguments a) { TellAll(kMsgCameraLookAt, a.GetVector(0)); }},
    {86, [](Arguments a) { TellAboutActor(kMsgCameraTrackObject, a.GetInt(0), a.GetFloat(1)); }},
    {87, [](Arguments a) { TellAll(kMsgCameraZoom, a.GetFloat(0), a.GetFloat(1)); }},
    {88, [](Arguments a) { TellAboutActor(kMsgCameraFollowObject, a.GetInt(0), a.GetVector(1)); }},
    {89, FadeScreen},
    {90, ShowHint},
    {91, ShowCaption},

    {100, PlayScriptSound},
    {101, PlayWithTimer<PlayScriptSound, 3>},
    {102, [](Arguments a) { TellAll(kMsgLoadSoundBank, BFString(a.GetString(0)), a.GetBool(1)); }},
    {103, [](Arguments a) { TellAll(kMsgUnloadSoundBank, BFString(a.GetString(0))); }},
    {104, PlaySoundStream},
    {105, PlayWithTimer<PlaySoundStream, 1>},
    {106, StopSoundStream},
    {107, PlayStreamEmitter},
    {108, PlayWithTimer<PlayStreamEmitter, 4>},
    {109, [](Arguments a) { TellAll(kMsgStopStreamEmitter, a.GetVector(0), BFString(a.GetString(3))); }},
    {110,
     [](Arguments a) {
         TellAll(kMsgPlaySoundEmitter, a.GetVector(0), std::uint32_t(a.GetInt(3)), a.GetFloat(4));
     }},
    {111, [](Arguments a) { TellAll(kMsgStopSoundEmitter, a.GetVector(0), std::uint32_t(a.GetInt(3))); }},
    {112, LinkSoundToObject},
    {113, PlaySoundFromActor},
    {114, PlaySoundStreamFromActor},
    {115,
     [](Arguments a) { TellAll(kMsgPlayCommandSound, BFString(a.GetString(0)), BFString(a.GetString(1))); }},
};
static_assert(std::ranges::equal(kRun, kScriptResponses, {}, &Response::number, &ScriptWord::number));

} // namespace

void RunScriptResponse(std::uint16_t number, ScriptArguments arguments)
{
    std::ranges::find(kRun, number, &Response::number)->run(arguments);
}
