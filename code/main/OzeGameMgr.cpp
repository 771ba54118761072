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

#include <thread>

namespace {

struct Creation {
    const char* event; // for the memory log
    void (*create)(const BFString& applicationName);
};

template <class Manager> void Create(const BFString&)
{
    Manager::Create();
}

template <class Manager> void CreateInstance(const BFString&)
{
    Manager::Instance();
}

void CreateVoiceCommandMgr(const BFString&)
{
    OzeAdClientMgr::Create();
    OzeVoiceCommandMgr::Create();
}

void CreateSndMgr(const BFString&)
{
    SndMgr::CreateInstance();
}

constexpr Creation kMainManagers[] = {
    {"Clock created", Create<BFClockMgr>},
    {"Constants created", OzeGameConstants::Create},
    {"Message manager created", Create<OzeMessageMgr>},
    {"State manager created", Create<OzeStateMgr>},
    {"Rules manager created", Create<OzeRulesMgr>},
    {"Class utilities created", Create<BFClassUtils>},
    {"Data manager created", Create<OzeDataMgr>},
    {"Input manager created", Create<OzeInputMgr>},
    {"VoiceCommand manager created", CreateVoiceCommandMgr},
};

constexpr Creation kExternalManagers[] = {
    {"AI manager created", Create<OzeAIMgr>},
    {"Game object manager created", CreateInstance<BFGameObjectMgr>},
    {"Simulation manager created", Create<OzeSimulationMgr>},
    {"Script manager created", Create<OzeScriptMgr>},
    {"Display manager created", Create<OzeDisplayMgr>},
    {"Effects manager created", Create<OzeEffectsMgr>},
    {"Sound manager created", CreateSndMgr},
    {"UI manager created", Create<OzeUIMgr>},
    {"Network manager created", Create<OzeNetworkMgr>},
};

constexpr void (*kDestructions[])() = {
    OzeAIMgr::Destroy,       OzeSimulationMgr::Destroy,   OzeScriptMgr::Destroy, OzeEffectsMgr::Destroy,
    OzeNetworkMgr::Destroy,  OzeUIMgr::Destroy,           SndMgr::Destroy,       OzeDataMgr::Destroy,
    BFClassUtils::Destroy,   OzeRulesMgr::Destroy,        OzeStateMgr::Destroy,  OzeInputMgr::Destroy,
    BFClockMgr::Destroy,     BFGameObjectMgr::Destroy,    BFDisplayMgr::Destroy, OzeMessageMgr::Destroy,
    OzeAdClientMgr::Destroy, OzeVoiceCommandMgr::Destroy, BFStrMgr::Destroy,
};

} // namespace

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
    mLanguage = options.mLanguage;
    BuildFileSystem(options.mCommandLine);
    BFStrMgr::Create();
    CreateMain(applicationName);
    CreateExternal(applicationName);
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

// "-filesys data/files.bin" names a prepared list of all files.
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

void OzeGameMgr::CreateMain(const BFString& applicationName) const
{
    for (const Creation& manager : kMainManagers) {
        manager.create(applicationName);
        BFMemoryLog::Write("OzeGameMgr::CreateMain", std::string("OzeGameMgr::CreateMain: ") + manager.event);
    }
}

void OzeGameMgr::CreateExternal(const BFString& applicationName) const
{
    for (const Creation& manager : kExternalManagers) {
        manager.create(applicationName);
        BFMemoryLog::Write("OzeGameMgr::CreateExternal",
                           std::string("OzeGameMgr::CreateExternal: ") + manager.event);
    }
}

int OzeGameMgr::InitManagers(const StartInfo& start)
{
    using G = OzeGameMgr;
    static constexpr Initialization kInitializations[] = {
        {"CLASS_UTILS: ", 589, "Class utilities initialized", &G::InitManager<BFClassUtils>},
        {"MESSAGE_MGR: ", 600, "Message manager initialized", &G::InitManager<OzeMessageMgr>},
        {"CLOCK_MGR: ", 611, "Clock manager initialized", &G::InitManager<BFClockMgr>},
        {"STATE_MGR: ", 622, "State manager initialized", &G::InitStateMgr},
        {"RULES_MGR: ", 644, "Rules manager initialized", &G::InitRulesMgr},
        {"AI_MGR: ", 655, "AI manager initialized", &G::InitManager<OzeAIMgr>},
        {"mStrMgr", 666, "StrMgr initialized and loaded", &G::InitStrMgr},
        {"DATA_MGR: ", 681, "Data manager initialized", &G::InitManager<OzeDataMgr>},
        {"UI_MGR: ", 694, "UI manager initialized", &G::InitUIMgr},
        {"INPUT_MGR", 708, nullptr, &G::InitInputMgr},
        {"VoiceCommandMgr", 722, nullptr, &G::InitVoiceCommandMgr},
        {"AdClientMgr", 731, "Input manager initialized", &G::InitAdClientMgr},
        {"SIMULATION_MGR: ", 744, "Simulation manager initialized", &G::InitSimulationMgr},
        {"SCRIPT_MGR: ", 753, "Script manager initialized", &G::InitManager<OzeScriptMgr>},
        {"NETWORK_MGR: ", 764, "Network manager initialized", &G::InitManager<OzeNetworkMgr>},
    };
    BFModsMgr::Get().ScanMods();
    for (const Initialization& step : kInitializations) {
        if (const int status = (this->*step.initialize)(start); status != 0) {
            BFErrorRecord record("OzeGameMgr::InitManagers", step.line);
            record << "Could not initialize " << step.manager;
            if (std::string_view(step.manager).ends_with(' ')) {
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
    if (status == 0 && mLanguage == BFLanguage::kEnglish) {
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
    OzeUIDataMgr::Create()->SetMotionEvents(GetHumanMotionEvents());
    OzeUIMgr::Get()->SetLoadCompanion([] {
        OzeAdClientMgr::Get()->Update();
        OzeNetworkMgr::Get()->Flush();
    });
    const int status = OzeUIMgr::Get()->Initialize(start.applicationName);
    mKeyboardScores =
        std::make_unique<LcdApplet>(KeyboardDisplay::Open, OzeStateMgr::Get()->GetPaths()->mRoot);
    return status == 0 ? OzeEffectsMgr::Get()->Initialize() : status; // the display is there now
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
    state.GetOptions()->Save(state.GetPaths()->mRoot + "data/options.xml");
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
    BFRunnable* const network = OzeNetworkMgr::Get(); // before the world it receives, after it it sends
    BFRunnable* const children[] = {
        BFClockMgr::Get(),         OzeMessageMgr::Get(),    OzeInputMgr::Get(),
        OzeVoiceCommandMgr::Get(), OzeAdClientMgr::Get(),   network,
        OzeEffectsMgr::Get(),      OzeSimulationMgr::Get(), network,
        OzeUIMgr::Get(),           OzeDataMgr::Get(),       OzeStateMgr::Get(),
        OzeAIMgr::Get(),           OzeScriptMgr::Get(),     OzeRulesMgr::Get(),
    };
    for (BFRunnable* const child : children) {
        AddChild(child);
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
    if (OzeNetworkMgr::Get()->IsDedicatedServer()) { // nothing else makes it wait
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
    BFRunnable::Release();
    mKeyboardScores.reset();
    for (const auto destroy : kDestructions) {
        destroy();
    }
}
