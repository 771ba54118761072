#include "common/code/ui/OzeUIMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/sound/MovieVoice.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <chrono>

namespace {

constexpr const char* kEditorName = "Vesk";
constexpr float kCursorSize = 32;

void LogMemory(const char* event)
{
    BFMemoryLog::Write("OzeUIMgr::Initialize", event);
}

BFDirect3DRenderer& GetRenderer()
{
    return *BFDisplayMgr::Get()->GetRenderer();
}

bool HasScreens()
{
    return !BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kUnattended | BFGameStateMgr::kServer);
}

} // namespace

struct OzeUIMgr::Step {
    int (OzeUIMgr::*initialize)();
    const char* manager; // named in the error record; null: it reports errors itself
    unsigned line;       // line number in the error record
    const char* success; // written to the memory log; null: nothing
};

OzeUIMgr::OzeUIMgr() = default;

OzeUIMgr::~OzeUIMgr()
{
    Release();
}

int OzeUIMgr::Initialize(const BFString& applicationName)
{
    using U = OzeUIMgr;
    static constexpr Step kSteps[] = {
        {&U::Initialize, nullptr, 0, nullptr},
        {&U::InitDisplay, "mDisplayMgr", 313, "Display manager initialized"},
        {&U::CreateCursorModel, nullptr, 0, nullptr},
        {&U::InitFonts, "mFontMgr", 342, "Font manager initialized"},
        {&U::InitData, "mUIDataMgr", 351, "UI data manager initialized"},
        {&U::InitSound, nullptr, 0, nullptr},
        {&U::LoadFonts, nullptr, 0, "FontMgr initialized and loaded"},
        {&U::InitRoot, "mRootContainer", 410, "Root container initialized and loaded"},
    };
    LogMemory("Starting");
    mIsEditor = applicationName == kEditorName;
    for (const Step& step : kSteps) {
        if (const int status = (this->*step.initialize)(); status != 0) {
            if (step.manager) {
                BFErrorRecord("OzeUIMgr::Initialize", step.line)
                    << "Could not initialize " << step.manager << '\n';
            }
            mInitialized = false;
            return status;
        }
        if (step.success) {
            LogMemory(step.success);
        }
    }
    return 0;
}

int OzeUIMgr::InitDisplay()
{
    BFDisplayMgr* const display = BFDisplayMgr::Get();
    const int status = display->InitDisplay(false);
    if (status == 0) {
        AddChild(display);
    }
    return status;
}

int OzeUIMgr::CreateCursorModel()
{
    mCursor = std::make_unique<BFComponentModel>();
    mCursor->SetUp(1, {.texture = "arrow.bfb", .blends = true, .testsAlpha = true});
    mCursor->SetTextureArea(0, {0, 0, 1, 1});
    mCursor->SetAllColours({1, 1, 1, 1}, {1, 1, 1, 1});
    mCursor->SetQuadCount(1);
    return 0;
}

int OzeUIMgr::InitFonts()
{
    return BFFontMgr::Create()->Initialize(-1);
}

int OzeUIMgr::InitData()
{
    const int status = OzeUIDataMgr::Create()->Initialize();
    if (status == 0) {
        AddChild(OzeUIDataMgr::Get());
    }
    return status;
}

int OzeUIMgr::InitSound()
{
    const bool isHeard = !BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kServer);
    const int status =
        SndMgr::CreateInstance()->Init(*BFGameStateMgr::Get()->GetOptions(), isHeard ? "device" : "");
    if (status == 0) {
        AddChild(SndMgr::Get());
        mMovieVoice = std::make_unique<MovieVoice>();
        GetRenderer().GetMoviePlayer().SetOutput(mMovieVoice.get());
    }
    return status;
}

int OzeUIMgr::LoadFonts()
{
    constexpr const char* kFile = "font.bfres";
    BFString path;
    if (BFFileSystem::Get().FindFileInDirectory(kFile, "shell/", path, true)) {
        BFFontMgr::Get()->LoadFontFile(path);
    } else {
        BFErrorRecord("OzeUIMgr::Initialize", 390) << "could not load " << kFile << '\n';
    }
    return 0; // not fatal: text just isn't visible
}

int OzeUIMgr::InitRoot()
{
    if (!HasScreens()) {
        return 0;
    }
    BFScreenMetrics::Get().SetDisplaySize(float(GetRenderer().GetBackBufferWidth()),
                                          float(GetRenderer().GetBackBufferHeight()));
    using Clock = std::chrono::steady_clock;
    SetLoadProgressListener([this, last = Clock::time_point()]() mutable { // the only updates during a load
        constexpr std::chrono::milliseconds kPause(50); // leaves most of the time to the load
        if (Clock::now() > last + kPause) {
            Update();
            last = Clock::now();
        }
        if (mLoadCompanion) {
            mLoadCompanion();
        }
    });
    BFRootContainer* const root = mCreateRoot ? mCreateRoot() : BFRootContainer::Create();
    const int status = root->Initialize("quarro.bfres", mIsEditor);
    if (status != 0) {
        BFRootContainer::Destroy(); // at exit, the objects that it needs would be gone
    }
    return status;
}

int OzeUIMgr::InitHandlers()
{
    using U = OzeUIMgr;
    static constexpr BFHandlerRow<U> kRows[] = {
        {kMsgGameStateChanged, &U::OnStateMessage}, {kMsgMouseLookX, &U::HandleMouseLook},
        {kMsgMouseLookY, &U::HandleMouseLook},      {kMsgStickForward, &U::HandleStick},
        {kMsgStickSide, &U::HandleStick},           {kMsgEnableLookInput, &U::HandleEnableLookInput},
        {kMsgUpdateUi, &U::HandleUpdate},           {kMsgPlayMovie, &U::HandlePlayMovie},
        {kMsgSkipMovie, &U::HandleSkipMovie},
    };
    return RegisterHandlers(*this, kRows);
}

