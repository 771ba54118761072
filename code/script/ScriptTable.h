#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

// What scripts can say. Compiled scripts have the numbers, so these never change.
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
    std::string_view arguments = {}; // a letter each: b bool, i int, f float, s text
    char result = 0;                 // of a query, the same letters
};

inline constexpr ScriptWord kScriptTriggers[] = {
    {1, "MissionStarted"},  {2, "Tick"},           {3, "TimerExpired"},       {4, "TimerExpiredForGame"},
    {5, "DoorOpened"},      {6, "DoorClosed"},     {7, "MapObjectDestroyed"}, {8, "CameraPathComplete"},
    {9, "EscortInitiated"}, {10, "EscortAborted"}, {11, "SkipCinematic"},     {12, "FadedToBlack"},
};

inline constexpr ScriptWord kScriptResponses[] = {
    {1, "Require", "b"},           {2, "EnableGroup", "ib"},
    {3, "StartTimer", "if"},       {4, "StopTimer", "i"},
    {5, "DeclareMissionComplete"}, {6, "DeclareMissionFailed"},
    {8, "SetGameTimer", "i"},      {9, "AddObjective", "i"},
    {10, "RemoveObjective", "i"},  {11, "CompleteObjective", "i"},
    {12, "FailObjective", "i"},    {31, "SetHostageState", "ii"},
};

inline constexpr ScriptWord kScriptQueries[] = {
    {1, "Not", "b", 'b'},
    {2, "And", "bb", 'b'},
    {3, "Or", "bb", 'b'},
    {4, "Equal", "ii", 'b'},
    {5, "Less", "ii", 'b'},
    {11, "CountMarkedMembers", "", 'i'},
    {12, "CountCompaniesWithMarked", "", 'i'},
    {14, "CountLivingPlayers", "", 'i'},
    {16, "IsActorInZone", "ii", 'b'},
    {17, "IsActorAlive", "i", 'b'},
    {18, "GetObjectiveState", "i", 'i'},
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
