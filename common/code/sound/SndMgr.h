#pragma once

#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/sound/SndChannel.h"
#include "common/code/sound/SndStream.h"
#include "common/code/sound/SoundEvent.h"

#include <array>
#include <functional>
#include <map>
#include <set>

class BFBaseOptions;
class BFBinaryExchange;
class BFGameMessage;
class LFEEmitter;
class MovingSndEmitter;
class ResidentSndEmitter;
class SndEmitter;
class StreamSndEmitter;
struct SndEmitterPools;

// Plays all sounds of the game: events from banks in memory, streams and music from files, and emitters with
// a position in the world. Without a sound card or an event file, or if the user has disabled sound, it stays
// down: nothing plays, and emitters are null.
class SndMgr final : public BFRunnable, private BFSingleton<SndMgr> {
public:
    static SndMgr* CreateInstance() { return Create(); } // creates it on the first call
    using BFSingleton::Get;
    static void Destroy();
    ~SndMgr() override;

    // Takes a value of BFLanguage. Call before Init, which reads the event file of that language.
    void SetLanguage(int language) { mLanguage = language; }

    // The options must outlive the manager, as every sound uses them. Drivers are those of snd::Device.
    int Init(const BFBaseOptions& options, std::string_view driver = "device");
    bool IsUp() const { return mDevice != nullptr; }
    snd::Device* GetDevice() const { return mDevice.get(); }
    snd::DirectOutput* GetDirectsoundObject() const; // null when there is none
    bool HasHighQuality() const;                     // the user wants even the least important sounds
    bool SupportsHardware() const { return IsUp() && (mDevice->GetCaps() & 0x1) != 0; }
    bool SupportsEAX() const { return IsUp() && (mDevice->GetCaps() & 0x12) != 0; }
    void ApplyAudioOptions(); // call after a change

    // Call every frame with the camera's position. With a split screen there are two listeners.
    void UpdateListener(const BFVector3& position, const BFVector3& forward, int listener = 0, int count = 1);
    const BFVector3& GetListenerPosition() const { return mListenerPosition; }
    BFVector3 GetOwnSoundPosition() const { return mListenerPosition + mListenerForward * 0.5f; }

    // Events. The high half of an id is that of its bank. New events are only loaded with the next mission,
    // as sounds that are playing refer to the old ones.
    void ReloadEventsLater() { mAreEventsOld = true; }
    const SoundEvent* FindSoundEvent(std::int32_t id) const;
    SoundEvent* FindSoundEvent(std::int32_t id);
    SoundEvent* FindSoundEventByName(std::string_view name);
    SoundEvent* FindEventInBank(std::string_view bank, std::string_view name);
    bool HasStreamEvent(std::string_view name) const;
    // Finding a stream event also selects its variation.
    SoundEvent* FindStreamEvent(std::string_view name);
    SoundEvent* FindStreamEventByBank(std::string_view bank, std::string_view name);
    BFString GetStreamBankNameByIndex(std::int32_t id) const;
    float GetEventLength(const SoundEvent& event) const; // in seconds; 0 while its bank is not loaded

    // Banks. "Weapons_mono_2D" and "Footsteps_2D" are second copies for the player's own sounds. LoadBank
    // returns the increase in memory use, in bytes.
    std::ptrdiff_t LoadBank(const BFString& name, bool forMission, bool flat,
                            const std::vector<int>* samples = nullptr); // null: all
    void UnLoadBank(const BFString& name);
    void LoadBanksNamed(std::string_view prefix);                    // skips songs
    std::span<const std::int16_t> GetPCMDataFromID(std::int32_t id); // empty if it is unavailable

    // One-shot sounds. The result is null if nothing plays, and only valid until the next sound.
    SndChannel* PlaySound(std::int32_t id, const SndPlayOptions& options = {});
    bool StopSound(SndChannel* sound);
    bool HasJustBegun(std::int32_t id) const;
    void KeepLoop(int channel, float seconds); // a gun's loop otherwise ends after a second
    void PlayInterfaceSound(int kind, bool on = true, int level = 255);
    void PlayLFE(std::int32_t id); // a rumble for the low-frequency speaker
    void StartDeafening(float seconds);
    void EndDeafening(bool isMale); // call when the player has died
    void PlayLastCry(bool isMale);
    bool IsDeafened() const { return mDeafenedFor > 0; }
    float GetDeafenFactor(const SoundEvent& event) const;

