#pragma once

#include "code/main/OzePlayerDetails.h"

class BFGameMessage;

// This machine's player, as others in a game see them. Changes must be submitted: the host checks them and
// tells everyone.
OzePlayerDetails& GetOwnDetails();
void SubmitOwnDetails();
void SubmitOwnLoadout();
void SetOwnReady(bool isReady);
void SwitchOwnTeam();                                // asks the host to switch the player to the other team
bool IsAboutOwnPlayer(const BFGameMessage& message); // the message must begin with a slot
