#pragma once

#include "common/code/core/BFFileSystem.h"
#include "platform/os/Files.h"

#include <functional>
#include <memory>
#include <vector>

// What the player should know of his files; each thing once.
struct FileTroubles {
    static FileTroubles Take(); // since the last call

    std::vector<BFString> mDamaged; // their names: each was kept as "*.damaged" and begun anew
    bool mIsUnsaved = false;        // one can't be written any more
};

bool PutDamagedFileAside(const BFString& path); // false: that failed, so it has to stay

// What can't be written, as on a full disk, is tried again after the next file that can, and before the
// program ends.
void NoteUnsaved(const BFString& path, std::function<void()> saveAgain);
void NoteSaved(const BFString& path);
void SaveUnsavedAtEnd();

// A file that several copies of the game may change at the same time. Each writes only what is new with it,
// on top of what the others have written; where two changed the same, the later one counts. A content has
// Load, Save, and TakeChanges from what it was to what it is.
template <class Content> class SharedFile {
public:
    void SetKnown(const Content& content) { *mKnown = content; } // as it was read, or begins without a file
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
        Content file = content; // also for what the file lacks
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

    // As it was when the file was read or written here; at first the defaults.
    Known mKnown = std::make_shared<Content>();
};
