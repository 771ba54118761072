#pragma once

#include "common/code/core/BFString.h"

#include <deque>
#include <set>
#include <unordered_map>
#include <vector>

class BFFINDFILE;

struct BFSearchDirectory {
    BFSearchDirectory(const BFString& fullPath, int place) : path(fullPath), order(place) {}

    BFString path; // ends with '/'
    int order;     // position in the root's search order
    std::vector<BFString> files;
};

// The data folder or a mod. It keeps the name of every file below it, so that lookups never touch the disk.
class BFSearchRoot {
public:
    BFSearchRoot(const BFString& path, bool isMain);
    BFSearchRoot(const BFSearchRoot&) = delete;
    BFSearchRoot& operator=(const BFSearchRoot&) = delete;

    const BFString& GetPath() const { return mPath; } // relative to the base folder: "mods/name/"
    bool IsMain() const { return mMain; }             // the data folder, not a mod
    bool IsEnabled() const { return mEnabled; }       // disabled roots are neither searched nor listed
    void SetEnabled(bool enabled) { mEnabled = enabled; }

    void AddFolders(const std::string& top, bool withTop); // reads the folders and their files from disk
    void AddFirst(const BFString& folder);                 // without subfolders; searched before the others
    BFSearchDirectory& AddDirectory(const BFString& path); // finds it, or adds it without files
    bool AddFile(BFSearchDirectory& directory, const BFString& name); // false if already known
    void RemoveFile(const BFString& folder, const BFString& name);
    BFSearchDirectory* FindDirectory(const BFString& path);

    // The path of the first match in directories that end with the suffix; empty if there is none.
    BFString FindFile(const BFString& name, std::string_view directorySuffix) const;
    void ListFiles(std::string_view fileSuffix, std::string_view directorySuffix, BFFINDFILE& list) const;

private:
    void AddFolders(const std::string& folder, bool withTop, std::set<std::string>& seen);

    BFString mPath;
    bool mMain;
    bool mEnabled = true;
    std::deque<BFSearchDirectory> mDirectories; // in search order; a deque keeps pointers valid
    std::unordered_map<BFString, std::vector<BFSearchDirectory*>> mHolders; // by file name, in search order
};
