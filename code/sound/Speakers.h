#pragma once

class SndMgr;

// Lets the sound manager find the people who speak, and moves their lips.
void ConnectSpeakers(SndMgr& sounds);
