#include "common/code/core/BFConsole.h"

#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>
#include <random>

namespace {

float gFloat;
int gInt;
bool gBool;
BFString gString;
int gSecret;
const BFConsoleVariable kVariables[] = {
    {"TestFloat", &gFloat, "float"},    {"TestInt", &gInt, "int"},
    {"TestBool", &gBool, "bool"},       {"TestString", &gString, "BFConsoleString"},
    {"TestSecret", &gSecret, "int", 1}, {"TestVector", &gFloat, "BFVector4"},
    {"testint", &gSecret, "int"}, // the first record of a name wins
};

std::string gPrinted;
std::vector<std::string> gWords;
const BFConsoleCommand kWords("TestWords", [](const BFConsoleVariable*, int argc, const char* const* argv) {
    gWords.assign(argv + 1, argv + argc);
});

class BFConsoleTest : public testing::Test {
protected:
    BFConsoleTest()
    {
        mConsole.Initialize();
        mConsole.SetCallback([](const char* text) { gPrinted += text; });
        mConsole.SetAccessLevel(0);
    }
    ~BFConsoleTest() override
    {
        mConsole.SetCallback(nullptr);
        mConsole.Shutdown();
    }
    std::string Run(const std::string& line, bool restricted = false)
    {
        gPrinted.clear();
        mResult = mConsole.Execute(restricted, "%s", line.c_str());
        return gPrinted;
    }

