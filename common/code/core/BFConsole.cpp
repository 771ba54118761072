#include "common/code/core/BFConsole.h"

#include "platform/os/Files.h"
#include "platform/os/Latin1.h"

#include <array>
#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <fstream>

namespace {

constexpr std::size_t kMostRecords = 512;
constexpr std::size_t kMostWords = 32;
constexpr std::size_t kLongestLine = 127; // limits both input and output
constexpr std::size_t kMostOutput = 127;

// Aliases and scripts can run themselves, even several times over. These limits stop them.
constexpr int kDeepestLine = 16;
constexpr int kMostLines = 10000;

struct Words {
    std::array<char, kLongestLine + 1> text = {}; // the words and their terminating zeros
    std::array<const char*, kMostWords + 1> argv = {};
    int argc = 0;
};

// Takes the first command off the line.
void TakeCommand(std::string_view& line, Words& words)
{
    bool inWord = false;
    bool inQuotes = false;
    for (std::size_t i = 0; i < line.size(); ++i) {
        const char c = line[i];
        if (inQuotes) {
            inQuotes = c != '"';
            inWord = inQuotes;
            words.text[i] = c == '`' ? '"' : inQuotes ? c : '\0';
        } else if (c == ';') {
            line.remove_prefix(i + 1);
            return;
        } else if (line.substr(i).starts_with("//")) {
            break;
        } else if (c == ' ') {
            inWord = false;
        } else if (c == '`') { // a literal quote; it doesn't start a word
            words.text[i] = '"';
        } else if (inWord) {
            words.text[i] = c;
        } else if (std::size_t(words.argc) == kMostWords) {
            break;
        } else {
            inWord = true;
            inQuotes = c == '"';
            words.text[i] = c;
            words.argv[std::size_t(words.argc++)] = &words.text[inQuotes ? i + 1 : i];
        }
    }
    line = {};
}

} // namespace

BFConsoleVariable::BFConsoleVariable(const char* name, void* address, const char* typeName, int accessValue)
    : mName(name), mAddress(address), mTypeName(typeName), mAccessValue(accessValue)
{
    BFConsole::Get().mVariables.Add(this);
}

BFConsoleCommand::BFConsoleCommand(const char* name, BFConsoleHandler handler, int accessValue, bool isType)
    : mName(name), mHandler(handler), mAccessValue(accessValue)
{
    BFConsole& console = BFConsole::Get();
    (isType ? console.mTypes : console.mCommands).Add(this);
}

template <class T> void BFConsole::Registry<T>::Add(const T* record)
{
    if (records.size() < kMostRecords) {
        records.push_back(record);
    }
}

template <class T> void BFConsole::Registry<T>::BuildNames()
{
    for (const T* record : records) {
        byName.emplace(Lower(record->mName), record); // the first record of a name wins
    }
}

template <class T> const T* BFConsole::Registry<T>::Find(const BFString& name) const
{
    const auto found = byName.find(Lower(name));
    return found == byName.end() ? nullptr : found->second;
}

BFString BFConsole::Lower(BFString text)
{
    text.MakeLower();
    return text;
}

BFConsole& BFConsole::Get()
{
    static BFConsole console;
    return console;
}

void BFConsole::Initialize()
{
    mVariables.BuildNames();
    mCommands.BuildNames();
    mTypes.BuildNames();
}

void BFConsole::Shutdown()
{
    mVariables.byName.clear();
    mCommands.byName.clear();
    mTypes.byName.clear();
    mAliases.clear();
}

const BFConsoleType* BFConsole::FindType(const BFString& name) const
{
    return mTypes.Find(name);
}

void BFConsole::SetAlias(const BFString& name, const BFString& line)
{
    mAliases[Lower(name)] = line;
}

bool BFConsole::Execute(bool restricted, const char* format, ...)
{
    std::array<char, kLongestLine + 1> line;
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line.data(), line.size(), format, arguments);
    va_end(arguments);

    if (mDepth == 0) {
        mLinesLeft = kMostLines;
    }
    if (mLinesLeft == 0) {
        return false;
    }
    --mLinesLeft;
    if (mDepth == kDeepestLine || mLinesLeft == 0) {
        Printf("Too many nested commands: %s\n", line.data());
        mLinesLeft = 0; // stops everything that the outermost line has started
        return false;
    }
    ++mDepth;
    const bool complete = ExecuteLine(restricted, line.data());
    --mDepth;
    return complete;
}

bool BFConsole::ExecuteLine(bool restricted, std::string_view line)
{
    do {
        Words words;
        TakeCommand(line, words);
        if (words.argc == 0) {
            return false;
        }
        ExecuteCommand(restricted, words.argc, words.argv.data());
    } while (!line.empty());
    return true;
}

void BFConsole::ExecuteCommand(bool restricted, int argc, const char* const* argv)
{
    const auto isAllowed = [&](const auto& record) {
        if (restricted && record.mAccessValue != mAccessLevel) {
            Printf("Access to %s is restricted\n", record.mName);
            return false;
        }
        return true;
    };
    if (const BFConsoleVariable* variable = mVariables.Find(argv[0])) {
        if (!isAllowed(*variable)) {
            return;
        }
        if (const BFConsoleType* type = FindType(variable->mTypeName)) {
            type->mHandler(variable, argc, argv);
        } else {
            Printf("Unknown data type %s\n", variable->mTypeName);
        }
    } else if (const BFConsoleCommand* command = mCommands.Find(argv[0])) {
        if (isAllowed(*command)) {
            command->mHandler(nullptr, argc, argv);
        }
    } else if (const auto alias = mAliases.find(Lower(argv[0])); alias != mAliases.end()) {
        Execute(restricted, "%s", BFString(alias->second).GetText()); // a copy: the alias may redefine itself
    } else {
        Printf("Unknown variable/cmd: %s\n", argv[0]);
    }
}

bool BFConsole::Exec(const char* path)
{
    const std::string realPath = FindRealPath(path);
    std::error_code error; // regular files only: a device or a pipe might never end
    std::ifstream file;
    if (std::filesystem::is_regular_file(realPath, error)) {
        file.open(realPath);
    }
    if (!file.is_open()) {
        Printf("Cannot open \"%s\"\n", path);
        return false;
    }
    Printf("Execing \"%s\"\n", path);
    std::array<char, 512> line;
    while (file.getline(line.data(), line.size())) { // a longer line ends the script
        std::string text = FromEditor(line.data());  // as if typed in the game
        if (text.ends_with('\r')) {                  // a Windows line end
            text.pop_back();
        }
        Execute(false, "%s", text.c_str());
    }
    return true;
}

void BFConsole::Printf(const char* format, ...)
{
    std::array<char, 2048> text;
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text.data(), text.size(), format, arguments);
    va_end(arguments);
    if (mCallback) {
        mCallback(text.data());
    }
    std::string_view left = text.data();
    if (left.starts_with('\n')) {
        return; // drops text that starts with an empty line
    }
    while (!left.empty()) {
        const std::string_view line = left.substr(0, left.find('\n'));
        left.remove_prefix(std::min(line.size() + 1, left.size()));
        if (!line.empty()) {
            mOutput.push_back(line.substr(0, kLongestLine));
        }
        if (mOutput.size() > kMostOutput) {
            mOutput.pop_front();
        }
    }
}

const char* BFConsole::GetLine(int age) const
{
    const int count = int(mOutput.size());
    return age >= 0 && age < count ? mOutput[std::size_t(count - 1 - age)].GetText() : nullptr;
}
