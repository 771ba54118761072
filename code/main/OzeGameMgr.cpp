#include "code/main/OzeGameMgr.h"

#include "code/ai/OzeAIMgr.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeAdClientMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeInputMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/OzeVoiceCommandMgr.h"
#include "code/main/StartOptions.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/shell/LcdApplet.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/FireTeamPosition.h"
#include "code/simulation/InventoryContents.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/motion/HumanMotionEvents.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFLog.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/core/BFPaths.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFLanguage.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/MachineOptions.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/OzeUIDataMgr.h"
#include "common/code/ui/OzeUIMgr.h"

#include <cassert>
#include <map>
#include <thread>
#include <type_traits>

namespace {

// How to create, find and destroy a manager.
struct Operations {
    void (*make)(const BFString& applicationName);
    BFRunnable* (*get)() = nullptr;
    void (*end)() = nullptr;
};
template <class T>
constexpr Operations kOf = {[](const BFString&) { T::Create(); },
                            []() -> BFRunnable* {
                                if constexpr (std::is_base_of_v<BFRunnable, T>) {
                                    return T::Get();
                                }
                                return nullptr;
                            },
                            [] { T::Destroy(); }};

} // namespace

// A manager and its places in the orders of start-up, update (also used to announce a mission's end) and
// shutdown. The numbers leave gaps for new managers; 0: never, or done by another manager.
struct OzeGameMgr::Manager {
    struct Start {
        int (OzeGameMgr::*run)(const StartInfo& start);
        const char* failure; // text for the error record; the status follows if it ends with a space
        unsigned line;       // line in the error record
        const char* success; // text for the memory log; null: nothing
    };

    Operations of;
    const char* made = nullptr; // text for the memory log
    bool isExternal = false;    // only changes the method named in the memory log
    int starts = 0;
    Start start = {};
    int updates = 0, updatesAgain = 0;
    int ends = 0;
};

