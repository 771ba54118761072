#include "code/script/ScriptScene.h"

#include "code/data/PathSteps.h"
#include "code/data/PlanSteps.h"
#include "code/data/WorldEntries.h"
#include "code/data/ZoneEntries.h"
#include "code/script/ScriptReferences.h"
#include "code/script/ScriptTable.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/ui/BFRootContainer.h"

void SetSecurityCamera(std::uint16_t message, ScriptArguments arguments)
{
    constexpr std::uint8_t kByScript = 0x80;
    OzeScriptMgr& scripts = *OzeScriptMgr::Get();
    const OzeSimController* const object = scripts.FindObject(arguments.GetInt(0));
    if (!object) {
        return;
    }
    if (!dynamic_cast<const SimSecurityCamera*>(object)) {
        scripts.ErrorStream() << arguments.GetInt(0) << " is not a security camera.";
        scripts.ReportScriptError();
    } else if (message == kMsgSetCameraBlind) {
        TellAll(message, object->GetObjectID(), arguments.GetBool(1));
    } else {
        TellAll(message, object->GetObjectID(), std::uint8_t(arguments.GetInt(1) | kByScript));
    }
}

void FuseDoor(ScriptArguments arguments) // the simulation reports a missing door
{
    const OzeSimController* const door = OzeScriptMgr::Get()->FindObject(arguments.GetInt(0));
    PostToLocalSlot(kMsgFuseDoor, door ? door->GetObjectID() : -1);
}

void BoardHelicopter(ScriptArguments arguments)
{
    if (const OzeSimController* const actor = OzeScriptMgr::Get()->FindActor(arguments.GetInt(1))) {
        TellAboutObject(kMsgBoardHelicopter, arguments.GetInt(0), actor->GetObjectID());
    }
}

void StartEffect(ScriptArguments arguments)
{
    if (const auto* const effect = FindScriptEntry<SetupFileEffectEntry>(arguments.GetInt(0))) {
        OzeSimulationMgr::StartEffect(*effect);
    }
}

void MoveZone(ScriptArguments arguments)
{
    if (auto* const zone = FindScriptEntry<SetupFileZoneEntry>(arguments.GetInt(0))) {
        zone->mPos0 = arguments.GetVector(1);
        zone->mPos1 = arguments.GetVector(4);
    }
}

void SetZoneFlags(ScriptArguments arguments)
{
    if (auto* const zone = FindScriptEntry<SetupFileZoneEntry>(arguments.GetInt(0))) {
        zone->mInsertion = arguments.GetBool(1);
        zone->mExtraction = arguments.GetBool(2);
        zone->mDeathDirection = arguments.GetBool(3);
    }
}

void ExecuteConsoleLine(ScriptArguments arguments)
{
    BFConsole::Get().Execute(false, "%s", arguments.GetString(0).c_str());
}

// The camera.

void PlayCameraPath(ScriptArguments arguments)
{
    const std::int32_t plan = arguments.GetInt(0);
    const auto* const entry = FindScriptEntry<SetupFilePlanEntry>(plan);
    if (!entry) {
        return;
    }
    for (const PlanStepPtr& step : entry->mSteps) {
        if (const auto* const path = dynamic_cast<const CameraPath*>(step.get())) {
            const bool isSpline = dynamic_cast<const CameraPathSplineStep*>(path);
            const std::uint16_t message = isSpline ? kMsgCameraPathSpline : kMsgCameraPath;
            TellAll(message, plan);
            if (ServesOnly()) { // a dedicated server has no camera
                OzeScriptMgr::Get()->Foresee(message, ScriptTrigger::kCameraPathComplete, plan,
                                             path->TotalTransitionTime());
            }
            return;
        }
    }
}

void SetCinematic(ScriptArguments arguments)
{
    const bool isOn = arguments.GetBool(0);
    if (isOn != OzeSimulationMgr::Get()->IsFrozen()) { // a repeated message would change the camera's mode
        TellAll(kMsgFreezeWorld, isOn);
    }
    if (!isOn) { // forgets any flights that were cut short
        OzeScriptMgr::Get()->Forget(kMsgCameraPath);
        OzeScriptMgr::Get()->Forget(kMsgCameraPathSpline);
    }
}

void FadeScreen(ScriptArguments arguments)
{
    enum Mode { kUncover = 1, kCover, kCoverAndUncover, kStay, kStop };
    const std::int32_t mode = arguments.GetInt(0);
    const std::size_t count = mode == kStop ? 0 : mode == kCoverAndUncover ? 3 : 4;
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgFadeScreen, std::uint8_t(mode));
    for (std::size_t i = 1; i <= count; ++i) {
        message->Add(arguments.GetFloat(i));
    }
    if (mode == kStay) {
        message->Add(true); // also covers texts
    }
    SendMessageToTeamMask1(kPlayersTeam, *message);
    OzeScriptMgr::Get()->Forget(kMsgFadeScreen);
    if (mode == kCoverAndUncover && !BFRootContainer::Get()) { // there is no screen to report it
        OzeScriptMgr::Get()->Foresee(kMsgFadeScreen, ScriptTrigger::kFadedToBlack, -1, arguments.GetFloat(1));
    }
}

// Texts.

void ShowHint(ScriptArguments arguments)
{
    TellAll(kMsgShowHint, std::uint32_t(arguments.GetInt(0)), BFString(arguments.GetString(1)),
            arguments.GetFloat(2));
}

void ShowCaption(ScriptArguments arguments)
{
    constexpr float kWhite = 1;
    constexpr std::int32_t kUnused = 0;
    TellAll(kMsgLetterboxText, arguments.GetInt(0), BFString(), arguments.GetFloat(2), std::uint8_t(0),
            kWhite, kWhite, kWhite, kUnused, kUnused, kUnused, kUnused, std::uint32_t(arguments.GetInt(1)));
}

// Sounds.

void PlayScriptSound(ScriptArguments arguments)
{
    TellAll(kMsgPlaySound, std::uint32_t(arguments.GetInt(0)), arguments.GetFloat(1), arguments.GetInt(2));
}

void PlaySoundStream(ScriptArguments arguments)
{
    TellAll(kMsgPlayStream, BFString(arguments.GetString(0)), 0.0f, false, false);
}

void StopSoundStream(ScriptArguments arguments)
{
    BFString stream = arguments.GetString(0);
    stream.MakeLower(); // streams are registered in lower case
    TellAll(kMsgStopStream, stream);
}

void LinkSoundToObject(ScriptArguments arguments)
{
    if (const OzeSimController* const object = OzeScriptMgr::Get()->FindObject(arguments.GetInt(4))) {
        TellAll(kMsgLinkEmitterToObject, arguments.GetVector(0), std::uint32_t(arguments.GetInt(3)),
                object->GetObjectID());
    }
}

void PlaySoundFromActor(ScriptArguments arguments)
{
    if (const OzeSimController* const actor = OzeScriptMgr::Get()->FindActor(arguments.GetInt(0))) {
        TellAll(kMsgPlayActorSound, std::uint32_t(arguments.GetInt(1)), arguments.GetFloat(2), -1,
                actor->GetObjectID());
    }
}

void PlaySoundStreamFromActor(ScriptArguments arguments)
{
    if (const OzeSimController* const actor = OzeScriptMgr::Get()->FindActor(arguments.GetInt(0))) {
        TellAll(kMsgPlayActorStream, BFString(arguments.GetString(1)), 0.0f, false, false,
                actor->GetObjectID());
    }
}
