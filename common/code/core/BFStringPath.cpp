#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFString.h"

namespace {

// Where the file name begins in a path. A drive may come before it without a folder: "d:town.map".
std::size_t FindName(std::string_view path)
{
    const std::size_t slash = path.rfind('/');
    return slash != std::string_view::npos ? slash + 1 : path.find(':') + 1;
}

} // namespace

BFString BFString::GetDrive() const
{
    const std::string_view first = View().substr(0, View().find('/')); // a later ':' belongs to a name
    return first.substr(0, first.find(':') + 1);
}

BFString BFString::GetDirectory() const
{
    return Mid(GetDrive().GetLength(), FindLast('/') + 1);
}

BFString BFString::GetFileName() const
{
    return From(FindLast('/') + 1);
}

BFString BFString::GetBaseName() const
{
    const BFString name = GetFileName();
    const int dot = name.FindLast('.');
    return dot < 0 ? name : name.Mid(0, dot);
}

BFString BFString::GetExtension() const
{
    const BFString name = GetFileName();
    const int dot = name.FindLast('.');
    return dot < 0 ? BFString() : name.From(dot + 1);
}

void BFString::SetExtension(std::string_view extension)
{
    if (extension.empty()) {
        return;
    }
    const int dot = FindLast('.');
    const BFString bare = dot < int(FindName(View())) ? *this : Mid(0, dot);
    *this = MakeFilePath(bare + "." + extension);
}

void BFString::SetFileName(std::string_view name)
{
    if (!name.empty()) {
        *this = MakeFilePath(Mid(0, int(FindName(View()))) + name);
    }
}

void BFString::SetBaseName(std::string_view name)
{
    if (name.empty()) {
        return;
    }
    const BFString extension = GetExtension();
    SetFileName(name);
    if (!extension.IsEmpty()) {
        *this = MakeFilePath(*this + "." + extension);
    }
}

void BFString::SetDirectory(std::string_view folder)
{
    BFString drive = GetDrive();
    if (folder.size() > 1 && folder[1] == ':') {
        drive = folder.substr(0, 2);
        folder.remove_prefix(2);
    }
    if (!folder.empty()) {
        const char* separator = folder.ends_with('/') ? "" : "/";
        *this = MakeFilePath(drive + folder + separator + View().substr(FindName(View())));
    }
}
