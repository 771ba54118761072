#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

// The vocabulary of scripts. Compiled scripts contain the numbers, so these must never change.
enum class ScriptTrigger : std::uint16_t {
    kMissionStarted = 1,
    kTick, // once a second
    kTimerExpired,
    kTimerExpiredForGame,
    kDoorOpened,
    kDoorClosed,
    kMapObjectDestroyed,
    kCameraPathComplete,
    kEscortInitiated,
    kEscortAborted,
    kSkipCinematic,
    kFadedToBlack
};

struct ScriptWord {
    std::uint16_t number;
    std::string_view name;
    std::string_view arguments = {}; // one letter each: b bool, i int, f float, s text
    char result = 0;                 // for queries only; the same letters
};

inline constexpr ScriptWord kScriptTriggers[] = {
    {1, "MissionStarted"},  {2, "Tick"},           {3, "TimerExpired"},       {4, "TimerExpiredForGame"},
    {5, "DoorOpened"},      {6, "DoorClosed"},     {7, "MapObjectDestroyed"}, {8, "CameraPathComplete"},
    {9, "EscortInitiated"}, {10, "EscortAborted"}, {11, "SkipCinematic"},     {12, "FadedToBlack"},
};

inline constexpr ScriptWord kScriptResponses[] = {
    {1, "Require", "b"},
    {2, "EnableGroup", "ib"},
    {3, "StartTimer", "if"},
    {4, "StopTimer", "i"},
    {5, "DeclareMissionComplete"},
    {6, "DeclareMissionFailed"},
    {7, "StartTransition", "b"},
    {8, "SetGameTimer", "i"},
    {9, "AddObjective", "i"},
    {10, "RemoveObjective", "i"},
    {11, "CompleteObjective", "i"},
    {12, "FailObjective", "i"},
    {13, "ExecuteConsoleLine", "s"},
    {14, "SetActiveInsertionZone", "i"},
    {15, "SetEnemyCount", "i"},
    {16, "MarkTarget", "i"},
    {20, "SpawnTeam", "i"},
    {21, "SetTeamPlan", "ii"},
    {22, "SetActorPlan", "ii"},
    {23, "TeamAIOn", "i"},
    {24, "TeamAIOff", "i"},
    {25, "ToggleAIAwareness", "ib"},
    {26, "DisableSquadAI", "b"},
    {27, "FireAtLocation", "ibbfff"},
    {28, "TeamChaseTarget", "ii"},
    {29, "PlatoonChaseTarget", "ii"},
    {30, "TeamPushTarget", "ii"},
    {31, "SetHostageState", "ii"},
    {32, "SetInvincibility", "iiib"},
    {33, "ReplenishInventory", "ii"},
    {34, "SetWeaponSet", "is"},
    {35, "TeleportActor", "ifffbf"},
    {36, "ShowActor", "ib"},
    {37, "ShowObject", "ib"},
    {38, "PlayActorMotion", "iibb"},
    {39, "ToggleActorCinematic", "ib"},
    {40, "TogglePlatoonCinematic", "ib"},
    {50, "LockDoor", "ib"},
    {51, "FuseDoor", "i"},
    {52, "PlayObjectAnimation", "is"},
    {53, "AnimateObject", "ib"},
    {54, "DestroyObject", "i"},
    {55, "RaiseTarget", "i"},
    {56, "FurlRope", "ib"},
    {57, "HelicopterStartShooting", "i"},
    {58, "HelicopterStopShooting", "i"},
    {59, "HelicopterTargetLocation", "ifff"},
    {60, "HelicopterBoard", "ii"},
    {61, "HelicopterContinuePath", "i"},
    {62, "SetCameraState", "ii"},
    {63, "SetCameraBlindness", "ib"},
    {64, "StartEffect", "i"},
    {65, "MoveZone", "iffffff"},
    {66, "SetZoneFlags", "ibbb"},
    {67, "SlideDownRope", "ii"}, // actor, rope
    {70, "AssignMPGoalZone", "ii"},
    {71, "AddRivalryBomb", "iif"},
    {72, "AddRivalryUplink", "iifififfii"},
    {73, "AddRivalryHostage", "iii"},
    {74, "AddCaptureObject", "i"},
    {75, "CreateGoalMarkers"},
    {76, "SetObjectiveInterval", "ff"},
    {80, "CinematicPreProcess"},
    {81, "CinematicPostProcess"},
    {82, "SetCinematic", "b"},
    {83, "PlayCameraPath", "i"},
    {84, "CameraRotateAboutAxis", "fffff"},
    {85, "CameraLookAt", "fff"},
    {86, "CameraTrackActor", "if"},
    {87, "CameraZoom", "ff"},
    {88, "CameraFollowActor", "ifff"},
    {89, "Fade", "iffff"},
    {90, "ShowHint", "isf"},
    {91, "ShowCaption", "iif"},
    {100, "PlaySound", "ifi"},
    {101, "PlaySoundWithTimer", "ifiif"},
    {102, "LoadSoundBank", "sb"},
    {103, "UnLoadSoundBank", "s"},
    {104, "PlaySoundStream", "s"},
    {105, "PlaySoundStreamWithTimer", "sif"},
    {106, "StopSoundStream", "s"},
    {107, "PlayStreamSoundEmitter", "fffs"},
    {108, "PlayStreamSoundEmitterWithTimer", "fffsif"},
    {109, "StopStreamSoundEmitter", "fffs"},
    {110, "PlaySoundEmitter", "fffif"},
    {111, "StopSoundEmitter", "fffi"},
    {112, "LinkSoundToObject", "fffii"},
    {113, "PlaySoundFromActor", "iif"},
    {114, "PlaySoundStreamFromActor", "is"},
    {115, "PlayCommanderLine", "ss"},
};

inline constexpr ScriptWord kScriptQueries[] = {
    {1, "Not", "b", 'b'},
    {2, "And", "bb", 'b'},
    {3, "Or", "bb", 'b'},
    {4, "Equal", "ii", 'b'},
    {5, "Less", "ii", 'b'},
    {10, "HeardRecentNoise", "i", 'b'},
    {11, "CountMarkedMembers", "", 'i'},
    {12, "CountCompaniesWithMarked", "", 'i'},
    {13, "CountActiveMembers", "i", 'i'},
    {14, "CountLivingPlayers", "", 'i'},
    {15, "CountPlayersInZone", "i", 'i'},
    {16, "IsActorInZone", "ii", 'b'},
    {17, "IsActorAlive", "i", 'b'},
    {18, "GetObjectiveState", "i", 'i'},
    {19, "AreAllPlayersOut", "", 'b'},
};

template <std::size_t N> const ScriptWord* FindScriptWord(const ScriptWord (&words)[N], std::uint16_t number)
{
    const ScriptWord* const found = std::ranges::find(words, number, &ScriptWord::number);
    return found == std::end(words) ? nullptr : found;
}
template <std::size_t N> const ScriptWord* FindScriptWord(const ScriptWord (&words)[N], std::string_view name)
{
    const ScriptWord* const found = std::ranges::find(words, name, &ScriptWord::name);
    return found == std::end(words) ? nullptr : found;
}
