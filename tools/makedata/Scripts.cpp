#include "code/script/ScriptAssembler.h"
#include "tools/makedata/Parts.h"

#include <cstdio>
#include <fstream>
#include <sstream>

bool MakeScripts(const DataFolders& folders)
{
    for (const auto& source : std::filesystem::directory_iterator(folders.from / "sample-src")) {
        if (source.path().extension() != ".rsa") {
            continue;
        }
        std::ifstream text(source.path());
        ScriptFile script;
        std::string error;
        if (!AssembleScript(text, script, error)) {
            std::fprintf(stderr, "%s: %s\n", source.path().c_str(), error.c_str());
            return false;
        }
        std::ostringstream bytes;
        script.WriteBin(bytes);
        const std::string name = source.path().stem().string() + ".rsc";
        if (!WriteDataFile(folders.to / "mission" / name, bytes.str())) {
            return false;
        }
    }
    return true;
}
