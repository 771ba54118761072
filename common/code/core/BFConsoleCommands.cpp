#include "common/code/core/BFConsole.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace {

using Argv = const char* const*;

BFString Join(int argc, Argv argv, int first)
{
    BFString text;
    for (int i = first; i < argc; ++i) {
        text += i > first ? " " : "";
        text += argv[i];
    }
    return text;
}

std::int64_t ToInt(const char* text) // 0 if it isn't a number
{
    return int(std::strtol(text, nullptr, 10));
}

template <class T> struct Operator {
    std::string_view word;
    T (*apply)(T, T);
};

// Applies an operator, as in "name += 5". Returns false if argv[1] isn't an operator.
template <class T, std::size_t N>
bool Apply(const Operator<T> (&operators)[N], int argc, Argv argv, T& value, T (*read)(const char*))
{
    const auto found = std::ranges::find(operators, argv[1], &Operator<T>::word);
    if (found != std::end(operators) && argc > 2) {
        value = found->apply(value, read(argv[2]));
    }
    return found != std::end(operators);
}

void HandleFloat(const BFConsoleVariable* variable, int argc, Argv argv)
{
    static constexpr Operator<double> kOperators[] = {
        {"=", [](double, double b) { return b; }},        {"+=", [](double a, double b) { return a + b; }},
        {"-=", [](double a, double b) { return a - b; }}, {"*=", [](double a, double b) { return a * b; }},
        {"/=", [](double a, double b) { return a / b; }},
    };
    float& value = *static_cast<float*>(variable->mAddress);
    if (argc < 2) {
        BFConsole::Get().Printf(" %s = %.4f\n", variable->mName, double(value));
        return;
    }
    double result = value;
    if (!Apply(kOperators, argc, argv, result, std::atof)) {
        result = std::atof(argv[1]);
    }
    value = float(result);
}

void HandleInt(const BFConsoleVariable* variable, int argc, Argv argv)
{
    using Wide = std::int64_t; // holds every result; the variable keeps the lower half
    static constexpr Operator<Wide> kOperators[] = {
        {"=", [](Wide, Wide b) { return b; }},
        {"+=", [](Wide a, Wide b) { return a + b; }},
        {"-=", [](Wide a, Wide b) { return a - b; }},
        {"*=", [](Wide a, Wide b) { return a * b; }},
        {"/=", [](Wide a, Wide b) { return b == 0 ? a : a / b; }},
        {"%=", [](Wide a, Wide b) { return b == 0 ? a : a % b; }},
        {"&=", [](Wide a, Wide b) { return a & b; }},
        {"|=", [](Wide a, Wide b) { return a | b; }},
        {"^=", [](Wide a, Wide b) { return a ^ b; }},
    };
    int& value = *static_cast<int*>(variable->mAddress);
    if (argc < 2) {
        BFConsole::Get().Printf(" %s = %d\n", variable->mName, value);
        return;
    }
    Wide result = value;
    const BFString word = BFConsole::Lower(argv[1]);
    if (word == "on" || word == "off") {
        result = word == "on";
    } else if (word == "tog") {
        result = value == 0;
    } else if (!Apply(kOperators, argc, argv, result, ToInt)) {
        result = ToInt(argv[1]);
    }
    value = int(result);
}

void HandleBool(const BFConsoleVariable* variable, int argc, Argv argv)
{
    bool& value = *static_cast<bool*>(variable->mAddress);
    if (argc < 2) {
        BFConsole::Get().Printf(" %s = %s\n", variable->mName, value ? "true" : "false");
        return;
    }
    const BFString word = BFConsole::Lower(argv[1]);
    if (word == "=" || word == "^=") { // both assign
        value = argc > 2 ? ToInt(argv[2]) != 0 : value;
    } else if (word == "tog") {
        value = !value;
    } else {
        value = word == "on" || word == "true" || ToInt(argv[1]) != 0;
    }
}

void HandleString(const BFConsoleVariable* variable, int argc, Argv argv)
{
    BFString& value = *static_cast<BFString*>(variable->mAddress);
    if (argc < 2) {
        BFConsole::Get().Printf(" %s = \"%s\"\n", variable->mName, value.GetText());
        return;
    }
    const bool assigns = std::string_view(argv[1]) == "=";
    if (argc > 2 || !assigns) {
        value = Join(argc, argv, assigns ? 2 : 1);
    }
}

void DoNothing(const BFConsoleVariable*, int, Argv) {}

void Echo(const BFConsoleVariable*, int argc, Argv argv)
{
    BFConsole::Get().Printf("%s\n", Join(argc, argv, 1).GetText());
}

void Help(const BFConsoleVariable*, int, Argv)
{
    BFConsole::Get().Printf("Help: Executing \"listcmds\"\n");
    BFConsole::Get().Execute(false, "listcmds");
}

void Exec(const BFConsoleVariable*, int argc, Argv argv)
{
    BFConsole& console = BFConsole::Get();
    if (argc < 2) {
        console.Printf("[?] EXEC filename.cfg\n");
    } else if (!console.Exec(argv[1])) {
        console.Printf("EXEC: Unable to execute %s\n", argv[1]);
    }
}

void Alias(const BFConsoleVariable*, int argc, Argv argv)
{
    if (argc < 3) {
        BFConsole::Get().Printf("[?] ALIAS <aliasname> <command string>\n");
    } else {
        BFConsole::Get().SetAlias(argv[1], Join(argc, argv, 2));
    }
}

// Calls show with the registered names that begin with the first argument, if there is one.
template <class T>
void List(const BFConsole::Names<T>& names, int argc, Argv argv, void (*show)(const char* name))
{
    const BFString prefix = argc > 1 ? BFConsole::Lower(argv[1]) : BFString();
    for (const auto& [lowerName, record] : names) {
        if (lowerName.View().starts_with(prefix)) {
            show(record->mName);
        }
    }
}

void ShowName(const char* name)
{
    BFConsole::Get().Printf("  %s\n", name);
}

void ShowValue(const char* name) // a variable alone on a line prints its value
{
    BFConsole::Get().Execute(false, "%s", name);
}

void ListVariables(const BFConsoleVariable*, int argc, Argv argv)
{
    List(BFConsole::Get().GetVariables(), argc, argv, ShowValue);
}

void ListCommands(const BFConsoleVariable*, int argc, Argv argv)
{
    List(BFConsole::Get().GetCommands(), argc, argv, ShowName);
}

void ListTypes(const BFConsoleVariable*, int argc, Argv argv)
{
    List(BFConsole::Get().GetTypes(), argc, argv, ShowName);
}

const BFConsoleType kTypes[] = {
    {"float", HandleFloat, 0, true},
    {"int", HandleInt, 0, true},
    {"bool", HandleBool, 0, true},
    {"BFConsoleString", HandleString, 0, true},
};

const BFConsoleCommand kCommands[] = {
    {"Rem", DoNothing},
    {"Echo", Echo},
    {"Help", Help},
    {"Exec", Exec},
    {"Alias", Alias},
    {"Listvars", ListVariables},
    {"Listcmds", ListCommands},
    {"Listtypes", ListTypes},
};

} // namespace
