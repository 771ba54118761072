#include "platform/os/System.h"

#include "platform/os/TestFolder.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <optional>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <vector>

namespace {

// Restores an environment variable at the end, because later tests read it, too.
class Variable {
public:
    explicit Variable(const char* name) : mName(name)
    {
        if (const char* value = getenv(name)) {
            mOld = value;
        }
    }
    ~Variable() { mOld ? setenv(mName, mOld->c_str(), 1) : unsetenv(mName); }
    Variable(const Variable&) = delete;
    Variable& operator=(const Variable&) = delete;
    void Set(const char* value) { setenv(mName, value, 1); }

private:
    const char* mName;
    std::optional<std::string> mOld;
};

} // namespace

TEST(System, LanguageComesFromTheLocale)
{
    struct Case {
        const char *all, *messages, *lang;
        unsigned language, country;
    };
    const Case kCases[] = {
        {"", "", "", 9, 1},
        {"", "", "C.UTF-8", 9, 1},
        {"", "", "de_DE.UTF-8", 7, 1},
        {"", "fr_CA.UTF-8", "de_DE.UTF-8", 12, 3},
        {"en_GB", "fr_CA.UTF-8", "de_DE.UTF-8", 9, 2},
        {"it", "", "", 16, 1},
        {"es_MX@euro", "", "", 10, 0},
        {"ja_JP.UTF-8", "", "", 0, 0},
    };
    Variable all("LC_ALL"), messages("LC_MESSAGES"), lang("LANG");
    for (const Case& c : kCases) {
        SCOPED_TRACE(std::string(c.all) + ' ' + c.messages + ' ' + c.lang);
        all.Set(c.all);
        messages.Set(c.messages);
        lang.Set(c.lang);
        EXPECT_EQ(GetLanguageId(), c.language | c.country << 10);
    }
}

TEST(System, ProtectedTextCanOnlyBeReadWithItsKey)
{
    const TestFolder folder;
    Variable dataHome("XDG_DATA_HOME");
    dataHome.Set(folder.GetPath().c_str());
    const std::string secret("pass\0word", 9);
    std::string opened;
    EXPECT_FALSE(Unprotect("", opened));

    std::vector<std::string> texts(8); // programs that start together must agree on one key
    {
        std::vector<std::jthread> threads;
        for (std::string& text : texts) {
            threads.emplace_back([&] { text = Protect(secret); });
        }
    }
    for (const std::string& text : texts) {
        opened.clear();
        EXPECT_TRUE(Unprotect(text, opened));
        EXPECT_EQ(opened, secret);
    }
    struct stat status{};
    ASSERT_EQ(stat("brimwall/key", &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);

    std::string damaged = texts[0];
    damaged[40] = damaged[40] == 'A' ? 'B' : 'A';
    for (const std::string& text : {damaged, texts[0].substr(0, 40), std::string("clear password")}) {
        EXPECT_FALSE(Unprotect(text, opened)) << text;
    }
    TestFolder::Write("brimwall/key", "short");
    EXPECT_FALSE(Unprotect(texts[0], opened));
    EXPECT_EQ(opened, secret) << "a failure must not change the output";
    EXPECT_TRUE(Unprotect(Protect(secret), opened)); // Protect creates a new key
}

TEST(System, EditorOpensOnlyOnADesktop)
{
    const TestFolder folder;
    TestFolder::Write("xdg-open", "#!/bin/sh\necho \"$1\" >>opened\n");
    chmod("xdg-open", 0700);
    setenv("PATH", (folder.GetPath() + ":/bin").c_str(), 1);
    unsetenv("WAYLAND_DISPLAY");
    unsetenv("SDL_VIDEODRIVER");
    unsetenv("DISPLAY");
    OpenInEditor("no desktop");
    setenv("DISPLAY", ":0", 1);
    OpenInEditor("a report.crash");
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    OpenInEditor("headless");
    while (wait(nullptr) > 0) {
    }
    EXPECT_EQ(TestFolder::Read("opened"), "a report.crash\n");
}
