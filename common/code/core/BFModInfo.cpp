#include "common/code/core/BFModInfo.h"

#include "common/code/core/BFSearchRoot.h"
#include "common/code/core/BFTextTokenizer.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <fstream>

namespace {

struct Key {
    std::string_view name;
    BFString BFModInfo::* text;
    int longest;
};

constexpr Key kKeys[] = {
    {"NAME", &BFModInfo::mTitle, 63},       {"AUTHOR", &BFModInfo::mAuthor, 63},
    {"SUPPORT", &BFModInfo::mSupport, 255}, {"VERSION", &BFModInfo::mVersion, 63},
    {"ICON", &BFModInfo::mIcon, 63},        {"MULTIPLAYER", &BFModInfo::mMultiplayer, 63},
};

} // namespace

BFModInfo::BFModInfo(BFSearchRoot& root) : mRoot(&root)
{
    const BFString& path = root.GetPath();
    mFolderName = path.Mid(0, path.GetLength() - 1).GetFileName();

    std::ifstream file(FindRealPath((path + "ModsCont.txt").GetText()));
    BFTextTokenizer words(file);
    for (BFString word; words.NextWord(word);) {
        word.MakeUpper();
        const auto key = std::ranges::find(kKeys, word.View(), &Key::name);
        if (key != std::end(kKeys) && words.NextWord(word)) {
            this->*key->text = word.Mid(0, key->longest);
        }
    }
    if (mTitle.IsEmpty()) {
        mTitle = mFolderName; // an empty title would show as an empty line in lists
    }
    mMultiplayer.MakeUpper();
    mMode = mMultiplayer == "SERVER-SIDE"   ? kServerSide
            : mMultiplayer == "CLIENT-SIDE" ? kClientSide
                                            : kAnySide;
}

BFString BFModInfo::GetName(bool full) const
{
    return full ? mRoot->GetPath() : mRoot->GetPath().From(5);
}
