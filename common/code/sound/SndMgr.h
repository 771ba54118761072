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

// Plays every sound of the game: events from banks in memory, streams and music from their files, and
// emitters that have a place in the world. Without a sound card, sound events or the user's wish for sound it
// stays down: nothing plays, and emitters are null.
class SndMgr final : public BFRunnable, private BFSingleton<SndMgr> {
public:
    static SndMgr* CreateInstance() { return Create(); } // made on the first call
    using BFSingleton::Get;
    static void Destroy();
    ~SndMgr() override;

    // As BFLanguage numbers it; to be told before Init, which reads the event file of that language.
    void SetLanguage(int language) { mLanguage = language; }

    // The options stay where they are: every sound looks at them. Drivers are those of snd::Device.
    int Init(const BFBaseOptions& options, std::string_view driver = "device");
    bool IsUp() const { return mDevice != nullptr; }
    snd::Device* GetDevice() const { return mDevice.get(); }
    snd::DirectOutput* GetDirectsoundObject() const; // null when there is none
    bool HasHighQuality() const; // the user wants also the sounds that are least important
    bool SupportsHardware() const { return IsUp() && (mDevice->GetCaps() & 0x1) != 0; }
    bool SupportsEAX() const { return IsUp() && (mDevice->GetCaps() & 0x12) != 0; }
    void ApplyAudioOptions(); // after the user has changed them

    // Each frame, by the owner of the camera. With a split screen there are two.
    void UpdateListener(const BFVector3& position, const BFVector3& forward, int listener = 0, int count = 1);
    const BFVector3& GetListenerPosition() const { return mListenerPosition; }
    BFVector3 GetOwnSoundPosition() const { return mListenerPosition + mListenerForward * 0.5f; }

    // Events. The high half of an id is its bank's. New ones count with the next mission: what plays now has
    // the old ones.
    void ReloadEventsLater() { mAreEventsOld = true; }
    const SoundEvent* FindSoundEvent(std::int32_t id) const;
    SoundEvent* FindSoundEvent(std::int32_t id);
    SoundEvent* FindSoundEventByName(std::string_view name);
    SoundEvent* FindEventInBank(std::string_view bank, std::string_view name);
    bool HasStreamEvent(std::string_view name) const;
    SoundEvent* FindStreamEvent(std::string_view name); // chooses its variation, like the next
    SoundEvent* FindStreamEventByBank(std::string_view bank, std::string_view name);
    BFString GetStreamBankNameByIndex(std::int32_t id) const;
    float GetEventLength(const SoundEvent& event) const; // in seconds; 0 while its bank is not loaded

    // Banks. "Weapons_mono_2D" and "Footsteps_2D" are second copies for the player's own sounds. Loading
    // answers by how many bytes the memory in use has grown.
    std::ptrdiff_t LoadBank(const BFString& name, bool forMission, bool flat,
                            const std::vector<int>* samples = nullptr); // null: all
    void UnLoadBank(const BFString& name);
    void LoadBanksNamed(std::string_view prefix); // all whose names begin so, for the mission
    std::span<const std::int16_t> GetPCMDataFromID(std::int32_t id); // empty when it can't be had

    // One-shot sounds. What they answer is null when nothing plays, and valid until the next sound.
    SndChannel* PlaySound(std::int32_t id, const SndPlayOptions& options = {});
    bool StopSound(SndChannel* sound);
    bool HasJustBegun(std::int32_t id) const;
    void KeepLoop(int channel, float seconds); // of a gun, which otherwise ends after a second
    void PlayInterfaceSound(int kind, bool on = true, int level = 255);
    void PlayLFE(std::int32_t id); // a rumble for the low-frequency speaker
    void StartDeafening(float seconds);
    void EndDeafening(bool isMale); // the player has died
    void PlayLastCry(bool isMale);
    bool IsDeafened() const { return mDeafenedFor > 0; }
    float GetDeafenFactor(const SoundEvent& event) const;

    // Streams. They open without anyone waiting, and a stop is heard at once at any moment of that.
    SndStreamRef PlayStream(const BFString& name, float delay = 0, bool in3D = false);
    SndStreamRef PlayStreamFadeIn(const BFString& name, float fadeIn);
    void StopStream(std::string_view name, float fadeOut = 0);
    void DoStopStream(SndStream& stream, float fadeOut = 0);
    void ApplyVolume(const SndStream& stream) const;

