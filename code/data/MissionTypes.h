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

// What several players can play. Games, filters and the bits of items count as it does.
enum MultiPlayerMissionType : std::int32_t {
    kTeamAdversarial,
    kRivalry,
    kRetrieval,
    kFreeForAll,
    kCoOpMission, // this and the next have one team only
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
