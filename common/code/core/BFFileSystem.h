#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFSearchRoot.h"
#include "common/code/core/BFString.h"

#include <memory>
#include <unordered_set>
#include <vector>

// The form in which paths are compared and opened: lower case, '/' between folders. The base folder keeps its
// spelling, and so do absolute paths outside it: their names are not ours.
BFString MakeFilePath(const BFString& path);

// The same for a folder, as the file system lists it: from the top and with a '/' at the end.
BFString MakeFolderPath(const BFString& folder);

bool FileExists(const BFString& path);                           // on the disk; may hold '*' and '?'
bool IsFileNewer(const BFString& first, const BFString& second); // true when the second is newer

// The full paths of a listing, each file name once.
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

// Finds every game file by its name alone: in the first enabled root that has it, there in the first folder.
// Main thread only.
class BFFileSystem {
public:
    static BFFileSystem& Get();

    // Both begin anew, so the mods manager has to scan afterwards.
    void BuildRoots(const BFString& dataPrefix); // reads the names in the data folder and all mods
    bool LoadIndex(const BFString& indexFile);   // takes them from a file; false when it is unreadable

    BFSearchRoot& AddRoot(const BFString& path, bool withTop);

    // Folders in the name are ignored. The path is empty when nothing is found.
    bool FindFile(const BFString& name, BFString& path) const;
    bool FindFileInDirectory(const BFString& name, std::string_view directorySuffix, BFString& path,
                             bool fallBack) const; // to all directories
    bool Exists(const BFString& name) const;
    BFFINDFILE CreateFileList(const BFString& fileSuffix, std::string_view directorySuffix) const;

    // Makes a file findable that the game has just written. True when its folder was read for that.
    bool PrepareWritePath(const BFString& fileName, const BFString& folder);

    const BFString& GetBaseFolder() const { return mBaseFolder; }                         // ends with '/'
    const std::vector<std::unique_ptr<BFSearchRoot>>& GetRoots() const { return mRoots; } // in search order
    void SwapRoots(std::size_t a, std::size_t b) { std::swap(mRoots[a], mRoots[b]); }

private:
    BFFileSystem() = default;

    std::vector<std::unique_ptr<BFSearchRoot>> mRoots;
    BFString mBaseFolder;
};
