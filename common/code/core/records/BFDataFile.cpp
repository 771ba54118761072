#include "common/code/core/records/BFDataFile.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/XMLFile.h"

#include <sstream>

namespace {

// A path sent by another machine must not lead out of our folder: if it does, only the file name is kept.
BFString KeepInside(const BFString& path)
{
    BFString form = path;
    form.Replace('\\', '/');
    const bool leaves = form.Contains("..") || form.Contains(":") ||
                        (form.StartsWith("/") && !form.StartsWith(BFFileSystem::Get().GetBaseFolder()));
    return leaves ? form.GetFileName() : form;
}

} // namespace

BFString GetDataFileKey(const BFString& path)
{
    BFString key = path.GetFileName();
    key.MakeLower();
    return key;
}

void BFDataFile::SetPath(const BFString& path)
{
    mPath.AssignIfDifferent(path);
    mKey = GetDataFileKey(mPath);
}

bool BFDataFile::Load(const BFString& path)
{
    ResetToDefaults();
    BFXMLDocument document;
    const std::string error = ReadXMLFile(path, GetRootName(), document);
    if (!error.empty()) {
        BFErrorRecord(std::string(GetClassName()) + "::Load") << WordError(error) << '\n';
        return false;
    }
    ParseXML(*document.GetRoot());
    return true;
}

bool BFDataFile::Save(const BFString& path) const
{
    BFXMLWriter document(GetRootName());
    WriteXML(*document.GetRoot());
    const std::string error = WriteXMLFile(path, document, PutsAttributesOnLines());
    if (!error.empty()) {
        BFErrorRecord(std::string(GetClassName()) + "::Save") << WordError(error) << '\n';
        return false;
    }
    return true;
}

void BFDataFile::ReadBin(std::istream& in)
{
    std::stringstream before;
    WriteBin(before);
    ReadForm(in);
    if (!in) {
        BFErrorRecord(std::string(GetClassName()) + "::ReadBin") << "Damaged or incomplete data\n";
        ResetToDefaults();
        ReadForm(before);
        return;
    }
    mPath = KeepInside(mPath);
    mKey = GetDataFileKey(KeepInside(mKey));
}

void BFDataFile::ReadForm(std::istream& in)
{
    const auto version = ReadBytes<float>(in);
    mPath.ReadBin(in);
    mKey.ReadBin(in);
    ReadFields(in); // may reset the version
    mVersion = version;
}

void BFDataFile::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mVersion);
    mPath.WriteBin(out);
    mKey.WriteBin(out);
    WriteFields(out);
}

std::uint32_t BFDataFile::GetBinarySize() const
{
    std::ostringstream out;
    WriteBin(out);
    return std::uint32_t(out.tellp());
}
