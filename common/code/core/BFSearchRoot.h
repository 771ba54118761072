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
    int order;     // its place among the root's directories
    std::vector<BFString> files;
};

// The data folder or a mod, with every file name below it, so that looking a file up never touches the disk.
class BFSearchRoot {
public:
    BFSearchRoot(const BFString& path, bool isMain);
    BFSearchRoot(const BFSearchRoot&) = delete;
    BFSearchRoot& operator=(const BFSearchRoot&) = delete;

    const BFString& GetPath() const { return mPath; } // below the program's folder: "mods/name/"
    bool IsMain() const { return mMain; }             // not a mod
    bool IsEnabled() const { return mEnabled; }       // others are neither searched nor listed
    void SetEnabled(bool enabled) { mEnabled = enabled; }

    void AddFolders(const std::string& top, bool withTop); // and their files, from the disk
    void AddFirst(const BFString& folder);                 // alone; it is searched before the others
    BFSearchDirectory& AddDirectory(const BFString& path); // without files, unless it is known
    bool AddFile(BFSearchDirectory& directory, const BFString& name); // false when known
    void RemoveFile(const BFString& folder, const BFString& name);
    BFSearchDirectory* FindDirectory(const BFString& path);

    // The first one's path; empty when there is none in directories that end with the suffix.
    BFString FindFile(const BFString& name, std::string_view directorySuffix) const;
    void ListFiles(std::string_view fileSuffix, std::string_view directorySuffix, BFFINDFILE& list) const;

private:
    void AddFolders(const std::string& folder, bool withTop, std::set<std::string>& seen);

    BFString mPath;
    bool mMain;
    bool mEnabled = true;
    std::deque<BFSearchDirectory> mDirectories; // in search order; grows at both ends, so that pointers hold
    std::unordered_map<BFString, std::vector<BFSearchDirectory*>> mHolders; // of each name, in search order
};
