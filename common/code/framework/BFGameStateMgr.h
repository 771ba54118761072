#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFString.h"
#include "common/code/framework/BFRunnable.h"

#include <fstream>
#include <memory>
#include <string>
#include <string_view>

class BFBaseOptions;
class BFGameMessage;
class BFPaths;
template <class Content> class SharedFile;

// Holds the state of the game in one state word. Only message 202 changes it; 203 is sent before the change
// and 204 after it. Also keeps the start options, the user's options, the paths and the replay files.
class BFGameStateMgr : public BFRunnable {
public:
    // The parts of the state word, from its top byte: game type, game mode and two bytes of detail.
    enum GameType : std::uint8_t {
        kTypeFrontEnd = 3,
        kTypeSynchronizing = 4,
        kTypeLoading = 5,
        kTypePlaying = 7,
        kTypeEnded = 9 // the mission has ended
    };
    enum GameMode : std::uint8_t { kAlone = 1, kHost = 2, kClient = 3 };
    enum RoundEvent : std::int32_t { // payload of message 530
        kRoundJoined,                // this machine joins a host
        kRoundReset,                 // back to the ready room
        kRoundLoading,
        kRoundStarted,
        kRoundWatched, // a round is running: the machine waits for its end
        kRoundEnded
    };
    static constexpr std::uint32_t MakeState(std::uint8_t type, std::uint8_t mode, std::uint8_t detail1 = 0,
                                             std::uint8_t detail0 = 0)
    {
        return std::uint32_t(type) << 24 | std::uint32_t(mode) << 16 | std::uint32_t(detail1) << 8 | detail0;
    }
    static constexpr std::uint32_t ReplaceGameType(std::uint32_t state, std::uint8_t type)
    {
        return (state & 0xFFFFFF) | std::uint32_t(type) << 24;
    }
    static constexpr std::uint8_t GetGameType(std::uint32_t state) { return std::uint8_t(state >> 24); }
    static constexpr std::uint8_t GetGameMode(std::uint32_t state) { return std::uint8_t(state >> 16); }
    static constexpr bool HasGameType(std::uint32_t state, std::uint8_t type)
    {
        return GetGameType(state) == type;
    }
    static constexpr bool HasGameMode(std::uint32_t state, std::uint8_t mode)
    {
        return GetGameMode(state) == mode;
    }
    static constexpr bool HasSeveralPlayers(std::uint32_t state)
    {
        return HasGameMode(state, kHost) || HasGameMode(state, kClient) || HasGameMode(state, 4);
    }

    enum Flag : std::uint32_t {
        kMissionNamed = 0x1, // the command line names a mission
        kPlayReplay = 0x4,   // the next update starts the replay
        kAutoServe = 0x20,
        kServer = 0x80,
        kJoinServer = 0x100,
        kBuildCaches = 0x800, // rebuilds outdated caches of the mission's scene
        kSplitScreen = 0x2000,
        kUnattended = 0x4000, // shows no screens, and quits once the mission has started
        kExportXML = 0x8000,
        kReportErrors = 0x10000 // reports errors in the navigation mesh
    };

    static constexpr float kSaveVersion = 1.54f; // written to saved games
    static constexpr float kOldestSaveVersion = 1.49f;

    static BFGameStateMgr* Get();
    ~BFGameStateMgr() override;

    using BFRunnable::Initialize;
    virtual int Initialize(std::string_view applicationName, std::string_view commandLine); // 0 or -1

    std::uint32_t GetStateValue() const { return mState; }
    std::uint8_t GetGameType() const { return GetGameType(mState); }
    std::uint8_t GetGameMode() const { return GetGameMode(mState); }
    bool GameTypeChanged() const { return GetGameType(mPreviousState) != GetGameType(); }
    bool IsGameType2() const { return GetGameType() == 2; } // never true: nothing sets it
    bool IsGameType3() const { return GetGameType() == 3; } // between missions
    bool IsGameType5() const { return GetGameType() == 5; } // loading a mission
    bool IsGameType6() const { return GetGameType() == 6; } // the movie before a mission
    bool IsGameType7() const { return GetGameType() == 7; } // playing
    bool IsGameType8() const { return GetGameType() == 8; } // the movie after a mission; nothing sets it
    bool IsGameType9() const { return GetGameType() == 9; } // the mission has ended
    bool IsGameMode1() const { return GetGameMode() == kAlone; }
    bool IsServer() const { return GetGameMode() == kHost; }
    bool IsClient() const { return GetGameMode() == kClient; }
    bool IsGameMode4() const { return GetGameMode() == 4; } // multiplayer, but neither host nor client yet
    bool IsGameMode5() const { return GetGameMode() == 5; } // a replay
    bool IsMultiplayer() const { return HasSeveralPlayers(mState); }
    bool IsOfflineGame() const { return !IsMultiplayer(); }
    bool IsMultiplayerOrMode5() const { return IsMultiplayer() || IsGameMode5(); }
    virtual void SetState(std::uint32_t state); // sends no messages: post 202 instead
    void PushState() { mStates.Append(mState); }
    const BFArray<std::uint32_t>& GetPushedStates() const { return mStates; } // since the game type changed

