#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

// Creates a folder for a test and makes it the current one until the test ends. Its name has capitals, as
// players' folders do.
class TestFolder {
public:
    TestFolder() : mBefore(std::filesystem::current_path())
    {
        std::string name = std::filesystem::temp_directory_path() / "BrimwallTest.XXXXXX";
        mPath = mkdtemp(name.data());
        std::filesystem::current_path(mPath);
    }
    ~TestFolder()
    {
        std::filesystem::current_path(mBefore);
        std::filesystem::remove_all(mPath);
    }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;

    std::string GetPath() const { return mPath.string() + '/'; }

    static void Write(const std::filesystem::path& file, const std::string& text = {}) // creates its folders
    {
        if (file.has_parent_path()) {
            std::filesystem::create_directories(file.parent_path());
        }
        std::ofstream(file, std::ios::binary) << text;
    }
    static std::string Read(const std::filesystem::path& file)
    {
        std::ostringstream text;
        text << std::ifstream(file, std::ios::binary).rdbuf();
        return text.str();
    }

private:
    std::filesystem::path mBefore, mPath;
};
