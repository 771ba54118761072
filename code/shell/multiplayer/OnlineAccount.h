#pragma once

class BFString;

// Of who is signed in to the online service; else of the saved accounts the one that was used last, whose
// name he has in the local network, too.
BFString GetAccountName();
void UseAccountName();
