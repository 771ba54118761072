#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>
#include <string>

namespace {

constexpr int kMusicBuffer = 4500; // in milliseconds: loading a mission must not interrupt it
constexpr int kStreamBuffer = 1000;
constexpr std::uint32_t kShellStarts[] = {0, 6793692, 17416272}; // in bytes
constexpr float kPauseFadeTime = 2;
constexpr float kShortestFade = 0.5f; // used between two pieces of music

} // namespace

void SndMgr::PlayMusic(const BFString& name, float fadeIn)
{
    if (!IsUp() || name.IsEmpty() || name == mMusicName) {
        return;
    }
    StopMusic(std::max(fadeIn, kShortestFade)); // also stops the piece that ended the mission
    for (const SndStreamRef& stream : mStreams) {
        if (!stream->IsStarted() && stream->mName.Contains("music")) { // a match may have just ended
            DoStopStream(*stream);
        }
    }
    mMusicName = name;
    mDevice->SetStreamBuffer(kMusicBuffer);
    mMusic = PlayStreamFadeIn(name, fadeIn);
    mDevice->SetStreamBuffer(kStreamBuffer);
    if (mMusic && name.Contains("shell") && !std::exchange(mIsFirstShellMusic, false)) {
        mMusic->mStart = kShellStarts[BFRandom().GetIntInRange(0, int(std::size(kShellStarts)) - 1)];
    }
}

void SndMgr::StopMusic(float fadeOut)
{
    StopStream(mMusicName, fadeOut);
    mMusicName.Clear();
    for (const SndStreamRef& stream : mStreams) {
        if (stream->IsStarted() && stream->mName.Contains("music") && !stream->mFade.IsRunning()) {
            DoStopStream(*stream, fadeOut);
        }
    }
}

// Scripts only run on the host, so it tells all players to play the same piece.
float SndMgr::PlayEndMusic(bool missionComplete)
{
    const int number = BFRandom::GetShared().GetIntInRange(1, missionComplete ? 3 : 4);
    const BFString name = (missionComplete ? "music_victory0" : "music_die0") + std::to_string(number);
    SendMessageToTeamMask1(kPlayersTeam, kMsgPlayStream, name, 0.0f, false, false);
    return IsMultiplayer() ? 0 : 6;
}

void SndMgr::StartFadeOut()
{
    if (IsUp()) {
        mPauseFade.TurnOut(kPauseFadeTime);
    }
}

void SndMgr::StartFadeIn()
{
    if (IsUp()) {
        mPauseFade.TurnIn(kPauseFadeTime);
    }
}

// True while the fade is running. It then replaces the rest of the update, as the game is paused.
bool SndMgr::UpdatePauseFade()
{
    const bool fadesOut = mPauseFade.IsFallingSilent();
    if (!mPauseFade.Step(BFClockMgr::Get()->GetSystemTimer().GetFrameTime())) {
        return false;
    }
    if (fadesOut && !IsMusicActive()) {
        PlayMusic("music_briefing_jazzed", 1);
    }
    if (!fadesOut && std::exchange(mIsSilenced, false)) {
        mDevice->SetPaused(snd::kAllChannels, false);
    }
    SetMasterLevel(mPauseFade.GetLevel());
    UpdateSounds();
    UpdateStreams();
    if (mPauseFade.IsSilent()) {
        Silence();
    } else if (!mPauseFade.IsRunning()) {
        StopMusic(1);
    }
    return true;
}

// Interface sounds and the music are still heard.
void SndMgr::Silence()
{
    mDevice->SetPaused(snd::kAllChannels, true);
    if (mMusic && mHasFocus) {
        mDevice->SetPaused(mMusic->mChannel, false);
    }
    SetMasterLevel(1);
    mIsSilenced = true;
}
