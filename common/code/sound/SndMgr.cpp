#include "common/code/sound/SndMgr.h"

#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndEmitterPools.h"

namespace {

constexpr float kListenerStep = 0.25f; // movement of the listener that updates the emitters

BFVector3 ToDevice(const BFVector3& v) // the device's vectors are right, up, forward
{
    return {-v.y, v.z, v.x};
}

} // namespace

void SndMgr::Destroy()
{
    if (SndMgr* manager = Get()) {
        manager->Release(); // emitters need the manager to stop their sounds
        BFSingleton::Destroy();
    }
}

SndMgr::SndMgr() : mEmitters(std::make_unique<SndEmitterPools>()) {}

SndMgr::~SndMgr() = default;

int SndMgr::Init(const BFBaseOptions& options, std::string_view driver)
{
    mOptions = &options;
    if (const int status = Initialize(); status != 0) {
        return status;
    }
    if (!options.mAudio.mDisableSound && !driver.empty() && InitFmod(driver)) {
        if (LoadSoundEventFile()) {
            LoadShellBank();
        } else {
            Close();
        }
    }
    mInitialized = IsUp();
    return 0;
}

int SndMgr::InitHandlers()
{
    static constexpr BFHandlerRow<SndMgr> kRows[] = {
        {kMsgGameStateChanged, &SndMgr::HandleGameState, 1}, // first, as other handlers may load a saved game
        {kMsgResetMission, &SndMgr::ResetSound, 1},
        {kMsgResetSession, &SndMgr::ResetSound, 1},
        {kMsgWindowFocus, &SndMgr::HandleFocusMessage},
        {kMsgStageInsertion, &SndMgr::HandleStopSoundsMessage},
        {kMsgPlaySound, &SndMgr::HandlePlaySoundMessage},
        {kMsgLoadSoundBank, &SndMgr::HandleLoadBankMessage},
        {kMsgUnloadSoundBank, &SndMgr::HandleUnloadBankMessage},
        {kMsgPlayStream, &SndMgr::HandlePlayStreamMessage},
        {kMsgStopStream, &SndMgr::HandleStopStreamMessage},
        {kMsgQueueSoundBank, &SndMgr::HandleQueueMissionSoundBank},
        {kMsgPrepareSoundBanks, &SndMgr::HandleMissionSoundsMessage},
    };
    return RegisterHandlers(*this, kRows);
}

bool SndMgr::InitFmod(std::string_view driver)
{
    mDevice = snd::Device::Open(driver, mOptions->mAudio.mUseWinMM != 0 ? 1 : 2);
    if (!mDevice) {
        BFErrorRecord("SndMgr::InitFmod", 639) << "ERROR: could not initialize Fmod.\n";
        return false;
    }
    ApplyAudioOptions();
    return true;
}

void SndMgr::Close()
{
    StopAllSounds();
    mEvents = SoundEventTable();
    for (FlatCopy& copy : mFlatCopies) {
        copy.song.reset();
    }
    mKeptSongs.clear();
    mDevice.reset();
}

void SndMgr::Release()
{
    if (IsReleased()) {
        return;
    }
    Close();
    mInitialized = false;
    BFRunnable::Release();
    OzeMessageMgr::Get()->UnregisterObject(this);
}

snd::DirectOutput* SndMgr::GetDirectsoundObject() const
{
    if (!IsUp()) {
        BFErrorRecord("SndMgr::GetDirectsoundObject", 715) << "Fmod is not initialized!\n";
        return nullptr;
    }
    return mDevice->GetDirectOutput();
}

void SndMgr::UpdateListener(const BFVector3& position, const BFVector3& forward, int listener, int count)
{
    if (!IsUp()) {
        return;
    }
    static constexpr BFVector3 kUp = {0, 0, 1};
    const BFVector3 top = forward.Cross(kUp.Cross(forward));
    mDevice->SetListener(listener, count, ToDevice(position), ToDevice(forward), ToDevice(top));
    if (listener != 0) {
        return;
    }
    mListenerPosition = position;
    mListenerForward = forward;
    if (BFVector3::DistanceSquared(position, mRefreshPosition) >= kListenerStep * kListenerStep) {
        mRefreshPosition = position;
        RefreshEmitters();
    }
}

void SndMgr::SetChannelPosition(int channel, const BFVector3& position) const
{
    mDevice->SetPosition(channel, ToDevice(position));
}

