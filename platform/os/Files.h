#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The engine's paths are in lower case, but Linux file names are case-sensitive. Every path that the engine
// opens goes through FindRealPath; the other functions call it themselves.

// Returns the path itself if it exists, else the one that differs only in case. Existing folders are matched
// even when the rest of the path doesn't exist yet. File names are UTF-8 on disk and Latin-1 in the game.
std::string FindRealPath(const std::string& path);

// Names of files and folders, in the same order on every machine. "*.*" matches everything.
std::vector<std::string> ListFolder(const std::string& folder, std::string_view pattern);

std::int64_t GetWriteTime(const std::string& path); // in nanoseconds; 0 when missing

std::string LoadFile(const std::string& path); // the whole content; empty when it can't be read

// Replaces a file atomically: after a crash, or on a full disk, the old one is still intact.
bool SaveFile(const std::string& path, std::string_view content);
void RemoveUnfinishedFiles(const std::string& folder); // left by programs that were killed while saving

// Call this before replacing a file that couldn't be read: it keeps a copy as "*.damaged". If it returns
// false, leave the file alone.
bool KeepDamagedFile(const std::string& path);

// Hold this while reading, changing and saving a file: other copies of the game wait before doing so in the
// same folder. Continues without a lock if the disk doesn't support it or the wait is too long.
class FolderLock {
public:
    explicit FolderLock(const std::string& path); // path: the file to change
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int mFolder;
};