// Managers are created in the order of the rows.
std::span<const OzeGameMgr::Manager> OzeGameMgr::GetManagers()
{
    using G = OzeGameMgr;
    // clang-format off
    static constexpr Manager kManagers[] = {
        // Starts after the options, which choose the language. Ends after the screens, which use its tables.
        {.of = kOf<BFStrMgr>,
         .starts = 70, .start = {&G::InitStrMgr, "mStrMgr", 666, "StrMgr initialized and loaded"},
         .ends = 190},
        // Updated first, as all others use the time of the frame.
        {.of = kOf<BFClockMgr>, .made = "Clock created",
         .starts = 30,
         .start = {&G::InitManager<BFClockMgr>, "CLOCK_MGR: ", 611, "Clock manager initialized"},
         .updates = 10, .ends = 130},
        {.of = {OzeGameConstants::Create}, .made = "Constants created"},
        // Starts before all managers that handle messages. Ends after those that handle them to the end.
        {.of = kOf<OzeMessageMgr>, .made = "Message manager created",
         .starts = 20,
         .start = {&G::InitManager<OzeMessageMgr>, "MESSAGE_MGR: ", 600, "Message manager initialized"},
         .updates = 20, .ends = 160},
        // Starts early, as it reads the options.
        {.of = kOf<OzeStateMgr>, .made = "State manager created",
         .starts = 40, .start = {&G::InitStateMgr, "STATE_MGR: ", 622, "State manager initialized"},
         .updates = 120, .ends = 110},
        // Updated last, to see whether anything in this frame has ended the round.
        {.of = kOf<OzeRulesMgr>, .made = "Rules manager created",
         .starts = 50, .start = {&G::InitRulesMgr, "RULES_MGR: ", 644, "Rules manager initialized"},
         .updates = 150, .ends = 100},
        // Starts first, as the others register their classes here.
        {.of = kOf<BFClassUtils>, .made = "Class utilities created",
         .starts = 10,
         .start = {&G::InitManager<BFClassUtils>, "CLASS_UTILS: ", 589, "Class utilities initialized"},
         .ends = 90},
        {.of = kOf<OzeDataMgr>, .made = "Data manager created",
         .starts = 80, .start = {&G::InitManager<OzeDataMgr>, "DATA_MGR: ", 681, "Data manager initialized"},
         .updates = 110, .ends = 80},
        // Needs the interface's window. Updated before the world, so that keys take effect in the same frame.
        {.of = kOf<OzeInputMgr>, .made = "Input manager created",
         .starts = 100, .start = {&G::InitInputMgr, "INPUT_MGR", 708, nullptr},
         .updates = 30, .ends = 120},
        // Needs the size of the interface's window.
        {.of = kOf<OzeAdClientMgr>,
         .starts = 120, .start = {&G::InitAdClientMgr, "AdClientMgr", 731, "Input manager initialized"},
         .updates = 50, .ends = 170},
        {.of = kOf<OzeVoiceCommandMgr>, .made = "VoiceCommand manager created",
         .starts = 110, .start = {&G::InitVoiceCommandMgr, "VoiceCommandMgr", 722, nullptr},
         .updates = 40, .ends = 180},

        // Updated after the world, as the AI decides by what people have sensed. Ends before those people.
        {.of = kOf<OzeAIMgr>, .made = "AI manager created", .isExternal = true,
         .starts = 60, .start = {&G::InitManager<OzeAIMgr>, "AI_MGR: ", 655, "AI manager initialized"},
         .updates = 130, .ends = 10},
        // Started by the world, and ends after it, as its objects unregister here.
        {.of = {[](const BFString&) { BFGameObjectMgr::Instance(); }, nullptr, BFGameObjectMgr::Destroy},
         .made = "Game object manager created", .isExternal = true,
         .ends = 140},
        // Ends while its objects can still find their sounds and pictures.
        {.of = kOf<OzeSimulationMgr>, .made = "Simulation manager created", .isExternal = true,
         .starts = 130,
         .start = {&G::InitSimulationMgr, "SIMULATION_MGR: ", 744, "Simulation manager initialized"},
         .updates = 80, .ends = 20},
        {.of = kOf<OzeScriptMgr>, .made = "Script manager created", .isExternal = true,
         .starts = 140,
         .start = {&G::InitManager<OzeScriptMgr>, "SCRIPT_MGR: ", 753, "Script manager initialized"},
         .updates = 140, .ends = 30},
        // Started and updated by the interface. Ends after everything that has pictures or models.
        {.of = kOf<OzeDisplayMgr>, .made = "Display manager created", .isExternal = true,
         .ends = 150},
        // Starts with the interface. Has nothing to update, but stops before the world when a mission ends.
        {.of = kOf<OzeEffectsMgr>, .made = "Effects manager created", .isExternal = true,
         .updates = 70, .ends = 40},
        // Started and updated by the interface.
        {.of = {[](const BFString&) { SndMgr::CreateInstance(); }, nullptr, SndMgr::Destroy},
         .made = "Sound manager created", .isExternal = true,
         .ends = 70},
        // Updated after the world, to draw its latest state.
        {.of = kOf<OzeUIMgr>, .made = "UI manager created", .isExternal = true,
         .starts = 90, .start = {&G::InitUIMgr, "UI_MGR: ", 694, "UI manager initialized"},
         .updates = 100, .ends = 60},
        // Receives before the world's update and sends after it. Ends before the sound manager, on whose
        // device it plays voices.
        {.of = kOf<OzeNetworkMgr>, .made = "Network manager created", .isExternal = true,
         .starts = 150,
         .start = {&G::InitManager<OzeNetworkMgr>, "NETWORK_MGR: ", 764, "Network manager initialized"},
         .updates = 60, .updatesAgain = 90, .ends = 50},
    };
    // clang-format on
    return kManagers;
}

std::map<int, const OzeGameMgr::Manager*> OzeGameMgr::GetOrder(std::initializer_list<int Manager::*> places)
{
    std::map<int, const Manager*> order;
    for (const Manager& manager : GetManagers()) {
        for (const auto place : places) {
            if (manager.*place != 0) {
                [[maybe_unused]] const bool isFree = order.emplace(manager.*place, &manager).second;
                assert(isFree && "two managers have the same place in an order");
            }
        }
    }
    return order;
}

