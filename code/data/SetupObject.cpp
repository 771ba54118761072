#include "code/data/SetupKind.h"

constinit const Form<SetupFileEntry> SetupFileEntry::kForm = {
    .fields{
        {"ScriptId", Into<&Self::mScriptId>},
        {"Name", Into<&Self::mName>, ""},
    },
};

void SetupObject::ParseXML(const BFXMLTag& tag)
{
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        XMLParseAttribute(attribute.mName, attribute.mValue);
    }
    for (const BFXMLTag& child : tag.Children()) {
        XMLParseChild(child);
    }
}

void SetupObject::XMLParseAttribute(const BFString& name, const BFString& value)
{
    if (name == "VeskId") {
        ByType::Parse(value, mVeskId);
    } else {
        BFErrorRecord("SetupObject::XMLParseAttribute", 163)
            << "!!!Invalid XML attribute: " << name << " with value: " << value << '\n';
    }
}

void SetupObject::WriteXML(BFXMLTag& tag) const
{
    if (mVeskId != -1) {
        tag.AddAttributeInt("VeskId", mVeskId);
    }
}

void SetupObject::ReadBin(std::istream& in)
{
    ReadBytes(in, mVeskId);
}

void SetupObject::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mVeskId);
}
