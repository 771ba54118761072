#include "tools/makedata/interface/Interface.h"

#include "common/code/core/records/FieldValue.h"

#include <map>

namespace {

struct Template {
    const BFXMLTag* defaults; // the parameters with their default values
    BFXMLTagPtr body;
};
using Templates = std::map<BFString, Template>;

// Without arguments, as for the body of a template, "$name" stays as it is.
BFXMLTagPtr Expand(const BFXMLTag& tag, const BFXMLTag* arguments, const Templates& templates)
{
    BFXMLTagPtr copy = BFXMLTag::Create(tag.GetName());
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        const BFString& value = attribute.mValue;
        const bool isParameter = arguments && value.StartsWith("$");
        copy->AddAttribute(attribute.mName, isParameter ? GetText(*arguments, value.GetText() + 1) : value);
    }
    if (const auto known = templates.find(tag.GetName()); known != templates.end()) {
        for (const BFXMLAttribute& parameter : known->second.defaults->Attributes()) {
            copy->AddAttribute(parameter.mName, parameter.mValue); // ignored if it is already set
        }
        copy = Expand(*known->second.body, copy.get(), {});
    }
    for (const BFXMLTag& child : tag.Children()) {
        copy->AddChild(Expand(child, arguments, templates));
    }
    return copy;
}

void AddChildren(BFXMLTag& to, const BFXMLTag& from);

// Makes one of several repeated elements: numbers its name and moves it by the steps in "repeat".
BFXMLTagPtr CopyRepeated(const BFXMLTag& tag, int number, const std::vector<BFString>& repeat)
{
    BFXMLTagPtr copy = BFXMLTag::Create(tag.GetName());
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        BFString value = attribute.mValue;
        if (attribute.mName == "name") {
            value += std::to_string(number);
        } else if (attribute.mName == "at") {
            const std::vector<BFString> at = Split(value, ';');
            value = std::to_string(ParseInt(at[0]) + number * ParseInt(repeat[1])) + ";" +
                    std::to_string(ParseInt(at[1]) + number * ParseInt(repeat[2]));
        }
        if (attribute.mName != "repeat") {
            copy->AddAttribute(attribute.mName, value);
        }
    }
    AddChildren(*copy, tag);
    return copy;
}

void AddChildren(BFXMLTag& to, const BFXMLTag& from)
{
    for (const BFXMLTag& child : from.Children()) {
        if (const std::vector<BFString> repeat = Split(GetText(child, "repeat"), ';'); repeat.size() == 3) {
            for (int i = 0; i < ParseInt(repeat[0]); ++i) {
                to.AddChild(CopyRepeated(child, i, repeat));
            }
            continue;
        }
        AddSource(to.AddChild(BFXMLTag::Create(child.GetName())), child);
    }
}

void AddUsual(BFXMLTag& tag, const std::vector<const BFXMLTag*>& all)
{
    for (const BFXMLTag* const usual : all) {
        const std::vector<BFString> kinds = Split(GetText(*usual, "of"), ' ');
        if (std::ranges::find(kinds, tag.GetName()) != kinds.end()) {
            for (const BFXMLAttribute& attribute : usual->Attributes()) {
                if (attribute.mName != "of") {
                    tag.AddAttribute(attribute.mName, attribute.mValue);
                }
            }
        }
    }
}

} // namespace

void AddSource(BFXMLTag& all, const BFXMLTag& source)
{
    for (const BFXMLAttribute& attribute : source.Attributes()) {
        all.AddAttribute(attribute.mName, attribute.mValue);
    }
    AddChildren(all, source);
}

BFXMLTagPtr ExpandTemplates(const BFXMLTag& source)
{
    Templates templates;
    std::vector<const BFXMLTag*> usual;
    BFXMLTagPtr result = BFXMLTag::Create(source.GetName());
    for (const BFXMLAttribute& attribute : source.Attributes()) {
        result->AddAttribute(attribute.mName, attribute.mValue);
    }
    for (const BFXMLTag& child : source.Children()) { // each applies to the elements after it
        if (child.GetName() == "Usual") {
            usual.push_back(&child);
        } else if (child.GetName() == "Template" && child.GetFirstChild()) {
            templates[GetText(child, "called")] = {&child,
                                                   Expand(*child.GetFirstChild(), nullptr, templates)};
        } else {
            AddUsual(result->AddChild(Expand(child, nullptr, templates)), usual);
        }
    }
    return result;
}
