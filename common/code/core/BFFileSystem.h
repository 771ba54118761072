#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFSearchRoot.h"
#include "common/code/core/BFString.h"

#include <memory>
#include <unordered_set>
#include <vector>

// Brings a path into the form used to compare and open files: lower case, with '/' between folders. The base
// folder and absolute paths outside it keep their spelling, as their names aren't ours.
BFString MakeFilePath(const BFString& path);

// Like MakeFilePath, but for a folder: also makes the path absolute, with a '/' at the end.
BFString MakeFolderPath(const BFString& folder);

bool FileExists(const BFString& path); // searches the disk; '*' and '?' are wildcards
bool IsFileNewer(const BFString& first, const BFString& second); // true when the second is newer

// A list of files by full path. Of files with the same name, only the first is kept.
class BFFINDFILE {
public:
    bool HasNext() const { return mCursor < mPaths.GetSize(); }
    const BFString& Next() { return mPaths[mCursor++]; }
    void Add(const BFString& folder, const BFString& name);

private:
    BFArray<BFString> mPaths{4};
    std::unordered_set<BFString> mNames;
    std::uint32_t mCursor = 0;
};

// Finds every game file by its name alone. The first enabled root that has the file wins, and within it the
// first folder. Main thread only.
class BFFileSystem {
public:
    static BFFileSystem& Get();

    // Both discard the existing roots, so BFModsMgr::ScanMods must follow.
    void BuildRoots(const BFString& dataPrefix); // scans the data folder and all mods
    bool LoadIndex(const BFString& indexFile);   // reads a prebuilt index; false if it is unreadable

    BFSearchRoot& AddRoot(const BFString& path, bool withTop);

    // Folders in the name are ignored. The path is empty when nothing is found.
    bool FindFile(const BFString& name, BFString& path) const;
    bool FindFileInDirectory(const BFString& name, std::string_view directorySuffix, BFString& path,
                             bool fallBack) const; // if not found, searches everywhere
    bool Exists(const BFString& name) const;
    // The path of the game's own file, even if a mod replaces it; empty if there is none.
    BFString FindOwnFile(const BFString& name, std::string_view directorySuffix) const;
    BFFINDFILE CreateFileList(const BFString& fileSuffix, std::string_view directorySuffix) const;

    // Makes a newly written file known to searches. Returns false if only the file was new, not its folder.
    bool PrepareWritePath(const BFString& fileName, const BFString& folder);

    const BFString& GetBaseFolder() const { return mBaseFolder; }                         // ends with '/'
    const std::vector<std::unique_ptr<BFSearchRoot>>& GetRoots() const { return mRoots; } // in search order
    void SwapRoots(std::size_t a, std::size_t b) { std::swap(mRoots[a], mRoots[b]); }

private:
    BFFileSystem() = default;

    std::vector<std::unique_ptr<BFSearchRoot>> mRoots;
    BFString mBaseFolder;
};
