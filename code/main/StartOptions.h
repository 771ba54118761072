#pragma once

#include <optional>
#include <span>
#include <string>

// The command-line options that start-up itself needs. The state manager reads the rest.
struct StartOptions {
    explicit StartOptions(std::span<const char* const> arguments);
    // Overwrites the password in place, as process lists and crash reports show the arguments.
    static void HidePassword(std::span<char* const> arguments);
    static void PrintHelp(); // only the options for players and hosts

    std::string mCommandLine; // all arguments; quoted if empty or with spaces
    std::string mMission;
    std::optional<int> mLanguage; // see BFLanguage; without it, the saved options decide
    bool mLogsMemory = false;
    bool mIsAutoServe = false;
    bool mIsDemo = false;
    bool mIsUnattended = false;
    bool mIsServer = false; // without display and sound
    bool mIsTestRandom = false;
    bool mWantsHelp = false; // prints the help instead of starting the game
};