    bool TestFlags(std::uint32_t flags) const { return (mFlags & flags) != 0; } // any of them
    void SetFlags(std::uint32_t flags, bool on) { mFlags = on ? mFlags | flags : mFlags & ~flags; }
    virtual void PauseGame() = 0;
    virtual void ResumeGame() = 0;
    bool IsGamePaused() const { return mIsGamePaused; }

    virtual std::int32_t GetLocalPlayerObjectID(std::uint8_t player = 0) const = 0; // 1: split screen only

    BFBaseOptions* GetOptions() const { return mOptions.get(); }       // null before Initialize
    BFPaths* GetPaths() const { return mPaths.get(); }                 // null before Initialize
    const std::string& GetCommandLine() const { return mCommandLine; } // may contain a password
    void SaveOptions();

    const BFString& GetMapFile() const { return mMapFile; } // empty while no map is loaded
    void ClearMapFile() { mMapFile = BFString(); }

    // Loading a game starts the game manager and lifts its hold.
    void SetGameMgr(BFRunnable* game) { mGameMgr = game; }
    bool SaveGameToStream(std::ostream& out);
    bool LoadGameFromStream(std::istream& in, std::uint8_t argument); // mLoadArgument passes it to ReadBin

    bool OpenJournalInputStream(); // true if it is already open
    bool OpenJournalOutputStream();
    void CloseJournalInputStream() { mReplayInput.reset(); }
    void CloseJournalOutputStream() { mReplayOutput.reset(); }
    std::ifstream* GetJournalInputStream() const { return mReplayInput.get(); } // null when closed
    std::ofstream* GetJournalOutputStream() const { return mReplayOutput.get(); }

    void Update() override;
    void Notify(std::int32_t what) override;
    void Release() override;
    const char* GetName() const override { return "Game State"; }
    std::uint16_t GetClassID() const override { return 24; }
    void ReadBin(std::istream& in) override = 0; // the state of the whole game
    void WriteBin(std::ostream& out) const override = 0;

    bool mIsLoading = false; // a saved game or a replay is being loaded
    bool mIsWaiting = false; // hides the world until play starts
    static constexpr const char* kReplayName = "defaultReplay.rpf";
    BFString mReplayInputName = kReplayName;
    BFString mReplayOutputName = kReplayName;

protected:
    BFGameStateMgr();
    BFRunnable* GetGameMgr() const { return mGameMgr; } // null until it is set
    int InitHandlers() override;

    // Steps of Initialize, in order. All but the first return 0 on success.
    virtual void ProcessCmdLine() {}
    virtual int InitPaths() = 0;
    virtual int InitOptions() = 0;
    virtual int InitPlayers() = 0;

    std::unique_ptr<BFBaseOptions> mOptions;
    std::unique_ptr<SharedFile<BFBaseOptions>> mOptionsFile;
    std::unique_ptr<BFPaths> mPaths;
    bool mIsGamePaused = false;
    std::uint8_t mLoadArgument = 0;
    BFString mMapFile;
    BFString mEnvironmentFile;

private:
    void HandleRequestState(const BFGameMessage& message);
    void HandleSetState(const BFGameMessage& message);
    void HandleTogglePause(const BFGameMessage& message);
    void HandleLoadMap(const BFGameMessage& message);
    void HandleLoadEnvironment(const BFGameMessage& message);
    void HandleStartRecording(const BFGameMessage& message);
    void HandleRequestRecording(const BFGameMessage& message);
    void HandleStartPlayback(const BFGameMessage& message);
    void StartRecording();

    std::uint32_t mFlags = 0;
    std::uint32_t mState = 1;
    std::uint32_t mPreviousState = 1;
    BFArray<std::uint32_t> mStates{4};
    std::string mCommandLine;
    BFRunnable* mGameMgr = nullptr;
    std::unique_ptr<std::ifstream> mReplayInput;
    std::unique_ptr<std::ofstream> mReplayOutput;
};
