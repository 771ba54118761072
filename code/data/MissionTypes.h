#pragma once

#include "common/code/core/records/FieldValue.h"

enum class SinglePlayerMissionType : std::uint32_t {
    Campaign,
    TerroristHunt,
    Infiltrator,
    LoneRush,
    Training,
    NotAvailable,
    Unknown,
};
template <>
inline constexpr Vocabulary kVocabulary<SinglePlayerMissionType> = {
    {"Campaign", "Terrorist Hunt", "Infiltrator", "Lone Rush", "Training", "Not Available"}, 6, true};

// Types of multiplayer games. OzeGameInfo, server filters and items' game mode bits use the same order.
enum MultiPlayerMissionType : std::int32_t {
    kTeamAdversarial,
    kRivalry,
    kRetrieval,
    kFreeForAll,
    kCoOpMission, // this and the next type have only one team
    kTerroristHunt,
    kNotForSeveral,
    kUnknownMissionType,
};
template <>
inline constexpr Vocabulary kVocabulary<MultiPlayerMissionType> = {
    {"Team Adversarial", "Rivalry", "Retrieval", "Free-for-All", "CoOp Mission", "Terrorist Hunt",
     "Not Available"},
    7,
    true};
