#pragma once

#include <cstdint>

class BFString;

// The part of the online service that an error comes from. Each has its own codes.
enum LobbyErrorCategory {
    kLoginError,
    kAccountError,
    kFriendsError,
    kLobbyError,
    kClientError,
    kUntoldError
};

enum LobbyClientError { // codes of kClientError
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

std::uint32_t GetLobbyErrorTextId(int category, int code); // 0 for a category without texts
// For the main thread. kUntoldError leaves the text unchanged.
void GetLobbyErrorText(int category, int code, BFString& text);
