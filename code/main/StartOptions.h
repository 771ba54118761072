#pragma once

#include <optional>
#include <span>
#include <string>

// What start-up itself reads from the command line. The state manager reads the rest.
struct StartOptions {
    explicit StartOptions(std::span<const char* const> arguments);
    // The system's list of programs shows the words, and so does a crash report.
    static void HidePassword(std::span<char* const> arguments);
    static void PrintHelp(); // what players and hosts need

    std::string mCommandLine; // all words; the empty and those with blanks are quoted
    std::string mMission;
    std::optional<int> mLanguage; // see BFLanguage; else that of the options counts
    bool mLogsMemory = false;
    bool mIsAutoServe = false;
    bool mIsDemo = false;
    bool mIsUnattended = false;
    bool mIsServer = false; // without a picture and sounds
    bool mIsTestRandom = false;
    bool mWantsHelp = false; // instead of a game
};
