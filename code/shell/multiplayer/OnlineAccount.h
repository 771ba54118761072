#pragma once

class BFString;

// Returns the name of the signed-in account or, if there is none, of the saved account used last.
BFString GetAccountName();
void UseAccountName(); // makes it the player's name in LAN games, unless the player has chosen one