OzeGameMgr::OzeGameMgr()
{
    BFConsole::Get().Initialize();
}

OzeGameMgr::~OzeGameMgr()
{
    BFConsole::Get().Shutdown();
}

int OzeGameMgr::Init(std::uint32_t gameID, std::uint32_t version, std::uint32_t oldestVersion,
                     const BFString& applicationName, const StartOptions& options)
{
    mLanguage = options.mLanguage.value_or(BFLanguage::kEnglish);
    BuildFileSystem(options.mCommandLine);
    CreateManagers(applicationName);
    int status = InitManagers({gameID, version, oldestVersion, applicationName, options});
    if (status == 0) {
        status = Initialize();
    }
    if (status != 0) {
        mInitialized = false;
        return status;
    }
    ApplyLogOptions();
    BFMemoryLog::Write("OzeGameMgr::Init", "OzeGameMgr::Init: Game fully initialized");
    return 0;
}

// "-filesys data/files.bin" names a prebuilt index of all files.
void OzeGameMgr::BuildFileSystem(std::string_view commandLine) const
{
    constexpr std::string_view kOption = "-filesys ", kExtension = ".bin";
    if (const std::size_t option = commandLine.find(kOption); option != std::string_view::npos) {
        std::string_view file = commandLine.substr(option + kOption.size(), 255);
        if (const std::size_t end = file.find(kExtension); end != std::string_view::npos) {
            file = file.substr(0, end + kExtension.size());
        }
        if (BFFileSystem::Get().LoadIndex(file)) {
            return;
        }
    }
    BFFileSystem::Get().BuildRoots("data/");
}

void OzeGameMgr::CreateManagers(const BFString& applicationName) const
{
    for (const Manager& manager : GetManagers()) {
        manager.of.make(applicationName);
        if (manager.made) {
            const std::string method =
                manager.isExternal ? "OzeGameMgr::CreateExternal" : "OzeGameMgr::CreateMain";
            BFMemoryLog::Write(method, method + ": " + manager.made);
        }
    }
}

int OzeGameMgr::InitManagers(const StartInfo& start)
{
    BFModsMgr::Get().ScanMods();
    for (const auto& [place, manager] : GetOrder({&Manager::starts})) {
        const Manager::Start& step = manager->start;
        if (const int status = (this->*step.run)(start); status != 0) {
            BFErrorRecord record("OzeGameMgr::InitManagers", step.line);
            record << "Could not initialize " << step.failure;
            if (std::string_view(step.failure).ends_with(' ')) {
                record << status;
            }
            record << '\n';
            return -1;
        }
        if (step.success) {
            BFMemoryLog::Write("OzeGameMgr::InitManagers", step.success);
        }
    }
    FitOptionsToMachine();
    return 0;
}

int OzeGameMgr::InitStateMgr(const StartInfo& start)
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetGameMgr(this);
    state.mIsDemo = start.options.mIsDemo;
    const int status = state.Initialize(start.applicationName, start.options.mCommandLine);
    if (status == 0 && !start.options.mLanguage) {
        mLanguage = state.GetOptions()->GetLanguageIndex();
    }
    return status;
}

int OzeGameMgr::InitRulesMgr(const StartInfo& start)
{
    return OzeRulesMgr::Get()->Initialize(start.applicationName, start.gameID, start.version,
                                          start.oldestVersion);
}

int OzeGameMgr::InitStrMgr(const StartInfo&)
{
    const int status = BFStrMgr::Get()->Initialize();
    if (status == 0) {
        LoadStringTables();
    }
    return status;
}

void OzeGameMgr::LoadStringTables() const
{
    BFStrMgr::Get()->LoadStrings("shell/" + BFString(BFLanguage::GetName(mLanguage)) + "/");
}