void OzeUIMgr::Release()
{
    if (IsReleased()) {
        return;
    }
    SetLoadProgressListener({});
    BFRootContainer::Destroy(); // textures must be released before the display
    if (OzeUIDataMgr* const data = OzeUIDataMgr::Get()) {
        data->ReleaseData();
    }
    BFFontMgr::Destroy();
    mCursor.reset();
    if (mMovieVoice) {
        GetRenderer().GetMoviePlayer().SetOutput(nullptr);
        mMovieVoice.reset();
    }
    BFRunnable::Release();
    OzeUIDataMgr::Destroy();     // after Release, as it was a child runnable
    BFScreenMetrics::Get() = {}; // no display any more
}

void OzeUIMgr::Update()
{
    if (!HasScreens()) {
        return;
    }
    if (mIsMoviePlaying) {
        DrawMovie();
        return;
    }
    BFRunnable::Update();
    BFDisplayMgr& display = *BFDisplayMgr::Get();
    if (display.BeginFrame()) {
        if (mDrawWorld) {
            mDrawWorld();
        }
        DrawInterface();
        display.EndFrame();
    }
}

void OzeUIMgr::DrawMovie()
{
    BFDisplayMgr& display = *BFDisplayMgr::Get();
    if (display.BeginFrame()) {
        const BFAudioOptions& options = BFGameStateMgr::Get()->GetOptions()->mAudio;
        const bool goesOn = GetRenderer().DrawMovie(float(options.mMasterVolume) / 10);
        display.EndFrame();
        if (!goesOn) {
            EndMovie();
            if (BFGameStateMgr::Get()->IsGameType8()) {
                PostMessageToTeamMask2(kPlayersTeam, kMsgReturnToShell);
            }
        }
    }
}

void OzeUIMgr::EndMovie()
{
    mIsMoviePlaying = false;
    GetRenderer().CloseMovie();
    if (BFGameStateMgr::Get()->IsGameType6()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgStartPreActionSynch);
    }
}

void OzeUIMgr::DrawInterface()
{
    BFDisplayMgr::Get()->GetOverlayCamera().Apply();
    BFRootContainer& root = *BFRootContainer::Get();
    BFScreenMetrics& screen = BFScreenMetrics::Get();
    const auto width = float(GetRenderer().GetBackBufferWidth());
    const auto height = float(GetRenderer().GetBackBufferHeight());
    if (screen.displayWidth != width || screen.displayHeight != height) {
        screen.SetDisplaySize(width, height);
        root.FitToDisplay();
    }
    screen.Refresh();
    GetRenderer().Begin2DPass();
    root.Update();
    const bool hasPointer = mIsCursorVisible || root.GetModalScreen(); // boxes always need a pointer
    if (hasPointer && BFGameStateMgr::Get()->GetOptions()->mInput.mUseMouseInput) {
        DrawCursor();
    }
}

void OzeUIMgr::DrawCursor()
{
    if (BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe)) {
        return; // the system's cursor is shown instead
    }
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float left = float(mCursorX) - 0.5f, top = float(mCursorY) - 0.5f;
    mCursor->SetPosition(0, {left / screen.displayWidth, top / screen.displayHeight,
                             (left + kCursorSize) / screen.displayWidth,
                             (top + kCursorSize) / screen.displayHeight});
    mCursor->Draw();
}

void OzeUIMgr::SetCursorPosition(int x, int y)
{
    const bool hasMoved = x != mCursorX || y != mCursorY;
    mCursorX = x;
    mCursorY = y;
    if (BFRootContainer* const root = BFRootContainer::Get(); root && hasMoved) {
        root->MovePointer(x, y);
    }
}

void OzeUIMgr::HandleWindowMessage(const win::Event& event)
{
    if (BFRootContainer* const root = BFRootContainer::Get()) {
        root->HandleWindowMessage(event);
    }
}

void OzeUIMgr::OnStateMessage(const BFGameMessage&)
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (state.GameTypeChanged() && state.IsGameType7() && BFRootContainer::Get()) {
        BFRootContainer::Get()->RestartAnimation();
    }
}

void OzeUIMgr::HandlePlayMovie(const BFGameMessage& message)
{
    bool plays = false;
    std::optional<BFString> file;
    if (!message.Read(plays, file)) {
        return;
    }
    if (plays && !mIsMoviePlaying) {
        GetRenderer().OpenMovie(file.value_or(BFString()), 0);
        mIsMoviePlaying = true; // a movie that can't be opened ends with the next frame
        SendLocalNotification(kInputMovie);
    } else if (!plays && mIsMoviePlaying) {
        EndMovie();
    }
}

void OzeUIMgr::HandleSkipMovie(const BFGameMessage&)
{
    if (!mIsMoviePlaying) {
        return;
    }
    GetRenderer().CloseMovie(); // the movie ends with the next frame
    if (BFGameStateMgr& state = *BFGameStateMgr::Get(); state.IsGameType8()) {
        mIsMoviePlaying = false;
        state.PushState();
        SendMessageToTeamMask0(
            kPlayersTeam, kMsgSetGameState,
            BFGameStateMgr::ReplaceGameType(state.GetStateValue(), BFGameStateMgr::kTypeEnded));
    }
}
