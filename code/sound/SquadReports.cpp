#include "code/sound/SquadReports.h"

#include "code/simulation/human/SimHuman.h"
#include "code/sound/SpeechMgr.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"

#include <algorithm>

namespace {

void Report(SpeechMgr& speech, std::int32_t cue, const char* what)
{
    if (!speech.AddPotentialVoiceCueFromCommand(cue)) {
        BFErrorRecord("SpeechMgr::UpdateCorvaleHealthStats")
            << "PlayTavrek" << what << "- event failed to be added!\n";
    }
}

} // namespace

void SquadReports::Update(SpeechMgr& speech)
{
    const std::int32_t player = BFGameStateMgr::Get()->GetLocalPlayerObjectID();
    for (const SimHuman* const human : GetPlayersSquad()) {
        if (human->GetObjectID() == player) {
            ReportPlayer(speech, *human);
        } else if (ReportMember(speech, *human)) {
            return;
        }
    }
}

void SquadReports::Exchange(BFBinaryExchange& stream)
{
    constexpr std::uint32_t kSmallest = 6;
    std::vector<std::pair<std::int32_t, Told>> told(mTold.begin(), mTold.end());
    told.resize(stream.Count(told.size(), kSmallest));
    for (auto& [human, what] : told) {
        stream(human, what.isCritical, what.isOut);
    }
    mTold = std::map(told.begin(), told.end());
    stream(mExposed.next, mInfected.next, mWounded.next, mLastHealth);
}

bool SquadReports::ReportMember(SpeechMgr& speech, const SimHuman& human)
{
    Told& told = mTold[human.GetObjectID()];
    const bool isCritical = human.HasWoundedLocation() && !told.isCritical;
    const bool isOut = !isCritical && human.IsDead() && !told.isOut;
    told.isCritical |= isCritical;
    told.isOut |= isOut;
    const MemberReport* const report =
        std::ranges::find(kMemberReports, GetVoiceBank(human).View(), &MemberReport::bank);
    if (report != std::end(kMemberReports) && (isOut || (isCritical && !human.IsDead()))) {
        speech.AddPotentialVoiceCueFromCommand(isOut ? report->incapacitated : report->critical);
    }
    return isCritical || isOut;
}

void SquadReports::ReportPlayer(SpeechMgr& speech, const SimHuman& player)
{
    Told& told = mTold[player.GetObjectID()];
    if (player.IsDead()) {
        if (!std::exchange(told.isOut, true)) {
            Report(speech, kCuePlayerDead, "Incap");
        }
    } else if (player.HasWoundedLocation() && !std::exchange(told.isCritical, true)) {
        Report(speech, kCuePlayerCritical, "Critical");
    } else {
        ReportHarm(speech, player);
    }
}

void SquadReports::ReportHarm(SpeechMgr& speech, const SimHuman& player)
{
    constexpr float kLongPause = 30, kShortPause = 10;
    constexpr int kOneIn = 6; // reports only one wound in six, at random
    const float now = BFClockMgr::Get()->GetTime();
    const std::uint8_t gas = player.mHarm.mGas;
    if (gas == HumanHarm::kThinGas && mExposed.IsDue(now)) {
        mExposed.next = now + kLongPause;
        Report(speech, kCuePlayerExposed, "Exposed");
    } else if (gas > HumanHarm::kThinGas && mInfected.IsDue(now)) {
        mInfected.next = now + kLongPause;
        Report(speech, kCuePlayerInfected, "Infected");
    } else if (player.IsWounded() && !player.HasWoundedLocation() && mWounded.IsDue(now)) {
        const int health = std::ranges::min(player.mState.mControls.mDamage.mCurrent);
        if (std::exchange(mLastHealth, health) != health) {
            mWounded.next = now + kShortPause;
            if (BFRandom::GetShared().GetIntInRange(1, kOneIn) == 1) {
                Report(speech, kCuePlayerWounded, "Wounded");
            }
        }
    }
}