int OzeGameMgr::InitUIMgr(const StartInfo& start)
{
    SndMgr::CreateInstance()->SetLanguage(mLanguage);
    OzeUIMgr::Get()->SetRootMaker(ShellRoot::Create);
    OzeUIDataMgr::Create()->SetMotionEvents(GetHumanMotionEvents());
    OzeUIMgr::Get()->SetLoadCompanion([] {
        OzeAdClientMgr::Get()->Update();
        OzeNetworkMgr::Get()->Flush();
        OzeNetworkMgr::Get()->GetLobby().StayConnected();
    });
    const int status = OzeUIMgr::Get()->Initialize(start.applicationName);
    mKeyboardScores =
        std::make_unique<LcdApplet>(KeyboardDisplay::Open, OzeStateMgr::Get()->GetPaths()->mRoot + "data/");
    return status == 0 ? OzeEffectsMgr::Get()->Initialize() : status; // needs the display
}

int OzeGameMgr::InitInputMgr(const StartInfo&)
{
    return OzeInputMgr::Get()->Initialize(BFDisplayMgr::Get()->GetWindow());
}

int OzeGameMgr::InitVoiceCommandMgr(const StartInfo&)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool isWanted =
        !state.GetOptions()->mAudio.mDisableVoiceCommand && !state.TestFlags(BFGameStateMgr::kServer);
    return isWanted ? OzeVoiceCommandMgr::Get()->Initialize() : 0;
}

int OzeGameMgr::InitAdClientMgr(const StartInfo&)
{
    return OzeAdClientMgr::Get()->Initialize(AdClient::Open);
}

int OzeGameMgr::InitSimulationMgr(const StartInfo&)
{
    OzeUIMgr::Get()->SetWorldDrawer([] { OzeSimulationMgr::Get()->DrawWorld(); });
    return OzeSimulationMgr::Get()->Initialize();
}

void OzeGameMgr::FitOptionsToMachine() const
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (!state.mWereOptionsReset) {
        return;
    }
    state.GetOptions()->SetDefaults(GetHardware());
    state.SaveOptions();
    OzeDisplayMgr::Get()->ApplyVideoOptions();
    state.mWereOptionsReset = false;
}

void OzeGameMgr::ApplyLogOptions() const
{
    const BFDebugOptions& debug = BFGameStateMgr::Get()->GetOptions()->mDebug;
    const std::pair<std::uint16_t, bool> kChannels[] = {
        {BFLog::kMain, debug.mEnableGameLog},
        {BFLog::kNetwork, debug.mEnableNetworkLog},
        {BFLog::kScript, debug.mEnableScriptLog},
    };
    for (const auto& [number, isEnabled] : kChannels) {
        BFLog* const channel = BFLog::Get(number);
        if (channel && !isEnabled) {
            channel->SetFileEnabled(false);
        }
    }
}

int OzeGameMgr::InitChildren()
{
    for (const auto& [place, manager] : GetOrder({&Manager::updates, &Manager::updatesAgain})) {
        AddChild(manager->of.get());
    }
    return 0;
}

int OzeGameMgr::InitClasses()
{
    BFClassUtils& classes = *BFClassUtils::Get();
    classes.RegisterClass<FireTeamPosition>();
    classes.RegisterClass<InventoryContents>();
    return 0;
}

const char* OzeGameMgr::GetLanguagePrefix() const
{
    return mLanguage == BFLanguage::kEnglish ? "en_" : BFLanguage::GetFilePrefix(mLanguage);
}

void OzeGameMgr::Update()
{
    if (!mInitialized) {
        BFErrorRecord("OzeGameMgr::Update", 1157) << "OzeGameMgr::Update() not initialized!\n";
    }
    BFRunnable::Update();
    if (mKeyboardScores) {
        mKeyboardScores->Update();
    }
    if (OzeNetworkMgr::Get()->IsDedicatedServer()) { // no display limits its frame rate
        constexpr std::chrono::milliseconds kFrame(17);
        std::this_thread::sleep_until(mLastFrame + kFrame);
        mLastFrame = std::chrono::steady_clock::now();
    }
}

void OzeGameMgr::Release()
{
    if (IsReleased()) {
        return;
    }
    SaveUnsavedAtEnd();
    BFRunnable::Release();
    mKeyboardScores.reset();
    for (const auto& [place, manager] : GetOrder({&Manager::ends})) {
        manager->of.end();
    }
}
