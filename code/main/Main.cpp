#include "code/main/MainLoop.h"
#include "code/main/OzeGameMgr.h"
#include "code/main/StartOptions.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFCrashHandler.h"
#include "common/code/core/BFLog.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/core/BFRandomPicker.h"
#include "common/code/core/MemoryStatistics.h"
#include "common/code/framework/BFUsageEvents.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/os/Crash.h"
#include "platform/os/Files.h"
#include "platform/os/Latin1.h"
#include "platform/os/System.h"
#include "platform/window/Headless.h"
#include "platform/window/Window.h"

#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <iostream>

namespace {

namespace fs = std::filesystem;

constexpr const char* kTitle = "Q7:Brimwall";
constexpr std::uint32_t kGameID = 10007; // distinguishes this game from others on the network
constexpr std::uint32_t kDemoGameID = 10010;

std::string gCrashFile;
bool gHasEnded = false;

void LogMemory(const char* event)
{
    BFMemoryLog::Write("HandleMain", std::string("Main: ") + event);
}

void HandleCrash(const CrashInfo& info)
{
    BFCrashHandler::Handle(info, "Main Thread", gCrashFile);
}

// When the user logs out, the display goes away and its library calls exit(). The game's remaining objects
// would then wait for the display for ever.
void EndAtOnce()
{
    if (!gHasEnded) {
        std::_Exit(1);
    }
}

// Makes all paths relative to the program's folder. Returns the program's name.
std::string EnterProgramFolder()
{
    std::error_code error; // on failure, the missing data is reported later
    fs::current_path(GetProgramFolder(), error);
    return fs::path(GetProgramPath()).stem();
}

SDL_Window* SplashShow(const std::string& bmpFile)
{
    const auto [width, height] = win::GetPictureSize(bmpFile);
    const std::vector<win::Monitor> monitors = win::GetMonitors();
    if (width == 0 || monitors.empty()) {
        return nullptr;
    }
    SDL_Window* const splash =
        win::CreateWindow("Banner", win::Style::Splash, (monitors[0].width - width) / 2,
                          (monitors[0].height - height) / 2, width, height);
    if (splash) {
        win::ShowPicture(splash, bmpFile);
    }
    return splash;
}

void SplashClose(SDL_Window* splash)
{
    if (splash) {
        win::DestroyWindow(splash);
    }
}

// Moves a patch's files into place. This works even for the running program, which must stay executable.
void InstallPatch()
{
    const std::string folder = "./data/patch.tmp/";
    std::error_code error; // files that can't be moved stay for the next start
    for (const std::string& name : ListFolder(folder, "*.*")) {
        const std::string fresh = FindRealPath(folder + name);
        if (!fs::is_regular_file(fresh, error)) {
            continue;
        }
        const std::string old = FindRealPath("./" + name);
        if (const fs::file_status status = fs::status(old, error); fs::exists(status)) {
            fs::permissions(fresh, status.permissions() | fs::perms::owner_write, error);
        }
        fs::rename(fresh, old, error);
    }
    fs::remove(folder, error);
}

int OpenLogFiles(const std::string& baseName)
{
    BFLog::Create(BFLog::kMain)->OpenFile(baseName + ".log");
    BFLog::Create(BFLog::kNetwork)->OpenFile(baseName + "_network.log");
    return 0;
}

std::string GetBuildText(bool isDemo)
{
    std::string text = "Build v";
    for (int shift = 24; shift >= 0; shift -= 8) {
        text += std::to_string(OzeGameMgr::kVersion >> shift & 0xFF) + (shift > 0 ? "." : "");
    }
    return text + (isDemo ? " Demo" : " Retail");
}

void WriteLogHeader(const std::string& build)
{
    const std::time_t now = std::time(nullptr);
    const std::tm* const utc = std::gmtime(&now);
    BFLog::Printf("%s\n%s\n", std::string(86, '-').c_str(), build.c_str());
    BFLog::Printf("Month: %d, Day: %d, Year: %d, Time: %d:%d GMT\n", utc->tm_mon + 1, utc->tm_mday,
                  utc->tm_year + 1900, utc->tm_hour, utc->tm_min);
    BFLog* const log = BFLog::Get(BFLog::kMain);
    BFCrashHandler::WriteEnvironment(log->GetText());
    log->Flush();
}

// Tells the player why no window opens. Other start-up errors are only logged, but without a picture nobody
// reads the log.
void TellMissingPicture()
{
    if (win::GetMonitors().empty()) {
        std::cerr << "No display found. The option -server hosts a game without one.\n";
        return;
    }
    constexpr std::uint32_t kNeedsOpenGL = TextId(103, 385);
    const BFDisplayMgr* const display = BFDisplayMgr::Get();
    if (display && display->IsInitialized() && !display->GetRenderer()) { // otherwise an earlier step failed
        win::ShowBox(kTitle, ToUtf8(BFStrMgr::Get()->GetString(kNeedsOpenGL).View()));
    }
}

int ShutdownEngine()
{
    BFConsole::Get().Shutdown();
    pellmar::MemoryStatistics::getInstance().report();
    return 0;
}

int HandleMain(const StartOptions& options)
{
    const std::string baseName = EnterProgramFolder();
    gCrashFile = baseName + ".crash";
    BFMemoryLog::SetEnabled(options.mLogsMemory);
    LogMemory("Memory at start");
    if (options.mIsServer) {
        win::RunWithoutDisplay();
    }
    SDL_Window* const splash = SplashShow("data/splash.bmp");
    InstallPatch();

    const std::string build = GetBuildText(options.mIsDemo);
    if (options.mIsDemo) {
        SetUsageEventHook(TrackUsageEvent);
        TellUsageEvent("BRIMWALL.DEMO_START", build.c_str(), true);
    }
    BFRandomPicker::SetTestRandom(options.mIsTestRandom);
    OpenLogFiles(baseName);
    WriteLogHeader(build);

    OzeGameMgr* const game = OzeGameMgr::Instance();
    if (game->Init(options.mIsDemo ? kDemoGameID : kGameID, OzeGameMgr::kVersion, OzeGameMgr::kVersion,
                   kTitle, options) != 0) {
        SplashClose(splash);
        TellMissingPicture();
        ShutdownEngine();
        return 1;
    }
    LogMemory("Game initialized");
    SplashClose(splash); // it would cover message boxes while a mission loads
    game->Setup();
    LogMemory("Game setup");

    SDL_Window* const window = BFDisplayMgr::Get()->GetWindow();
    win::SetIcon(window, "data/icon.bmp");
    win::ShowCursor(options.mIsAutoServe); // players see the interface's own pointer
    win::Focus(window);
    if (options.mIsUnattended && !options.mMission.empty()) {
        win::SetTitle(window, options.mMission);
    }
    const bool hasFailed = game->GetState() == OzeGameMgr::kStopped; // a server's port may be taken
    if (!hasFailed) {
        game->Start();
        LogMemory("Game started");
    }
    RunMainLoop(*game);

    game->Release();
    LogMemory("Game shutdown");
    OzeGameMgr::Destroy();
    LogMemory("Game released");
    TellUsageEvent("BRIMWALL.DEMO_STOP", "", true);
    ShutdownEngine();
    LogMemory("Leaving main");
    return hasFailed ? 1 : 0;
}

} // namespace

int main(int argc, char** argv)
{
    InstallCrashHandler(HandleCrash);
    const std::span<char* const> arguments(argv + 1, std::size_t(argc - 1));
    const StartOptions options(arguments);
    if (options.mWantsHelp) {
        StartOptions::PrintHelp();
        return 0;
    }
    std::atexit(EndAtOnce);
    StartOptions::HidePassword(arguments);
    const int status = HandleMain(options);
    gHasEnded = true;
    return status;
}
