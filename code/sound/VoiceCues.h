#pragma once

#include <array>
#include <cstdint>
#include <string_view>

// What the squad and its commander can say, numbered as in messages. The bank of each speaker has an event
// for every line that they know, named as in kVoiceCues.
enum VoiceCue : std::int32_t {
    kCueAcknowledged,
    kCueInPosition,
    kCueFree,
    kCueFollowing,
    kCueHolding,
    kCueSilent,
    kCueRamming,
    kCueOpeningDoor,
    kCueCharge,
    kCueLadder,
    kCueWaiting = 11,
    kCueEnemySpotted,
    kCueEnemyKilled,
    kCueFriendlyFire,
    kCueManDown, // others say one of the "down" lines instead
    kCueWounded,
    kCueNegative,
    kCueTakingFire,
    kCueFireInTheHole = 20,
    kCueMoving,
    kCueClear,
    kCueGo,
    kCueNotUnderstood,
    kCueNoFrag,
    kCueNoFlash,
    kCueNoBreachingCharge = 28,
    kCueNoShotgun,
    kCueNoRam,
    kCueDead,
    kCueHadrelDown = 37,
    kCuePlayerCritical = 56,
    kCuePlayerDead,
    kCuePlayerExposed,
    kCuePlayerInfected,
    kCuePlayerWounded
};
inline constexpr std::array<std::string_view, 61> kVoiceCues = {
    "acknowledged",    "inposition",  "free",           "following",
    "holding",         "silent",      "ramming",        "opendoor",
    "charge",          "ladder",      "disarmbomb",     "waiting",
    "enemyspotted",    "enemykilled", "friendlyfire",   "mandown",
    "wounded",         "negative",    "takingfire",     "targetaquired",
    "firehole",        "moving",      "clear",          "gogo",
    "negative",        "nofrag",      "noflash",        "nophos",
    "nobreach",        "noshotgun",   "nohammer",       "dead",
    "down_ve",         "down_te",     "down_ta",        "down_du",
    "down_mi",         "down_hd",     "down_br",        "down_os",
    "critical_ve",     "incap_ve",    "critical_te",    "incap_te",
    "critical_ta",     "incap_ta",    "critical_dun",   "incap_dun",
    "critical_mi",     "incap_mi",    "critical_hdl",   "incap_hdl",
    "critical_br",     "incap_br",    "critical_os",    "incap_os",
    "player_critical", "player_dead", "player_exposed", "player_infected",
    "player_wounded"};

// What enemies shout, numbered as in messages.
enum EnemyCue : std::int32_t {
    kCryIntruder,
    kCryStartled,
    kCrySearch,
    kCryDying,
    kCryPain,
    kCryGrenade,
    kCryKamikaze,
    kCryPanic,
    kCryClear,
    kCryFlash,
    kCryOnFire,
    kCryTakingFire,
    kCryAdvance,
    kCryMateDown,
    kCryTaunt,
    kCrySuppress
};
inline constexpr std::array<std::string_view, 16> kEnemyCries = {
    "ENintruderalert", "ENstartled", "ENsearch", "ENwounded", "ENpain",   "ENgrenade",
    "ENkamikaze",      "ENpanic",    "ENclear",  "ENflash",   "ENonfire", "ENtakingfire",
    "ENadvance",       "ENmatedown", "ENtaunt",  "ENsuppress"};

// The number of the cue or cry with this name; -1: none.
std::int32_t FindVoiceCue(std::string_view name);

// The cues that report on a squad member, by their voice bank: for a critical wound, and for being out of
// action.
struct MemberReport {
    std::string_view bank;
    std::int32_t critical, incapacitated;
};
inline constexpr MemberReport kMemberReports[] = {
    {"venatier", 40, 41}, {"tessik", 42, 43}, {"tamsk", 44, 45},  {"dun", 46, 47},
    {"mirrad", 48, 49},   {"hadrel", 50, 51}, {"brevan", 52, 53}, {"osgar", 54, 55}};

// Voices by mission, found by the first letters of its file; empty for others. The missions were recorded in
// a different order from that in which they are played.
struct MissionVoices {
    std::string_view mission, recorded, commander;
};
inline constexpr MissionVoices kMissionVoices[] = {
    {"m01", "m01", "morvane"}, {"m02", "m11", "varnell"}, {"m03", "m12", "mirrad"},
    {"m04", "m02", "varnell"}, {"m05", "m03", "varnell"}, {"m06", "m04", "varnell"},
    {"m07", "m07", "varnell"}, {"m08", "m05", "varnell"}, {"m09", "m06", "varnell"},
    {"m10", "m08", "morvane"}, {"m11", "m09", "morvane"}, {"m12", "m10", "morvane"},
    {"m13", "m14", "morvane"}, {"m14", "m13", "varnell"}, {"m15", "m15", "morvane"},
    {"m16", "m16", "morvane"}};
MissionVoices GetMissionVoices(std::string_view missionFile);