void SndMgr::Update()
{
    if (!IsUp()) {
        return;
    }
    UpdateFocus();
    if (!UpdatePauseFade()) {
        UpdateActionPhase();
        UpdateStreams();
        UpdateDeafening();
    }
    mDevice->Update();
}

// While another window has the focus, nothing is heard.
void SndMgr::UpdateFocus()
{
    if (!mHasFocus) {
        mDevice->SetPaused(snd::kAllChannels, true);
    } else if (!mHadFocus && !mIsSilenced) {
        mDevice->SetPaused(snd::kAllChannels, false);
    } else if (!mHadFocus && mMusic) {
        mDevice->SetPaused(mMusic->mChannel, false);
    }
    mHadFocus = mHasFocus;
}

void SndMgr::UpdateActionPhase()
{
    if (!IsPlaying()) {
        if (std::exchange(mWasPlaying, false)) {
            EndActionPhaseSounds();
        }
        return;
    }
    if (!std::exchange(mWasPlaying, true)) {
        RefreshEmitters();
        if (mDeafenedFor > 0) { // in a loaded game
            StartDeafening(mDeafenedFor);
        }
    }
    UpdateSounds();
    if (IsMusicActive() && !mIsSilenced) {
        StopMusic(2);
    }
}

// Music is stopped while a mission is played, so what plays now belongs to the next screen.
void SndMgr::EndActionPhaseSounds()
{
    mDeafenedFor = 0;
    for (SndChannel& sound : mChannels) {
        if (sound.mEvent && sound.mEvent->IsLooping()) {
            StopSound(&sound);
        }
    }
    for (const SndStreamRef& stream : mStreams) {
        if (stream->mEvent->IsLooping() && stream != mMusic && !stream->mName.Contains("music_action")) {
            DoStopStream(*stream);
        }
    }
    if (const ReverbPreset* const none = GetReverbPreset(0)) {
        SetReverbProperties(none->mProperties);
    }
}

void SndMgr::UpdateSounds()
{
    UpdateEmitters();
    UpdateChannelRecords();
}

void SndMgr::StopAllSounds()
{
    mChannels.clear();
    for (const SndStreamRef& stream : mStreams) {
        DoStopStream(*stream); // its owners may still hold it
    }
    mStreams.clear();
    mEmitters->Clear();
    mMusic.reset();
    mMusicName.Clear();
    if (IsUp()) {
        mDevice->Stop(snd::kAllChannels);
    }
}

bool SndMgr::IsPlaying() const
{
    return BFGameStateMgr::HasGameType(mGameState, BFGameStateMgr::kTypePlaying);
}

bool SndMgr::IsInShell() const
{
    return BFGameStateMgr::HasGameType(mGameState, BFGameStateMgr::kTypeFrontEnd);
}

bool SndMgr::IsMultiplayer() const
{
    return BFGameStateMgr::HasSeveralPlayers(mGameState);
}

void SndMgr::HandleGameState(const BFGameMessage& message)
{
    message.Read(mGameState);
    if (IsPlaying() || IsInShell()) {
        mKeptSongs.clear();
    }
    if (BFGameStateMgr::HasGameType(mGameState, BFGameStateMgr::kTypeLoading) && mAreEventsOld) {
        ReloadSoundEvents();
    }
}

void SndMgr::HandleFocusMessage(const BFGameMessage& message)
{
    message.Read(mHasFocus);
}

// Called between two missions. Keeps the banks: the next mission needs most of them, and reading is slow.
void SndMgr::ResetSound(const BFGameMessage&)
{
    if (!IsUp() || IsInShell()) {
        return;
    }
    StopAllSounds();
    for (const auto& [bank, source] : mMissionBanks) {
        if (std::unique_ptr<snd::Bank> song = TakeSong(bank)) {
            mKeptSongs[source] = std::move(song);
        }
    }
    mMissionBanks.clear();
    mScriptBanks.clear();
    mMissingLines.clear();
    mDeafenedFor = 0;
    mDeafenFactor = 1;
    mPauseFade = {};
    mIsSilenced = false;
    SetMasterLevel(1);
}

// The music that ends a mission continues.
void SndMgr::HandleStopSoundsMessage(const BFGameMessage&)
{
    for (SndChannel& sound : mChannels) {
        if (sound.mEvent) {
            StopSound(&sound);
        }
    }
    for (const SndStreamRef& stream : mStreams) {
        const BFString& name = stream->mEvent->mName;
        if (stream->IsStarted() && !name.Contains("victory") && !name.Contains("die")) {
            DoStopStream(*stream);
        }
    }
}
