#pragma once

#include "code/main/OzePlayerDetails.h"

class BFGameMessage;

// The player of this machine, as the others in a game see him. What is changed here has to be submitted: the
// host checks it and tells everybody.
OzePlayerDetails& GetOwnDetails();
void SubmitOwnDetails();
void SubmitOwnLoadout();
void SetOwnReady(bool isReady);
void SwitchOwnTeam();                                // asks the host for the other one
bool IsAboutOwnPlayer(const BFGameMessage& message); // which begins with a slot
