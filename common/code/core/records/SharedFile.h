#pragma once

#include "common/code/core/BFFileSystem.h"
#include "platform/os/Files.h"

#include <vector>

// What the player should know of his files; each thing once.
struct FileTroubles {
    static FileTroubles Take(); // since the last call

    std::vector<BFString> mDamaged; // their names: each was kept as "*.damaged" and begun anew
    bool mIsUnsaved = false;        // one can't be written any more
};

bool PutDamagedFileAside(const BFString& path); // false: that failed, so it has to stay
void NoteSaving(const BFString& path, bool isSaved);

// A file that several copies of the game may change at the same time. Each writes only what is new with it,
// on top of what the others have written; where two changed the same, the later one counts. A content has
// Load, Save, and TakeChanges from what it was to what it is.
template <class Content> class SharedFile {
public:
    void SetKnown(const Content& content) { mKnown = content; } // as it was read, or begins without a file

    bool Save(const BFString& path, const Content& content)
    {
        const bool isSaved = Write(path, content);
        if (isSaved) {
            mKnown = content;
        }
        NoteSaving(path, isSaved);
        return isSaved;
    }

private:
    bool Write(const BFString& path, const Content& content) const
    {
        const FolderLock lock(path.GetText());
        Content file = content; // also for what the file lacks
        if (FileExists(path)) {
            if (file.Load(path)) {
                file.TakeChanges(mKnown, content);
            } else if (PutDamagedFileAside(path)) {
                file = content;
            } else {
                return false;
            }
        }
        return file.Save(path);
    }

    Content mKnown; // as it was when the file was read or written here; at first the defaults
};
