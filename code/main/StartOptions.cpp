#include "code/main/StartOptions.h"

#include "common/code/core/BFString.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/BFLanguage.h"
#include "platform/os/Latin1.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {

struct Switch {
    const char* name;
    bool StartOptions::* option;
};

constexpr Switch kSwitches[] = {
    {"memdump", &StartOptions::mLogsMemory}, {"-autoserve", &StartOptions::mIsAutoServe},
    {"-demo", &StartOptions::mIsDemo},       {"-exit", &StartOptions::mIsUnattended},
    {"-server", &StartOptions::mIsServer},   {"-testrandom", &StartOptions::mIsTestRandom},
    {"-help", &StartOptions::mWantsHelp},    {"--help", &StartOptions::mWantsHelp},
};

} // namespace

StartOptions::StartOptions(std::span<const char* const> arguments)
{
    for (const char* const typed : arguments) {
        const std::string argument = FromEditor(typed);
        const bool isQuoted = argument.empty() || argument.find(' ') != std::string::npos;
        mCommandLine += (mCommandLine.empty() ? "" : " ") + (isQuoted ? '"' + argument + '"' : argument);
    }
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        BFString word = arguments[i];
        word.MakeLower();
        const auto found = std::ranges::find(kSwitches, word, &Switch::name);
        if (found != std::end(kSwitches)) {
            this->*found->option = word != "-autoserve" || !mIsDemo; // a demo can't host
        } else if (word == "-mission" && i + 1 < arguments.size()) {
            mMission = arguments[++i];
        } else if (word == "-language" && i + 1 < arguments.size()) {
            const std::string_view language = arguments[++i];
            const int index = BFLanguage::GetIndex(language);
            if (EqualsAnyCase(language, BFLanguage::GetName(index))) { // otherwise the name is unknown
                mLanguage = index;
            }
        }
    }
}

void StartOptions::HidePassword(std::span<char* const> arguments)
{
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        BFString word = arguments[i - 1];
        word.MakeLower();
        if (word == "-password") {
            std::ranges::fill(arguments[i], arguments[i] + std::strlen(arguments[i]), '*');
        }
    }
}

void StartOptions::PrintHelp()
{
    std::fputs("-language NAME            english, french, german, italian or spanish\n"
               "-mission FILE             starts that mission, such as t01.mis\n"
               "-splitscreen              two players share the screen\n"
               "-client ADDRESS[:PORT]    joins the game there\n"
               "-server [-mission FILE]   hosts a game without display and sound\n"
               "-password WORD            of the game that you join or host\n",
               stdout);
}
