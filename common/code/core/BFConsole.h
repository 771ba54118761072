#pragma once

#include "common/code/core/BFString.h"

#include <deque>
#include <map>
#include <string_view>
#include <vector>

// A program variable that the console can show and set. Like a command, it is a static object next to the
// code that it controls.
struct BFConsoleVariable {
    BFConsoleVariable(const char* name, void* address, const char* typeName, int accessValue = 0);

    const char* mName;
    void* mAddress;
    const char* mTypeName; // "float", "int", "bool" or "BFConsoleString"
    int mAccessValue;
};

// argv[0] is the command or variable as typed, argv[argc] is null. The handler of a type gets the variable to
// show or set; the handler of a command gets null.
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

    void Initialize(); // makes all registered names known
    void Shutdown();

    // Runs commands separated by ';'. A restricted line can use only variables and commands whose access
    // value equals the console's access level. False if a command is empty or nested too deeply. Pass text
    // from outside as a "%s" argument.
    bool Execute(bool restricted, const char* format, ...) __attribute__((format(printf, 3, 4)));
    bool Exec(const char* path); // runs a script; false if it can't be opened
    void SetAccessLevel(int level) { mAccessLevel = level; }
    void SetAlias(const BFString& name, const BFString& line);

    void Printf(const char* format, ...) __attribute__((format(printf, 2, 3)));
    const char* GetLine(int age) const; // 0 is the newest; null beyond the oldest
    void SetCallback(void (*callback)(const char* text)) { mCallback = callback; } // receives all output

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

        std::vector<const T*> records; // filled by static objects, before Initialize
        Names<const T*> byName;
    };

    bool ExecuteLine(bool restricted, std::string_view line);
    void ExecuteCommand(bool restricted, int argc, const char* const* argv);

    Registry<BFConsoleVariable> mVariables;
    Registry<BFConsoleCommand> mCommands;
    Registry<BFConsoleType> mTypes;
    Names<BFString> mAliases;
    int mAccessLevel = 0;
    int mDepth = 0;     // nesting level of Execute
    int mLinesLeft = 0; // lines that the outermost Execute may still run
    std::deque<BFString> mOutput;
    void (*mCallback)(const char* text) = nullptr;
};
