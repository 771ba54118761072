#pragma once

#include <cstdint>

class BFString;

// Where an error of the online service comes from. Its codes mean something else in each.
enum LobbyErrorCategory {
    kLoginError,
    kAccountError,
    kFriendsError,
    kLobbyError,
    kClientError,
    kUntoldError
};

enum LobbyClientError { // of kClientError
    kServiceNotFound = 2000,
    kNoRouter = 2001,
    kServiceLost = 2002,
    kStillAsking = 2003,
    kAlreadySignedIn = 2004,
    kSignInStopped = 2005,
    kPasswordsDiffer = 2007,
    kNotSent = 2008,
    kNotSignedIn = 2009,
    kStillEntering = 2010,
    kAlreadyHosting = 2011,
    kNoWaitModule = 2013,
    kAlreadyPlaying = 2014,
    kNoNatServer = 2015,
    kNoRoom = 2017,
    kStillLeaving = 2022,
    kNotForSquads = 2023,
    kNoMatchHandle = 2025,
    kRoleRefused = 2026
};

std::uint32_t GetLobbyErrorTextId(int category, int code); // 0 for a category that has no texts
// For the main thread. An untold error leaves the text as it is.
void GetLobbyErrorText(int category, int code, BFString& text);
