#include "common/code/core/records/SharedFile.h"

#include <map>
#include <utility>

namespace {

FileTroubles gTroubles;
std::map<std::string, std::function<void()>> gUnsaved; // path; function that saves the file again

void SaveUnsaved()
{
    static bool isSaving = false; // each successful save calls this function, too
    if (std::exchange(isSaving, true)) {
        return;
    }
    for (const auto& [path, saveAgain] : std::map(gUnsaved)) {
        saveAgain();
    }
    isSaving = false;
}

} // namespace

FileTroubles FileTroubles::Take()
{
    return std::exchange(gTroubles, {});
}

bool PutDamagedFileAside(const BFString& path)
{
    if (!KeepDamagedFile(path.GetText())) {
        return false;
    }
    gTroubles.mDamaged.push_back(path.GetFileName());
    return true;
}

void NoteUnsaved(const BFString& path, std::function<void()> saveAgain)
{
    gTroubles.mIsUnsaved |= gUnsaved.insert_or_assign(path.GetText(), std::move(saveAgain)).second;
}

void NoteSaved(const BFString& path)
{
    gUnsaved.erase(path.GetText());
    SaveUnsaved(); // the disk may have room again
}

void SaveUnsavedAtEnd()
{
    SaveUnsaved();
    gUnsaved.clear();
}
