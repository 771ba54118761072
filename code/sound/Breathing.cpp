#include "code/sound/Breathing.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/GameSounds.h"
#include "code/sound/SpeechMgr.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/sound/SndEmitter.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>

namespace {

void Toggle(const BFConsoleVariable*, int, const char* const* argv)
{
    Breathing::sIsOn = !Breathing::sIsOn;
    BFConsole::Get().Printf("%s %s", argv[0], Breathing::sIsOn ? "On" : "Off");
}
const BFConsoleCommand kToggle("togglebreathing", Toggle);

struct Pace {
    float leastExertion;
    float leastPause, longestPause; // before the next breath
};
constexpr Pace kPaces[] = {{80, 0, 0.2f}, {20, 0.2f, 0.5f}, {0, 2, 3}};

// Indexed by sex, severity of wounds, and pace.
constexpr std::int32_t kEvents[2][3][3] = {
    {{0x80030, 0x80031, 0x80032}, {0x80033, 0x80034, 0x80035}, {0x80036, 0x80037, 0x80038}},
    {{0x8002F, 0x8002E, 0x8002D}, {0x8002C, 0x8002B, 0x8002A}, {0x80029, 0x80028, 0x80027}}};

// Returns the squad; in multiplayer, only the players of this machine, whatever their side.
std::vector<SimHuman*> GetHeard()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (!state.IsMultiplayer()) {
        return GetPlayersSquad();
    }
    std::vector<SimHuman*> players;
    for (std::uint8_t player = 0; player < 2; ++player) {
        if (auto* const human = BFGameObjectMgr::Find<SimHuman>(state.GetLocalPlayerObjectID(player))) {
            players.push_back(human);
        }
    }
    return players;
}

} // namespace

void Breathing::Tire(Breath& breath, const SimHuman& human)
{
    constexpr float kTires = 12, kRests = -8; // per second
    breath.isRunning = (human.mState.mControls.mKeys & kSpeedRun) != 0 && human.GetCurrentSpeed() > 0;
    const float change = (breath.isRunning ? kTires : kRests) * BFClockMgr::Get()->GetFrameTime();
    breath.exertion = std::clamp(breath.exertion + change, 0.0f, 100.0f);
}

void Breathing::Breathe(Breath& breath, const SimHuman& human)
{
    constexpr std::int32_t kHolds = 0x8003A, kLetsGo = 0x80039;
    const bool isHeld = human.mView.mHoldsBreath;
    if (std::exchange(breath.isHeld, isHeld) != isHeld) {
        breath.sound = HoldHumanSound(human, isHeld ? kHolds : kLetsGo);
    }
    const bool isWaiting = breath.sound && breath.sound->HasFlags(SndEmitter::kDelayed);
    if (isHeld || isWaiting || breath.sound.IsPlaying()) {
        return;
    }
    const std::size_t pace = std::size_t(
        std::ranges::find_if(kPaces, [&](const Pace& p) { return breath.exertion >= p.leastExertion; }) -
        kPaces);
    const int wounds = human.HasWoundedLocation() ? 0 : human.IsWounded() ? 1 : 2;
    const bool setsOff = breath.isRunning && pace == std::size(kPaces) - 1 && human.IsPlayerOfThisMachine();
    const float pause =
        setsOff ? 0 // players hear themselves from the first step on
                : BFRandom::GetShared().GetFloatInRange(kPaces[pace].leastPause, kPaces[pace].longestPause);
    breath.sound = HoldHumanSound(human, kEvents[human.mRole.mIsMale][wounds][pace], 0, pause);
}

void Breathing::Update()
{
    const SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp() || !sIsOn) {
        return;
    }
    Breath* breath = mBreaths.begin();
    for (const SimHuman* const human : GetHeard()) {
        if (breath == mBreaths.end()) {
            return;
        }
        Tire(*breath, *human);
        if (human->IsDead() || human->mVoice.mIsSpeaking || OzeSimulationMgr::IsInScene()) {
            breath->sound.Release();
        } else {
            Breathe(*breath, *human);
        }
        ++breath;
    }
}
