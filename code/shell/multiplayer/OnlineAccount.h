#pragma once

class BFString;

// Of who is signed in to the online service; else of the saved accounts the one that was used last.
BFString GetAccountName();
void UseAccountName(); // in the local network, too, by who hasn't chosen a name for it
