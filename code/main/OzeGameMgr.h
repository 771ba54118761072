#pragma once

#include "common/code/core/BFString.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <chrono>
#include <initializer_list>
#include <map>
#include <memory>
#include <span>
#include <string_view>

class BFGameMessage;
class LcdApplet;
struct StartOptions;

// The root of all managers: creates and initialises them, updates them every frame and shuts them down.
class OzeGameMgr : public BFRunnable, private BFSingleton<OzeGameMgr> {
public:
    static constexpr std::uint32_t kVersion = 0x04001287; // 4.0.18.135

    static OzeGameMgr* Instance() { return Create(); } // created on first use
    using BFSingleton::Destroy;
    ~OzeGameMgr() override;

    // Returns 0, or the status of the failed step, whose error record is in the main log.
    int Init(std::uint32_t gameID, std::uint32_t version, std::uint32_t oldestVersion,
             const BFString& applicationName, const StartOptions& options);

    int GetLanguage() const { return mLanguage; } // see BFLanguage
    const char* GetLanguagePrefix() const;        // prefix of speech files, such as "en_"

    void Setup() override; // enters the front end, or what the command line asks for
    void Update() override;
    void Notify(std::int32_t what) override;
    void Release() override;
    void ReadBin(std::istream& in) override; // in OzeGameMgrSave.cpp
    void WriteBin(std::ostream& out) const override;
    const char* GetName() const override { return "Game"; }
    std::uint16_t GetClassID() const override { return 23; }

protected:
    int InitChildren() override;
    int InitClasses() override;
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeGameMgr>;

    struct StartInfo {
        std::uint32_t gameID, version, oldestVersion;
        const BFString& applicationName;
        const StartOptions& options;
    };
    struct Manager; // a row of the manager table
    static std::span<const Manager> GetManagers();
    static std::map<int, const Manager*> GetOrder(std::initializer_list<int Manager::*> places);

    OzeGameMgr();
    void BuildFileSystem(std::string_view commandLine) const;
    void CreateManagers(const BFString& applicationName) const;
    int InitManagers(const StartInfo& start);
    template <class Manager> int InitManager(const StartInfo&) { return Manager::Get()->Initialize(); }
    int InitStateMgr(const StartInfo& start);
    int InitRulesMgr(const StartInfo& start);
    int InitStrMgr(const StartInfo& start);
    void LoadStringTables() const; // for the current language
    int InitUIMgr(const StartInfo& start);
    int InitInputMgr(const StartInfo& start);
    int InitVoiceCommandMgr(const StartInfo& start);
    int InitAdClientMgr(const StartInfo& start);
    int InitSimulationMgr(const StartInfo& start);
    void FitOptionsToMachine() const; // chooses options for the hardware at the first start
    void ApplyLogOptions() const;

    // In OzeGameMgrFlow.cpp.
    void StartGameFlow() const;
    void HandleNotifyMessage(const BFGameMessage& message);
    void HandleRoundEvent(const BFGameMessage& message);
    void HandleQuit(const BFGameMessage& message);
    void HandleReturnToShell(const BFGameMessage& message);
    void HandleMissionTransition(const BFGameMessage& message);
    void HandleConnectionScreen(const BFGameMessage& message);

    int mLanguage = 1; // see BFLanguage
    std::unique_ptr<LcdApplet> mKeyboardScores;
    std::chrono::steady_clock::time_point mLastFrame;
};
