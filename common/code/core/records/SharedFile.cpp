#include "common/code/core/records/SharedFile.h"

#include <set>
#include <utility>

namespace {

FileTroubles gTroubles;
std::set<std::string, std::less<>> gUnsaved; // paths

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

void NoteSaving(const BFString& path, bool isSaved)
{
    if (isSaved) {
        gUnsaved.erase(path.GetText());
    } else if (gUnsaved.insert(path.GetText()).second) {
        gTroubles.mIsUnsaved = true;
    }
}