    BFConsole& mConsole = BFConsole::Get();
    bool mResult = false;
};

TEST_F(BFConsoleTest, LinesAreSplitIntoCommandsAndWords)
{
    const struct {
        std::string line, printed;
        bool result = true;
    } kCases[] = {
        {"echo a; ECHO  b ", "a\nb\n"},
        {"echo a // echo b", "a\n"},
        {"echo \"a ; b // c\" d", "a ; b // c d\n"},
        {"echo `a` \"`b`\"", "a\" \"b\"\n"}, // a backtick doesn't start a word
        {"echo a\"b \"c\"d", "a\"b c d\n"},
        {"echo \"open", "open\n"},
        {"echo", "\n"},
        {"   ", "", false},
        {"", "", false},
        {"; echo a", "", false},
        {"echo a; ;echo b", "a\n", false},
        {"Nonsense 1; echo b", "Unknown variable/cmd: Nonsense\nb\n"},
        {"echo " + std::string(200, 'x'), std::string(122, 'x') + "\n"},
        {"echo %s%n", "%s%n\n"},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(Run(c.line), c.printed) << c.line;
        EXPECT_EQ(mResult, c.result) << c.line;
    }
    std::string many = "testwords";
    for (int i = 1; i < 40; ++i) {
        many += " " + std::to_string(i % 10);
    }
    Run(many + "; echo never");
    EXPECT_EQ(gPrinted, "");
    EXPECT_EQ(gWords.size(), 31u);
}

TEST_F(BFConsoleTest, SetsAndShowsVariablesOfEachType)
{
    gFloat = 1.5f;
    gInt = 5;
    gBool = false;
    gString = "old";
    const std::pair<const char*, const char*> kSteps[] = {
        {"testfloat", " TestFloat = 1.5000\n"},
        {"testfloat *= 3; testfloat += 0.5; testfloat", " TestFloat = 5.0000\n"},
        {"testfloat =; testfloat", " TestFloat = 5.0000\n"}, // no value
        {"testfloat 0.25; testfloat", " TestFloat = 0.2500\n"},
        {"testfloat = 1e99; testfloat", " TestFloat = inf\n"},
        {"testint %= 3; testint", " TestInt = 2\n"},
        {"testint /= 0; testint %= 0; testint", " TestInt = 2\n"},
        {"testint TOG; testint", " TestInt = 0\n"},
        {"testint tog; testint", " TestInt = 1\n"},
        {"testint = -2147483648; testint /= -1; testint", " TestInt = -2147483648\n"},
        {"testint x; testint", " TestInt = 0\n"},
        {"testint |= 6; testint ^= 3; testint", " TestInt = 5\n"},
        {"testbool ^= 1; testbool ^= 1; testbool", " TestBool = true\n"},
        {"testbool tog; testbool", " TestBool = false\n"},
        {"testbool True; testbool", " TestBool = true\n"},
        {"testbool off; testbool", " TestBool = false\n"},
        {"teststring = a  b c; teststring", " TestString = \"a b c\"\n"},
        {"teststring =; teststring", " TestString = \"a b c\"\n"},
        {"teststring d; teststring", " TestString = \"d\"\n"},
        {"testvector = 1", "Unknown data type BFVector4\n"},
    };
    for (const auto& [line, printed] : kSteps) {
        EXPECT_EQ(Run(line), printed) << line;
    }
}

TEST_F(BFConsoleTest, RestrictedLinesNeedTheExactAccessLevel)
{
    gSecret = 3;
    EXPECT_EQ(Run("testsecret 4; echo on", true), "Access to TestSecret is restricted\non\n");
    EXPECT_EQ(gSecret, 3);
    Run("alias sneak testsecret 4");
    EXPECT_EQ(Run("sneak", true), "Access to TestSecret is restricted\n");
    mConsole.SetAccessLevel(1);
    EXPECT_EQ(Run("testsecret 4; echo on", true), "Access to Echo is restricted\n");
    EXPECT_EQ(gSecret, 4);
}

TEST_F(BFConsoleTest, ListsAreSortedAndFiltered)
{
    EXPECT_EQ(Run("listcmds LIST"), "  Listcmds\n  Listtypes\n  Listvars\n");
    EXPECT_EQ(Run("listtypes"), "  BFConsoleString\n  bool\n  float\n  int\n");
    gFloat = 0;
    gInt = 7;
    EXPECT_EQ(Run("listvars testi"), " TestInt = 7\n");
    EXPECT_EQ(Run("help"), "Help: Executing \"listcmds\"\n" + Run("listcmds"));
}

TEST_F(BFConsoleTest, RecursiveAliasesTerminate)
{
    Run("alias Hi echo one");
    Run("alias hi \"echo `two`; echo three\"");
    EXPECT_EQ(Run("HI"), "two\nthree\n");
    Run("alias again \"echo x; again; again\"");
    const std::string printed = Run("again; echo on");
    EXPECT_EQ(printed.substr(printed.find('T')), "Too many nested commands: echo x; again; again\non\n");
    for (char c = 'a'; c < 'n'; ++c) { // 8^13 lines
        std::string line = std::string("alias many") + c + " \"";
        for (int i = 0; i < 8; ++i) {
            line += std::string("many") + char(c + 1) + ";";
        }
        Run(line + "\"");
    }
    Run("alias manyn rem");
    Run("manya");
    EXPECT_EQ(gPrinted.substr(0, 24), "Too many nested commands");
    EXPECT_EQ(Run("echo fine"), "fine\n");
}

TEST_F(BFConsoleTest, ScriptsRunLineByLine)
{
    const TestFolder folder;
    TestFolder::Write("Good.cfg", "\xEF\xBB\xBFrem first\r\necho a; echo b\r\n\n// no\necho f\xC3\xBCr");
    TestFolder::Write("long.cfg",
                      "echo a\n" + std::string(511, ' ') + "\n" + std::string(512, ' ') + "\necho b\n");
    TestFolder::Write("loop.cfg", "exec loop.cfg\nexec loop.cfg\n");
    EXPECT_EQ(Run("exec good.cfg"), "Execing \"good.cfg\"\na\nb\nf\xFCr\n");
    EXPECT_EQ(Run("exec long.cfg"), "Execing \"long.cfg\"\na\n");
    for (const std::string path : {"missing.cfg", "."}) {
        EXPECT_EQ(Run("exec " + path),
                  "Cannot open \"" + path + "\"\nEXEC: Unable to execute " + path + "\n");
    }
    EXPECT_NE(Run("exec loop.cfg").find("Too many nested commands"), std::string::npos);
}

TEST_F(BFConsoleTest, KeepsTheLast127Lines)
{
    for (int i = 0; i < 130; ++i) {
        mConsole.Printf("line %d\n\n", i);
    }
    mConsole.Printf("\nnot kept\n");
    EXPECT_STREQ(mConsole.GetLine(0), "line 129");
    EXPECT_STREQ(mConsole.GetLine(126), "line 3");
    EXPECT_EQ(mConsole.GetLine(127), nullptr);
    EXPECT_EQ(mConsole.GetLine(-1), nullptr);
    mConsole.Printf("%s\nlast", std::string(200, 'x').c_str());
    EXPECT_EQ(mConsole.GetLine(1), std::string(127, 'x'));
}

// Runs random lines made of everything that the console treats specially. It must still work afterwards.
TEST_F(BFConsoleTest, SurvivesAnyLine)
{
    const std::string kPieces[] = {"alias ",     "a",
                                   "b ",         "exec ",
                                   "testwords ", "teststring ",
                                   "testint ",   "tog ",
                                   "/= ",        "0 ",
                                   "-1 ",        "listvars ",
                                   "\"",         "`",
                                   ";",          "//",
                                   "/",          " ",
                                   "%s%n",       "\n",
                                   "\xff",       std::string(60, 'x')};
    std::mt19937 random(20070612);
    for (int i = 0; i < 5000; ++i) {
        std::string line;
        for (auto count = random() % 40; count > 0; --count) {
            line += kPieces[random() % std::size(kPieces)];
        }
        gWords.clear();
        Run(line, random() % 2 == 0);
        std::size_t length = 0;
        for (const std::string& word : gWords) {
            length += word.size();
        }
        ASSERT_TRUE(length < 127 && gWords.size() < 32) << line;
    }
    EXPECT_EQ(Run("echo fine"), "fine\n");
}

} // namespace
