#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"

#include <cstdio>
#include <malloc.h>

namespace {

constexpr struct {
    const char* name;
    bool (*make)(const DataFolders& folders);
} kParts[] = {
    {"texts", CopyTexts},
    {"pictures", MakePictures},
    {"sounds", MakeSounds},
    {"interface", MakeInterface},
    {"models", MakeModels},
    {"people", MakePeople},
    {"heads", MakeHeads},
    {"gear", MakeGear},
    {"cloth", MakeCloth},
    {"motions", MakeMotions},
    {"first person", MakeFirstPerson},
    {"maps", MakeMaps},
    {"effects", MakeEffects},
    {"scripts", MakeScripts},
    {"digests", ListDigests},
};

} // namespace

// Makes the program's data folder: makedata assets data
int main(int argc, char** argv)
{
    if (argc != 3) {
        std::fprintf(stderr, "Usage: makedata <assets folder> <data folder>\n");
        return 2;
    }
    // Keep freed memory: same-sized pictures come and go, and the system would clear new pages every time.
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    mallopt(M_ARENA_MAX, 1);
    EndForErrors();
    const DataFolders folders = {argv[1], argv[2]};
    for (const auto& part : kParts) {
        if (!part.make(folders)) {
            std::fprintf(stderr, "makedata: could not make the %s\n", part.name);
            return 1;
        }
    }
    return 0;
}
