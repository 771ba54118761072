#pragma once

#include "common/code/core/BFFileSystem.h"
#include "platform/os/Files.h"

#include <functional>
#include <memory>
#include <vector>

// Problems with files that the player should be told about. Each is reported once.
struct FileTroubles {
    static FileTroubles Take(); // problems since the last call

    std::vector<BFString> mDamaged; // files kept as "*.damaged" and replaced by new ones
    bool mIsUnsaved = false;        // a file can no longer be written
};

bool PutDamagedFileAside(const BFString& path); // false on failure: the file must not be overwritten

// A file that can't be written, for example on a full disk, is saved again after the next successful save and
// before the program ends.
void NoteUnsaved(const BFString& path, std::function<void()> saveAgain);
void NoteSaved(const BFString& path);
void SaveUnsavedAtEnd();

// A file that several copies of the game can change at the same time. Each writes only its own changes, on
// top of those of the others; if two change the same value, the later one wins. Content provides Load, Save
// and TakeChanges(before, after), which applies the difference between two states.
template <class Content> class SharedFile {
public:
    void SetKnown(const Content& content) { *mKnown = content; } // the state after loading, even if it failed
    bool Save(const BFString& path, const Content& content) { return Save(path, content, mKnown); }

private:
    using Known = std::shared_ptr<Content>;

    static bool Save(const BFString& path, const Content& content, const Known& known)
    {
        const bool isSaved = Write(path, content, *known);
        if (isSaved) {
            *known = content;
            NoteSaved(path);
        } else {
            NoteUnsaved(path, [path, content, known] { Save(path, content, known); });
        }
        return isSaved;
    }

    static bool Write(const BFString& path, const Content& content, const Content& known)
    {
        const FolderLock lock(path.GetText());
        Content file = content; // keeps values that the file lacks
        if (FileExists(path)) {
            if (file.Load(path)) {
                file.TakeChanges(known, content);
            } else if (PutDamagedFileAside(path)) {
                file = content;
            } else {
                return false;
            }
        }
        return file.Save(path);
    }

    // The content when the file was last read or written here; initially the defaults.
    Known mKnown = std::make_shared<Content>();
};
