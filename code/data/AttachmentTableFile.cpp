#include "code/data/AttachmentTableFile.h"

constinit const Form<AttachmentTableFile::Entry> AttachmentTableFile::Entry::kForm = {
    .binary{Into<&Entry::mName>, Into<&Entry::mFile>},
};

void AttachmentTableFile::ResetToDefaults()
{
    mVersion = 1;
    mEntries.SetSize(0);
}

bool AttachmentTableFile::FindEntry(std::string_view name, std::uint32_t& index) const
{
    const auto found =
        std::ranges::find(mEntries, name, [](const Entry& entry) { return entry.mName.View(); });
    if (found == mEntries.end()) {
        return false;
    }
    index = std::uint32_t(found - mEntries.begin());
    return true;
}

void AttachmentTableFile::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& child : root.Children()) {
        if (child.GetName() == "VersionNumber") {
            mVersion = ParseFloat(child.GetValue());
        } else {
            Entry entry;
            LowerCase::Parse(child.GetName(), entry.mName);
            LowerCase::Parse(child.GetValue(), entry.mFile);
            mEntries.Append(entry);
        }
    }
}

void AttachmentTableFile::WriteXML(BFXMLTag& root) const
{
    root.AddChild(BFXMLTag::CreateWithValue("VersionNumber", PrintDecimals(mVersion, 6)));
    for (const Entry& entry : mEntries) {
        root.AddChild(BFXMLTag::CreateWithValue(entry.mName, entry.mFile));
    }
}

void AttachmentTableFile::ReadFields(std::istream& in)
{
    CountedUnlessNone<std::uint32_t>::ReadBin(in, mEntries);
}

void AttachmentTableFile::WriteFields(std::ostream& out) const
{
    Counted<std::uint32_t>::WriteBin(out, mEntries);
}

std::string AttachmentTableFile::WordError(const std::string& error) const
{
    return "AttachmentTableFile: " + error;
}
