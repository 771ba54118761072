#pragma once

class SndMgr;

// Lets the sound manager find people who speak, and their mouths move.
void ConnectSpeakers(SndMgr& sounds);
