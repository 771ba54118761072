#pragma once

class BFString;

// Of the saved accounts the one that was used last. Whoever plays with others has its name.
BFString GetAccountName();
void UseAccountName();
