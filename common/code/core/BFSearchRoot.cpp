/*
 * Indexes the files below a root folder and answers searches from that index. AddFolders and
 * AddFirst read the disk and pass each name to AddFile, which records it twice: in its directory's
 * list, used by ListFiles, and in mHolders, used by FindFile. The two records must change
 * together. Directories are searched by ascending order number, and mHolders points into
 * mDirectories, so directories may only be added at its ends.
 */
#include "common/code/core/BFSearchRoot.h"

#include "common/code/core/BFFileSystem.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <filesystem>

namespace {

struct FolderContent {
    std::vector<std::string> folders; // full paths, ending with '/'
    std::vector<std::string> files;   // names
};

FolderContent ReadFolder(const std::string& folder)
{
    FolderContent content;
    for (const std::string& name : ListFolder(folder, "*.*")) {
        std::error_code error;
        // An entry whose type can't be read counts as a file, because is_directory returns false
        // on an error.
        if (!std::filesystem::is_directory(FindRealPath(folder + name), error)) {
            content.files.push_back(name);
        } else if (!name.starts_with('.')) {
            content.folders.push_back(folder + name + '/');
        }
    }
    return content;
}

} // namespace

BFSearchRoot::BFSearchRoot(const BFString& path, bool isMain) : mPath(path), mMain(isMain)
{
    mPath.MakeLower();
}

void BFSearchRoot::AddFolders(const std::string& top, bool withTop)
{
    std::set<std::string> seen;
    AddFolders(top, withTop, seen);
}

void BFSearchRoot::AddFolders(const std::string& folder, bool withTop, std::set<std::string>& seen)
{
    std::error_code error;
    // The canonical path has its links resolved, so a folder reached by two routes is read only
    // once, under the path that came first.
    if (!seen.insert(std::filesystem::canonical(FindRealPath(folder), error)).second) {
        return; // following a link to a parent folder would never end
    }
    const FolderContent content = ReadFolder(folder);
    if (withTop) {
        BFSearchDirectory& directory = AddDirectory(MakeFilePath(folder));
        for (const std::string& name : content.files) {
            AddFile(directory, name);
        }
    }
    // Depth first: a folder comes before its subfolders in the search order. They are added even
    // if withTop left out the folder itself.
    for (const std::string& inner : content.folders) {
        AddFolders(inner, true, seen);
    }
}

void BFSearchRoot::AddFirst(const BFString& folder)
{
    // A folder that is already known keeps its place and isn't read again.
    if (FindDirectory(folder)) {
        return;
    }
    // Counting down from the front avoids renumbering: before directories 0, 1 and 2 the new one
    // gets -1.
    const int order = mDirectories.empty() ? 0 : mDirectories.front().order - 1;
    BFSearchDirectory& directory = mDirectories.emplace_front(folder, order);
    for (const std::string& name : ReadFolder(FindRealPath(folder.GetText())).files) {
        AddFile(directory, name);
    }
}

BFSearchDirectory& BFSearchRoot::AddDirectory(const BFString& path)
{
    if (BFSearchDirectory* known = FindDirectory(path)) {
        return *known;
    }
    return mDirectories.emplace_back(path, mDirectories.empty() ? 0 : mDirectories.back().order + 1);
}

BFSearchDirectory* BFSearchRoot::FindDirectory(const BFString& path)
{
    const auto found = std::ranges::find(mDirectories, path, &BFSearchDirectory::path);
    return found == mDirectories.end() ? nullptr : &*found;
}

bool BFSearchRoot::AddFile(BFSearchDirectory& directory, const BFString& name)
{
    BFString lower = name;
    lower.MakeLower();
    if (lower.StartsWith("vssver")) { // left behind by a source control program
        return false;
    }
    std::vector<BFSearchDirectory*>& holders = mHolders[lower];
    // Keeps the holders sorted however late a directory gets the file: with holders 0 and 2,
    // directory 1 goes between them. Order numbers are unique within a root, so if this directory
    // already holds the name, the search stops exactly at it.
    const auto place = std::ranges::lower_bound(holders, directory.order, {}, &BFSearchDirectory::order);
    if (place != holders.end() && *place == &directory) {
        return false;
    }
    holders.insert(place, &directory);
    directory.files.push_back(lower);
    return true;
}

// The directory stays, even without files, and so does the name's entry in mHolders. FindFile
// finds no holder there and returns an empty path.
void BFSearchRoot::RemoveFile(const BFString& folder, const BFString& name)
{
    if (BFSearchDirectory* directory = FindDirectory(folder)) {
        std::erase(directory->files, name);
        if (const auto found = mHolders.find(name); found != mHolders.end()) {
            std::erase(found->second, directory);
        }
    }
}

BFString BFSearchRoot::FindFile(const BFString& name, std::string_view directorySuffix) const
{
    // Names are stored in lower case, and this lookup uses the name as given.
    if (const auto found = mHolders.find(name); found != mHolders.end()) {
        for (const BFSearchDirectory* directory : found->second) {
            if (directory->path.EndsWith(directorySuffix)) {
                return directory->path + name;
            }
        }
    }
    return {};
}

void BFSearchRoot::ListFiles(std::string_view fileSuffix, std::string_view directorySuffix,
                             BFFINDFILE& list) const
{
    for (const BFSearchDirectory& directory : mDirectories) {
        if (!directory.path.EndsWith(directorySuffix)) {
            continue;
        }
        // Within a directory, the file added last is listed first. A name held by several
        // directories is passed on once for each of them.
        for (auto name = directory.files.rbegin(); name != directory.files.rend(); ++name) {
            if (name->EndsWith(fileSuffix)) {
                list.Add(directory.path, *name);
            }
        }
    }
}