    // Streams. They open in the background, and can be stopped at any time without waiting for that.
    SndStreamRef PlayStream(const BFString& name, float delay = 0, bool in3D = false);
    SndStreamRef PlayStreamFadeIn(const BFString& name, float fadeIn);
    void StopStream(std::string_view name, float fadeOut = 0);
    void DoStopStream(SndStream& stream, float fadeOut = 0);
    void ApplyVolume(const SndStream& stream) const;

    // Speech, in SndMgrSpeech.cpp.
    void SetMissionName(const BFString& name) { mMissionName = name; }
    void SetSpeakers(SndSpeakers speakers) { mSpeakers = std::move(speakers); }
    std::optional<BFVector3> FindSpeaker(std::int32_t speaker) const; // empty if they can't speak any more
    void TellSpeaker(std::int32_t speaker, const SoundEvent* line) const;
    SndStreamRef PlayVoiceLine(const SoundEvent& event, std::int32_t speaker = kNobody);
    bool IsVoiceStreamPlaying() const; // only lines that others wait for
    void StopVoiceOf(std::int32_t speaker);

    // Music: one piece at a time. While the game is paused, only music and interface sounds are heard.
    void PlayMusic(const BFString& name, float fadeIn);
    void StopMusic(float fadeOut);
    float PlayEndMusic(bool missionComplete); // returns how many seconds a mission's script waits for it
    bool IsMusicActive() const { return !mMusicName.IsEmpty(); }
    bool IsShellMusicPlaying() const { return mMusicName.Contains("music_shell"); }
    bool IsBriefingMusicPlaying() const { return mMusicName.Contains("briefing"); }
    bool IsJazzedMusicPlaying() const { return mMusicName.Contains("jazzed"); }
    void StartFadeOut(); // when the game pauses
    void StartFadeIn();

    // Emitters, from their pools; null while sound is down.
    ResidentSndEmitter* GetResidentSndEmitterFromPool();
    StreamSndEmitter* GetStreamSndEmitterFromPool();
    MovingSndEmitter* GetMovingSndEmitterFromPool();
    LFEEmitter* GetLFEEmitterFromPool();
    void ReturnResidentSndEmitterToPool(ResidentSndEmitter* emitter);
    void ReturnStreamSndEmitterToPool(StreamSndEmitter* emitter);
    void ReturnMovingSndEmitterToPool(MovingSndEmitter* emitter);
    void ReturnLFEEmitterToPool(LFEEmitter* emitter);
    // Play a sound. Its emitter returns to the pool automatically, unless a stream loops. Null on failure.
    ResidentSndEmitter* PlayEmitterAt(std::int32_t event, const BFVector3& position, bool inSameRoom = false,
                                      float delay = 0, std::int32_t speaker = kNobody, int recording = -1);
    StreamSndEmitter* PlayStreamEmitterAt(const BFString& stream, bool loops, const BFVector3& position,
                                          std::int32_t speaker);
    void InvalidateEmitterPropagation(); // call when a door between rooms opens or closes

    // Computes how emitters are heard through the rooms. Without it, all sound as if in the listener's room.
    using Propagation = std::function<void(SndEmitter& emitter)>;
    void SetPropagation(Propagation propagation) { mPropagation = std::move(propagation); }
    void Propagate(SndEmitter& emitter) const;

    static int DbToVolume(float db); // 255 for 0 dB
    static float VolumeToDb(int volume);
    static float DbToGain(float db) { return float(DbToVolume(db)) / 255; }
    static float GainToDb(float gain) { return VolumeToDb(int(gain * 255)); }

    float GetEffectsLevel() const;                                        // set in the user's options, 0 to 1
    void SetChannelVolume(int channel, int volume, int volumeLine) const; // scaled by the user's options
    void SetChannelPosition(int channel, const BFVector3& position) const;
    void SetChannelOcclusion(int channel, int amount) const; // in hundredths of a decibel
    float ShiftFrequency(int channel, float semitones) const;

    // Reverb: only if the device supports it and the user has enabled it. Preset 0 is no reverb.
    const ReverbPreset* GetReverbPreset(std::size_t index) const; // null if there are fewer
    void SetReverbProperties(const snd::Reverb& reverb);          // within the limits of the device
    static snd::Reverb BlendReverb(const snd::Reverb& a, const snd::Reverb& b, float share); // 1: only b

    void Update() override;
    void Release() override;
    std::uint16_t GetClassID() const override { return 55; }
    void ReadBin(std::istream& in) override; // banks and streams of scripts; in SndMgrMessages.cpp
    void WriteBin(std::ostream& out) const override;
    void ExchangeDeafness(BFBinaryExchange& stream); // deafness continues in a loaded game

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<SndMgr>;