    // Speech, in SndMgrSpeech.cpp.
    void SetMissionName(const BFString& name) { mMissionName = name; }
    void SetSpeakers(SndSpeakers speakers) { mSpeakers = std::move(speakers); }
    std::optional<BFVector3> FindSpeaker(std::int32_t speaker) const; // nothing: he can't speak any more
    void TellSpeaker(std::int32_t speaker, const SoundEvent* line) const;
    SndStreamRef PlayVoiceLine(const SoundEvent& event, std::int32_t speaker = kNobody);
    bool IsVoiceStreamPlaying() const; // of those that others wait for
    void StopVoiceOf(std::int32_t speaker);

    // Music: one piece at a time. While the game pauses nothing else is heard.
    void PlayMusic(const BFString& name, float fadeIn);
    void StopMusic(float fadeOut);
    float PlayEndMusic(bool missionComplete); // answers how many seconds a mission's script waits for it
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
    // Sounds that nobody has to look after. Null where none can be made.
    ResidentSndEmitter* PlayEmitterAt(std::int32_t event, const BFVector3& position, bool inSameRoom = false,
                                      float delay = 0, std::int32_t speaker = kNobody, int recording = -1);
    StreamSndEmitter* PlayStreamEmitterAt(const BFString& stream, bool loops, const BFVector3& position,
                                          std::int32_t speaker);
    void InvalidateEmitterPropagation(); // a way between two rooms has opened or closed

    // Tells an emitter how it is heard through the rooms. Without one, all are in the listener's room.
    using Propagation = std::function<void(SndEmitter& emitter)>;
    void SetPropagation(Propagation propagation) { mPropagation = std::move(propagation); }
    void Propagate(SndEmitter& emitter) const;

    static int DbToVolume(float db); // 255 for 0 dB
    static float VolumeToDb(int volume);
    static float DbToGain(float db) { return float(DbToVolume(db)) / 255; }
    static float GainToDb(float gain) { return VolumeToDb(int(gain * 255)); }

    float GetEffectsLevel() const;                                        // as the user wants it, 0 to 1
    void SetChannelVolume(int channel, int volume, int volumeLine) const; // scaled by the user's options
    void SetChannelPosition(int channel, const BFVector3& position) const;
    void SetChannelOcclusion(int channel, int amount) const; // in hundredths of a decibel
    float ShiftFrequency(int channel, float semitones) const;

    // Echo: only with a device that has it, and when the user wants it. Presets are counted from 0: none.
    const ReverbPreset* GetReverbPreset(std::size_t index) const; // null: there are not so many
    void SetReverbProperties(const snd::Reverb& reverb);          // within the limits of the device
    static snd::Reverb BlendReverb(const snd::Reverb& a, const snd::Reverb& b, float share); // of b

    void Update() override;
    void Release() override;
    std::uint16_t GetClassID() const override { return 55; }
    void ReadBin(std::istream& in) override; // what scripts have loaded and started, in SndMgrMessages.cpp
    void WriteBin(std::ostream& out) const override;
    void ExchangeDeafness(BFBinaryExchange& stream); // of a saved game: it goes on when that is played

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

    bool IsPlaying() const; // a mission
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
    std::unique_ptr<snd::Device> mDevice; // before all that plays on it
    SoundEventTable mEvents;
    bool mAreEventsOld = false;
    std::array<FlatCopy, 2> mFlatCopies = {
        {{"Weapons_mono", "Weapons_mono_2D", {}}, {"Footsteps", "Footsteps_2D", {}}}};
    std::map<BFString, SongSource> mMissionBanks;
    std::vector<BFString> mQueuedBanks; // for the mission that is being loaded
    std::vector<BFString> mScriptBanks; // that its script has loaded
    // Those of the last mission, until the next one plays.
    std::map<SongSource, std::unique_ptr<snd::Bank>> mKeptSongs;
    std::vector<SndChannel> mChannels;
    std::vector<SndStreamRef> mStreams;
    std::unique_ptr<SndEmitterPools> mEmitters;
    Propagation mPropagation;
    SndSpeakers mSpeakers;
    snd::Reverb mReverb;
    BFString mMissionName;
    std::set<std::string> mMissingLines; // that have been reported in this mission

    std::uint32_t mGameState = 0; // the game state's word
    bool mWasPlaying = false;
    bool mHasFocus = true;
    bool mHadFocus = true;
    BFVector3 mListenerPosition, mListenerForward;
    BFVector3 mRefreshPosition; // of the listener, when the emitters were last told that it had moved

    BFString mMusicName;
    SndStreamRef mMusic;
    bool mIsFirstShellMusic = true;
    SndFade mPauseFade;
    bool mIsSilenced = false; // by the pause: only music is heard

    int mRingChannel = snd::kNoChannel; // in the ears, while deafened
    float mDeafenedFor = 0;             // seconds of play still to go
    float mDeafenFactor = 1;
};
