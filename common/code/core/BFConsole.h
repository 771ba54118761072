#pragma once

#include "common/code/core/BFString.h"

#include <deque>
#include <map>
#include <string_view>
#include <vector>

// A program variable that the console can show and set. Like the commands below, it is a static object beside
// what it controls.
struct BFConsoleVariable {
    BFConsoleVariable(const char* name, void* address, const char* typeName, int accessValue = 0);

    const char* mName;
    void* mAddress;
    const char* mTypeName; // "float", "int", "bool" or "BFConsoleString"
    int mAccessValue;
};

// argv[0] is the command or variable as typed, argv[argc] is null. A type's handler gets the variable to show
// or to set, a command's gets null.
using BFConsoleHandler = void (*)(const BFConsoleVariable* variable, int argc, const char* const* argv);

struct BFConsoleCommand {
    BFConsoleCommand(const char* name, BFConsoleHandler handler, int accessValue = 0, bool isType = false);

    const char* mName;
    BFConsoleHandler mHandler;
    int mAccessValue;
};
using BFConsoleType = BFConsoleCommand;

// Runs text lines against the registered variables and commands, and keeps what they print. Main thread only.
class BFConsole {
public:
    template <class T> using Names = std::map<BFString, T>; // by lower-case name

    static BFConsole& Get();
    static BFString Lower(BFString text); // names and keywords are compared in lower case

    void Initialize(); // makes known what has been registered
    void Shutdown();

    // Commands are separated by ';'. A restricted line reaches only what has exactly the console's access
    // level. False when a command is missing. Text from outside is passed as a "%s" argument.
    bool Execute(bool restricted, const char* format, ...) __attribute__((format(printf, 3, 4)));
    bool Exec(const char* path); // a script; false when it cannot be opened
    void SetAccessLevel(int level) { mAccessLevel = level; }
    void SetAlias(const BFString& name, const BFString& line);

    void Printf(const char* format, ...) __attribute__((format(printf, 2, 3)));
    const char* GetLine(int age) const; // 0 is the newest; null when there are not so many
    void SetCallback(void (*callback)(const char* text)) { mCallback = callback; } // gets all that is printed

    const BFConsoleType* FindType(const BFString& name) const;
    const Names<const BFConsoleVariable*>& GetVariables() const { return mVariables.byName; }
    const Names<const BFConsoleCommand*>& GetCommands() const { return mCommands.byName; }
    const Names<const BFConsoleType*>& GetTypes() const { return mTypes.byName; }

private:
    friend BFConsoleVariable;
    friend BFConsoleCommand;
    template <class T> struct Registry {
        void Add(const T* record);
        void BuildNames();
        const T* Find(const BFString& name) const;

        std::vector<const T*> records; // from before the console is initialised
        Names<const T*> byName;
    };

    bool ExecuteLine(bool restricted, std::string_view line);
    void ExecuteCommand(bool restricted, int argc, const char* const* argv);

    Registry<BFConsoleVariable> mVariables;
    Registry<BFConsoleCommand> mCommands;
    Registry<BFConsoleType> mTypes;
    Names<BFString> mAliases;
    int mAccessLevel = 0;
    int mDepth = 0;     // of lines that run lines
    int mLinesLeft = 0; // that the outermost one may still run
    std::deque<BFString> mOutput;
    void (*mCallback)(const char* text) = nullptr;
};
