#include "common/code/ui/BFInterfaceFile.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "platform/os/Files.h"

#include <fstream>
#include <sstream>

bool ReadInterfaceFile(const BFString& path, std::string_view method,
                       const std::function<void(std::istream& in)>& read)
{
    std::ifstream file(FindRealPath(path.GetText()), std::ios::binary);
    const std::string content(std::istreambuf_iterator<char>(file), {});
    std::istringstream in(content); // strings query the remaining size, which is slow on a file
    if (!file.is_open()) {
        BFErrorRecord(method) << "could not read " << path << '\n';
        return false;
    }
    read(in);
    if (in) {
        return true;
    }
    in.clear();
    BFErrorRecord(method) << path << " is damaged near byte " << in.tellg() << '\n';
    return false;
}

bool ReadInterfaceFileOrFallBack(BFString& path, std::string_view folder, std::string_view method,
                                 const std::function<void(std::istream& in)>& read)
{
    if (ReadInterfaceFile(path, method, read)) {
        return true;
    }
    const BFString own = BFFileSystem::Get().FindOwnFile(path, folder);
    if (own.IsEmpty() || own == path) {
        return false;
    }
    path = own;
    return ReadInterfaceFile(path, method, read);
}
