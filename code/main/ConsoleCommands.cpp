// Console commands for invincibility and replays.
#include "code/main/OzeRulesMgr.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

const BFConsoleCommand kGod("god", [](const BFConsoleVariable*, int, const char* const* argv) {
    PostToLocalSlot(kMsgToggleGodMode);
    const bool isOn = BFGameStateMgr::Get()->IsOfflineGame() &&
                      OzeRulesMgr::Get()->TestSwitch(OzeRulesMgr::kInvinciblePlayers);
    BFConsole::Get().Printf("%s %s", argv[0], isOn ? "On" : "Off");
});

// The start commands take an optional file name, which also applies to later ones.
void SetFile(BFString& name, int argc, const char* const* argv)
{
    if (argc > 1) {
        name = MakeFilePath(argv[1]);
    }
}

const BFConsoleCommand kJournal[] = {
    {"JournalRecordStart",
     [](const BFConsoleVariable*, int argc, const char* const* argv) {
         SetFile(BFGameStateMgr::Get()->mReplayOutputName, argc, argv);
         PostToLocalSlot(kMsgStartReplayRecording);
     }},
    {"JournalRecordStop",
     [](const BFConsoleVariable*, int, const char* const*) { PostToLocalSlot(kMsgStopReplayRecording); }},
    {"JournalPlayStart",
     [](const BFConsoleVariable*, int argc, const char* const* argv) {
         SetFile(BFGameStateMgr::Get()->mReplayInputName, argc, argv);
         PostToLocalSlot(kMsgStartReplayPlayback);
     }},
    {"JournalPlayStop",
     [](const BFConsoleVariable*, int, const char* const*) { PostToLocalSlot(kMsgStopReplayPlayback); }},
};

} // namespace
