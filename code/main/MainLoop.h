#pragma once

class OzeGameMgr;

namespace win {
struct Event;
}

void RunMainLoop(OzeGameMgr& game); // returns when the game has stopped
void MainWndProc(const win::Event& event);