    struct FlatCopy {
        std::string_view bank, name;
        std::unique_ptr<snd::Bank> song;
    };
    using SongSource = std::pair<BFString, std::uint32_t>; // its file, and the mode of its samples

    SndMgr();
    void Close();
    void StopAllSounds();
    bool InitFmod(std::string_view driver);
    bool LoadSoundEventFile();
    void ReloadSoundEvents();
    bool ReadSoundEventBinary(const BFString& path);
    void LoadShellBank();
    BFString GetLanguagePrefix() const;
    SoundBank* FindBankOfEvent(std::int32_t id);
    BFString FindBankFile(const BFString& name, const SoundBank& bank) const;
    std::uint32_t GetSampleMode(bool flat) const;
    std::unique_ptr<snd::Bank> TakeSong(const BFString& bank);
    const snd::Sample* FindSample(const SoundEvent& event, bool isOwnSound) const;
    SndChannel& GetFreeChannel();
    void PlaceSound(const SndChannel& sound, const SndEmitter* emitter);
    void ApplyVolume(const SndChannel& sound) const;
    SndStreamRef OpenStream(const BFString& name, bool in3D);
    SndStreamRef OpenStream(const SoundEvent& event, bool in3D);
    bool IsFirstMissing(std::string_view bank, std::string_view line);
    bool IsVoiceEvent(const SoundEvent& event) const;
    void SetMasterLevel(float level);

    bool IsPlaying() const; // whether a mission is being played
    bool IsInShell() const;
    bool IsMultiplayer() const;

    void UpdateFocus();
    bool UpdatePauseFade();
    void UpdateActionPhase();
    void EndActionPhaseSounds();
    void UpdateSounds();
    void UpdateEmitters();
    void RefreshEmitters();
    void UpdateChannelRecords();
    void UpdateStreams();
    void UpdateStream(SndStream& stream);
    void StartStream(SndStream& stream);
    void Silence();
    void UpdateDeafening();
    void EndRinging();

    void HandleGameState(const BFGameMessage& message);
    void HandleFocusMessage(const BFGameMessage& message);
    void HandleStopSoundsMessage(const BFGameMessage& message);
    void HandlePlaySoundMessage(const BFGameMessage& message);
    void HandleLoadBankMessage(const BFGameMessage& message);
    void HandleUnloadBankMessage(const BFGameMessage& message);
    void HandlePlayStreamMessage(const BFGameMessage& message);
    void HandleStopStreamMessage(const BFGameMessage& message);
    void PlayScriptStream(const BFString& name);
    void HandleQueueMissionSoundBank(const BFGameMessage& message);
    void HandleMissionSoundsMessage(const BFGameMessage& message);
    void ResetSound(const BFGameMessage& message);

    const BFBaseOptions* mOptions = nullptr;
    int mLanguage = 1;
    std::unique_ptr<snd::Device> mDevice; // must outlive everything that plays on it
    SoundEventTable mEvents;
    bool mAreEventsOld = false;
    std::array<FlatCopy, 2> mFlatCopies = {
        {{"Weapons_mono", "Weapons_mono_2D", {}}, {"Footsteps", "Footsteps_2D", {}}}};
    std::map<BFString, SongSource> mMissionBanks;
    std::vector<BFString> mQueuedBanks; // needed by the mission that is being loaded
    std::vector<BFString> mScriptBanks; // loaded by its script
    // Banks of the last mission, which the next one may need.
    std::map<SongSource, std::unique_ptr<snd::Bank>> mKeptSongs;
    std::vector<SndChannel> mChannels;
    std::vector<SndStreamRef> mStreams;
    std::unique_ptr<SndEmitterPools> mEmitters;
    Propagation mPropagation;
    SndSpeakers mSpeakers;
    snd::Reverb mReverb;
    BFString mMissionName;
    std::set<std::string> mMissingLines; // already reported in this mission

    std::uint32_t mGameState = 0; // in the format of BFGameStateMgr
    bool mWasPlaying = false;
    bool mHasFocus = true;
    bool mHadFocus = true;
    BFVector3 mListenerPosition, mListenerForward;
    BFVector3 mRefreshPosition; // listener position when its movement last refreshed the emitters

    BFString mMusicName;
    SndStreamRef mMusic;
    bool mIsFirstShellMusic = true;
    SndFade mPauseFade;
    bool mIsSilenced = false; // while the game is paused

    int mRingChannel = snd::kNoChannel; // ringing in the ears while deafened
    float mDeafenedFor = 0;             // seconds of play left
    float mDeafenFactor = 1;
};
