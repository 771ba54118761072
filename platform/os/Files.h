#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The engine writes paths in lower case, disks here tell capitals from small letters. Every path that the
// engine opens goes through FindRealPath; the other functions do so themselves.

// The path itself when it exists, else the same one in other letter case. Folders are found even when the
// rest is not there yet. On the disk names are UTF-8, for the game they are as its texts.
std::string FindRealPath(const std::string& path);

// Names of files and folders in an order that is the same on every machine. "*.*" is everything.
std::vector<std::string> ListFolder(const std::string& folder, std::string_view pattern);

std::int64_t GetWriteTime(const std::string& path); // in nanoseconds; 0 when missing

std::string LoadFile(const std::string& path); // all that it holds; empty when it can't be read

// Puts a complete file in the place of an old one. After a crash, or on a full disk, the old one is still
// whole.
bool SaveFile(const std::string& path, std::string_view content);
void RemoveUnfinishedFiles(const std::string& folder); // of programs that were killed while they saved

// For a file that could not be read and is about to be replaced: a copy stays beside it as "*.damaged". False
// when that failed; the file then has to stay.
bool KeepDamagedFile(const std::string& path);

// Whoever reads a file, changes and saves it holds this meanwhile: other copies of the game that want to do
// so in the same folder wait. Goes on without it where the disk can't lock or somebody holds it too long.
class FolderLock {
public:
    explicit FolderLock(const std::string& path); // of the file
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int mFolder;
};
